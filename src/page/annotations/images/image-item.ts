import { rememberFor } from "#shared/remember";
import { clamp } from "../../base/numbers";
import { type Box, canvasSize, clampCanvasCard, PAGE_HEIGHT, PAGE_WIDTH, type Place } from "../../base/paper-geometry";
import { registerSection } from "../../document/project-file";
import type { OpenRecord, ProjectDocument, RasterizedImageState } from "../../document/types";
import { numberOf, textOf } from "../../document/values";

export const RASTERIZED_IMAGE_LIMIT = 2;

export interface ImageItem {
  readonly id: string;
  /** A PNG picture as a data URL. */
  readonly src: string;
  readonly box: Box;
}

/** The pictures of the project in the order in which they were taken. */
export function imageItems({ rasterizedImages }: ProjectDocument): readonly ImageItem[] {
  return rasterizedImages.items.map(readImage);
}

/** The project with a picture more, as near to its place as it can stand on the paper. */
export function addImage(
  project: ProjectDocument,
  { src, box }: Omit<ImageItem, "id">,
  createdAt: Date,
): ProjectDocument {
  const { items, nextId } = project.rasterizedImages;
  const { left, top } = clampCanvasCard(box, box, canvasSize(project.paper));
  const record = { src, x: left, y: top, w: box.width, h: box.height, createdAt: createdAt.toISOString() };
  return {
    ...project,
    rasterizedImages: { items: [...items, { id: `zk-image-${nextId}`, ...record }], nextId: nextId + 1 },
  };
}

export function removeImage(project: ProjectDocument, id: string): ProjectDocument {
  return withImages(project, (items) => items.filter((item) => item.id !== id));
}

/** The project with a picture at another place, in whole px on the paper. */
export function moveImage(project: ProjectDocument, { id, box }: ImageItem, to: Place): ProjectDocument {
  const { left, top } = clampCanvasCard(to, box, canvasSize(project.paper));
  const place = { x: Math.round(left), y: Math.round(top) };
  return withImages(project, (items) =>
    items.map((item) => (item.id === id && (item.x !== place.x || item.y !== place.y) ? { ...item, ...place } : item)),
  );
}

function withImages(
  project: ProjectDocument,
  change: (items: readonly OpenRecord[]) => readonly OpenRecord[],
): ProjectDocument {
  const { items, nextId } = project.rasterizedImages;
  const next = change(items);
  const isSame = next.length === items.length && next.every((item, index) => item === items[index]);
  return isSame ? project : { ...project, rasterizedImages: { items: next, nextId } };
}

const readImage = rememberFor(
  ({ id, src, x, y, w, h }: OpenRecord): ImageItem => ({
    id: textOf(id),
    src: textOf(src),
    box: {
      left: numberOf(x) ?? 0,
      top: numberOf(y) ?? 0,
      width: Math.max(1, numberOf(w) ?? 1),
      height: Math.max(1, numberOf(h) ?? 1),
    },
  }),
);

registerSection("rasterizedImages", { read: readImages });

/** Only what is a PNG picture, and no more than there can be; each with an ID of its own. */
export function readImages(stored: RasterizedImageState, { paper }: ProjectDocument): RasterizedImageState {
  const pictures = stored.items.flatMap((item, index) => {
    const src = textOf(item.src ?? item.pngData);
    if (!src.startsWith("data:image/png;base64,")) return [];
    const width = clamp(numberOf(item.w ?? item.width) || 1, 1, PAGE_WIDTH);
    const height = clamp(numberOf(item.h ?? item.height) || 1, 1, PAGE_HEIGHT);
    const place = { left: numberOf(item.x) ?? 0, top: numberOf(item.y) ?? 0 };
    const { left, top } = clampCanvasCard(place, { width, height }, canvasSize(paper));
    const id = textOf(item.id) || `zk-image-${index + 1}`;
    return [{ id, src, x: left, y: top, w: width, h: height, createdAt: textOf(item.createdAt) }];
  });
  const [first, second] = pictures;
  const items = pictures.slice(0, RASTERIZED_IMAGE_LIMIT);
  if (first !== undefined && first.id === second?.id) items[1] = { ...second, id: `${second.id}-2` };
  // Longer numbers than a program could count up from are left out.
  const nextId = items.reduce(
    (next, { id }) => Math.max(next, Number(/\d{1,15}$/.exec(id)?.[0] ?? 0) + 1),
    stored.nextId < 1e15 ? Math.max(1, stored.nextId) : 1,
  );
  return { items, nextId };
}
