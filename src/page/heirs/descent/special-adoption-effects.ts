import { generationsFrom, relationsToDecedent } from "../../persons/kinship";
import { spousesAt } from "../../persons/marriages";
import type { Day, Relations } from "../../persons/model";
import type { SpecialAdoptionEffect } from "../law/types";
import {
  hasLinksInDoubt,
  type LegalLinks,
  legalLinks,
  linksInStage,
  type Pair,
  unrecognizedLinks,
  without,
} from "./legal-links";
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
    const { state, isEarlierAdopter } = assessment;
    const { others, related } = acrossLink(relations, decedentId, day, assessment);
    for (const id of others) {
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

/** Who would be a blood relative of the decedent, had a father recognised his child. */
export function unrecognizedRelatives(relations: Relations, decedentId: string, day: Day): ReadonlySet<string> {
  const found = unrecognizedLinks(relations).flatMap((link) => {
    const { others, related } = acrossLink(relations, decedentId, day, link);
    return [...others].filter((id) => !related.has(id) && !isSpouseAt(relations, id, decedentId, day));
  });
  return new Set(found);
}

const STRENGTH = { severed: 0, preserved: 1, review: 2 };
const NOBODY: ReadonlySet<string> = new Set();

function nearerByDoubtfulLinks(relations: Relations, decedentId: string, day: Day): ReadonlySet<string> {
  const [words, wordsAtMost] = [false, true].map((admitsDoubtful) =>
    relationsToDecedent(linksInStage(relations, { day, admitsDoubtful }), decedentId, day),
  );
  return new Set([...wordsAtMost!.keys()].filter((id) => wordsAtMost!.get(id) !== words!.get(id)));
}

/**
 * Whom a link between parent and child would tie to the decedent: nobody when both stand on one side of it. And who is related
 * to him without it.
 */
function acrossLink(relations: Relations, decedentId: string, day: Day, link: Pair) {
  const links = without(legalLinks(relations, day), [link]);
  const family = bloodRelatives(links, link.parentId);
  const descendants = new Set(generationsFrom(link.childId, links.childrenOf).keys());
  const isInFamily = family.has(decedentId);
  if (isInFamily === descendants.has(decedentId)) return { others: NOBODY, related: NOBODY };
  return { others: isInFamily ? descendants : family, related: bloodRelatives(links, decedentId) };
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
