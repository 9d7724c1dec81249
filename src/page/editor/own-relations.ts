import type { Card, ProjectDocument } from "../document/types";
import { currentSpouseRow } from "../persons/marriages";
import type { ChildEntry, ParentEntry, RowLists, Sex } from "../persons/model";
import { personOf } from "../persons/person";
import { relationsOf } from "../persons/relations";
import { childStatusOf, isAdoptive, rowsOf, withRows } from "../persons/rows";
import { hasMeaningfulKosekiEntry } from "../persons/stored-rows";
import { childStatusChoice, deriveParentRelationBySex } from "../persons/vocabulary";
import {
  type DraftLists,
  type DraftRows,
  hasPerson,
  PERSON_LISTS,
  type PersonList,
  personsFirst,
  storedRows,
} from "./draft-rows";

/** Whether the user changed, added or removed a spouse, parent or child, or answered a question about one. */
export function areRowsChanged(now: DraftLists, opened: DraftLists): boolean {
  return PERSON_LISTS.some((list) => now[list] !== opened[list] && meaning(now[list]) !== meaning(opened[list]));
}

/** The person's card with the spouses, parents and children of the dialog. */
export function withOwnRelations(card: Card, document: ProjectDocument, now: DraftLists, opened: DraftLists): Card {
  const { sex } = personOf(card);
  const relations = relationsOf(document);
  const entries = <List extends PersonList>(list: List) =>
    storedRows(list, now[list], opened[list]).map((row) => {
      const other = relations.person(row.personId);
      const name = row.personId === "" ? "" : other?.name || row.name;
      return { row: { ...row, name }, otherSex: other?.sex ?? "不明" };
    });
  // An いいえ about somebody who is no current spouse after all says nothing of later ones.
  const spouseId = currentSpouseRow(now.spouseEntries)?.personId ?? "";
  const refused = now.children.filter(({ refusedParentIds }) => refusedParentIds.includes(spouseId));
  const notOfSpouse = new Set(refused.map(({ personId }) => personId));
  const rows: { readonly [List in PersonList]: readonly RowLists[List][] } = {
    spouseEntries: personsFirst(entries("spouseEntries").map(({ row }) => row)),
    parents: entries("parents").map(({ row, otherSex }) =>
      withoutAdoption({ ...row, relation: parentWord(row.relation, otherSex) }),
    ),
    children: entries("children").map(({ row, otherSex }) => {
      const isKnown = opened.children.some(({ personId }) => personId === row.personId);
      const word = childStatusOf(row);
      // One that the file lacks is made up only for a new child.
      const status = word === "" && isKnown ? "" : childStatusChoice(word, otherSex, sex).value;
      const noSpouseCoParent = notOfSpouse.has(row.personId) ? "1" : row.noSpouseCoParent;
      return withoutAdoption({ ...row, status, relation: row.relation || "子", noSpouseCoParent });
    }),
  };
  return PERSON_LISTS.reduce((result, list) => withList(result, list, rows[list], now, opened), card);
}

/** Somebody linked to the person from elsewhere while the dialog was open stays. */
function withList<List extends PersonList>(
  card: Card,
  list: List,
  rows: readonly RowLists[List][],
  now: DraftLists,
  opened: DraftLists,
): Card {
  const seen = new Set(["", ...[...now[list], ...opened[list]].map((row) => row.personId)]);
  return withRows(card, list, [...rows, ...rowsOf(card.dataset, list).filter((row) => !seen.has(row.personId))]);
}

/** 親区分 for the parent's sex. */
function parentWord(word: string, sex: Sex): string {
  const adoptive = /^養[父母親](（普通）|（特別）)?$/.exec(word);
  if (adoptive === null) return word || deriveParentRelationBySex("", sex);
  const parent = sex === "女" || (sex === "不明" && word.startsWith("養母")) ? "養母" : "養父";
  return parent + (adoptive[1] ?? "（普通）");
}

/** Only an adoptive row has dates, and an answer about the spouse. */
function withoutAdoption<Entry extends ChildEntry | ParentEntry>(row: Entry): Entry {
  if (isAdoptive(row)) return row;
  return {
    ...row,
    adoptionDate: "",
    dissolutionDate: "",
    adoptionDateEnabled: false,
    dissolutionDateEnabled: false,
    ...("spouseJointAdoption" in row && { spouseJointAdoption: "" }),
  };
}

/** Everything that the rows say, the answers too. */
function meaning(rows: readonly DraftRows[PersonList][]): string {
  const told = rows.filter((row) => hasPerson(row) || hasMeaningfulKosekiEntry(row));
  return JSON.stringify(told, (field, value) => (UNSAID.includes(field) ? undefined : value));
}

const UNSAID = ["key", "name", "stored", "isUnmarked"];
