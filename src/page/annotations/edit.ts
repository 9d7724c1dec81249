import { changeDocument, currentDocument } from "../document/store";
import type { DisplaySettings, OpenRecord } from "../document/types";
import { askLineSettings, askTextSettings, type TextSettings, USUAL_TEXTS } from "./dialogs";
import type { AnnotationItem, LineItem, TextItem, TextKind } from "./item";
import { ontoPaper, updateItems, withFields } from "./state";
import { effectiveFontSize, estimateAnnotationBox, paperFontSize } from "./text-box";

/** Lets the user change an object in its dialog. A mask has none. */
export async function editItem(item: AnnotationItem): Promise<void> {
  const change = item.kind === "mask" ? undefined : await (item.kind === "line" ? editedLine(item) : editedText(item));
  if (change !== undefined) changeDocument((project) => updateItems(project, [item.id], change));
}

/** The fields of a stored text that its dialog decides. The box is new, so that it fits the text. */
export function textFields(kind: TextKind, settings: TextSettings, display: DisplaySettings): OpenRecord {
  const { text, fontSize, bold, whiteBackground, stampType } = settings;
  if (kind === "sticky") return { text, fontSize, bold };
  const { width, height } = estimateAnnotationBox({ kind, text, fontSize, stampType });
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
  const fontSize = effectiveFontSize(item, currentDocument().display);
  const text = item.text || (item.kind === "sticky" ? "" : USUAL_TEXTS[item.kind]);
  const settings = await askTextSettings(item.kind, { ...item, text, fontSize });
  return settings && ((record) => withFields(record, textFields(item.kind, settings, currentDocument().display)));
}

async function editedLine({
  lineType,
  rotation,
  width,
  height,
  whiteBackground,
}: LineItem): Promise<Change | undefined> {
  const settings = await askLineSettings(lineType, { rotation, w: width || 140, h: height || 28, whiteBackground });
  return settings && ((record) => ontoPaper(withFields(record, { ...settings }), currentDocument()));
}

type Change = (record: OpenRecord) => OpenRecord;
