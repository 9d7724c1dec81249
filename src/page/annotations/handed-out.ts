/*
 * Gives other programs a view of the palette, the objects and the pictures, and lets them put
 * saved states back. Reading starts from the current document and adds what only the canvas knows,
 * such as the drawing mode and measured sizes. Restoring sends the saved data through the
 * section's own reader and then through `replaceQuietly`, which leaves no undo step.
 */
import { isRecord } from "#shared/fields";
import { isDrawingOnCanvas, setCanvasMode } from "../canvas/surface";
import { changeSelection, selection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import type { OpenRecord, ProjectDocument } from "../document/types";
import { copyOf, numberOf, recordsOf } from "../document/values";
import { defaultSize } from "./bounds";
import { readImages } from "./images/image-item";
import { normalizeStampType, readItem } from "./item";
import { outlineInProgress } from "./outline/tool";
import { annotationsOf, readAnnotations } from "./state";
import { effectiveFontSize } from "./text-box";
import { sizeOnCanvas } from "./view";

// What other programs know of the palette. They get copies: the project changes only through its own commands.

export function paletteState() {
  const { items, paletteMin, paletteDocked } = annotationsOf(currentDocument());
  // Without the canvas element the mode is undefined, so both modes read as off and both point
  // lists are empty.
  const { mode } = document.getElementById("mainCanvas")?.dataset ?? {};
  // Both tools share the one outline in progress; the mode decides under which name its points
  // appear, so at most one list is filled.
  return {
    items: copyOf(items),
    selectedIds: new Set(selection().annotations),
    rangeMode: mode === "range",
    rangePoints: mode === "range" ? outlineInProgress() : [],
    maskMode: mode === "mask",
    maskPoints: mode === "mask" ? outlineInProgress() : [],
    paletteMin,
    paletteDocked,
  };
}

export function annotationSnapshot(): unknown {
  return copyOf(annotationsOf(currentDocument()));
}

/** Takes the place of all objects and of the palette's, outside the undo history. */
export function restoreAnnotations(saved: unknown): void {
  // Drawing ends first, so that an unfinished outline does not carry on over the replaced objects.
  if (isDrawingOnCanvas()) setCanvasMode("");
  const stored = isRecord(saved) ? (copyOf(saved) as OpenRecord) : undefined;
  // Anything but a record clears the section to null, which reads as no objects and a folded,
  // docked palette.
  const annotations = stored === undefined ? null : readAnnotations({ ...stored, items: recordsOf(stored.items) });
  replaceQuietly({ annotations });
  // Selected IDs may belong to objects that are gone now, or to different ones; the rest of the
  // selection stays.
  changeSelection((now) => ({ ...now, annotations: [], linked: false }));
}

/** Each stored object, hidden ones too, with the size and font in which it is shown. */
export function previewItems(): readonly OpenRecord[] {
  const { display } = currentDocument();
  return annotationsOf(currentDocument()).items.map((record) => {
    const copy = { ...record, stampType: normalizeStampType(record.stampType) };
    const item = readItem(record);
    // Masks and objects that cannot be read have no preview size, but still appear in the list, so
    // its length and order match the stored items.
    if (item === undefined || item.kind === "mask") return copy;
    // The size on the canvas comes first, because a text may be drawn larger than stored;
    // `defaultSize` serves objects not drawn there, such as hidden ones.
    const { width, height } = sizeOnCanvas(item.id) ?? defaultSize(item);
    const shown = { ...copy, previewWidth: width, previewHeight: height };
    if (item.kind === "line") return shown;
    // `fontSize` replaces the stored value: a title stored with 18 that follows paper of 14 pt is
    // handed out with 14.
    return { ...shown, fontSize: effectiveFontSize(item, display), previewFontFamily: display.personCardFontFamily };
  });
}

export function imageSnapshot(): unknown {
  return copyOf(currentDocument().rasterizedImages);
}

export function restoreImages(saved: unknown): void {
  const stored = isRecord(saved) ? saved : {};
  // A missing or unreadable number starts the count at 1.
  const images = { items: recordsOf(stored.items), nextId: numberOf(stored.nextId) ?? 1 };
  replaceQuietly({ rasterizedImages: readImages(images, currentDocument()) });
}

export function imagePreviewItems(): unknown {
  return copyOf(currentDocument().rasterizedImages.items);
}

/**
 * Only the sections given are replaced; the others keep their identity.
 */
function replaceQuietly(sections: Partial<ProjectDocument>): void {
  changeDocument((project) => ({ ...project, ...sections }), { undo: false });
}
