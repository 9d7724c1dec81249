import { groupBy } from "../../base/group-by";
import { pixelAlignCoordinate } from "../shifts";
import type { Family, Leaf } from "./family";

/** A straight line into a band keeps so far from its ends. */
const BAND_CLEARANCE = 6;

/**
 * Families that lead to one child share the edge of its card: each gets an equal band, from the top in the order of the
 * stems or, where a leaf makes a detour, of that, and its leaf ends in the middle or goes straight on from the stem.
 * True when that moved any.
 */
export function shareEdges(families: readonly Family[]): boolean {
  let isMoved = false;
  const arrivals = families.flatMap((family) => family.leaves.map((leaf) => ({ family, leaf })));
  for (const group of groupBy(arrivals, ({ leaf }) => leaf.childId).values()) {
    const height = group[0]!.leaf.box.height / group.length;
    const arrival = ({ family, leaf }: (typeof group)[number]) => leaf.detour?.y ?? family.stem.y;
    for (const [place, { family, leaf }] of group.toSorted((a, b) => arrival(a) - arrival(b)).entries()) {
      const top = leaf.box.top + place * height;
      leaf.band = { top, bottom: top + height };
      const y = goesStraight(family, leaf, group.length > 1) ? family.stem.y : pixelAlignCoordinate(top + height / 2);
      isMoved ||= y !== leaf.y;
      leaf.y = y;
    }
  }
  return isMoved;
}

function goesStraight({ stem }: Family, { straightWithin, band, detour }: Leaf, isShared: boolean): boolean {
  if (straightWithin === undefined || detour !== undefined) return false;
  const beyond = isShared ? -BAND_CLEARANCE : straightWithin;
  return stem.y >= pixelAlignCoordinate(band.top) - beyond && stem.y <= pixelAlignCoordinate(band.bottom) + beyond;
}
