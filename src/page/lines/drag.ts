import type { RelationshipLayout } from "../document/types";
import type { LineHit } from "./hit-test";
import type { LineShift } from "./line";
import { pixelAlignCoordinate, RELATIONSHIP_CARD_LINE_GAP_PX, withGapExtra, withShift } from "./shifts";

/** The way in which a drag moves what the press took; none when it only selects. */
export function dragDirection(hit: LineHit): "sideways" | "up-and-down" | undefined {
  if (hit.end !== undefined) return "sideways";
  const shift = shiftOf(hit);
  return shift && (shift.field === "dy" ? "up-and-down" : "sideways");
}

/** The layout when the pointer is so many canvas px away from the press; the same layout when that moves nothing. */
export function draggedLayout(
  layout: RelationshipLayout,
  hit: LineHit,
  { dx, dy }: { readonly dx: number; readonly dy: number },
): RelationshipLayout {
  const { line, end } = hit;
  if (end !== undefined) {
    // To the right is away from the parent, and towards the child.
    const wider = pixelAlignCoordinate(end === "start" ? dx : -dx);
    return wider === 0
      ? layout
      : withGapExtra(layout, line.key, end, line.gaps[end]! - RELATIONSHIP_CARD_LINE_GAP_PX + wider);
  }
  const shift = shiftOf(hit);
  return shift === undefined ? layout : withShift(layout, shift, shift.value + (shift.field === "dy" ? dy : dx));
}

/** A bent line moves only where it runs up and down. */
function shiftOf({ line: { shift }, axis }: LineHit): LineShift | undefined {
  return shift?.field === "elbowDx" && axis !== "vertical" ? undefined : shift;
}
