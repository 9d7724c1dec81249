/*
 * Checks how an estate is followed from one inheritance to the next, and what is told of the
 * result. Families are written as short texts, which become a document; the chain tests then start
 * a chain, call nextStage until a batch or a count of stages is done, and hand the chain to
 * chainResult. Since nextStage returns a new chain, each loop has to assign it back. Compared are
 * the order of the stages, their parts of the first estate and the sentence for the user.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { readShare, shareText } from "../heirs/law/fractions";
import { inheritance } from "../heirs/testing/family";
import { firstStage, isBatchDone, nextStage, startChain, withNextBatch } from "./chain";
import { chainResult } from "./chain-result";
import { addShares, multiplyShares } from "./shares-from-root";

/** When 故 died | the family | every stage in order, each with its part of 故's estate, ? for an open one | the first open stage. */
const CASES = `
// A widow's share passes on to a child who has his own.
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄+嫁 > 孫1, 孫2 | 故 1, 妻 2-1 1/2, 兄 2-2 1/2 |
// With 廃除 in the first inheritance he still inherits from his mother, later.
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1[廃], 妹; 兄+嫁 > 孫1, 孫2 | 故 1, 妻 2 1/2, 兄 3 1/4 |
// What comes late to somebody reaches those behind him too.
1990-1-1 | 故×母†2005-1-1(1980-1-1) > 兄†1995-1-1, 弟†2010-1-1; 弟 > 孫†2015-1-1; 孫 > 曾孫 | 故 1, 兄 2-1 1/2, 弟 2-2 1, 母 3 1/2, 孫 3 1 |
// Deaths on one day by name.
1990-1-1 | 故 > う†2000-1-1, あ†2000-1-1, い†1999-1-1; う > 孫1; あ > 孫2 | 故 1, い 2-1 1/3, あ 2-2 1/2, う 2-3 1/2 |
// The headship first, the estate at death when it comes back to him.
1955-1-1 | 故[戸][隠1930-4-1] > 長男†1950-1-1; 家督 長男       | 故 1, 長男 2 1, 故死 3 1 |
// Nobody follows a son of whom it is not known whether he inherited. Whether anybody died later does not matter.
1990-1-1 | 故 > 兄†1990-1-1, 弟†1991-1-1; 弟 > 孫              | 故 1 | 故
1990-1-1 | 故 > 兄†1990-1-1, 弟; 弟 > 孫                       | 故 1 | 故
1930-1-1 | 故[戸] > 父[隠1940-4-1]†1940-4-1; 父 > 子; 家督 父; 家督 子←父 | 故 1, 父 2 1 | 父
// What may have come through an open inheritance leaves the whole part open, also beyond persons whom nobody follows.
1990-1-1 | 故+妻†2011-3-11 > 兄†2011-3-11, 弟†2015-1-1; 兄+嫁 > 孫1; 弟+義妹†2016-1-1 > 孫2 | 故 1, 兄 2-1 ?, 妻 2-2 1/2, 弟 2-3 ?, 義妹 3 ? | 妻
1990-1-1 | 父† > 故, 妹†2015-1-1; 故+妻†2011-3-11; 義父† > 妻, 義兄†2013-1-1, 義弟†2011-3-11; 義弟 > 甥; 義兄+妹 | 故 1, 妻 2-1 3/4, 妹 2-2 ? | 妻
// What came otherwise to a son's wife, or to a brother beside a child, stays certain: they inherit nothing there.
1990-1-1 | 故+妻†2011-3-11 > 兄, 弟; 兄+嫁†2011-3-11           | 故 1, 妻 2 1/2 |
1990-1-1 | 故+妻†2011-3-11 > 兄†2005-1-1, 弟†2011-3-11; 兄+嫁†2011-3-11 > 孫1; 弟 > 孫2 | 故 1, 兄 2-1 1/4, 妻 2-2 1/2, 弟 2-3 ?, 嫁 3 1/8 | 妻
1990-1-1 | 故 > 兄†2011-3-11, 弟†2011-3-11; 兄 > 孫1†2011-3-11, 孫2; 孫1 > 曾孫; 弟 > 孫3 | 故 1, 兄 2-1 1/2, 弟 2-2 1/2 | 兄
`;

// Only rows with a bar are cases, so the remarks between them drop out.
test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  // A row that ends in a bar has an empty last cell, so two expected values are left in either
  // case: the stages, and the open one or an empty text.
  const [when = "", people = "", ...expected] = line.split("|").map((part) => part.trim());
  const { document, relations, decedentId, options } = inheritance(when, people);
  const newLawFor = options.newLawFor!;
  const nameOf = (id = "") => relations.person(id)?.name ?? "";
  let chain = startChain(decedentId);
  // Each round moves one stage from waiting to done and may add others at the end. These families
  // stay far below 20 orders, so the loop ends with nothing waiting.
  while (!isBatchDone(chain)) chain = nextStage(document, chain, newLawFor);

  const { calculation, hint } = chainResult(document, { chain, newLawFor });
  const stages = calculation.stages.map((stage) => {
    // A part that is no fraction becomes the ? of the table. Reading and writing the others again
    // reduces them: 1/4 from 故 and 1/4 from 妻 appear as 1/2.
    const part = readShare(stage.inheritedShareFromRoot);
    const share = part === undefined ? "?" : shareText(part);
    // The sub-order is written only above 0: order 2 with sub-order 1 gives 2-1, with sub-order 0
    // just 2.
    const place = stage.order === 1 ? "" : `${stage.order}${stage.subOrder > 0 ? `-${stage.subOrder}` : ""} `;
    return `${nameOf(stage.ledgerId)}${stage.estateBasis === "death" ? "死" : ""} ${place}${share}`;
  });
  // The name of the open stage is found only in the hint, so this pattern has to follow the
  // wording of chainHint. Without a match the name is empty, like the last cell of a settled row.
  const [, open = ""] = /^(.+)の相続に確認が必要な点があるため、相続人と相続分が確定していません。/.exec(hint) ?? [];
  expect([stages.join(", "), open]).toEqual(expected);
  expect(calculation.bulk.status.mode).toBe(open === "" ? "complete" : "safety");
});

/**
 * The son has 1/4 from 故 and gets more from his mother only if he outlived her. Her death is known
 * by the year 2000 alone: a death in 1995 leaves him 1/4, one in March 2000 leaves it open.
 */
const MOTHER = "故+妻† > 子†, 娘; 子 > 孫";
/**
 * 孫 is also the adopted child of 叔母, so what he got from his father could go on to her. With only
 * 2010 known he may have died after 1 May 2010, the father's day; in 1991 he cannot have, and she
 * keeps her 1/2.
 */
const AUNT = "故 > 父†2010-5-1, 叔母†2011-1-1; 父 > 孫†, 孫娘; 叔母 > 孫(養1970-1-1)";

test.each([
  ["a son outlived his mother", MOTHER, { 妻: "平成12年", 子: "平成17年1月1日" }, "子 要確認"],
  ["he died in her year", MOTHER, { 妻: "平成12年", 子: "平成12年3月1日" }, "子 要確認"],
  ["he died before it", MOTHER, { 妻: "平成12年", 子: "平成7年1月1日" }, "子 1/4"],
  ["a nephew may have outlived his father, and passed on to his aunt", AUNT, { 孫: "平成22年" }, "叔母 要確認"],
  ["he died in an earlier year", AUNT, { 孫: "平成3年" }, "叔母 1/2"],
])("%s", (_, family, deaths, expected) => {
  const { document: complete, relations, decedentId, id } = inheritance("1990-1-1", family);
  // The family leaves some deaths without a date, and each case writes its own as a card has it,
  // some with the year alone.
  const patches = Object.entries(deaths).map(([name, death]) => ({ personId: id(name), dataset: { death } }));
  const document = updateCards(complete, patches);
  let chain = startChain(decedentId);
  while (!isBatchDone(chain)) chain = nextStage(document, chain, new Set());
  const { stages } = chainResult(document, { chain, newLawFor: new Set() }).calculation;
  const parts = stages.map((stage) => `${relations.person(stage.ledgerId)?.name} ${stage.inheritedShareFromRoot}`);
  expect(parts).toContain(expected);
});

test("20 orders are followed at a time, and none beyond 200", () => {
  // p0 to p21 die one after the other and p22 lives. With 故 as order 1, p0 is order 2 and p21
  // order 23.
  const orders = Array.from({ length: 22 }, (_, place) => `p${place}†${2000 + place}-1-1 > p${place + 1}`);
  const { document, decedentId, id } = inheritance("1990-1-1", `故 > p0; ${orders.join("; ")}`);
  const follow = (from = startChain(decedentId)) => {
    let chain = from;
    while (!isBatchDone(chain)) chain = nextStage(document, chain, new Set());
    return chain;
  };
  const first = follow();
  // With one person to an order, the first batch ends at p18, and p19 waits as order 21. The next
  // limit is 40, so the remaining three are done without another stop.
  expect([first.done.length, first.waiting.map(({ order }) => order)]).toEqual([20, [21]]);
  const second = follow(withNextBatch(first));
  expect([second.done.length, second.waiting, second.isCutOff]).toEqual([23, [], false]);

  // Order 200 is set by hand to spare a family of that length. The heir p21 has died too and would
  // be order 201, so he is dropped and the chain counts as cut off.
  const last = { ...first, waiting: [{ ...firstStage(id("p20")), order: 200 }] };
  expect(nextStage(document, last, new Set())).toMatchObject({ waiting: [], isCutOff: true });
});

test("a part that is left to the user leaves sums and products to him", () => {
  // An open factor keeps the product open, except beside なし, as a part of nothing is nothing. 2/4
  // times 1/2 is 2/8, written as 1/4.
  expect([multiplyShares("1/2", "要確認"), multiplyShares("要確認", "なし"), multiplyShares("2/4", "1/2")]).toEqual([
    "要確認",
    "なし",
    "1/4",
  ]);
  // In a sum なし adds nothing, but one open part leaves the whole sum open.
  expect([addShares("1/2", "要確認"), addShares("なし", "1/2")]).toEqual(["要確認", "1/2"]);
});

test("what is told of a chain: a batch goes on after 20 orders more, a pause where it was, and nothing open is called complete", () => {
  const told = (family: string, stages: number, isPaused = false) => {
    const { document, decedentId } = inheritance("1990-1-1", family);
    let chain = startChain(decedentId);
    // Stages are counted here instead of asking isBatchDone, so that a chain can be left with one
    // still waiting.
    for (let count = 0; count < stages; count += 1) chain = nextStage(document, chain, new Set());
    const paused = isPaused ? chain.waiting[0] : undefined;
    const { calculation, hint } = chainResult(document, { chain, newLawFor: new Set(), paused });
    const { status, rest } = calculation.bulk;
    return [status.mode, rest?.batchLimit, hint.split("。")[0]];
  };
  const line = "故 > 子†2000-1-1; 子 > 孫†2001-1-1; 孫 > 曾孫";
  // After two of the three stages 孫 still waits. Going on raises the limit from 20 to 40, while a
  // pause keeps 20, because its batch is not finished.
  expect([told(line, 3), told(line, 2), told(line, 2, true), told("故 > 兄†1990-1-1, 弟†1991-1-1", 1)]).toEqual([
    ["complete", undefined, "一括相続計算が完了しました"],
    ["partial", 40, "一括相続計算を2次まで実行しました"],
    ["supplement25-paused", 20, "3次相続の孫について、民法附則第25条第2項の適用確認で計算を一時停止しました"],
    ["safety", undefined, "故の相続に確認が必要な点があるため、相続人と相続分が確定していません"],
  ]);
});
