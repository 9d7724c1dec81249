import type { CardData } from "../document/types";

/** One line of a card, as the canvas, the preview, the PDF and the Word file show it. */
export interface CardFaceLine {
  /** "stacked" has the label above the value. A split address has two values, its label beside or above them. */
  readonly form: "inline" | "label-only" | "stacked" | "split-inline" | "split-stacked" | "name-only";
  /** Empty in the form "name-only". */
  readonly label: string;
  /** None in the form "label-only". */
  readonly values: readonly string[];
  /** The line that holds the person's name, or the memo. */
  readonly part?: "name" | "memo";
}

/** The lines of a card from top to bottom. `inlineRelationName` is the project's setting of that name. */
export function cardFaceLines(data: CardData, _inlineRelationName: boolean): readonly CardFaceLine[] {
  return data.name ? [{ form: "name-only", label: "", values: [data.name], part: "name" }] : [];
}
