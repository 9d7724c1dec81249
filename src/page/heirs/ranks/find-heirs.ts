/*
 * Settles who inherits from one decedent by searching the same stage up to several times. A plain
 * search asks all three ranks and picks the first that is occupied; on the roads katoku and isan
 * other rules then replace that choice. Except on katoku, further searches pass over heirs who may
 * have died before, and one more admits missing dates to see what they could change. An error in
 * any of these steps turns the whole result into a hold.
 */
import type { Relations } from "../../persons/model";
import { nearest } from "../descent/descent";
import { specialAdoptionEffects } from "../descent/special-adoption-effects";
import { mayHaveDiedBefore } from "../law/life";
import type { Places, Stage } from "../law/types";
import { findEstateHeirs } from "../old-law/estate";
import { findAscendants } from "./ascendants";
import { findDescendants } from "./descendants";
import { findDoubts, lacksData } from "./doubts";
import { unclearSameDayDeaths } from "./same-day";
import { findSiblings } from "./siblings";
import { withUnclearLives } from "./unclear-lives";

/** Who would inherit in which capacity, and whether that is certain. A rule that fails puts the stage on hold. */
export function findHeirs(relations: Relations, stage: Stage): Places {
  try {
    const found = search(relations, stage);
    // Here the heirs come straight from the candidates assessed in the stage, so neither
    // substitutes nor doubts are looked for.
    if (stage.road === "katoku") return found;
    const places = { ...found, ...findSubstitutes(relations, stage, found) };
    if (!lacksData(relations, stage)) return places;
    // This result only serves for comparison: the places of the first search stand, and findDoubts
    // adds nothing but doubts and a hold.
    const withThem = search(relations, { ...stage, admitsDoubtful: true });
    return { ...places, ...findDoubts(relations, stage, places, withThem) };
  } catch (error) {
    console.error("相続人の判定でエラーが発生しました。", error);
    // Starts from empty places, so that nothing found before the error survives as an heir.
    return { ...NO_PLACES, hold: { cause: "failure", names: [] } };
  }
}

/** What is known before anybody looked. */
export const NO_PLACES: Places = {
  descendants: new Map(),
  ascendants: new Map(),
  siblings: new Map(),
  estate: new Map(),
  heirs: new Set(),
  substitutes: new Set(),
  lastRank: 3,
  representedAdoptees: new Set(),
  rank: 0,
  doubts: new Map(),
  specialAdoptions: new Map(),
};

/** Those who follow may be unclear themselves. */
function findSubstitutes(
  relations: Relations,
  stage: Stage,
  { heirs, lastRank }: Places,
): Pick<Places, "substitutes" | "lastRank"> {
  const { day, passesOver = new Set() } = stage;
  const unclear = [...heirs].filter((id) => mayHaveDiedBefore(relations, id, day) && !passesOver.has(id));
  if (unclear.length === 0) return { substitutes: new Set(), lastRank };
  // Each round passes over at least one more person, so the recursion ends. If the only child may
  // have died before and the next search finds the parents, they become substitutes and lastRank
  // goes from 1 to 2.
  const withoutThem = { ...stage, passesOver: new Set([...passesOver, ...unclear]) };
  const next = search(relations, withoutThem);
  const further = findSubstitutes(relations, withoutThem, next);
  return { substitutes: new Set([...next.heirs, ...further.substitutes]), lastRank: further.lastRank };
}

function search(relations: Relations, stage: Stage): Places {
  const { places: descendants, diedSameDay } = findDescendants(relations, stage);
  const ascendants = findAscendants(relations, stage);
  const siblings = findSiblings(relations, stage);
  // The maps of later ranks stay in the places even when an earlier rank inherits; only the heirs
  // are limited to this rank.
  const rank = descendants.size > 0 ? 1 : ascendants.size > 0 ? 2 : siblings.size > 0 ? 3 : 0;
  // A sibling's further descendants have no word that tells their rank.
  const inSiblingsLines = [...siblings.values()].filter((place) => rank === 3 && place.pendingSameDeath);
  const sameDay = new Set([
    ...unclearSameDayDeaths(relations, stage, rank, diedSameDay),
    ...inSiblingsLines.map((place) => place.pendingSameDeathName),
  ]);
  // With rank 0 the index below is -1, so heirs stays empty, while lastRank becomes 3.
  const places = {
    ...NO_PLACES,
    descendants,
    ascendants,
    siblings,
    heirs: new Set([descendants, nearest(ascendants), siblings][rank - 1]?.keys()),
    rank,
    lastRank: rank || 3,
    specialAdoptions: specialAdoptionEffects(relations, stage.decedentId, stage.day),
    ...(sameDay.size > 0 && { hold: { cause: "sameDay", names: [...sameDay] } as const }),
  } satisfies Places;
  if (stage.road === "katoku") {
    return { ...places, heirs: new Set(stage.succession.candidateAssessments.map(({ personId }) => personId)) };
  }
  if (stage.road !== "isan") return withUnclearLives(relations, stage, places);
  const { estate, representedAdoptees } = findEstateHeirs(relations, stage, ascendants);
  // The first place gives the rank for the whole estate; an empty estate gives 0.
  const [first] = estate.values();
  const heirs = new Set(estate.keys());
  return withUnclearLives(relations, stage, { ...places, estate, representedAdoptees, heirs, rank: first?.rank ?? 0 });
}
