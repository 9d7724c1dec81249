import type { CardData, ProjectDocument } from "../../document/types";
import type { Person, Relations } from "../../persons/model";
import { isAdoptive } from "../../persons/rows";
import { type DraftRows, fieldsOf, type PersonList } from "../draft-rows";

/** A marriage, or a parent and a child, as one of the two cards has it. */
export interface Fact {
  /** The same on both cards. */
  readonly name: string;
  readonly list: PersonList;
  readonly personId: string;
  /** 現 or 前, 子区分, 親区分. */
  readonly word: string;
  /** What is chosen by a slip. */
  readonly wrongWord: string;
  readonly dates: readonly (readonly [field: string, date: string])[];
}

/** What the card of a person says of others. */
export function factsOf(relations: Relations, { id, sex, ...person }: Person): readonly Fact[] {
  const dates = (row: object, ...fields: readonly string[]) =>
    fields.map((field) => [field, String(fieldsOf(row)[field])] as const);
  return [
    ...person.spouseEntries.map((row) => ({
      name: [id, row.personId].toSorted().join(" + "),
      list: "spouseEntries" as const,
      personId: row.personId,
      word: row.status,
      wrongWord: row.status === "former" ? "current" : "former",
      dates: dates(row, "marriageDate", "divorceDate"),
    })),
    ...person.children.map((row) => ({
      name: `${id} > ${row.personId}`,
      list: "children" as const,
      personId: row.personId,
      word: row.status,
      wrongWord: isAdoptive(row) ? "嫡出子" : sex === "女" ? "非嫡出子" : "非嫡出子（認知あり）",
      dates: isAdoptive(row) ? dates(row, "adoptionDate", "dissolutionDate") : [],
    })),
    ...person.parents.map((row) => {
      const isMother = relations.person(row.personId)!.sex === "女";
      return {
        name: `${row.personId} > ${id}`,
        list: "parents" as const,
        personId: row.personId,
        word: row.relation || "父",
        wrongWord: isAdoptive(row) ? (isMother ? "母" : "父") : isMother ? "母（非嫡出）" : "父（認知あり）",
        dates: isAdoptive(row) ? dates(row, "adoptionDate", "dissolutionDate") : [],
      };
    }),
  ];
}

export function isAdopted(parent: Fact | undefined): boolean {
  return parent !== undefined && isAdoptive({ relation: parent.word });
}

/** What `word` is of in a row of the dialog. */
export function wordOf(row: DraftRows[PersonList]): string {
  return "status" in row ? row.status : row.relation;
}

/** The same persons, of whom these attributes say nothing yet. */
export function withoutData(document: ProjectDocument, fields: readonly string[]): ProjectDocument {
  const blank: CardData = Object.fromEntries(fields.map((field) => [field, ""]));
  return {
    ...document,
    cards: document.cards.map((card) => ({ ...card, dataset: { ...card.dataset, ...blank } })),
  };
}
