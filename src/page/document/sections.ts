import { isRecord } from "#shared/fields";
import { fontSizeCss, parseFontSize, safeFontFamily } from "../base/card-font";
import { clamp } from "../base/numbers";
import { normalizePersistentCardClassName, normalizeStoredCardState, withOwnStateIds } from "./card-state";
import { startDocument } from "./start";
import type {
  AnnotationState,
  Card,
  DisplaySettings,
  OpenRecord,
  PaperSettings,
  ProjectDocument,
  RasterizedImageState,
  RelationshipLayout,
  RelationshipLineOffset,
} from "./types";
import { mapRecord, numberOf, recordsOf, textOf } from "./values";

/**
 * What a project file says, every older form included; undefined when it holds no cards or a damaged one. Paper,
 * display and counter that the file lacks are those of the `open` project.
 */
export function readSections(file: OpenRecord, open: ProjectDocument): ProjectDocument | undefined {
  const cards = readCards(file.cards);
  if (cards === undefined) return undefined;
  const { version, savedAt, kosekiInfoMemoMap: olderMemos, ...others } = file;
  const otherKeys = Object.entries(others).filter(([key]) => !Object.hasOwn(startDocument, key));
  return {
    paper: readPaper(file.paper, open.paper),
    display: readDisplay(file.display, open.display),
    counters: { newCardCounter: readCounter(file.counters) ?? open.counters.newCardCounter },
    annotations: readAnnotations(file.annotations),
    rasterizedImages: readImages(file.rasterizedImages),
    relationshipLayout: readRelationshipLayout(file.relationshipLayout),
    hiddenRelationshipKeys: readHiddenKeys(file.hiddenRelationshipKeys),
    kosekiInfoMemos: normalizeKosekiInfoMemoMap(file.kosekiInfoMemos ?? olderMemos),
    kosekiRequestRows: recordsOf(file.kosekiRequestRows),
    cards,
    otherKeys: Object.fromEntries(otherKeys),
  };
}

/** The record of a project file, with its keys in their order. */
export function writeSections(document: ProjectDocument, savedAt: Date): OpenRecord {
  const { display } = document;
  return {
    version: "download-enabled-v2-state-store",
    savedAt: savedAt.toISOString(),
    paper: document.paper,
    display: {
      zoomScale: display.zoomScale,
      personCardWidth: display.personCardWidth,
      personCardHeight: display.personCardHeight,
      personCardFontFamily: display.personCardFontFamily,
      personCardFontSize: fontSizeCss(display.personCardFontSizePt),
      personCardFontSizePt: display.personCardFontSizePt,
      personCardFontSizeUnit: "pt",
      ...(display.personCardLetterWidth !== undefined && { personCardLetterWidth: display.personCardLetterWidth }),
      inlineRelationName: display.inlineRelationName ? "1" : "",
    },
    counters: document.counters,
    annotations: document.annotations,
    rasterizedImages: document.rasterizedImages,
    relationshipLayout: document.relationshipLayout,
    hiddenRelationshipKeys: document.hiddenRelationshipKeys,
    kosekiInfoMemos: document.kosekiInfoMemos,
    kosekiRequestRows: document.kosekiRequestRows,
    cards: document.cards.map(({ stateId, className, style, dataset }, index) => ({
      stateId,
      index,
      className: normalizePersistentCardClassName(className),
      style,
      dataset,
    })),
    ...document.otherKeys,
  };
}

/** What can be added to the 4 px between the end of a line and its card: from touching the card to 64 px. */
export const GAP_EXTRA = { min: -4, max: 60 };

/** A number of sheets from its leading digits, 1 to 10. */
export function sanitizePaperCount(value: unknown): number {
  return clamp(Number.parseInt(String(value), 10) || 1, 1, 10);
}

export function limitZoom(zoom: number): number {
  return clamp(zoom, 0.15, 4);
}

function readCards(stored: unknown): readonly Card[] | undefined {
  if (!Array.isArray(stored) || !stored.every(isCardRecord)) return undefined;
  return withOwnStateIds(stored.map(normalizeStoredCardState));
}

/** A card without data is an unnamed person. One whose data are no record has lost a person, which must not go unnoticed. */
function isCardRecord(item: unknown): boolean {
  return isRecord(item) && isRecord(item.dataset ?? {});
}

function readPaper(stored: unknown, open: PaperSettings): PaperSettings {
  if (!isRecord(stored)) return open;
  const margins = isRecord(stored.margins) ? stored.margins : {};
  return {
    cols: sanitizePaperCount(stored.cols),
    rows: sanitizePaperCount(stored.rows),
    margins: {
      top: numberOf(margins.top) ?? 0,
      bottom: numberOf(margins.bottom) ?? 0,
      right: numberOf(margins.right) ?? 0,
      left: numberOf(margins.left) ?? 0,
    },
    autoFitToMargins: stored.autoFitToMargins !== false,
  };
}

/**
 * A missing value leaves the open project's, an empty one means the standard. Only the width of letters never stays: it
 * belongs to the masks of one chart.
 */
function readDisplay(stored: unknown, open: DisplaySettings): DisplaySettings {
  if (!isRecord(stored)) return { ...open, inlineRelationName: false, personCardLetterWidth: undefined };
  const { personCardWidth, personCardHeight, personCardFontFamily, inlineRelationName } = stored;
  const fontSize = parseFontSize(stored.personCardFontSizePt ?? stored.personCardFontSize ?? open.personCardFontSizePt);
  return {
    zoomScale: limitZoom(numberOf(stored.zoomScale) ?? open.zoomScale),
    personCardWidth: personCardWidth === undefined ? open.personCardWidth : pixelText(personCardWidth),
    personCardHeight: personCardHeight === undefined ? open.personCardHeight : pixelText(personCardHeight),
    personCardFontFamily:
      personCardFontFamily === undefined ? open.personCardFontFamily : safeFontFamily(textOf(personCardFontFamily)),
    personCardFontSizePt: fontSize,
    personCardLetterWidth: readLetterWidth(stored.personCardLetterWidth, fontSize),
    inlineRelationName: inlineRelationName === "1" || inlineRelationName === true,
  };
}

/** A kanji is about as wide as its font is high. With a number far from that, lines would have no room at all. */
function readLetterWidth(value: unknown, fontSizePt: number): number | undefined {
  const width = numberOf(value);
  const height = (fontSizePt * 96) / 72;
  return width !== undefined && width >= height / 2 && width <= height * 2 ? width : undefined;
}

/** These texts become style variables, so nothing else may stand in them. */
function pixelText(value: unknown): string {
  const text = textOf(value).trim();
  return /^\d+(\.\d+)?px$/.test(text) ? text : "";
}

function readCounter(stored: unknown): number | undefined {
  return isRecord(stored) ? numberOf(stored.newCardCounter) : undefined;
}

function readAnnotations(stored: unknown): AnnotationState | null {
  return isRecord(stored) ? { ...stored, items: recordsOf(stored.items) } : null;
}

function readImages(stored: unknown): RasterizedImageState {
  if (!isRecord(stored)) return startDocument.rasterizedImages;
  return { items: recordsOf(stored.items), nextId: numberOf(stored.nextId) ?? 1 };
}

function readRelationshipLayout(stored: unknown): RelationshipLayout {
  const { bundleHorizontalOffsets, relationshipLineOffsets } = isRecord(stored) ? stored : {};
  return {
    bundleHorizontalOffsets: mapRecord(
      isRecord(bundleHorizontalOffsets) ? bundleHorizontalOffsets : {},
      (offset) => numberOf(offset) ?? 0,
    ),
    relationshipLineOffsets: mapRecord(
      isRecord(relationshipLineOffsets) ? relationshipLineOffsets : {},
      readLineOffset,
    ),
  };
}

function readLineOffset(stored: unknown): RelationshipLineOffset {
  const offset = isRecord(stored) ? stored : {};
  return {
    dx: wholePixels(offset.dx),
    dy: wholePixels(offset.dy),
    elbowDx: wholePixels(offset.elbowDx),
    gapStart: clamp(wholePixels(offset.gapStart), GAP_EXTRA.min, GAP_EXTRA.max),
    gapEnd: clamp(wholePixels(offset.gapEnd), GAP_EXTRA.min, GAP_EXTRA.max),
  };
}

/** Halves go up. Adding 0 turns −0 into 0. */
function wholePixels(value: unknown): number {
  return Math.round(numberOf(value) ?? 0) + 0;
}

function readHiddenKeys(stored: unknown): readonly string[] {
  const keys = Array.isArray(stored) ? stored.map(textOf) : [];
  return [...new Set(keys)].filter((key) => key !== "");
}

function normalizeKosekiInfoMemoMap(stored: unknown): Readonly<Record<string, string>> {
  const memos = Object.entries(isRecord(stored) ? stored : {});
  return Object.fromEntries(memos.map(([key, memo]) => [key.trim(), textOf(memo)]).filter(([key]) => key !== ""));
}
