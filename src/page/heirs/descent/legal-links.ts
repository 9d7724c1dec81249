import { getOrCompute, rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import type { Day, Relations } from "../../persons/model";
import { isUnrecognizedLink } from "../law/recognition";
import type { Stage } from "../law/types";
import { specialAdoptionsAt } from "./special-adoption";

/** Persons and their relations, without the links between parent and child that the law does not know. */
export type LegalLinks = Pick<
  Relations,
  "persons" | "person" | "marriageRows" | "spousesOf" | "childrenOf" | "parentsOf"
>;

/**
 * The links that count in an inheritance starting on `day`: not those to a father who did not recognise the child, nor those
 * that a special adoption ended, or may have ended. Whether an ordinary adoption was in force is another question.
 */
export function legalLinks(relations: Relations, day: Day): LegalLinks {
  return linksInStage(relations, { day });
}

/** The same for a stage, which may try out what the links in doubt would change. */
export function linksInStage(
  relations: Relations,
  { day, admitsDoubtful = false }: Pick<Stage, "day" | "admitsDoubtful">,
): LegalLinks {
  return getOrCompute(linksByDay(relations), `${day}|${admitsDoubtful}`, () => {
    const ended = specialAdoptionsAt(relations, day).filter(
      ({ state }) => state === "severed" || (state === "review" && !admitsDoubtful),
    );
    return without(relations, [...unrecognizedLinks(relations), ...ended]);
  });
}

/** Whether a special adoption may have ended some link by `day`, and the data cannot tell. */
export function hasLinksInDoubt(relations: Relations, day: Day): boolean {
  return specialAdoptionsAt(relations, day).some(({ state }) => state === "review");
}

export interface Pair {
  readonly parentId: string;
  readonly childId: string;
}

const linksByDay = rememberFor((_: Relations) => new Map<string, LegalLinks>());

/** Those to a father who did not recognise the child. */
export const unrecognizedLinks = rememberFor((relations: Relations): readonly Pair[] =>
  relations.parentLinks.filter((link) => isUnrecognizedLink(relations, link)),
);

/** The same links except those between these parents and children. */
export function without(links: LegalLinks, pairs: readonly Pair[]): LegalLinks {
  if (pairs.length === 0) return links;
  const { persons, person, marriageRows, spousesOf } = links;
  const lostChildren = groupBy(pairs, (pair) => pair.parentId);
  const lostParents = groupBy(pairs, (pair) => pair.childId);
  return {
    persons,
    person,
    marriageRows,
    spousesOf,
    childrenOf: (id) => {
      const lost = lostChildren.get(id);
      const rows = links.childrenOf(id);
      return lost === undefined ? rows : rows.filter((row) => lost.every((pair) => pair.childId !== row.personId));
    },
    parentsOf: (id) => {
      const lost = lostParents.get(id);
      const rows = links.parentsOf(id);
      return lost === undefined ? rows : rows.filter((row) => lost.every((pair) => pair.parentId !== row.personId));
    },
  };
}
