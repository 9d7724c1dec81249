import { generationsFrom, relationsToDecedent } from "../../persons/kinship";
import { spousesAt } from "../../persons/marriages";
import type { Day, Relations } from "../../persons/model";
import type { SpecialAdoptionEffect } from "../law/types";
import { hasLinksInDoubt, type LegalLinks, legalLinks, linksInStage, without } from "./legal-links";
import { specialAdoptionsAt, specialAdoptionText } from "./special-adoption";

/**
 * Whom the decedent of an inheritance starting on `day` is related to only through a link that a special adoption ended,
 * kept or left in doubt, by person ID. A doubt also concerns relatives to whom the link would make him nearer.
 */
export function specialAdoptionEffects(
  relations: Relations,
  decedentId: string,
  day: Day,
): ReadonlyMap<string, SpecialAdoptionEffect> {
  const effects = new Map<string, SpecialAdoptionEffect>();
  if (relations.person(decedentId) === undefined) return effects;
  const mayBeNearer = hasLinksInDoubt(relations, day) ? nearerByDoubtfulLinks(relations, decedentId, day) : NOBODY;
  for (const assessment of specialAdoptionsAt(relations, day)) {
    const { parentId, childId, state, isEarlierAdopter } = assessment;
    const links = without(legalLinks(relations, day), [assessment]);
    const family = bloodRelatives(links, parentId);
    const descendants = new Set(generationsFrom(childId, links.childrenOf).keys());
    if (family.has(decedentId) === descendants.has(decedentId)) continue;

    const related = bloodRelatives(links, decedentId);
    for (const id of family.has(decedentId) ? descendants : family) {
      const known = effects.get(id);
      if (related.has(id) && !(state === "review" && mayBeNearer.has(id))) continue;
      if (isSpouseAt(relations, id, decedentId, day)) continue;
      if (known !== undefined && STRENGTH[known.state] >= STRENGTH[state]) continue;
      const message = specialAdoptionText(assessment);
      effects.set(id, { state, message, ...(isEarlierAdopter && { isEarlierAdopter }) });
    }
  }
  return effects;
}

const STRENGTH = { severed: 0, preserved: 1, review: 2 };
const NOBODY: ReadonlySet<string> = new Set();

function nearerByDoubtfulLinks(relations: Relations, decedentId: string, day: Day): ReadonlySet<string> {
  const [words, wordsAtMost] = [false, true].map((admitsDoubtful) =>
    relationsToDecedent(linksInStage(relations, { day, admitsDoubtful }), decedentId, day),
  );
  return new Set([...wordsAtMost!.keys()].filter((id) => wordsAtMost!.get(id) !== words!.get(id)));
}

/** The person, all ancestors and all their descendants. The way never leads from a child up to the other parent. */
function bloodRelatives(links: LegalLinks, id: string): ReadonlySet<string> {
  const relatives = new Set(generationsFrom(id, links.parentsOf).keys());
  for (const relative of relatives) for (const child of links.childrenOf(relative)) relatives.add(child.personId);
  return relatives;
}

function isSpouseAt(relations: Relations, id: string, decedentId: string, day: Day): boolean {
  return spousesAt(relations, decedentId, day).includes(id);
}
