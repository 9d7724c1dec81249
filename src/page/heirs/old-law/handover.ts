import { parseDay } from "../../base/era-dates";
import type { Person, Relations } from "../../persons/model";
import { hasDied } from "../../persons/person";
import { OLD_CIVIL_CODE_END, OLD_CIVIL_CODE_START } from "../law/law-periods";
import { dayOfDeathOf } from "../law/life";
import type { KatokuCause, KatokuEvent, KatokuTransferEventInfo } from "../law/types";
import {
  dayOfReceivingHeadship,
  hasBeenHouseHead,
  hasHappened,
  isHeadByMarriage,
  isMarkedHouseHead,
  keepsHeadshipInMarriage,
} from "./house-head";

/**
 * When and why a house head handed the headship over: the first of his death, 隠居, 入夫婚姻 and 入夫の離婚. What is wrong with
 * the data becomes an issue, in words for the user.
 */
export function handoverOf(relations: Relations, id: string): KatokuTransferEventInfo {
  const person = relations.person(id);
  if (person === undefined) return { ...NO_HANDOVER, issues: ["財産を渡す人の人物情報がありません"] };

  const lifetime = LIFETIME_CAUSES.map((type) => findLifetimeCause(person, type));
  const findings = [...lifetime, findDeath(relations, person, lifetime)];
  const found = findings.flatMap(({ event }) => event ?? []);
  const death = found.find(({ type }) => type === "death");
  const afterDeath = found.filter(({ sortValue }) => death !== undefined && sortValue > death.sortValue);

  // Who received the headship back had left it before, and that is not what this succession is about.
  const received = dayOfReceivingHeadship(relations, id);
  const sinceReturn = found.filter(({ sortValue }) => received === Infinity || sortValue > received);
  const events = (sinceReturn.length > 0 ? sinceReturn : found).toSorted(inOrder);
  const beforeReturn = found.filter((event) => !events.includes(event));
  const [event] = events;
  const onOneDay = events.filter(({ sortValue }) => sortValue === event?.sortValue);

  const isHouseHead = hasBeenHouseHead(relations, id);
  const issues = [
    ...findings.flatMap(({ issue }) => issue ?? []),
    ...(isHouseHead ? [] : ["戸主設定と家督相続設定の不一致"]),
    ...afterDeath.map(({ label }) => `${label}年月日が死亡年月日より後になっています`),
    ...(onOneDay.length > 1
      ? [`家督相続の開始原因が同日（${onOneDay.map(({ label }) => label).join("・")}）に複数あります`]
      : []),
  ];
  if (event === undefined && issues.length === 0) {
    issues.push("死亡・隠居・入夫婚姻・入夫の離婚のいずれの有効な年月日も確認できません");
  }
  const notes = [
    ...findings.flatMap(({ note }) => note ?? []),
    ...beforeReturn.map(
      ({ label, dateText }) => `${label}（${dateText}）は家督相続で戸主に戻る前の事由のため、開始原因から除いています`,
    ),
    ...(event !== undefined && onOneDay.length < events.length
      ? [`最も早い${event.label}年月日を家督相続の基準日として扱います`]
      : []),
  ];
  return {
    ...NO_HANDOVER,
    ...(event && {
      event,
      cause: event.type,
      causeLabel: event.label,
      dateText: event.dateText,
      referenceSort: event.sortValue,
    }),
    status: issues.length === 0 ? "valid" : "needs_confirmation",
    events,
    issues: [...new Set(issues)],
    notes,
    ...(isHouseHead && { isHouseHead, houseHeadReason: isMarkedHouseHead(person) ? "戸主" : "戸主（家督承継）" }),
  };
}

/** Whether the house head lived on after the succession, so that his death opens another inheritance. */
export function isCauseInLife(cause: KatokuCause | ""): boolean {
  return cause !== "" && cause !== "death";
}

/** Whether a person died as a former house head. When both happened on one day nobody can tell, and the answer is no. */
export function diedAsFormerHead(relations: Relations, id: string): boolean {
  return dayOfDeathOf(relations, id) !== Infinity && isFormerHead(relations, id);
}

/** The same, also of somebody of whose death no day is known. */
export function isFormerHead(relations: Relations, id: string): boolean {
  const { cause, referenceSort } = handoverOf(relations, id);
  return isCauseInLife(cause) && dayOfDeathOf(relations, id) > referenceSort;
}

const NO_HANDOVER: KatokuTransferEventInfo = {
  status: "needs_confirmation",
  cause: "",
  causeLabel: "",
  dateText: "",
  referenceSort: Infinity,
  events: [],
  issues: [],
  notes: [],
  isHouseHead: false,
  houseHeadReason: "戸主性未確認",
};

const LIFETIME_CAUSES = ["retirement", "nyufu_marriage", "nyufu_divorce"] as const;

const LABELS: Readonly<Record<KatokuCause, string>> = {
  retirement: "隠居",
  death: "死亡",
  nyufu_divorce: "入夫の離婚",
  nyufu_marriage: "入夫婚姻",
};
/** Of causes on one day. */
const ORDER = Object.keys(LABELS);

function inOrder(a: KatokuEvent, b: KatokuEvent): number {
  return a.sortValue - b.sortValue || ORDER.indexOf(a.type) - ORDER.indexOf(b.type);
}

/** What a card says of one cause. Nothing at all: it did not happen. */
interface Finding {
  readonly event?: KatokuEvent;
  readonly issue?: string;
  readonly note?: string;
}

const FIELD_OF_CAUSE = {
  retirement: "retirement",
  nyufu_marriage: "nyufuMarriage",
  nyufu_divorce: "nyufuDivorce",
} as const;

function findLifetimeCause(person: Person, type: (typeof LIFETIME_CAUSES)[number]): Finding {
  const { data } = person;
  const field = FIELD_OF_CAUSE[type];
  if (!hasHappened(data, field)) return {};
  if (type === "nyufu_marriage" && keepsHeadshipInMarriage(person)) {
    return {
      note: "入夫婚姻がありますが「夫が戸主にならない場合」の指定があるため、戸主は代わらなかったものとして扱い、家督相続の開始原因には数えていません",
    };
  }
  if (type === "nyufu_marriage" && isHeadByMarriage(person)) {
    return {
      note: "入夫婚姻年月日は、この方が戸主となった日として扱い、家督相続の開始原因には数えていません",
    };
  }
  const event = eventOf(type, data[field]);
  const issue = issueWith(event);
  return issue === "" ? { event } : { issue: `${event.label}年月日${issue}` };
}

function issueWith({ dateText, sortValue }: KatokuEvent): string {
  if (dateText === "") return "が未入力です";
  if (sortValue === Infinity) return "を年月日まで正しく入力してください";
  if (sortValue < OLD_CIVIL_CODE_START) return "が明治31年7月16日より前のため、自動判定できません";
  if (sortValue > OLD_CIVIL_CODE_END) {
    return "が昭和22年5月3日以後のため、旧民法の家督相続として自動判定できません";
  }
  return "";
}

/** A death under a later law is no cause, and nothing is wrong with it. */
function findDeath(relations: Relations, { id, data }: Person, lifetime: readonly Finding[]): Finding {
  const event = eventOf("death", data.death);
  if (hasDied(data) && dayOfDeathOf(relations, id) === Infinity)
    return { issue: "死亡年月日を年月日まで正しく入力してください" };
  if (event.sortValue > OLD_CIVIL_CODE_END) return {};
  if (event.sortValue >= OLD_CIVIL_CODE_START) return { event };
  const isOnlyCause = lifetime.every((finding) => finding.event === undefined && finding.issue === undefined);
  return isOnlyCause ? { issue: "死亡年月日が明治31年7月16日より前のため、家督相続を自動判定できません" } : {};
}

function eventOf(type: KatokuCause, text = ""): KatokuEvent {
  const dateText = text.trim();
  return { type, label: LABELS[type], dateText, sortValue: parseDay(dateText) };
}
