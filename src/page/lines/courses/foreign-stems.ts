import { PITCH_Y } from "../../base/paper-geometry";
import { isInBand } from "./bands";
import type { Family } from "./family";
import { type Area, fieldOf } from "./field";
import { gapAt } from "./gaps";

/** A leaf less than this below or above a stem seems to go on from it, */
const APART = 8;
/** unless the stem ends so long before it. */
const BEFORE = 12;

interface Stem extends Area {
  readonly family: Family;
}

/** Moves leaves, within their bands, that would seem to go on from the stem of another family. True when it moved any. */
export function leaveForeignStems(families: readonly Family[]): boolean {
  let isMoved = false;
  const stems = fieldOf(
    families.map((family): Stem => {
      const { stem, x } = family;
      const [left, right] = [Math.min(stem.x, x), Math.max(stem.x, x) + BEFORE];
      return { family, left, right, top: stem.y - APART, bottom: stem.y + APART };
    }),
  );
  for (const family of families) {
    for (const leaf of family.leaves) {
      if (leaf.dy !== 0) continue;
      const left = leaf.detour?.x ?? family.x;
      const stemsAt = (y: number) =>
        stems.in({ left, right: leaf.box.left, top: y, bottom: y }).filter((stem) => stem.family !== family);
      const places = stemsAt(leaf.y).flatMap(({ top, bottom }) => [top, bottom]);
      const free = places.filter((y) => isInBand(leaf, y) && !gapAt(y, PITCH_Y) && stemsAt(y).length === 0);
      if (free.length === 0) continue;
      leaf.y = free.reduce((a, b) => (Math.abs(a - leaf.y) <= Math.abs(b - leaf.y) ? a : b));
      isMoved = true;
    }
  }
  return isMoved;
}
