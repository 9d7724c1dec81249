import type { Card, ProjectDocument } from "../document/types";
import type { ChildEntry, ParentEntry, RowLists, Sex } from "../persons/model";
import { personOf } from "../persons/person";
import { relationsOf } from "../persons/relations";
import { isAdoptive, rowsOf, withRows } from "../persons/rows";
import { childStatusChoice, deriveParentRelationBySex } from "../persons/vocabulary";
import { type ChildRow, type DraftLists, storedRows } from "./draft-rows";

const LISTS = ["spouseEntries", "parents", "children"] as const;
type RelationList = (typeof LISTS)[number];

/** Whether the user changed, added or removed a spouse, parent or child, or answered a question about one. */
export function areRowsChanged(now: DraftLists, opened: DraftLists): boolean {
  return LISTS.some(
    (list) => now[list] !== opened[list] && meaning(list, now, opened) !== meaning(list, opened, opened),
  );
}

/** The person's card with the spouses, parents and children of the dialog. */
export function withOwnRelations(card: Card, document: ProjectDocument, now: DraftLists, opened: DraftLists): Card {
  const { sex } = personOf(card);
  const sexOf = (id: string) => relationsOf(document).person(id)?.sex ?? "不明";
  const spouses = storedRows("spouseEntries", now.spouseEntries, opened.spouseEntries);
  const rows: Pick<{ readonly [List in RelationList]: readonly RowLists[List][] }, RelationList> = {
    spouseEntries: [...spouses.filter((row) => row.personId !== ""), ...spouses.filter((row) => row.personId === "")],
    parents: storedRows("parents", now.parents, opened.parents).map((row) =>
      withoutAdoption({ ...row, relation: parentWord(row.relation, sexOf(row.personId)) }),
    ),
    children: storedRows("children", now.children, opened.children).map((row) => {
      const known = opened.children.find(({ personId }) => personId === row.personId);
      return withoutAdoption({ ...row, ...childWords(row, known, sexOf(row.personId), sex) });
    }),
  };
  return LISTS.reduce((result, list) => withList(result, list, rows[list], now, opened), card);
}

/** Somebody linked to the person from elsewhere while the dialog was open stays. */
function withList<List extends RelationList>(
  card: Card,
  list: List,
  rows: readonly RowLists[List][],
  now: DraftLists,
  opened: DraftLists,
): Card {
  const seen = new Set(["", ...[...now[list], ...opened[list]].map((row) => row.personId)]);
  return withRows(card, list, [...rows, ...rowsOf(card.dataset, list).filter((row) => !seen.has(row.personId))]);
}

/** 子区分 for the child's sex. One that the file lacks is made up only for a new child. */
function childWords(row: ChildEntry, known: ChildRow | undefined, childSex: Sex, sex: Sex) {
  const status = row.status === "" && known !== undefined ? "" : childStatusChoice(row.status, childSex, sex).value;
  const relation = row.relation || "子";
  const isNoMoreAdopted = row.status !== known?.status && !status.includes("養") && relation.includes("養");
  return { status, relation: isNoMoreAdopted ? "子" : relation };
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

/** Everything that the rows say, the answers too; not their names, nor whether a box is ticked that changes nothing. */
function meaning(list: RelationList, lists: DraftLists, opened: DraftLists): string {
  const entries = storedRows<RelationList>(list, lists[list], opened[list]).map(({ name, stored, ...said }) => said);
  const answers = lists[list].map((row) =>
    "otherParentId" in row ? row.otherParentId : "isSpouseNoParent" in row && row.isSpouseNoParent,
  );
  return JSON.stringify([entries, answers.filter(Boolean)]);
}
