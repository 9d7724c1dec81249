import { charactersOf } from "../../base/characters";
import { byId, textsIn } from "../../base/elements";
import { type Box, isTouching, middleOf, type Place } from "../../base/paper-geometry";
import { cardElement, cardSize } from "../../canvas/card-elements";
import { isCardHidden, personIdOf, placeOf } from "../../document/cards";
import { currentDocument } from "../../document/store";
import { relationshipLines } from "../../lines/chart-lines";
import { annotationsInDrawingOrder } from "../drawn";
import type { Stroke } from "../line-shapes";

/** Pixels of the picture for each canvas px. */
const RASTERIZED_IMAGE_SCALE = 2;

/**
 * A part of the chart as a PNG picture in a data URL: black lines and the texts of the cards on nothing. What the user
 * hid is left out, and so is what a card, a white background or a mask covers. An error has a text for the user.
 */
export function createRasterizedPng(frame: Box): string {
  // Everything is measured before anything is drawn: the page is then laid out once.
  const cards = cardsWithin(frame);
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(frame.width * RASTERIZED_IMAGE_SCALE));
  canvas.height = Math.max(1, Math.round(frame.height * RASTERIZED_IMAGE_SCALE));
  const surface = canvas.getContext("2d");
  if (surface === null) throw new Error("画像作成用の描画領域を準備できませんでした。");
  surface.scale(RASTERIZED_IMAGE_SCALE, RASTERIZED_IMAGE_SCALE);
  surface.translate(-frame.left, -frame.top);

  for (const { points, classes, hidden } of relationshipLines()) {
    if (!hidden) drawStroke(surface, { points, dashed: classes.includes("adoption") }, 1.2, [4, 2]);
  }
  const annotations = annotationsInDrawingOrder();
  for (const each of annotations) {
    if (each.kind !== "line") continue;
    if (each.whiteBackground) clearTurned(surface, each.box, each.rotation);
    for (const stroke of each.strokes) drawStroke(surface, stroke, 2, [6, 4]);
  }
  for (const card of cards) drawCard(surface, card);
  surface.globalCompositeOperation = "destination-out";
  for (const each of annotations) if (each.kind === "mask") surface.fill(pathThrough(each.points));

  const png = canvas.toDataURL("image/png");
  // The memory would otherwise stay taken until the next clean-up.
  canvas.width = 1;
  canvas.height = 1;
  return png;
}

function drawStroke(
  surface: CanvasRenderingContext2D,
  { points, dashed }: Stroke,
  width: number,
  dashes: readonly number[],
): void {
  surface.lineWidth = width;
  surface.setLineDash(dashed ? dashes : []);
  surface.stroke(pathThrough(points));
}

function clearTurned(surface: CanvasRenderingContext2D, box: Box, degrees: number): void {
  const { x, y } = middleOf(box);
  surface.save();
  surface.translate(x, y);
  surface.rotate((degrees * Math.PI) / 180);
  surface.clearRect(-box.width / 2, -box.height / 2, box.width, box.height);
  surface.restore();
}

/** A card hides what is behind it, and its text ends at its edge. */
function drawCard(surface: CanvasRenderingContext2D, { box, letters }: DrawnCard): void {
  const { left, top, width, height } = box;
  surface.save();
  surface.beginPath();
  surface.rect(left, top, width, height);
  surface.clip();
  surface.clearRect(left, top, width, height);
  for (const letter of letters) {
    surface.font = letter.font;
    surface.fillText(letter.text, letter.left, letter.top);
  }
  surface.restore();
}

function pathThrough(points: Stroke["points"]): Path2D {
  const path = new Path2D();
  for (const { x, y } of points) path.lineTo(x, y);
  return path;
}

interface DrawnCard {
  readonly box: Box;
  readonly letters: readonly Letter[];
}

/** With its place on the canvas: the left end of its baseline. */
interface Letter extends Place {
  readonly text: string;
  readonly font: string;
}

/** The visible cards that touch a frame, the rearmost first, with their letters where the screen shows them. */
function cardsWithin(frame: Box): readonly DrawnCard[] {
  const canvas = byId("mainCanvas");
  // Right after a zoom the canvas is still on its way to the new size.
  const origin = canvas.getBoundingClientRect();
  const scale = origin.width / canvas.offsetWidth;
  return currentDocument().cards.flatMap((card) => {
    const personId = personIdOf(card);
    const box = { ...placeOf(card), ...cardSize(personId) };
    if (isCardHidden(card) || !isTouching(box, frame)) return [];
    const texts = textsIn(cardElement(personId)!).filter(isShown);
    return [{ box, letters: texts.flatMap((text) => lettersOf(text, origin, scale)) }];
  });
}

function isShown({ data, parentElement }: Text): boolean {
  const isControl = parentElement!.closest("button, input, select, textarea") !== null;
  const isSeen = parentElement!.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  return data.trim() !== "" && !isControl && isSeen;
}

function lettersOf(node: Text, origin: DOMRect, scale: number): readonly Letter[] {
  const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(node.parentElement!);
  const font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
  return charactersOf(node)
    .filter(({ rect }) => rect.width > 0 && rect.height > 0)
    .map(({ from, to, rect: { left, top, height } }) => ({
      text: node.data.slice(from, to),
      font,
      left: (left - origin.left) / scale,
      top: (top - origin.top) / scale + 0.82 * Math.max(Number.parseFloat(fontSize), height / scale),
    }));
}
