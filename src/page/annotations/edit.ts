import { canvasSize } from "../base/paper-geometry";
import { changeDocument, currentDocument, endUndoStep } from "../document/store";
import type { OpenRecord, ProjectDocument } from "../document/types";
import { askLineSettings, askTextSettings, type TextSettings, USUAL_TEXTS } from "./dialogs";
import type { AnnotationItem, LineItem, TextItem, TextKind } from "./item";
import { ontoPaper, updateItems, withFields } from "./state";
import { effectiveFontSize, estimateAnnotationBox, paperFontSize } from "./text-box";
import { sizeOnCanvas } from "./view";

/** Lets the user change an object in its dialog. One that has outgrown the paper is put back onto it. A mask has no dialog. */
export async function editItem(item: AnnotationItem): Promise<void> {
  const change = item.kind === "mask" ? undefined : await (item.kind === "line" ? editedLine(item) : editedText(item));
  if (change === undefined) return;
  const joined = { joins: "edit object" };
  changeDocument((project) => updateItems(project, [item.id], change), joined);
  // How high a text has become is known once it is drawn.
  const size = sizeOnCanvas(item.id);
  changeDocument((project) => updateItems(project, [item.id], (record) => ontoPaper(record, project, size)), joined);
  endUndoStep();
}

/** What an object says: the usual text where nothing was written, but a stamp may stand alone. */
export function textOrUsual(kind: TextKind, { text, stampType }: Pick<TextSettings, "text" | "stampType">): string {
  return text === "" && stampType === "none" ? USUAL_TEXTS[kind] : text;
}

/** The fields of a stored text that its dialog decides. The box is new, so that it fits the text. */
export function textFields(kind: TextKind, settings: TextSettings, { display, paper }: ProjectDocument): OpenRecord {
  const { text, fontSize, bold, whiteBackground, stampType } = settings;
  if (kind === "sticky") return { text, fontSize, bold };
  const { width, height } = estimateAnnotationBox({ kind, text, fontSize, stampType }, canvasSize(paper).width);
  return {
    text,
    fontSize,
    usePaperFontSize: Math.abs(fontSize - paperFontSize(display)) < 0.001,
    bold,
    ...(kind === "okugaki" ? {} : { whiteBackground }),
    ...(kind === "text" ? { stampType } : {}),
    w: width,
    h: height,
  };
}

async function editedText(item: TextItem): Promise<Change | undefined> {
  const { kind } = item;
  const fontSize = effectiveFontSize(item, currentDocument().display);
  const before = kind === "sticky" ? item.text : textOrUsual(kind, item);
  const settings = await askTextSettings(kind, { ...item, text: before, fontSize });
  if (settings === undefined) return undefined;
  // Without a text there is still something to see of the others: their frame.
  const text = kind === "title" || kind === "text" ? textOrUsual(kind, settings) : settings.text;
  return (record) => withFields(record, textFields(kind, { ...settings, text }, currentDocument()));
}

async function editedLine({
  lineType,
  rotation,
  width,
  height,
  whiteBackground,
}: LineItem): Promise<Change | undefined> {
  const settings = await askLineSettings(lineType, { rotation, w: width || 140, h: height || 28, whiteBackground });
  return settings && ((record) => withFields(record, { ...settings }));
}

type Change = (record: OpenRecord) => OpenRecord;
