import { clamp } from "../../base/numbers";
import { type Box, canvasSize, clampCanvasCard, PAGE_HEIGHT, PAGE_WIDTH } from "../../base/paper-geometry";
import { rememberFor } from "../../base/remember";
import { registerSection } from "../../document/project-file";
import type { OpenRecord, ProjectDocument, RasterizedImageState } from "../../document/types";
import { numberOf, textOf } from "../../document/values";

export const RASTERIZED_IMAGE_LIMIT = 2;

export interface ImageItem {
  readonly id: string;
  readonly src: string;
  readonly box: Box;
}

/** The pictures of the project in the order in which they were taken. */
export function imageItems({ rasterizedImages }: ProjectDocument): readonly ImageItem[] {
  return known(rasterizedImages.items);
}

const known = rememberFor((items: readonly OpenRecord[]) =>
  items.map(
    ({ id, src, x, y, w, h }): ImageItem => ({
      id: textOf(id),
      src: textOf(src),
      box: {
        left: numberOf(x) ?? 0,
        top: numberOf(y) ?? 0,
        width: Math.max(1, numberOf(w) ?? 1),
        height: Math.max(1, numberOf(h) ?? 1),
      },
    }),
  ),
);

registerSection("rasterizedImages", { read: readImages });

/** Only what is a PNG picture, and no more than there can be. */
function readImages(stored: RasterizedImageState, { paper }: ProjectDocument): RasterizedImageState {
  const taken = new Set<string>();
  const items = stored.items
    .flatMap((item, index) => {
      const src = textOf(item.src ?? item.pngData);
      if (!src.startsWith("data:image/png;base64,")) return [];
      const size = {
        width: clamp(numberOf(item.w ?? item.width) || 1, 1, PAGE_WIDTH),
        height: clamp(numberOf(item.h ?? item.height) || 1, 1, PAGE_HEIGHT),
      };
      const place = { left: numberOf(item.x) ?? 0, top: numberOf(item.y) ?? 0 };
      const { left, top } = clampCanvasCard(place, size, canvasSize(paper));
      const id = textOf(item.id) || `zk-image-${index + 1}`;
      return [{ id, src, x: left, y: top, w: size.width, h: size.height, createdAt: textOf(item.createdAt) }];
    })
    .slice(0, RASTERIZED_IMAGE_LIMIT)
    .map((item) => {
      const id = taken.has(item.id) ? `${item.id}-2` : item.id;
      taken.add(id);
      return id === item.id ? item : { ...item, id };
    });
  const nextId = items.reduce(
    (next, { id }) => Math.max(next, Number(/\d{1,15}$/.exec(id)?.[0] ?? 0) + 1),
    Math.max(1, stored.nextId),
  );
  return { items, nextId };
}
