/*
 * Works out what adoptions say about a person's place: why one makes him no relative, what stays
 * doubtful about it, and through which parent an heir counts although he represents somebody else.
 * The reason is sought below the decedent, then above him, then among the siblings, and the first
 * place where the person is found settles it, even if it yields no reason. Obstacles on the way to
 * him are turned into message keys, which the judgment later weighs against the other rules.
 */
import type { Relations } from "../../persons/model";
import { cameBeforeAdoption, type Kin, kinOf, type Obstacle } from "../descent/descent";
import type { AdoptionNote, LostSibling, OutReason, Places, Stage } from "../law/types";
import { commonParents, kinBelowParents } from "../ranks/siblings";

/** What adoptions mean for the place of a person. */
export function adoptionNote(
  relations: Relations,
  stage: Stage,
  places: Places,
  id: string,
  lostSibling: LostSibling | undefined,
): AdoptionNote {
  // The headship passes whole and not by lines, so on that road even an heir has no parent to be
  // counted through.
  const representsSomebody = stage.road !== "katoku" && places.heirs.has(id);
  return {
    out: whyNoRelative(relations, stage, id, lostSibling),
    doubt: places.doubts.get(id),
    countedThrough: representsSomebody ? countedThrough(relations, stage, places, id) : undefined,
  };
}

/** Why an adoption makes no relative of somebody whom it would. Undefined for relatives, strangers and while a date is missing. */
function whyNoRelative(
  relations: Relations,
  stage: Stage,
  id: string,
  lostSibling: LostSibling | undefined,
): OutReason | undefined {
  const { decedentId } = stage;
  const below = kinOf(relations, stage, decedentId, "down").get(id);
  if (below !== undefined) return reasonBelow(relations, below, decedentId);
  const above = kinOf(relations, stage, decedentId, "up").get(id);
  if (above !== undefined) return above.obstacle && reasonAbove(above.obstacle, decedentId);
  if (lostSibling !== undefined) return lostSibling;
  // He may be below both parents of the decedent. One way without an obstacle makes him a
  // relative, so a reason is given only when each way is blocked, and then it is that of the
  // first. The test of `first` is needed because `every` is true of an empty list.
  const kin = kinBelowParents(relations, stage).flatMap((map) => map.get(id) ?? []);
  const [first] = kin;
  return first && kin.every(({ obstacle }) => obstacle) ? reasonBelow(relations, first, decedentId) : undefined;
}

const PARENTS_ADOPTION_ENDED = {
  男: "out.fathersAdoptionEnded",
  女: "out.mothersAdoptionEnded",
  不明: "out.parentsAdoptionEnded",
} as const;

function reasonBelow(relations: Relations, { through, obstacle }: Kin, decedentId: string): OutReason | undefined {
  if (obstacle === undefined) return undefined;
  // `below` tells how far under the adoptee the person stands: at 0 the ended adoption was his
  // own, at 1 that of his parent, whose sex picks the key, and from 2 on that of a remoter
  // ancestor.
  const { kind, adopteeId, below } = obstacle;
  switch (kind) {
    case "dissolved":
      if (below === 0) return through === decedentId ? "out.adoptionEnded" : "out.noHeir";
      return below === 1
        ? PARENTS_ADOPTION_ENDED[relations.person(adopteeId)?.sex ?? "不明"]
        : "out.ancestorsAdoptionEnded";
    case "notYetEffective":
      return "out.adoptionLater";
    case "madeTooLate":
      return "out.bornBeforeAdoption";
    case "dateMissing":
      return undefined;
  }
}

function reasonAbove({ kind, adopteeId }: Obstacle, decedentId: string): OutReason | undefined {
  switch (kind) {
    case "dissolved":
      return adopteeId === decedentId ? "out.adoptionEnded" : "out.ascendantsAdoptionEnded";
    case "notYetEffective":
      return "out.adoptionLater";
    case "madeTooLate":
      return "out.ascendantsAdoptionAfterBirth";
    case "dateMissing":
      return undefined;
  }
}

/** The name of the parent through whom an heir is a relative although he represents another, who was adopted after he had come. */
function countedThrough(relations: Relations, stage: Stage, places: Places, id: string): string | undefined {
  const isInSiblingsLine = places.rank === 3 && !places.estate.has(id);
  const place = places.estate.get(id) ?? (isInSiblingsLine ? places.siblings : places.descendants).get(id);
  for (const line of place?.lines ?? []) {
    // Lines leave out the decedent and begin with his child or sibling. In [child, grandchild] the
    // parent is the child and `at(-3)` is undefined, so the decedent stands in as grandparent, or
    // in a sibling's line the common parents. A line of one person represents nobody and is
    // skipped.
    const [grandparentId, parentId] = [line.at(-3), line.at(-2)];
    if (parentId === undefined) continue;
    const tops = isInSiblingsLine ? commonParents(relations, stage, line[0]!) : [stage.decedentId];
    const grandparents = grandparentId === undefined ? tops : [grandparentId];
    if (!cameBeforeAdoption(relations, stage, grandparents, parentId, id)) continue;
    const kin = tops.flatMap((top) => kinOf(relations, stage, top, "down").get(id) ?? []);
    const way = kin.find(({ obstacle }) => obstacle === undefined);
    return relations.person(way?.through ?? "")?.name ?? "";
  }
  // Undefined means that no line calls for the remark. An empty string means that one does, but
  // that no name can be given.
  return undefined;
}
