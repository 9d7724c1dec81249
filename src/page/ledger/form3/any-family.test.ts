/*
 * Puts forty made-up families through the calculation and holds forms 3 and 4 to rules that fit
 * each of them, instead of to fixed results. familyWithDeaths makes a document from a seed, and
 * form3Of runs its chain to the end, makes the blocks and collects the shares that can be read as
 * fractions. The test then compares the heirs listed, the sum of the shares, the stages after
 * selecting in reverse, and the shares after the deaths are put in an order. The seed stands in
 * both compared values, so a failure names its family.
 */
import { expect, test } from "vitest";
import type { ProjectDocument } from "../../document/types";
import { readShare, shareText } from "../../heirs/law/fractions";
import { type Calculation, type ChainStage, stageKey } from "../../inheritance/calculation";
import { isBatchDone, nextStage, startChain } from "../../inheritance/chain";
import { chainResult } from "../../inheritance/chain-result";
import { chooseStage } from "../../inheritance/choose-stage";
import { addShares } from "../../inheritance/shares-from-root";
import { showStage } from "../../inheritance/show-stage";
import { madeUpFamily } from "../../layout/testing/made-up-family";
import { relationsOf } from "../../persons/relations";
import { familyDocument } from "../../persons/testing/family";
import { form4Rows } from "../form4/rows";
import { form3Blocks } from "./blocks";

const newLawFor: ReadonlySet<string> = new Set();

test("the living have the whole estate unless something is open, and what is certain stays so", () => {
  for (let seed = 1; seed <= 40; seed += 1) {
    const document = familyWithDeaths(seed, 0);
    const relations = relationsOf(document);
    const { calculation, blocks, certain } = form3Of(document);
    const heirs = blocks.flatMap(({ rows }) => rows.filter((row) => row.inheritanceState === "承認"));
    const living = heirs.filter((row) => relations.person(row.ledgerId)?.data.death === "");
    const listed = form4Rows(document, calculation, new Date()).map((row) => row.ledgerId);
    // Whoever inherits from two decedents has a row in both blocks. The set keeps the first, so
    // form 4 must name each living heir once, in the order of form 3.
    expect([seed, listed]).toEqual([seed, [...new Set(living.map((row) => row.ledgerId))]]);

    // This also holds for a block without rows. What came to such a decedent goes to nobody, so it
    // is counted as left over, or the sum would fall short.
    const withoutHeirs = blocks.filter(({ rows }) => rows.every((row) => row.inheritanceState !== "承認"));
    const left = withoutHeirs.map((block) => block.inheritedShareFromRoot);
    const parts = [...living.map((row) => row.legalShareFromRoot), ...left].filter((part) => part !== "要確認");
    // A sum that cannot be read as a share counts as 0/1. Undecided parts were dropped before, so
    // only a complete calculation must reach n === d.
    const { n, d } = readShare(parts.reduce(addShares, "なし")) ?? { n: 0n, d: 1n };
    const isComplete = calculation.bulk.status.mode === "complete";
    expect([seed, isComplete ? n === d : n <= d]).toEqual([seed, true]);

    // Whoever is selected first.
    let clicked: Calculation | undefined;
    // Each step builds on the result of the last one. The stages reached must equal those of the
    // full calculation, in its order and not in that of the selecting.
    for (const { ledgerId } of calculation.stages.slice(1).reverse()) {
      const stage = chooseStage(document, clicked, calculation.shown.ledgerId, ledgerId, newLawFor) as ChainStage;
      clicked = showStage(document, clicked, stage, newLawFor);
      const keys = clicked.stages.map(stageKey);
      const same = calculation.stages.filter((other) => keys.includes(stageKey(other)));
      expect([seed, clicked.stages]).toEqual([seed, same]);
    }

    // In whatever order those died of whom that is unknown.
    for (const direction of [1, -1] as const) {
      const later = form3Of(familyWithDeaths(seed, direction)).certain;
      // A share that is missing later gives undefined and fails too. Shares that become certain
      // only now are allowed.
      expect([seed, [...certain].filter(([key, part]) => later.get(key) !== part)]).toEqual([seed, []]);
    }
  }
});

/** Many have died, some on one day, unless `direction` tells their deaths apart. Of some only the year is known. */
function familyWithDeaths(seed: number, direction: 0 | 1 | -1): ProjectDocument {
  // Seed 1 at place 0 gives 31, and 31 % 7 is 3: a day in March, the 15th for direction 0. Place 3
  // would move it to the 18th or the 12th. The days stay within 2 to 28, so each exists.
  const deathOf = (place: number) => {
    const number = seed * 31 + place * 17;
    if (number % 7 < 2) return "";
    if (number % 7 < 4) return `平成23年3月${15 + direction * (place % 14)}日`;
    return `平成${1 + (number % 29)}年${number % 13 === 0 ? "" : `${4 + (number % 9)}月${1 + (number % 28)}日`}`;
  };
  const members = Object.entries(madeUpFamily(seed)).map(([id, member], place) => {
    // The decedent dies before the earliest year that deathOf can give, so the others outlive him.
    return [id, { ...member, death: member.decedent ? "昭和63年1月1日" : deathOf(place) }] as const;
  });
  return familyDocument(Object.fromEntries(members));
}

/** With the certain parts of the first decedent's estate, by decedent and heir. */
function form3Of(document: ProjectDocument) {
  let chain = startChain(relationsOf(document).decedent!.id);
  while (!isBatchDone(chain)) chain = nextStage(document, chain, newLawFor);
  const { calculation } = chainResult(document, { chain, newLawFor });
  const blocks = form3Blocks(document, calculation);
  // The key needs both ids, as one person can inherit from several decedents.
  const certain = blocks.flatMap(({ decedentLedgerId, rows }) =>
    rows.flatMap(({ ledgerId, legalShareFromRoot }) => {
      const part = readShare(legalShareFromRoot);
      return part === undefined ? [] : [[`${decedentLedgerId} ${ledgerId}`, shareText(part)] as const];
    }),
  );
  return { calculation, blocks, certain: new Map(certain) };
}
