import { relationIsDescendant } from "../../persons/kinship";
import type { Relations } from "../../persons/model";
import { hasLinksInDoubt } from "../descent/legal-links";
import { linkWeight } from "../descent/link-weight";
import { relationWords } from "../descent/relation-words";
import { buildAssessmentMap } from "../descent/special-adoption-effects";
import { addUp, divideDownLines } from "../law/division";
import { formatForm2Fraction, WHOLE } from "../law/fractions";
import type { AscendantPlace, Hold, Places, Stage } from "../law/types";
import { findEstateHeirs } from "../old-law/estate";
import { buildRank1CandidateInfoMap } from "./descendants";
import { buildAscendantCandidateInfoMap, buildRank3CandidateInfoMap } from "./other-ranks";
import { type AdoptionNotes, addNote } from "./representation";
import { collectSameDeathHoldInfo } from "./same-day";

/** Who would inherit in which capacity, and whether that is certain. A rule that fails puts the stage on hold. */
export function findHeirs(relations: Relations, stage: Stage): Places {
  try {
    const places = search(relations, stage);
    if (places.hold !== undefined || stage.road === "katoku") return places;
    const hold = findDoubt(relations, stage, places);
    return hold === undefined ? places : { ...places, hold };
  } catch (error) {
    console.error("相続人の判定でエラーが発生しました。", error);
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
  representedAdoptees: new Set(),
  rank: 0,
  notes: new Map(),
  specialAdoptions: new Map(),
};

function search(relations: Relations, stage: Stage): Places {
  const notes: AdoptionNotes = new Map();
  const { places: descendants, diedSameDay } = buildRank1CandidateInfoMap(relations, stage, notes);
  const ascendants = buildAscendantCandidateInfoMap(relations, stage, notes);
  const siblingNotes: AdoptionNotes = new Map();
  const siblings = buildRank3CandidateInfoMap(relations, stage, siblingNotes);
  const rank = descendants.size > 0 ? 1 : ascendants.size > 0 ? 2 : siblings.size > 0 ? 3 : 0;
  // The children of a 婿養子 and the decedent are her own and her 甥姪. While descendants inherit, only the first matters.
  const words = relationWords(relations, stage.decedentId, stage.day);
  for (const [id, note] of siblingNotes) {
    if (rank !== 1 || !relationIsDescendant(words.get(id) ?? "")) addNote(notes, id, note);
  }
  // A sibling's further descendants have no word that tells their rank.
  const inSiblingsLines = [...siblings.values()].filter((place) => rank === 3 && place.pendingSameDeath);
  const sameDay = new Set([
    ...collectSameDeathHoldInfo(relations, stage, rank, diedSameDay),
    ...inSiblingsLines.map((place) => place.pendingSameDeathName),
  ]);
  const places: Places = {
    ...NO_PLACES,
    descendants,
    ascendants,
    siblings,
    heirs: new Set([descendants, nearest(ascendants), siblings][rank - 1]?.keys()),
    rank,
    notes,
    specialAdoptions: buildAssessmentMap(relations, stage.decedentId, stage.day),
    ...(sameDay.size > 0 && { hold: { cause: "sameDay", names: [...sameDay] } }),
  };
  if (stage.road === "katoku") {
    return { ...places, heirs: new Set(stage.succession.candidateAssessments.map(({ personId }) => personId)) };
  }
  if (stage.road !== "isan") return places;
  const { estate, representedAdoptees } = findEstateHeirs(relations, stage, notes);
  const [first] = estate.values();
  return { ...places, estate, representedAdoptees, heirs: new Set(estate.keys()), rank: first?.rank ?? 0 };
}

function nearest(ascendants: ReadonlyMap<string, AscendantPlace>): ReadonlyMap<string, AscendantPlace> {
  const generation = Math.min(...[...ascendants.values()].map((place) => place.generation));
  return new Map([...ascendants].filter(([, place]) => place.generation === generation));
}

/** Those who would inherit, or more, if what is doubtful were so: then nobody's share is certain. */
function findDoubt(relations: Relations, stage: Stage, places: Places): Hold | undefined {
  const isDoubtful =
    hasLinksInDoubt(relations, stage.day) || [...places.notes.values()].some((note) => note.doubt !== undefined);
  if (!isDoubtful) return undefined;
  const withThem = search(relations, { ...stage, admitsDoubtful: true });
  const claimOf = claimsIn(relations, stage, places);
  const possibleClaimOf = claimsIn(relations, stage, withThem);
  const undecided = [...withThem.heirs].filter((id) => possibleClaimOf(id) !== claimOf(id));
  if (undecided.length === 0) return undefined;
  return { cause: "undecided", names: undecided.map((id) => relations.person(id)?.name || id) };
}

/** In which lines each person inherits and how much of them, to compare; empty for somebody who does not. */
function claimsIn(relations: Relations, { decedentId }: Stage, places: Places): (id: string) => string {
  const { heirs, rank, descendants, siblings, estate } = places;
  const lines = [...descendants.values()].flatMap((place) => place.lines);
  const parts = addUp(divideDownLines(lines, WHOLE, decedentId, (...link) => linkWeight(relations, ...link)));
  const shares = new Map([...parts].map(([id, share]) => [id, formatForm2Fraction(share)]));
  const linesTo = (id: string) => {
    if (estate.has(id)) return estate.get(id)?.lineCount;
    if (rank === 3) return siblings.get(id)?.branches;
    if (rank !== 1) return undefined;
    const heads = descendants.get(id)?.paths.map((path) => path.branchKey) ?? [];
    return [heads.toSorted(), shares.get(id)];
  };
  return (id) => (heirs.has(id) ? JSON.stringify([rank, linesTo(id)]) : "");
}
