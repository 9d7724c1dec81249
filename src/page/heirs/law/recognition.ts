import type { ParentLink, Relations } from "../../persons/model";
import { isNonMaritalUnrecognizedChildStatus } from "../../persons/vocabulary";

/**
 * A father who did not recognise the child. The child's own card says so of a father even when his sex is not known; the
 * parent's card alone counts only for a man.
 */
export function isUnrecognizedLink(relations: Relations, { parentId, rowOnParent, rowOnChild }: ParentLink): boolean {
  const sex = relations.person(parentId)?.sex;
  if (sex === "女") return false;
  const isOnParentsCard = isNonMaritalUnrecognizedChildStatus(rowOnParent?.status ?? "");
  return /認知なし/.test(rowOnChild?.relation ?? "") || (sex === "男" && isOnParentsCard);
}
