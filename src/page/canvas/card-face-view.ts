/*
 * Turns the data of a card into the elements that show its text. cardFaceLines decides which lines
 * there are and in which form; drawLine builds the spans that the form calls for, and lineClasses
 * picks the classes for that same form. No state is kept between calls, so card-size.ts can build
 * copies of a card just to measure them.
 */
import { element } from "../base/elements";
import type { CardData } from "../document/types";
import { numberOf } from "../document/values";
import { type CardFaceLine, cardFaceLines } from "../persons/card-face";

/** The text block of a card, shifted as the user shifted it. */
export function cardFace(data: CardData, inlineRelationName: boolean): HTMLElement {
  const face = element("div", { class: "meta" }, ...cardFaceLines(data, inlineRelationName).map(drawLine));
  const left = numberOf(data.textOffsetLeft) ?? 0;
  const top = numberOf(data.textOffsetTop) ?? 0;
  // Padding cannot be negative, so a shift to the left is dropped. A margin can be: a top of -5
  // draws the text 5px higher.
  if (left > 0) face.style.paddingLeft = `${left}px`;
  if (top !== 0) face.style.marginTop = `${top}px`;
  return face;
}

function drawLine(line: CardFaceLine): HTMLElement {
  const { form, label, values, part } = line;
  // A missing value becomes empty text, so a split line with one value still gets both of its
  // spans.
  const [first = "", second = ""] = values;
  const content: HTMLElement[] = [];
  if (form !== "name-only") content.push(drawText("legal-label", label));
  if (form === "inline" || form === "split-inline") content.push(drawText("legal-spacer", "\u3000"));
  if (form === "split-inline" || form === "split-stacked") {
    const parts = [
      drawText("legal-value legal-address-value-primary", first),
      drawText("legal-value legal-address-value-secondary", second),
    ];
    content.push(element("span", { class: "legal-address-values" }, ...parts));
  } else if (form !== "label-only") {
    // Inline, stacked and name-only lines end up here and show their first value alone.
    content.push(drawText("legal-value", first));
  }
  return element("div", { class: lineClasses(line), "data-face-part": part === "name" && part }, ...content);
}

function drawText(className: string, text: string): HTMLElement {
  return element("span", { class: className }, text);
}

/** Labels that take no more room than they need. */
const COMPACT_LABELS: ReadonlySet<string> = new Set([
  "続柄",
  "出生",
  "入夫婚姻",
  "隠居",
  "入夫の離婚",
  "死亡",
  "婚姻",
  "離婚",
  "縁組",
  "離縁",
  "被相続人",
  "氏名",
  "（被相続人）",
]);

function lineClasses({ form, label, part }: CardFaceLine): string {
  // Without a default, a new form needs its own case here. 住所 becomes "legal-line address-inline"
  // when inline, but "legal-line stacked" when stacked.
  switch (form) {
    case "inline":
    case "label-only":
      if (COMPACT_LABELS.has(label)) return "legal-line compact-inline";
      return label === "住所" || label === "本籍" ? "legal-line address-inline" : "legal-line";
    case "stacked":
      return "legal-line stacked";
    case "split-inline":
      return "legal-line address-inline split-address";
    case "split-stacked":
      return "legal-line stacked split-address";
    case "name-only":
      return part === "memo" ? "legal-line name-only-line memo-line" : "legal-line name-only-line";
  }
}
