import type { ProjectDocument } from "../document/types";
import { textOf } from "../document/values";
import { imageItems, moveImage } from "./images/image-item";
import { annotationItems, ontoPaper, updateItems } from "./state";
import { sizeOnCanvas } from "./view";

/**
 * The step by which no object is left beside paper that loses sheets, where no output shows it: cards are fitted onto
 * what is left. Masks go with their cards.
 */
export function withObjectsOnPaper(now: ProjectDocument, before: ProjectDocument): ProjectDocument {
  const { cols, rows, autoFitToMargins } = now.paper;
  if (!autoFitToMargins || (cols >= before.paper.cols && rows >= before.paper.rows)) return now;
  const ids = annotationItems(now).map(({ id }) => id);
  const moved = updateItems(now, ids, (record) => ontoPaper(record, now, sizeOnCanvas(textOf(record.id))));
  return imageItems(now).reduce((project, image) => moveImage(project, image, image.box), moved);
}
