import { rememberFor } from "../../base/remember";
import { personIdOf } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import { type CommonContext, getCommonContext } from "../../persons/common-context";
import type { CommonRelationshipModel } from "../../persons/common-model";
import { groupBy } from "../../persons/group-by";
import type { Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { withRows } from "../../persons/rows";

/** Why the common model of a project cannot be used, in words for the user. */
export class CommonDataError extends Error {}

/**
 * The project as its common model has it: every relation stands on the cards of both persons, and nothing else does. Throws a
 * `CommonDataError` when the model is not certain. `at` is the time that its reports bear.
 */
export function withCommonRows(document: ProjectDocument, at: string): ProjectDocument {
  const context = getCommonContext(document, at);
  const problem = problemIn(context);
  if (problem !== undefined) throw new CommonDataError(problem);
  const relations = relationsOf(document);
  return { ...document, cards: document.cards.map((card) => withCommonRowsOnCard(relations, context.model, card)) };
}

/** A card keeps its own row for each relation; where it has none, the row follows from the one on the other card. */
export function withCommonRowsOnCard(relations: Relations, model: CommonRelationshipModel, card: Card): Card {
  const id = personIdOf(card);
  const related = relatedPersons(model);
  const inModel = <Row extends { readonly personId: string }>(rows: readonly Row[], kind: Kind) => {
    const persons = new Set(related.get(`${kind} ${id}`)?.map((relation) => relation.personId));
    return rows.filter((row) => persons.has(row.personId)).toSorted((a, b) => (a.personId < b.personId ? -1 : 1));
  };
  const bare = { ...card, dataset: { ...card.dataset, spouseEntries: "[]", children: "[]", parents: "[]" } };
  const withSpouses = withRows(bare, "spouseEntries", inModel(relations.spousesOf(id), "spouse"));
  const withChildren = withRows(withSpouses, "children", inModel(relations.childrenOf(id), "child"));
  return withRows(withChildren, "parents", inModel(relations.parentsOf(id), "parent"));
}

/** Warnings of the inspection do no harm here. */
function problemIn({ inspection, model, comparison }: CommonContext): string | undefined {
  const { errorCount } = inspection.summary;
  const { unresolvedRelationCount } = model.summary;
  const decedentCount = Object.values(model.personsById).filter((person) => person.isDecedent).length;
  if (errorCount > 0) return `ID・人物関係検査に${errorCount}件のエラーがあります。`;
  if (unresolvedRelationCount > 0) return `共通人物関係データに未解決参照が${unresolvedRelationCount}件あります。`;
  if (!comparison.isConsistent) {
    return `共通人物関係データの基礎比較に${comparison.mismatchCount}件の不一致があります。`;
  }
  if (decedentCount === 1) return undefined;
  return decedentCount === 0 ? "被相続人が設定されていません。" : "被相続人が複数設定されています。";
}

type Kind = "spouse" | "child" | "parent";

const relatedPersons = rememberFor(({ spouseRelations, parentChildRelations }: CommonRelationshipModel) =>
  groupBy(
    [
      ...spouseRelations.flatMap(({ personId1, personId2 }) => [
        { of: `spouse ${personId1}`, personId: personId2 },
        { of: `spouse ${personId2}`, personId: personId1 },
      ]),
      ...parentChildRelations.flatMap(({ parentId, childId }) => [
        { of: `child ${parentId}`, personId: childId },
        { of: `parent ${childId}`, personId: parentId },
      ]),
    ],
    (relation) => relation.of,
  ),
);
