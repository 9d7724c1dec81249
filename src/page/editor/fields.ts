import type { CardData } from "../document/types";
import { hasHappened } from "../heirs/old-law/house-head";
import { receivedSelection } from "../heirs/old-law/receive-selection";
import { isDecedent } from "../persons/person";
import { legacyEventsOf, legacyReasons } from "./legacy-events";
import { storedDate } from "./typed-dates";

/**
 * What the basic block of the dialog holds, under the names of the card's attributes. Flags are "1" or empty. Dates are
 * texts as typed, also those that do not exist: "昭和50年2月30日", "昭和50年月日".
 */
export type BasicFields = Readonly<Record<BasicField, string>>;

export type BasicField =
  | PlainField
  | EventField
  | ("isDecedent" | "name" | "sex" | "displayRelation" | "birth" | "death")
  /** The designation counts when there are a type ("katoku", "isan") and a giver. */
  | ("oldLawReceiveType" | "oldLawFromLedgerId" | "oldLawFromName")
  | ("lastAddress" | "lastAddressBreakAt");

type PlainField = (typeof PLAIN)[number];
type EventField = (typeof EVENTS)[number][number];

/** Each with the flag that says whether it happened; without the flag the date goes. */
const EVENTS = [
  ["nyufuMarriageEnabled", "nyufuMarriage"],
  ["retirementEnabled", "retirement"],
  ["nyufuDivorceEnabled", "nyufuDivorce"],
] as const;

/** Attributes that hold what the dialog holds. */
const PLAIN = [
  ...["kana", "memo", "memoShow", "memoSoleShow", "memoMoveUp", "kosekiObtained"],
  ...["oldLawKoshu", "oldLawDissolvedAdoptionRep", "nyufuMarriageKeepHouseHead"],
  ...["hideNyufuMarriage", "hideRetirement", "hideNyufuDivorce"],
  ...["honseki", "honsekiBreakAt", "hideHonseki", "hideLastAddress"],
  ...["regAddress", "regAddressBreakAt", "hideRegAddress"],
] as const;

export function readFields(data: CardData): BasicFields {
  const text = (field: string) => data[field] ?? "";
  const plain = Object.fromEntries(PLAIN.map((field) => [field, text(field)]));
  const events = Object.fromEntries(
    EVENTS.flatMap(([flag, date]) => [
      [flag, hasHappened(data, date) ? "1" : ""],
      [date, text(date)],
    ]),
  );
  const designation = receivedSelection(data);
  return {
    ...(plain as Record<PlainField, string>),
    isDecedent: isDecedent(data) ? "1" : "",
    name: text("name"),
    sex: text("sex") || "不明",
    displayRelation: isDecedent(data) ? "被相続人" : text("displayRelation") || text("relation"),
    birth: text("birth"),
    death: text("death"),
    ...(events as Record<EventField, string>),
    oldLawReceiveType: designation.type,
    oldLawFromLedgerId: designation.fromLedgerId,
    oldLawFromName: designation.fromName,
    lastAddress: text("lastAddress") || text("address"),
    lastAddressBreakAt: text("lastAddressBreakAt") || text("addressBreakAt"),
  };
}

/** The card's data with what the user changed since `opened`. */
export function withFields(data: CardData, fields: BasicFields, opened: BasicFields): CardData {
  const isChanged = (...names: readonly BasicField[]) => names.some((name) => fields[name] !== opened[name]);
  const date = (name: BasicField) => storedDate(fields[name], opened[name]);
  const next: Record<string, string> = { name: isChanged("name") ? fields.name.trim() : (data.name ?? "") };
  next.name ||= "氏名未入力";
  for (const name of PLAIN) if (isChanged(name)) next[name] = fields[name].trim();
  if (isChanged("sex")) next.sex = fields.sex || "不明";
  if (isChanged("birth")) next.birth = date("birth");
  if (isChanged("death")) next.death = date("death");
  for (const [flag, name] of EVENTS) {
    if (!isChanged(flag, name)) continue;
    // The box of 入夫の離婚 is never shown: only by emptying its date can the user say that there was none.
    const isTicked = fields[flag] === "1" && (name !== "nyufuDivorce" || fields[name] !== "");
    next[flag] = isTicked ? "1" : "";
    next[name] = isTicked ? date(name) : "";
  }
  if (isChanged("isDecedent")) Object.assign(next, fields.isDecedent === "1" ? DECEDENT : NO_DECEDENT);
  if (isChanged("displayRelation") && fields.isDecedent !== "1")
    Object.assign(next, typedRelation(fields.displayRelation));
  if (isChanged("isDecedent", "lastAddress", "lastAddressBreakAt", "hideLastAddress")) {
    Object.assign(next, addresses(fields));
  }
  if (isChanged("oldLawReceiveType", "oldLawFromLedgerId", "oldLawFromName")) Object.assign(next, designated(fields));
  if (isChanged("death", "nyufuMarriageKeepHouseHead", ...EVENTS.flat())) {
    const reasons = legacyReasons(legacyEventsOf({ ...data, ...next }));
    next.oldLawPopupTarget = reasons.length > 0 ? "1" : "";
    next.oldLawPopupReasons = JSON.stringify(reasons);
  }
  return Object.keys(next).every((name) => next[name] === (data[name] ?? "")) ? data : { ...data, ...next };
}

const DECEDENT = { isDecedent: "1", relation: "被相続人", displayRelation: "", displayRelationMode: "auto" };
/** His relation word comes from the save. */
const NO_DECEDENT = { isDecedent: "", relation: "人物" };

/** 続柄表記 as a card keeps it; an empty one is chosen by the program. */
export function typedRelation(text: string) {
  const displayRelation = text.trim();
  return { displayRelation, displayRelationMode: displayRelation === "" ? "auto" : "manual" };
}

/** `address` is what the card of everybody but the decedent shows. */
function addresses({ isDecedent, lastAddress, lastAddressBreakAt, hideLastAddress }: BasicFields) {
  return {
    lastAddress: lastAddress.trim(),
    lastAddressBreakAt,
    address: isDecedent === "1" || hideLastAddress === "1" ? "" : lastAddress.trim(),
    addressBreakAt: isDecedent === "1" ? "" : lastAddressBreakAt,
  };
}

function designated({ oldLawReceiveType, oldLawFromLedgerId, oldLawFromName }: BasicFields) {
  const isMade = oldLawReceiveType !== "" && (oldLawFromLedgerId !== "" || oldLawFromName !== "");
  return isMade
    ? { oldLawReceiveEnabled: "1", oldLawReceiveType, oldLawFromLedgerId, oldLawFromName }
    : { oldLawReceiveEnabled: "", oldLawReceiveType: "", oldLawFromLedgerId: "", oldLawFromName: "" };
}
