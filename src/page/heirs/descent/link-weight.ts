import type { Relations } from "../../persons/model";
import { storedLink } from "./stored-links";

/** Whether a child is recorded as non-marital towards this parent, on either card. An adoptee counts as marital. */
function isOldLawNonMaritalChildLink(relations: Relations, parentId: string, childId: string): boolean {
  const { rowOnParent, rowOnChild } = storedLink(relations, parentId, childId) ?? {};
  return rowOnParent?.status.startsWith("非嫡出子") || rowOnChild?.relation.includes("非嫡出") || false;
}

/** What a child counts beside the other children of the same parent, as long as the law halves the part of non-marital ones. */
export function linkWeight(relations: Relations, parentId: string, childId: string): 1n | 2n {
  return isOldLawNonMaritalChildLink(relations, parentId, childId) ? 1n : 2n;
}
