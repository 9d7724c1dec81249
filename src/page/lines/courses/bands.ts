import { groupBy } from "../../base/group-by";
import { pixelAlignCoordinate } from "../shifts";
import type { Family, Leaf } from "./family";

/** A straight line into a band keeps so far from its ends. */
const BAND_CLEARANCE = 6;

/**
 * Families that lead to one child share the edge of its card: each gets an equal band, from the top in the order of the
 * stems, and its leaf ends in the middle or goes straight on from the stem.
 */
export function shareEdges(families: readonly Family[]): void {
  const arrivals = families.flatMap((family) => family.leaves.map((leaf) => ({ family, leaf })));
  for (const group of groupBy(arrivals, ({ leaf }) => leaf.childId).values()) {
    const height = group[0]!.leaf.box.height / group.length;
    for (const [place, { family, leaf }] of group.toSorted((a, b) => a.family.stem.y - b.family.stem.y).entries()) {
      const top = leaf.box.top + place * height;
      leaf.band = { top, bottom: top + height };
      leaf.y = goesStraight(family, leaf, group.length > 1) ? family.stem.y : pixelAlignCoordinate(top + height / 2);
    }
  }
}

function goesStraight({ stem }: Family, { straightWithin, band }: Leaf, isShared: boolean): boolean {
  if (straightWithin === undefined) return false;
  const beyond = isShared ? -BAND_CLEARANCE : straightWithin;
  return stem.y >= pixelAlignCoordinate(band.top) - beyond && stem.y <= pixelAlignCoordinate(band.bottom) + beyond;
}
