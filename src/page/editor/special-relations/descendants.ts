import { biologicalChildrenOf, type Decision, type Designation } from "../../heirs/descent/special-relations";
import { nameOf } from "../../heirs/old-law/special-relation-notes";
import type { Relations } from "../../persons/model";
import type { RelationInput } from "./record";

/** A question whether a person counts as a grandchild (2) or great-grandchild (3) of the special parent. */
export interface DescendantQuestion extends Designation {
  readonly generation: 2 | 3;
  readonly question: string;
  readonly guide: string;
}

/** What the user answered, by parent and child: a hidden question has its answer again when it comes back. */
export type Answers = ReadonlyMap<string, Decision>;

export function answerKey({ parentId, childId }: Pick<Designation, "parentId" | "childId">): string {
  return `${parentId}|${childId}`;
}

/** Great-grandchildren are asked about once their parent counts as a grandchild. */
export function descendantQuestions(
  relations: Relations,
  { type, childId, specialParentId }: Pick<RelationInput, "type" | "childId" | "specialParentId">,
  answers: Answers,
): readonly DescendantQuestion[] {
  const name = (id: string) => nameOf(relations, id);
  const parent = type === "step" ? "継親" : "嫡母";
  const guide = `関係成立後に出生し、旧民法期に${parent}と家を同じくしていたこと（本籍＋戸主）を戸籍で確認して選択します。`;
  const houseBorn = type === "step" ? "家附の継子については、出生時期のみが要件になります。" : "";
  const below = (parentId: string) =>
    biologicalChildrenOf(relations, parentId).map((id) => {
      const designation = { childId: id, parentId };
      return { ...designation, state: answers.get(answerKey(designation)) ?? ("pending" as const) };
    });

  return below(childId).flatMap((grandchild): DescendantQuestion[] => [
    {
      ...grandchild,
      generation: 2,
      question: `${name(grandchild.childId)}を、${name(specialParentId)}の孫として扱いますか？`,
      guide: guide + houseBorn,
    },
    ...(grandchild.state === "apply" ? below(grandchild.childId) : []).map((greatGrandchild) => ({
      ...greatGrandchild,
      generation: 3 as const,
      question: `${name(greatGrandchild.childId)}を、${name(specialParentId)}の曾孫として扱いますか？（${name(grandchild.childId)}を通じた曾孫）`,
      guide,
    })),
  ]);
}
