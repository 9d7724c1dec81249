import { PAGE_WIDTH, PITCH_X } from "../base/paper-geometry";
import { seenPage } from "../canvas/placement";
import { changeDocument, currentDocument } from "../document/store";
import type { OpenRecord } from "../document/types";
import { clampItemToCanvas, defaultSize } from "./bounds";
import { askLineSettings, askTextSettings, type TextSettings, USUAL_TEXTS } from "./dialogs";
import { textFields, textOrUsual } from "./edit";
import { type LineItem, type LineType, readItem, type TextItem, type TextKind } from "./item";
import { selectObject } from "./select";
import { addItems, annotationsOf } from "./state";
import { paperFontSize } from "./text-box";

/** Adds an object to the chart and selects it. */
export function createItem(record: OpenRecord): void {
  const id = `ann-${annotationsOf(currentDocument()).nextId}`;
  changeDocument((project) => addItems(project, [record]));
  selectObject(id);
}

/** Asks for a new title, text, 奥書き or note and adds it. An empty one gets the usual text. */
export async function createText(kind: TextKind): Promise<void> {
  const fontSize = kind === "sticky" ? 12 : paperFontSize(currentDocument().display);
  const settings = await askTextSettings(kind, { text: USUAL_TEXTS[kind], fontSize, ...PLAIN });
  if (settings === undefined) return;
  const fields = textFields(kind, { ...settings, text: textOrUsual(kind, settings) }, currentDocument());
  createItem(inView({ type: kind, y: TOPS[kind], ...fields }));
}

/** Asks for a new line and adds it. */
export async function createLine(lineType: NewLineType): Promise<void> {
  const { y, w, h } = NEW_LINES[lineType];
  const settings = await askLineSettings(lineType, { rotation: 0, w, h, whiteBackground: false });
  if (settings !== undefined) createItem(inView({ type: "line", lineType, y, ...settings }));
}

/**
 * A new object at its usual place, which counts from the corner of what is seen of a page. It never lies below that, nor
 * beside the page.
 */
function inView(record: OpenRecord): OpenRecord {
  const item = readItem({ ...record, x: LEFT }) as TextItem | LineItem;
  const project = currentDocument();
  const seen = seenPage(project);
  const pageLeft = seen.left - (seen.left % PITCH_X);
  const usual = { left: seen.left - pageLeft + item.left, top: item.top, ...defaultSize(item) };
  const rotation = item.kind === "line" ? item.rotation : 0;
  const place = clampItemToCanvas(usual, rotation, { width: PAGE_WIDTH, height: seen.bottom - seen.top });
  const x = Math.round(pageLeft + place.left);
  let y = Math.round(seen.top + place.top);
  // Where little is seen, several kinds have their place at its foot.
  const isTaken = () => annotationsOf(project).items.some((other) => other.x === x && other.y === y);
  while (place.top < item.top && y - STEP >= seen.top && isTaken()) y -= STEP;
  return { ...record, x, y };
}

type NewLineType = Exclude<LineType, "sibling">;

const LEFT = 220;
const STEP = 18;

const PLAIN: Pick<TextSettings, "bold" | "whiteBackground" | "stampType"> = {
  bold: false,
  whiteBackground: false,
  stampType: "none",
};

const TOPS: Readonly<Record<TextKind, number>> = { title: 24, text: 84, okugaki: 124, sticky: 144 };

const NEW_LINES = {
  spouse: { y: 220, w: 18, h: 110 },
  "parent-child": { y: 350, w: 140, h: 28 },
  adoption: { y: 500, w: 140, h: 28 },
  wave: { y: 640, w: 140, h: 28 },
};
