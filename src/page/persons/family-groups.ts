import { currentSpouseRow } from "./marriages";
import type { Person, Relations } from "./model";

type Pair = readonly [string, string];

/** All persons in families: joined by parents, children and the current spouse. Groups and members keep the canvas order. */
export function familyGroups(relations: Relations): readonly (readonly Person[])[] {
  const couples = relations.persons.map(
    ({ id }): Pair => [id, currentSpouseRow(relations.spousesOf(id))?.personId ?? ""],
  );
  const neighbours = neighboursOf(relations, [...parentPairs(relations), ...couples]);
  const groups: Person[][] = [];
  const groupOf = new Map<string, Person[]>();
  for (const person of relations.persons) {
    let group = groupOf.get(person.id);
    if (group === undefined) {
      group = [];
      groups.push(group);
      for (const id of reachedFrom(person.id, neighbours)) groupOf.set(id, group);
    }
    group.push(person);
  }
  return groups;
}

/** The person and everybody reached over rows of any kind, former spouses and 縁組情報 included: whose words a save may change. */
export function connectedPersons(relations: Relations, id: string): ReadonlySet<string> {
  const couples = relations.marriages.map(({ a, b }): Pair => [a, b]);
  const adoptions = relations.persons.flatMap((person) =>
    person.adoptionEntries.map((row): Pair => [person.id, row.personId]),
  );
  return reachedFrom(id, neighboursOf(relations, [...parentPairs(relations), ...couples, ...adoptions]));
}

function parentPairs({ parentLinks }: Relations): readonly Pair[] {
  return parentLinks.map(({ parentId, childId }): Pair => [parentId, childId]);
}

/** Pairs with somebody who is not on the chart join nobody. */
function neighboursOf(relations: Relations, pairs: readonly Pair[]): ReadonlyMap<string, readonly string[]> {
  const neighbours = new Map(relations.persons.map(({ id }): [string, string[]] => [id, []]));
  for (const [a, b] of pairs) {
    const [ofA, ofB] = [neighbours.get(a), neighbours.get(b)];
    if (ofA === undefined || ofB === undefined) continue;
    ofA.push(b);
    ofB.push(a);
  }
  return neighbours;
}

function reachedFrom(start: string, neighbours: ReadonlyMap<string, readonly string[]>): ReadonlySet<string> {
  const reached = new Set([start]);
  for (const id of reached) for (const next of neighbours.get(id) ?? []) reached.add(next);
  return reached;
}
