import { rememberFor } from "#shared/remember";
import { canvasSize, type Size } from "../base/paper-geometry";
import { registerSection } from "../document/project-file";
import type { AnnotationState, OpenRecord, ProjectDocument } from "../document/types";
import { numberOf, textOf } from "../document/values";
import { clampItemToCanvas, defaultSize } from "./bounds";
import { type AnnotationItem, normalizeStampType, readItem } from "./item";

/** All that the project keeps of the objects and of the palette. */
export interface Annotations extends AnnotationState {
  /** Rearmost first within a layer. */
  readonly items: readonly OpenRecord[];
  readonly nextId: number;
  /** Folded to its head. */
  readonly paletteMin: boolean;
  /** The folded palette sits in the head of the side panel. */
  readonly paletteDocked: boolean;
  /** CSS texts such as "22px"; empty for the place that the style sheet gives. */
  readonly paletteLeft: string;
  readonly paletteTop: string;
}

export function annotationsOf({ annotations }: ProjectDocument): Annotations {
  return annotations === null ? NONE : inOrder(annotations);
}

/** The objects that the program knows, in the order of the list. */
export function annotationItems(project: ProjectDocument): readonly AnnotationItem[] {
  return knownItems(annotationsOf(project).items);
}

/** The project with other objects or another palette. What changes nothing keeps it as it is. */
export function withAnnotations(
  project: ProjectDocument,
  change: (now: Annotations) => Partial<Annotations>,
): ProjectDocument {
  const now = annotationsOf(project);
  const changes = change(now);
  if (Object.entries(changes).every(([key, value]) => value === now[key])) return project;
  return { ...project, annotations: { ...now, ...changes } };
}

/** The project with objects added in front, as near to their place as they can stand on the paper. Each gets the next ID. */
export function addItems(project: ProjectDocument, records: readonly OpenRecord[]): ProjectDocument {
  return withAnnotations(project, ({ items, nextId }) => ({
    items: [
      ...items,
      ...records.map((record, index) => ontoPaper({ ...record, id: `ann-${nextId + index}` }, project)),
    ],
    nextId: nextId + records.length,
  }));
}

/** The project with some of its objects replaced. `change` gives the same record back where nothing changes. */
export function updateItems(
  project: ProjectDocument,
  ids: readonly string[],
  change: (record: OpenRecord) => OpenRecord,
): ProjectDocument {
  const wanted = new Set<unknown>(ids);
  return withAnnotations(project, ({ items }) => {
    const changed = items.map((item) => (wanted.has(item.id) ? change(item) : item));
    return changed.every((item, index) => item === items[index]) ? {} : { items: changed };
  });
}

export function removeItems(project: ProjectDocument, ids: readonly string[]): ProjectDocument {
  const gone = new Set<unknown>(ids);
  return withAnnotations(project, ({ items }) => {
    const kept = items.filter((item) => !gone.has(item.id));
    return kept.length === items.length ? {} : { items: kept };
  });
}

/** A stored object at the nearest place at which all of it stands on the paper, by the stored size unless another one is known. */
export function ontoPaper(record: OpenRecord, { paper }: ProjectDocument, size?: Size): OpenRecord {
  const item = readItem(record);
  if (item === undefined || item.kind === "mask") return record;
  const rotation = item.kind === "line" ? item.rotation : 0;
  const box = { left: item.left, top: item.top, ...(size ?? defaultSize(item)) };
  const { left, top } = clampItemToCanvas(box, rotation, canvasSize(paper));
  return withFields(record, { x: left, y: top });
}

/** A stored object with other values in some of its fields; the same one where it has them already. */
export function withFields(record: OpenRecord, fields: OpenRecord): OpenRecord {
  return Object.entries(fields).every(([key, value]) => record[key] === value) ? record : { ...record, ...fields };
}

const knownItems = rememberFor((items: readonly OpenRecord[]) =>
  items.map(readItem).filter((item) => item !== undefined),
);

const NONE: Annotations = {
  items: [],
  nextId: 1,
  paletteMin: true,
  paletteDocked: true,
  paletteLeft: "",
  paletteTop: "",
};

/** Annotations of a file, or from anywhere else. */
export function readAnnotations(stored: AnnotationState): Annotations {
  const items = stored.items.map((record) => withFields(record, { stampType: normalizeStampType(record.stampType) }));
  return inOrder({ ...stored, items });
}

registerSection("annotations", { read: (stored) => stored && readAnnotations(stored) });

/** Every object with an ID of its own, and the palette where it was. A file that does not speak of it has it folded and docked. */
const inOrder = rememberFor((stored: AnnotationState): Annotations => {
  const highest = stored.items.reduce((number, { id }) => Math.max(number, numberIn(id)), 0);
  let nextId = Math.max(Math.min(Math.floor(numberOf(stored.nextId) ?? 1), HIGHEST_ID), highest + 1);
  const taken = new Set([""]);
  const items = stored.items.map((record) => {
    let id = textOf(record.id);
    if (taken.has(id)) {
      id = `ann-${nextId}`;
      nextId += 1;
    }
    taken.add(id);
    return withFields(record, { id });
  });
  const isPlaced = Object.hasOwn(stored, "paletteMin") || Object.hasOwn(stored, "paletteDocked");
  const paletteMin = !isPlaced || Boolean(stored.paletteMin);
  return {
    ...stored,
    items,
    nextId,
    paletteMin,
    paletteDocked: paletteMin && (!isPlaced || Boolean(stored.paletteDocked)),
    paletteLeft: textOf(stored.paletteLeft).trim(),
    paletteTop: textOf(stored.paletteTop).trim(),
  };
});

/** Longer numbers than a program could count up from are left out. */
const HIGHEST_ID = 1e15;

function numberIn(id: unknown): number {
  return Number(/^(?:ann-)?(\d{1,15})$/.exec(textOf(id))?.[1] ?? 0);
}
