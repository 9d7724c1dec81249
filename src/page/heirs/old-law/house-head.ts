import { parseDay } from "../../base/era-dates";
import type { CardData } from "../../document/types";
import type { Day, Person, Relations } from "../../persons/model";
import { lawPeriodOn } from "../law/law-periods";
import { dayOfDeathOf } from "../law/life";
import { receivedSelection } from "./receive-selection";

/*
 * Under the old civil code a person was house head (戸主) for some time. No card has the first and the last day of it, only a
 * mark that he was, the days on which he left, and from whom he had received the headship.
 */

/** Whether a person was house head on `day`, so after his birth. Leaving on that day counts, and so does receiving. */
export function isHouseHeadOn(relations: Relations, id: string, day: Day): boolean {
  const person = relations.person(id);
  if (person === undefined || !hasBeenHouseHead(relations, id)) return false;
  if (day === Infinity) return true;
  const birth = parseDay(person.data.birth);
  if (birth !== Infinity && birth > day) return false;
  const left = daysOfLeaving(person);
  const firstLeft = Math.min(...left);
  const received = daysOfReceiving(relations, id);
  const [firstReceived = Infinity] = received;
  // The mark alone does not make somebody house head before he received the headship, unless he had left it before that.
  const wasHeadBefore = firstReceived === Infinity || firstReceived > firstLeft;
  if (isMarkedHouseHead(person) && wasHeadBefore && firstLeft > day) return true;
  const lastReceived = received.findLast((date) => date <= day);
  return lastReceived !== undefined && !left.some((date) => lastReceived < date && date <= day);
}

/** Whether a person was house head at any time. */
export function hasBeenHouseHead(relations: Relations, id: string): boolean {
  const person = relations.person(id);
  return person !== undefined && (isMarkedHouseHead(person) || hasReceivedHeadship(person));
}

export function isMarkedHouseHead({ data }: Person): boolean {
  return data.oldLawKoshu?.trim() === "1";
}

/** Whether the card says that its person received the headship from somebody, be he on the chart or not. */
export function hasReceivedHeadship({ data }: Person): boolean {
  return receivedSelection(data).type === "katoku";
}

/** The first day on which a person received the headship; +Infinity when he did not, or nobody knows when. */
export function dayOfReceivingHeadship(relations: Relations, id: string): Day {
  return daysOfReceiving(relations, id)[0] ?? Infinity;
}

/** Whether a card tells of an event. Old files may have its date alone. */
export function hasHappened(data: CardData, event: "nyufuMarriage" | "retirement" | "nyufuDivorce"): boolean {
  return data[`${event}Enabled`]?.trim() === "1" || (data[event] ?? "").trim() !== "";
}

/** On the card of a husband who became house head by 入夫婚姻, its day is the one on which he did, not one on which he left. */
export function isHeadByMarriage({ sex, data }: Person): boolean {
  return sex === "男" || hasHappened(data, "nyufuDivorce");
}

/** 夫が戸主にならない場合: the headship stayed where it was. */
export function keepsHeadshipInMarriage({ data }: Pick<Person, "data">): boolean {
  return data.nyufuMarriageKeepHouseHead?.trim() === "1";
}

/** Whether a person died under the old civil code, or before it. */
export function diedUnderOldLaw(relations: Relations, id: string): boolean {
  return lawPeriodOn(dayOfDeathOf(relations, id)) === "old_civil_code";
}

/** The same of somebody who was house head at any time, though perhaps not when he died. */
export function diedAsHeadUnderOldLaw(relations: Relations, id: string): boolean {
  return diedUnderOldLaw(relations, id) && hasBeenHouseHead(relations, id);
}

/** A date counts whether or not it is shown on the card. */
function daysOfLeaving(person: Person): readonly Day[] {
  const { retirement, nyufuDivorce, nyufuMarriage } = person.data;
  const hasLeftByMarriage = !keepsHeadshipInMarriage(person) && !isHeadByMarriage(person);
  return [retirement, nyufuDivorce, hasLeftByMarriage ? nyufuMarriage : ""].map(parseDay).filter(Number.isFinite);
}

/**
 * The days on which the headship can have come from the person from whom he received it, in order: there may be several, as
 * after a return to the headship. Two persons can have it from each other, so the way up ends at whoever was `met` before.
 */
function daysOfReceiving(relations: Relations, id: string, met: ReadonlySet<string> = new Set()): readonly Day[] {
  const giver = katokuGiverOf(relations, id);
  if (giver === undefined || met.has(id)) return [];
  const received = daysOfReceiving(relations, giver.id, new Set([...met, id]));
  const given = daysOfGiving(relations, giver, received);
  const [firstReceived = Infinity] = received;
  const before = given.filter((date) => date < firstReceived);
  const after = given.filter((date) => date > firstReceived);
  // Who had it from the same person to whom he gave it back, had it before.
  const isGivenBack = katokuGiverOf(relations, giver.id)?.id === id;
  if (isGivenBack && before.length > 0) return before;
  return after.length > 0 ? after : given;
}

/** Who had left the headship for good has nothing to hand over when he dies. */
function daysOfGiving(relations: Relations, giver: Person, received: readonly Day[]): readonly Day[] {
  const death = dayOfDeathOf(relations, giver.id);
  const left = daysOfLeaving(giver);
  const lastLeft = Math.max(...left.filter((date) => date <= death));
  const lastReceived = Math.max(0, ...received.filter((date) => date <= death));
  const diedInOffice = death !== Infinity && lastReceived > lastLeft;
  return [...left, ...(diedInOffice ? [death] : [])].toSorted((a, b) => a - b);
}

/** From whom a person received the headship, if that person is on the chart. */
export function katokuGiverOf(relations: Relations, id: string): Person | undefined {
  const { type, fromLedgerId } = receivedSelection(relations.person(id)?.data ?? {});
  return type === "katoku" && fromLedgerId !== id ? relations.person(fromLedgerId) : undefined;
}
