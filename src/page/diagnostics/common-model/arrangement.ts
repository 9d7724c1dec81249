/*
 * Describes the arrangement of a project as lists of short texts and has them worked out from both
 * models for comparison. Persons are grouped into families first, and the lists are then read off
 * those families. Most lists are sorted, so that they differ only when the relations do; where
 * order itself matters to the arrangement, it is kept.
 */
import { isCardPinned } from "../../canvas/pins";
import { currentDocument } from "../../document/store";
import { childrenOf, coParentsOf, coupleOf, familiesOf, type Relative, rootsOf } from "../../layout/family";
import type { Relations } from "../../persons/model";
import { compareWithCommonRows } from "../inspection/common-comparison";

/** Whether the common model of the open project would give the same arrangement. */
export function ensureLayoutStatus(document = currentDocument(), at = new Date().toISOString()) {
  const comparison = compareWithCommonRows(document, "自動整列", comparedArrangement, at);
  return { ...comparison, relationshipWriteBack: false, positionWriteBackOnExecute: true };
}

/** All that the arrangement depends on. Here former spouses are nobody's relatives. */
function comparedArrangement(relations: Relations) {
  // One current row on either card is enough to keep a marriage, and a row may be missing on one
  // side. Former marriages must go before the families are formed, or they would join two
  // components.
  const marriages = relations.marriages.filter(({ rowOnA, rowOnB }) =>
    [rowOnA, rowOnB].some((row) => row?.status === "current"),
  );
  const families = familiesOf({ ...relations, marriages });
  // Gives one text for each person across all families, sorted so that the order of persons does
  // not count.
  const perPerson = (textOf: (person: Relative) => string) => families.flat().map(textOf).sort();
  const linked = (relativesOf: (person: Relative) => Iterable<Relative>) =>
    perPerson((person) => `${person.id}:${sortedIds(relativesOf(person))}`);

  // The set in adjacency names a person once who is both spouse and co-parent. Components stay
  // unsorted and carry their place, so another order of families is a difference.
  return {
    spouses: linked(({ spouses }) => spouses.keys()),
    parents: linked(({ parents }) => parents),
    children: linked(({ children }) => children),
    coParents: linked((person) => coParentsOf(person).keys()),
    adjacency: linked(
      (person) =>
        new Set([...person.spouses.keys(), ...coParentsOf(person).keys(), ...person.children, ...person.parents]),
    ),
    components: families.map((family, place) => `${place}:${sortedIds(family)}`),
    roots: families.map((family) => `${sortedIds(family)}:${ids(rootsOf(family))}`).sort(),
    primaryPartners: perPerson(({ id, partner }) => `${id}:${partner?.id ?? ""}`),
    childOrder: perPerson((person) => {
      // The IDs of the children are joined without sorting by ID, because their order is what is
      // compared here.
      const children = childrenOf(coupleOf(person)).toSorted((a, b) => a.order - b.order);
      return `${person.id}+${person.partner?.id ?? ""}:${ids(children)}`;
    }),
    pinnedCards: relations.persons
      .filter(({ data }) => isCardPinned({ dataset: data }))
      .map(({ id }) => id)
      .sort(),
  };
}

/**
 * For relatives whose order means nothing; ids keeps the order it is given.
 */
function sortedIds(persons: Iterable<Relative>): string {
  return [...persons]
    .map(({ id }) => id)
    .sort()
    .join(",");
}

function ids(persons: readonly Relative[]): string {
  return persons.map(({ id }) => id).join(",");
}
