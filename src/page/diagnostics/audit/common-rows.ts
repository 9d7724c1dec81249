import { personIdOf } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import type { Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { withRows } from "../../persons/rows";
import { buildCommonRowsForPerson, type CommonContext, getCommonContext } from "../inspection/common-context";
import type { CommonRelationshipModel } from "../inspection/common-model";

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
  return withModelRows(document, context.model);
}

/** The project as this model of it has it. */
export function withModelRows(document: ProjectDocument, model: CommonRelationshipModel): ProjectDocument {
  const relations = relationsOf(document);
  return { ...document, cards: document.cards.map((card) => withCommonRowsOnCard(relations, model, card)) };
}

/** A card keeps its own row for each relation; where it has none, the row follows from the one on the other card. */
export function withCommonRowsOnCard(relations: Relations, model: CommonRelationshipModel, card: Card): Card {
  const id = personIdOf(card);
  const { spouseEntries, children, parents } = buildCommonRowsForPerson(model, id);
  const bare = { ...card, dataset: { ...card.dataset, spouseEntries: "[]", children: "[]", parents: "[]" } };
  const withSpouses = withRows(bare, "spouseEntries", inModel(relations.spousesOf(id), spouseEntries));
  const withChildren = withRows(withSpouses, "children", inModel(relations.childrenOf(id), children));
  return withRows(withChildren, "parents", inModel(relations.parentsOf(id), parents));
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

/** Those of the rows whose persons the model relates too, sorted by ID. */
function inModel<Row extends { readonly personId: string }>(
  rows: readonly Row[],
  commonRows: readonly Row[],
): readonly Row[] {
  const persons = new Set(commonRows.map((row) => row.personId));
  return rows.filter((row) => persons.has(row.personId)).toSorted((a, b) => (a.personId < b.personId ? -1 : 1));
}
