/*
 * Finds the special relations that concern a person and puts each into one line for that person's
 * row. `summaryForRow` takes a relation as `relationsWith` returns it, and words it by the part
 * that the person has in it.
 */
import { collectRelations, endOf, isLeftToReview, type SpecialRelation } from "../../heirs/descent/special-relations";
import { nameOf, TYPE_LABEL } from "../../heirs/old-law/special-relation-notes";
import type { Relations } from "../../persons/model";

/** The relations in which a person is child, special parent or a descendant who was asked about, whatever the answer. */
export function relationsWith(relations: Relations, personId: string): readonly SpecialRelation[] {
  return collectRelations(relations).filter(({ childId, specialParentId, grandchildren }) =>
    [childId, specialParentId, ...grandchildren.map((entry) => entry.childId)].includes(personId),
  );
}

/** One line about a relation, as the person sees it. */
export function summaryForRow(relations: Relations, relation: SpecialRelation, personId: string): string {
  const { type, childId, specialParentId, startDate, termination } = relation;
  const [child, parent] = [childId, specialParentId].map((id) => nameOf(relations, id));
  // Child and special parent each see the other one. A descendant is neither and sees both, as in
  // 継母―子.
  const role =
    personId === childId ? `親：${parent}` : personId === specialParentId ? `子：${child}` : `${parent}―${child}`;
  // Parts that do not apply are `false` or empty and are dropped before joining, so no separator
  // is left over.
  const parts = [
    TYPE_LABEL[type],
    role,
    startDate === "" ? "成立日未入力" : `成立 ${startDate}`,
    termination.enabled && `終了 ${termination.date || "日付未入力"}`,
    houseBornText(relation),
    isLeftToReview(relation) && "要確認",
  ];
  return parts.filter(Boolean).join("／");
}

function houseBornText({ type, iezuki }: SpecialRelation): string {
  if (type !== "step" || iezuki.state !== "apply") return "";
  if (!iezuki.termination.enabled) return "家附の継子";
  // An end that `endOf` cannot determine, such as one without a date, is marked inside the
  // brackets.
  return `家附の継子（終了${endOf(iezuki.termination) === undefined ? "：要確認" : ` ${iezuki.termination.date}`}）`;
}
