import type { Relations } from "../../persons/model";
import { storedLink } from "./stored-links";

/**
 * What to tell the user when the cards of a child's parents disagree on whether it is legitimate; empty when they do not. That
 * is the child's own status, so one of them is wrong, and the shares with it.
 */
export function legitimacyNoticeFor(relations: Relations, childId: string): string {
  const parents = relations
    .parentsOf(childId)
    .filter(({ personId }) => relations.person(personId) !== undefined)
    .map(({ personId, name, relation }) => ({
      name,
      status: classifyLegitimacyForParentLink(relations, personId, childId, relation),
    }));
  const namesWith = (status: "嫡出子" | "非嫡出子") =>
    parents
      .filter((parent) => parent.status === status)
      .map((parent) => parent.name)
      .join("・");
  const [legitimate, nonMarital] = [namesWith("嫡出子"), namesWith("非嫡出子")];
  if (legitimate === "" || nonMarital === "") return "";
  return `父母で子区分が食い違っています（${legitimate}＝嫡出子／${nonMarital}＝非嫡出子）。嫡出であるかどうかは子の身分なので、父母で別々になることはありません。認知の後に父母が婚姻した場合は準正により嫡出子となります。戸籍をご確認のうえ、どちらかに揃えてください`;
}

/** The status on the parent's card first; where it says nothing, the word on the child's card. Adoptions have none. */
function classifyLegitimacyForParentLink(
  relations: Relations,
  parentId: string,
  childId: string,
  relation: string,
): "嫡出子" | "非嫡出子" | "" {
  const status = storedLink(relations, parentId, childId)?.rowOnParent?.status ?? "";
  if (relation.includes("養") || status.startsWith("養")) return "";
  if (status.startsWith("非嫡出子")) return "非嫡出子";
  if (status === "嫡出子") return "嫡出子";
  if (/^(父（認知(あり|なし|なし・要確認)）|母（非嫡出）)$/.test(relation)) return "非嫡出子";
  return relation === "父" || relation === "母" ? "嫡出子" : "";
}
