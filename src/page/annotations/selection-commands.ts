import { showAlert } from "../base/messages";
import { deletePersonCardsFromCanvas } from "../canvas/delete-cards";
import { findCard, HIDDEN, isCardHidden, updateCards, withClass } from "../document/cards";
import { changeSelection, clearSelection, selectCard, selection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { isRelationshipHiddenByKey, setRelationshipHiddenByKey } from "../lines/hidden";
import { isDecedent } from "../persons/person";
import { relationsOf } from "../persons/relations";
import { withCopiedPerson } from "./copy-card";
import { deleteSelectedImage } from "./images/image-objects";
import { addItems, annotationsOf, removeItems, updateItems, withFields } from "./state";

/** 複製: the selected objects, else the selected card. What was copied is selected then. */
export function duplicateSelection(): void {
  const { annotations, cards, focus } = selection();
  if (annotations.length > 0) duplicateObjects(annotations);
  else if (cards.length > 0 || focus !== "") duplicateCard(focus);
}

/** 表示/非表示: each selected object for itself; else the selected line; else all selected cards, which are shown only if all are hidden. */
export function toggleVisibilityOfSelection(): void {
  const { annotations, line, cards, focus } = selection();
  if (annotations.length > 0) {
    changeDocument((project) =>
      updateItems(project, annotations, (record) => withFields(record, { hidden: !record.hidden })),
    );
  } else if (line !== "") {
    setRelationshipHiddenByKey(line, !isRelationshipHiddenByKey(line));
  } else {
    toggleCards(cards.length > 0 ? cards : [focus]);
  }
}

/**
 * 削除: a selected picture alone; else the selected objects, at once or, with selected cards, after the question about these
 * and in one change with them. A group that only stayed marked beside the objects is left alone.
 */
export async function deleteSelection(): Promise<void> {
  const { image, annotations, linked, cards, focus } = selection();
  if (image !== "") {
    deleteSelectedImage();
    return;
  }
  const isGroup = cards.length > 0;
  const areCardsMeant = isGroup ? linked || annotations.length === 0 : focus !== "";
  const withoutObjects = (project: ProjectDocument) => removeItems(project, annotations);
  if (areCardsMeant) {
    await deletePersonCardsFromCanvas(isGroup ? cards : [focus], { rangeDelete: isGroup, also: withoutObjects });
  } else changeDocument(withoutObjects);
}

/** So far right and down from what they copy. A mask's copy lies exactly on it. */
const SHIFT = 18;

function duplicateObjects(ids: readonly string[]): void {
  const { items, nextId } = annotationsOf(currentDocument());
  const copies = items
    .filter(({ id }) => ids.includes(String(id)))
    .map((record) =>
      typeof record.x === "number" && typeof record.y === "number"
        ? { ...record, x: record.x + SHIFT, y: record.y + SHIFT }
        : record,
    );
  changeDocument((project) => addItems(project, copies));
  clearSelection();
  changeSelection((now) => ({ ...now, annotations: copies.map((_, index) => `ann-${nextId + index}`) }));
}

function duplicateCard(personId: string): void {
  const refusal = refusalOf(personId);
  if (refusal !== undefined) {
    void showAlert(refusal);
    return;
  }
  const copy = withCopiedPerson(currentDocument(), personId);
  changeDocument(() => copy.document);
  selectCard(copy.personId);
}

function refusalOf(personId: string): string | undefined {
  if (selection().cards.length > 0) return "範囲設定されたカードは複製出来ません";
  const { dataset } = findCard(currentDocument(), personId)!;
  const relation = dataset.relation?.trim() || dataset.displayRelation?.trim();
  if (isDecedent(dataset) || relation === "被相続人") return "被相続人設定されたカードは複製出来ません";
  if (relationsOf(currentDocument()).spousesOf(personId).length > 0) {
    return "配偶者設定されている人物は、補助パレットから複製できません。";
  }
  return undefined;
}

function toggleCards(personIds: readonly string[]): void {
  changeDocument((project) => {
    const cards = personIds.flatMap((personId) => findCard(project, personId) ?? []);
    const areHidden = cards.every(isCardHidden);
    return updateCards(
      project,
      cards.map((card) => ({ ...card, className: withClass(card, HIDDEN, !areHidden) })),
    );
  });
}
