import type { CardBox } from "../card-box";
import type { LinePlan } from "../plan";

/** Left of a column of cards, so many px are missing for the lines that stand there. */
export interface MissingRoom {
  /** Where the cards of the column begin. */
  readonly left: number;
  readonly px: number;
}

/** How much further right each column would have to stand, with all columns behind it. The boxes are given by person ID. */
export function missingRoom(_plan: LinePlan, _boxes: ReadonlyMap<string, CardBox>): readonly MissingRoom[] {
  return [];
}
