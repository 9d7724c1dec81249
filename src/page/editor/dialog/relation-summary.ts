import type { Card, ProjectDocument } from "../../document/types";
import { deriveRoleSummary } from "../../persons/relation-words";
import { relationsWithDraft } from "../../persons/relations";

/** What 関係サマリー shows of the person whose card, with the input of the dialog, is `card`. */
export function relationSummary(document: ProjectDocument, personId: string, card: Card): string {
  return deriveRoleSummary(relationsWithDraft(document, card), personId).join(" / ");
}
