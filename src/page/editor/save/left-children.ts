import type { ProjectDocument } from "../../document/types";
import type { Person } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { NO_NAME } from "../../persons/rows";
import type { Draft } from "../draft";
import { rowFor, takenOut } from "./linked-cards";

/**
 * Tells who was taken out of the children, but is still a child of the spouse because the user had said so on this card. It may
 * be right, as of a stepchild; after a slip of the hand it would make a wrong heir. Empty when there is nobody.
 */
export function leftChildrenMessage(document: ProjectDocument, draft: Draft): string {
  const relations = relationsOf(document);
  const spouses = [...draft.spouseEntries, ...draft.opened.spouseEntries].map(({ personId }) => personId);
  const lines = takenOut(draft, "children").flatMap((childId) => {
    const child = relations.person(childId);
    const parents = relations.parentsOf(childId).flatMap((row) => relations.person(row.personId) ?? []);
    const left = parents.filter((parent) => child && spouses.includes(parent.id) && isOnlyAnswered(parent, child));
    return left.map((parent) => `・${child!.name || NO_NAME}さん（${parent.name || NO_NAME}さんの子）`);
  });
  return lines.length === 0 ? "" : [LEFT, ...lines].join("\n");
}

const LEFT =
  "保存しました。ただし、次の方は配偶者の子のままです。誤りの場合は、配偶者の編集画面で子情報から外してください。";

/** Neither of the two cards had the relation entered. */
function isOnlyAnswered(parent: Person, child: Person): boolean {
  return [rowFor(child, parent.children), rowFor(parent, child.parents)].every((row) => row?.reciprocalLink !== false);
}
