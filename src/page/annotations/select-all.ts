import { setCanvasMode } from "../canvas/surface";
import { personIdOf } from "../document/cards";
import { changeSelection, clearSelection, selection } from "../document/selection";
import { currentDocument } from "../document/store";
import { annotationItems } from "./state";

/** 全選択: every card and object, hidden ones and masks too, so that they move together; pressed again, nothing. Pictures never belong to it. */
export function toggleAllSelected(): void {
  setCanvasMode("");
  const { linked } = selection();
  clearSelection();
  if (linked) return;
  const project = currentDocument();
  const cards = project.cards.map(personIdOf);
  const annotations = annotationItems(project).map(({ id }) => id);
  const isAnything = cards.length > 0 || annotations.length > 0;
  changeSelection((now) => ({ ...now, focus: cards[0] ?? "", cards, annotations, linked: isAnything }));
}
