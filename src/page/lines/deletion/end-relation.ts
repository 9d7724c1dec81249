import { findCard, updateCards } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { expectedRelation } from "../../heirs/estimated-relations";
import { coupleBundleKey, directLineKey, marriageKey, withoutStoredLines } from "../../persons/line-keys";
import type { Relations, RowList } from "../../persons/model";
import { withoutLostDates } from "../../persons/printed-dates";
import { withoutPartner } from "../../persons/reference-cleanup";
import { withRelationWordsSince } from "../../persons/relation-words";
import { relationsOf } from "../../persons/relations";
import { changeStoredRows, storedPersonId } from "../../persons/stored-rows";
import { linePlan } from "../plan";
import type { EndableRelation } from "./relation-of-line";

/**
 * The project without a relation: no row for it on either card, no date that such a row printed, nothing stored for its lines,
 * and new 続柄 for everybody whom it made a relative. The persons stay, and so do a couple's children and the registers of a
 * marriage.
 */
export function withoutRelation(project: ProjectDocument, relation: EndableRelation): ProjectDocument {
  const { kind, pairs } = relation;
  const [listsOfFirst, listsOfSecond] = ROWS[kind];
  let next = project;
  for (const [first, second] of pairs) {
    next = withoutRows(next, first, listsOfFirst, second);
    next = withoutRows(next, second, listsOfSecond, first);
  }
  if (isLeft(relationsOf(next), relation)) throw new Error("対象となる関係設定を完全に解除できませんでした。");

  const gone = linesOf(relationsOf(project), relation);
  return withoutStoredLines(withRelationWordsSince(project, next, expectedRelation), (key) =>
    gone.some((line) => key === line || key.startsWith(`${line}:`)),
  );
}

/** Where the card of the first person of a pair names the second one, and the other way round. */
const ROWS: Readonly<Record<EndableRelation["kind"], readonly [readonly RowList[], readonly RowList[]]>> = {
  marriage: [
    ["spouseEntries", "marriageEntries"],
    ["spouseEntries", "marriageEntries"],
  ],
  parentage: [
    ["children", "adoptionEntries"],
    ["parents", "adoptionEntries"],
  ],
};

function withoutRows(
  project: ProjectDocument,
  personId: string,
  lists: readonly RowList[],
  named: string,
): ProjectDocument {
  const card = findCard(project, personId);
  if (card === undefined) return project;
  let { dataset } = card;
  for (const list of lists) {
    dataset = changeStoredRows(dataset, list, (row) =>
      storedPersonId(list, row) === named ? withoutPartner(list, row) : row,
    );
  }
  return dataset === card.dataset ? project : updateCards(project, [withoutLostDates(card, { ...card, dataset })]);
}

function isLeft(relations: Relations, { kind, pairs }: EndableRelation): boolean {
  return pairs.some(([first, second]) =>
    kind === "marriage"
      ? relations.marriageRows(first, second).length > 0
      : relations.parentsOf(second).some(({ personId }) => personId === first),
  );
}

/** What the keys of all lines begin with that will go, or run anew. */
function linesOf(relations: Relations, { kind, pairs }: EndableRelation): readonly string[] {
  if (kind === "marriage") return pairs.flatMap(([a, b]) => [marriageKey(a, b), coupleBundleKey(a, b)]);
  return pairs.flatMap(([parentId, childId]) => {
    const bundles = linePlan(relations).bundles.filter(
      ({ marriage: { a, b }, children }) => [a, b].includes(parentId) && children.some(({ id }) => id === childId),
    );
    return [
      directLineKey(parentId, childId, false),
      directLineKey(parentId, childId, true),
      ...bundles.map(({ key }) => key),
    ];
  });
}
