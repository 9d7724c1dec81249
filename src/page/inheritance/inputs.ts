import { rememberFor } from "#shared/remember";
import { findCard, personData, personIdOf } from "../document/cards";
import { derived } from "../document/derived";
import type { Card, CardData, ProjectDocument } from "../document/types";
import { isCalledAdopted } from "../heirs/descent/adoptions";
import { isDecedent } from "../persons/person";
import { decedentOf, RELATION_LISTS, SCOPED_FLAGS, scopedFlags } from "../persons/references";
import { storedRowsOf } from "../persons/stored-rows";

/** A text that changes whenever the result of a calculation could. */
export const inheritanceInputs: (document: ProjectDocument) => string = derived(personData, (data) =>
  data.map(inputsOf).join("\n"),
);

/** Whether 廃除 or 同時死亡の推定 of somebody was changed. What came or went with a person is no such change. */
export function haveFlagsChanged(before: ProjectDocument, now: ProjectDocument): boolean {
  const isInBoth = (id: string) => [before, now].every((document) => findCard(document, id) !== undefined);
  // 廃除 is recorded for a decedent, 同時死亡の推定 for a day.
  const recordsIn = (text?: string) =>
    Object.entries(scopedFlags(text)).filter(([key]) => !key.includes("|") || isInBoth(decedentOf(key)));
  const flagsOf = ({ dataset }: Card) => [
    ...RECORDS.map((name) => recordsIn(dataset[name]).sort()),
    ...MARKS.map((name) => dataset[name] ?? ""),
  ];
  const flagsIn = ({ cards }: ProjectDocument) => cards.filter((card) => isInBoth(personIdOf(card))).map(flagsOf);
  return JSON.stringify(flagsIn(before)) !== JSON.stringify(flagsIn(now));
}

const RECORDS = [...SCOPED_FLAGS, "sameDeathScoped"];
const ROW_LISTS: ReadonlySet<string> = new Set(RELATION_LISTS);
const MARKS = ["disinheritance", "sameDeathPresumption"];

/** What no rule reads, but for 被相続人 and 養子 in 続柄. An attribute that is missing here only costs time. */
const OTHERS = new Set([
  "cardStateId",
  "cardFitScale",
  "cardMinHeight",
  "kana",
  "form4Memo",
  "kosekiObtained",
  "extraDateLines",
  "kosekiEntries",
  "relation",
  "displayRelation",
  "displayRelationMode",
  "isDecedent",
  "zkFlagsMigrated",
  "memo",
  "memoShow",
  "memoSoleShow",
  "memoMoveUp",
  "honsekiHistoryEntries",
  "honseki",
  "honsekiBreakAt",
  "hideHonseki",
  "regAddress",
  "regAddressBreakAt",
  "hideRegAddress",
  "address",
  "addressBreakAt",
  "lastAddress",
  "lastAddressBreakAt",
  "hideLastAddress",
  "hideNyufuMarriage",
  "hideRetirement",
  "hideNyufuDivorce",
  "oldLawPopupTarget",
  "oldLawPopupReasons",
]);

/** The same in the rows about other persons. */
const OTHERS_IN_ROWS = new Set([
  "memo",
  "prevHonseki",
  "prevHeadName",
  "nextHonseki",
  "nextHeadName",
  "next2Honseki",
  "next2HeadName",
  "marriageDateEnabled",
  "divorceDateEnabled",
  "adoptionDateEnabled",
  "dissolutionDateEnabled",
]);

const inputsOf = rememberFor((data: CardData): string => {
  const read = Object.entries(data).filter(([name, value]) => value !== "" && !OTHERS.has(name));
  return JSON.stringify([
    isDecedent(data),
    isCalledAdopted(data),
    ...read.map(([name, value]) => [name, ROW_LISTS.has(name) ? rowInputs(data, name) : inAnyOrder(name, value)]),
  ]);
});

function rowInputs(data: CardData, list: string): readonly unknown[] {
  return storedRowsOf(data, list).map((row) => Object.entries(row).filter(([name]) => !OTHERS_IN_ROWS.has(name)));
}

/** A record that was taken away and made again stands at another place. */
function inAnyOrder(name: string, value: string): unknown {
  return RECORDS.includes(name) ? Object.entries(scopedFlags(value)).sort() : value;
}
