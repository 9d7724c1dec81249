import { rememberFor } from "#shared/remember";
import { parseDay, possibleDays } from "../../base/era-dates";
import { groupBy } from "../../base/group-by";
import { dayOfDivorce } from "../../persons/marriages";
import type { Day, Relations } from "../../persons/model";
import { isAdoptiveLink } from "../../persons/rows";
import { isUnrecognizedLink } from "./recognition";
import type { Form2Row } from "./types";

/** +Infinity without a readable date of death, and for one that cannot be true. */
export function dayOfDeathOf(relations: Relations, id: string): Day {
  return daysOfDeath(relations).get(id) ?? Infinity;
}

/**
 * Whether somebody's date of death lies before his own birth, or more than 300 days before that of a child who is his by law. A
 * marriage proves nothing: in the war some were registered after a death. Of the project's decedent a child born later is
 * the one who is doubted.
 */
export function isDeathImpossible(relations: Relations, id: string): boolean {
  return impossibleDeaths(relations).has(id);
}

/** Whether the recorded divorce of a couple lies after the death of one of them, which cannot be true either. */
export function isDivorceImpossible(relations: Relations, a: string, b: string): boolean {
  const divorce = dayOfDivorce(relations, a, b);
  return divorce !== Infinity && [a, b].some((id) => dayOfDeathOf(relations, id) < divorce);
}

/**
 * Whether a person outlived `day`. Nobody knows who of two persons died first on one day, so who died on the day itself is
 * neither alive nor dead before. Whoever has no date of death outlives all who have one.
 */
export function outlived(relations: Relations, id: string, day: Day): boolean {
  const death = dayOfDeathOf(relations, id);
  return relations.person(id) !== undefined && (death === Infinity || death > day);
}

export function hadDiedBefore(relations: Relations, id: string, day: Day): boolean {
  return dayOfDeathOf(relations, id) < day;
}

export function diedOnDay(relations: Relations, id: string, day: Day): boolean {
  return day !== Infinity && dayOfDeathOf(relations, id) === day;
}

/** Whether somebody's date of death is no full one, or cannot be true, and does not say all the same that he outlived `day`. */
export function mayHaveDiedBefore(relations: Relations, id: string, day: Day): boolean {
  const { first, last } = possibleDeath(relations, id);
  return first < last && first <= day;
}

/**
 * Between which days somebody died: an incomplete date leaves its year open, one that cannot be true every later day. +Infinity
 * for who lives.
 */
export function possibleDeath(relations: Relations, id: string): { readonly first: Day; readonly last: Day } {
  const { death } = relations.person(id)?.data ?? {};
  return isDeathImpossible(relations, id) ? { first: parseDay(death), last: Infinity } : possibleDays(death);
}

/** Everybody who died on `day`, in canvas order; nobody on an unknown one. */
export function diedOn(relations: Relations, day: Day): readonly string[] {
  return day === Infinity ? [] : (personsByDeath(relations).get(day) ?? []);
}

/** Whether a person cannot even have been conceived on `day`: born more than 300 days after it. */
export function isBornTooLate(relations: Relations, id: string, day: Day): boolean {
  return isConceivedAfter(parseDay(relations.person(id)?.data.birth), day);
}

/** The same for a known day of birth; false for an unknown one. */
export function isConceivedAfter(birth: Day, day: Day): boolean {
  return birth !== Infinity && birth > day && daysOf(birth) - daysOf(day) > 300;
}

/**
 * The start of the inheritance that the rows show; the decedent's death when no row has it. A house head may have handed
 * over long before he died.
 */
export function startOfInheritance(
  relations: Relations,
  rows: readonly Pick<Form2Row, "inheritanceReferenceSort">[],
  decedentId: string,
): Day {
  const known = rows.find((row) => row.inheritanceReferenceSort !== Infinity);
  return known?.inheritanceReferenceSort ?? dayOfDeathOf(relations, decedentId);
}

const impossibleDeaths = rememberFor((relations: Relations): ReadonlySet<string> => {
  const birthOf = (id: string) => parseDay(relations.person(id)?.data.birth);
  const deathOf = (id: string) => parseDay(relations.person(id)?.data.death);
  const unborn = relations.persons.filter(({ id }) => birthOf(id) !== Infinity && deathOf(id) < birthOf(id));
  const links = relations.parentLinks.filter(
    (link) =>
      isConceivedAfter(birthOf(link.childId), deathOf(link.parentId)) &&
      link.parentId !== relations.decedent?.id &&
      !isAdoptiveLink(link) &&
      !isUnrecognizedLink(relations, link),
  );
  return new Set([...unborn.map(({ id }) => id), ...links.map(({ parentId }) => parentId)]);
});

const daysOfDeath = rememberFor((relations: Relations): ReadonlyMap<string, Day> => {
  const possible = relations.persons.filter(({ id }) => !isDeathImpossible(relations, id));
  return new Map(possible.map(({ id, data }) => [id, parseDay(data.death)]));
});

const personsByDeath = rememberFor((relations: Relations) => {
  const ids = relations.persons.map((person) => person.id);
  return groupBy(ids, (id) => dayOfDeathOf(relations, id));
});

function daysOf(day: Day): number {
  return Date.UTC(Math.floor(day / 10000), (Math.floor(day / 100) % 100) - 1, day % 100) / 86_400_000;
}
