import "./sheets.css";
import { element, textsIn } from "../../base/elements";
import { type Box, type Place, pageOrigins } from "../../base/paper-geometry";
import { cardElement } from "../../canvas/card-elements";
import { cardFace } from "../../canvas/card-face-view";
import { fittedSpacing } from "../../canvas/fit";
import { shownInheritance } from "../../canvas/inheritance-value";
import type { CoveredCharacter } from "../../canvas/masks/covered-text";
import { personIdOf } from "../../document/cards";
import { currentDocument } from "../../document/store";
import type { PaperMargins } from "../../document/types";
import type { RelationshipLine } from "../../lines/line";
import { type ChartPicture, type PicturedCard, seenBox } from "../chart-picture";
import { pagesUnder } from "../used-pages";
import { drawLines, drawObject, placeOn, reachOf } from "./objects";

/** An A4 sheet for each page, row by row. What reaches into several pages stands on each of their sheets. */
export function buildSheets({ pages, cards, lines, objects }: ChartPicture): readonly HTMLElement[] {
  const sheets = pageOrigins(pages).map((page) => ({
    page,
    lines: [] as RelationshipLine[],
    content: [] as Element[],
  }));
  const sheetsUnder = (box: Box) => pagesUnder(box, pages).map((page) => sheets[page]!);
  for (const line of lines) for (const sheet of sheetsUnder(reachOf(line))) sheet.lines.push(line);
  for (const card of cards) for (const { page, content } of sheetsUnder(card.box)) content.push(drawCard(card, page));
  for (const object of objects) {
    for (const { page, content } of sheetsUnder(seenBox(object))) content.push(drawObject(object, page));
  }
  const { margins } = currentDocument().paper;
  return sheets.map(({ page, lines, content }) => {
    const overlay = lines.length === 0 ? [] : [drawLines(lines, page)];
    return element("div", { class: "preview-sheet" }, marginGuide(margins), ...overlay, ...content);
  });
}

/** What a calculation leaves on paper: the decedent's colour, and that of an heir who has died, with his red name. */
const PRINTED_MARKS: ReadonlySet<string> = new Set([
  "inheritance-decedent-highlight",
  "inheritance-post-death-name-red",
  "succession-post-death-name-red",
]);

/** The face of the canvas without marks of the moment. */
function drawCard({ card, box, covered, lineStarts }: PicturedCard, page: Place): HTMLElement {
  const personId = personIdOf(card);
  const marks = (shownInheritance().highlights.get(personId) ?? "")
    .split(" ")
    .filter((mark) => PRINTED_MARKS.has(mark));
  const face = cardFace(card.dataset, currentDocument().display.inlineRelationName);
  for (const [index, text] of textsIn(face).entries()) layOut(text, lineStarts[index] ?? [], covered[index] ?? []);
  const drawn = element(
    "div",
    { class: ["person", "preview-person", ...marks].join(" "), "data-ledger-id": personId },
    face,
  );
  const { scrollWidth, clientWidth } = cardElement(personId)!;
  Object.assign(drawn.style, placeOn(page, box), {
    width: card.style.width,
    height: `${box.height}px`,
    padding: fittedSpacing(card.dataset),
    // What the card's edge does not cut on the canvas stays whole in wider letters too.
    overflow: scrollWidth > clientWidth ? "" : "visible clip",
  });
  return drawn;
}

/**
 * Lines begin where they do on the canvas, though letters can be wider or narrower on paper. A character that is not
 * visible keeps its room, but is in no PDF file.
 */
function layOut(text: Text, lineStarts: readonly number[], covered: readonly CoveredCharacter[]): void {
  const breaks = lineStarts.map((from) => ({ from, to: from }));
  // From the end, so that the places before stay right; a line begins before a character of the same place.
  for (const { from, to } of [...covered, ...breaks].sort((a, b) => b.from - a.from || b.to - a.to)) {
    const rest = text.splitText(from);
    const part = from === to ? element("br") : element("span", { class: "covered" }, rest.data.slice(0, to - from));
    rest.deleteData(0, to - from);
    rest.before(part);
  }
}

/** Tells other programs where the margins run. Nobody sees it. */
function marginGuide({ left, top, right, bottom }: PaperMargins): HTMLElement {
  const guide = element("div", { class: "preview-margin-guide" });
  Object.assign(guide.style, {
    left: `${left}mm`,
    top: `${top}mm`,
    width: `${Math.max(0, 210 - left - right)}mm`,
    height: `${Math.max(0, 297 - top - bottom)}mm`,
  });
  return guide;
}
