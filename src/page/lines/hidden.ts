import { changeDocument, currentDocument } from "../document/store";
import { relationshipLines } from "./chart-lines";

/** Whether exactly this line part is hidden. */
export function isRelationshipHiddenByKey(key: string): boolean {
  return currentDocument().hiddenRelationshipKeys.includes(key);
}

/** Hides or shows a line with all parts of its group, as one undo step. */
export function setRelationshipHiddenByKey(key: string, hidden: boolean): void {
  const lines = relationshipLines();
  const group = lines.find((line) => line.key === key)?.group;
  const changed = lines.filter((line) => line.group === group && line.hidden !== hidden).map((line) => line.key);
  if (changed.length === 0) return;
  changeDocument((document) => ({
    ...document,
    hiddenRelationshipKeys: hidden
      ? [...document.hiddenRelationshipKeys, ...changed]
      : document.hiddenRelationshipKeys.filter((each) => !changed.includes(each)),
  }));
}
