/*
 * Empties the mark fields on cards of the saved person's adopted children and adoptive parents, if
 * the mark there means him.
 */
import { findCard, updateCards } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { isAdoptive } from "../../persons/rows";
import { personIn } from "./linked-cards";

/** Takes away the marks with which old versions sent the user to a new adoption, once the person beside it is saved. */
export function withoutPopupMarks(document: ProjectDocument, personId: string): ProjectDocument {
  const self = personIn(document, personId);
  const isMarked = (id: string, list: "parentList" | "childList") => {
    const data = findCard(document, id)?.dataset;
    if (data?.adoptionPopupTargetList !== list) return false;
    const { adoptionPopupTargetLedgerId: targetId, adoptionPopupTargetName: name } = data;
    // A filled id decides alone. Without one the name must be his, and a mark with neither counts
    // as his.
    return targetId ? targetId === personId : !name || name === self.name;
  };
  // The list is named from the side of the marked card: a child's mark asks for a parent, hence
  // parentList.
  const marked = [
    ...self.children.filter((row) => isAdoptive(row) && isMarked(row.personId, "parentList")),
    ...self.parents.filter((row) => isAdoptive(row) && isMarked(row.personId, "childList")),
  ];
  const dataset = { adoptionPopupTargetList: "", adoptionPopupTargetName: "", adoptionPopupTargetLedgerId: "" };
  return updateCards(
    document,
    marked.map((row) => ({ personId: row.personId, dataset })),
  );
}
