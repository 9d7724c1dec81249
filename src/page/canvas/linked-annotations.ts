import type { Place } from "../base/paper-geometry";
import { selection } from "../document/selection";
import { currentDocument } from "../document/store";
import type { OpenRecord, ProjectDocument } from "../document/types";
import { numberOf, recordsOf } from "../document/values";

/** The annotations that go with a card when it is dragged, as they are now. */
export function annotationsLinkedTo(personId: string): readonly OpenRecord[] {
  const { linked, cards, annotations } = selection();
  if (!linked || !cards.includes(personId)) return [];
  const selected = new Set(annotations);
  return (currentDocument().annotations?.items ?? []).filter(({ id }) => selected.has(String(id)));
}

/** How far annotations go with a card. They stand at whole px, and never drift away from it, however often it moves. */
export function wholeShift(from: Place, to: Place): { readonly dx: number; readonly dy: number } {
  return { dx: Math.round(to.left) - Math.round(from.left), dy: Math.round(to.top) - Math.round(from.top) };
}

/** The project with annotations so far from where they were, in whole px. */
export function moveAnnotations(
  project: ProjectDocument,
  from: readonly OpenRecord[],
  dx: number,
  dy: number,
): ProjectDocument {
  if (from.length === 0 || project.annotations === null) return project;
  const moved = new Map(from.map((item) => [item.id, movedItem(item, Math.round(dx), Math.round(dy))]));
  const before = project.annotations.items;
  const items = before.map((item) => moved.get(item.id) ?? item);
  if (items.every((item, index) => item === before[index])) return project;
  return { ...project, annotations: { ...project.annotations, items } };
}

function movedItem(item: OpenRecord, dx: number, dy: number): OpenRecord {
  if (dx === 0 && dy === 0) return item;
  return Array.isArray(item.points)
    ? { ...item, points: recordsOf(item.points).map((point) => movedPoint(point, dx, dy)) }
    : movedPoint(item, dx, dy);
}

/** What has no place stays as it is. */
function movedPoint(point: OpenRecord, dx: number, dy: number): OpenRecord {
  const [x, y] = [numberOf(point.x), numberOf(point.y)];
  return x === undefined || y === undefined ? point : { ...point, x: Math.round(x + dx), y: Math.round(y + dy) };
}
