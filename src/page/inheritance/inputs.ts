import { rememberFor } from "../base/remember";
import { personData } from "../document/cards";
import { derived } from "../document/derived";
import type { CardData, ProjectDocument } from "../document/types";
import { isDecedent } from "../persons/person";
import { RELATION_LISTS, SCOPED_FLAGS, scopedFlags } from "../persons/references";
import { storedRowsOf } from "../persons/stored-rows";

/** A text that changes whenever the result of a calculation could. */
export const inheritanceInputs: (document: ProjectDocument) => string = derived(personData, (data) =>
  data.map(inputsOf).join("\n"),
);

/** The part of them that form 2 and the ledger's リセット write: 廃除 and 同時死亡の推定. */
export function flagInputs(document: ProjectDocument): string {
  return JSON.stringify(personData(document).map((data) => FLAGS.map((name) => inAnyOrder(name, data[name] ?? ""))));
}

const RECORDS = [...SCOPED_FLAGS, "sameDeathScoped"];
const ROW_LISTS: ReadonlySet<string> = new Set(RELATION_LISTS);
const FLAGS = [...RECORDS, "disinheritance", "sameDeathPresumption"];

/** What no rule reads. An attribute that is missing here only costs time. */
const OTHERS = new Set([
  "cardStateId",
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
