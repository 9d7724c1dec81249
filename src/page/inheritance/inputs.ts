import { rememberFor } from "../base/remember";
import { personData } from "../document/cards";
import { derived } from "../document/derived";
import type { CardData, ProjectDocument } from "../document/types";
import { isDecedent } from "../persons/person";
import { SCOPED_FLAGS, scopedFlags } from "../persons/references";

/** A text that changes whenever the result of a calculation could. */
export const inheritanceInputs: (document: ProjectDocument) => string = derived(personData, (data) =>
  data.map(inputsOf).join("\n"),
);

/** The part of them that forms 2 and the ledger's リセット write: 廃除 and 同時死亡の推定. */
export function flagInputs(document: ProjectDocument): string {
  return JSON.stringify(personData(document).map((data) => FLAGS.map((name) => inAnyOrder(name, data[name] ?? ""))));
}

const RECORDS = [...SCOPED_FLAGS, "sameDeathScoped"];
const FLAGS = [...RECORDS, "disinheritance", "sameDeathPresumption"];

/** What no rule reads. An attribute that is missing here only costs time. */
const OTHERS = new Set([
  ...["cardStateId", "cardMinHeight", "kana", "form4Memo", "kosekiObtained", "extraDateLines", "kosekiEntries"],
  ...["relation", "displayRelation", "displayRelationMode", "isDecedent", "zkFlagsMigrated"],
  ...["memo", "memoShow", "memoSoleShow", "memoMoveUp", "honsekiHistoryEntries"],
  ...["honseki", "honsekiBreakAt", "hideHonseki", "regAddress", "regAddressBreakAt", "hideRegAddress"],
  ...["address", "addressBreakAt", "lastAddress", "lastAddressBreakAt", "hideLastAddress"],
  ...["hideNyufuMarriage", "hideRetirement", "hideNyufuDivorce", "oldLawPopupTarget", "oldLawPopupReasons"],
]);

const inputsOf = rememberFor((data: CardData): string => {
  const read = Object.entries(data).filter(([name, value]) => value !== "" && !OTHERS.has(name));
  return JSON.stringify([isDecedent(data), ...read.map(([name, value]) => [name, inAnyOrder(name, value)])]);
});

/** A record that was taken away and made again stands at another place. */
function inAnyOrder(name: string, value: string): unknown {
  return RECORDS.includes(name) ? Object.entries(scopedFlags(value)).sort() : value;
}
