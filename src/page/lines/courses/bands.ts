import { groupBy } from "../../base/group-by";
import { PITCH_Y } from "../../base/paper-geometry";
import { pixelAlignCoordinate } from "../shifts";
import type { Family, Leaf } from "./family";
import { placeOnSheet } from "./gaps";

/** A straight line into a band keeps so far from its ends. */
const BAND_CLEARANCE = 6;
/** Other lines at least so far. */
const BAND_EDGE = 4;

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
      const middle = pixelAlignCoordinate(top + height / 2);
      const goesOn = (stemY: number) => goesStraight(stemY, leaf, group.length > 1);
      const { stem } = family;
      leaf.usualY = goesOn(stem.usualY) ? stem.usualY : middle;
      const y = goesOn(stem.y) ? stem.y : placeOnSheet(middle, PITCH_Y, (y) => isInBand(leaf, y));
      isMoved ||= y !== leaf.y;
      leaf.y = y;
    }
  }
  return isMoved;
}

/** Two leaves to one child stay apart. */
export function isInBand({ band }: Leaf, y: number): boolean {
  return y >= band.top + BAND_EDGE && y <= band.bottom - BAND_EDGE;
}

function goesStraight(stemY: number, { straightWithin, band, detour }: Leaf, isShared: boolean): boolean {
  if (straightWithin === undefined || detour !== undefined) return false;
  const beyond = isShared ? -BAND_CLEARANCE : straightWithin;
  return stemY >= pixelAlignCoordinate(band.top) - beyond && stemY <= pixelAlignCoordinate(band.bottom) + beyond;
}
