import type { ProjectDocument } from "../document/types";
import type { Person, Sex } from "../persons/model";
import { relationsOf } from "../persons/relations";
import { childStatusOf, isAdoptive } from "../persons/rows";
import {
  childStatusChoice,
  childStatusOptions,
  parentRelationChoice,
  parentRelationForSex,
  parentRelationOptions,
  wordForNewPerson,
} from "../persons/vocabulary";
import type { Draft } from "./draft";
import {
  blankRow,
  type ChildRow,
  type DraftList,
  type DraftLists,
  type DraftRows,
  type ParentRow,
  type PersonList,
} from "./draft-rows";

/** What the button 追加 of a list does. */
export function addRow(draft: Draft, list: DraftList): Draft {
  const rows: readonly DraftRows[DraftList][] = draft[list];
  return { ...draft, [list]: [...rows, blankRow(list, rows)] };
}

/** What the button 削除 of a row does. A row that its list always shows stays; the first spouse is released from it. */
export function removeRow(draft: Draft, list: DraftList, key: string): Draft {
  const rows: readonly DraftRows[DraftList][] = draft[list];
  const place = rows.findIndex((row) => row.key === key);
  if (!isFixedRow(list, place)) return { ...draft, [list]: rows.toSpliced(place, 1) };
  return list === "spouseEntries" ? releasePerson(draft, list, key) : draft;
}

/** Whether a row is one of those that its list always shows. */
export function isFixedRow(list: DraftList, place: number): boolean {
  return place < (list === "parents" ? 2 : 1);
}

export function changeRow<List extends DraftList>(
  draft: Draft,
  list: List,
  key: string,
  change: Partial<DraftRows[List]>,
): Draft {
  return { ...draft, [list]: rowsOf(draft, list).map((row) => (row.key === key ? { ...row, ...change } : row)) };
}

/** What the button 解除 of a row does. Of a marriage the register data stays, of an adoption nothing. */
export function releasePerson(draft: Draft, list: PersonList, key: string): Draft {
  if (list !== "spouseEntries") return changeRow(draft, list, key, { ...blankRow(list, []), key });
  return changeRow(draft, list, key, { personId: "", name: "", status: "current", isUnmarked: false });
}

/** An empty `personId` chooses nobody. The words of the row fit the person from then on. */
export function choosePerson(
  document: ProjectDocument,
  draft: Draft,
  list: PersonList,
  key: string,
  personId: string,
): Draft {
  const person = relationsOf(document).person(personId);
  const chosen = { personId, name: person?.name ?? "" };
  if (list === "spouseEntries") return changeRow(draft, list, key, chosen);
  if (list === "parents") {
    const unseen = unseenOf(draft, list, key, personId);
    return changeRow(draft, list, key, { ...unseen, ...chosen, ...knownOfParent(draft, key, person) });
  }
  const word = childStatusOf(draft.children.find((row) => row.key === key)!);
  const status = person === undefined ? word : childWord(word, person.sex, draft.fields.sex as Sex);
  const known = withStatus(knownOfChild(draft, personId), status);
  return changeRow(draft, list, key, { ...unseenOf(draft, list, key, personId), ...chosen, ...known });
}

/**
 * Dates, memo and registers show only beside an adoption. In another row they are left from one, or from an old file: they
 * stay with the person whom the row names, and do not go unseen to the one who takes his place.
 */
function unseenOf<List extends "parents" | "children">(
  draft: Draft,
  list: List,
  key: string,
  personId: string,
): Partial<DraftRows[List]> {
  const row = rowsOf(draft, list).find((of) => of.key === key)!;
  if (row.personId === "" || personId === "" || isAdoptive(row)) return {};
  const known = rowsOf(draft.opened, list).find((of) => of.personId === personId);
  return { ...(known ?? blankRow(list, [])), key };
}

function rowsOf<List extends DraftList>(lists: DraftLists, list: List): readonly DraftRows[List][] {
  return lists[list];
}

/** What a click on 現 or 前 does. Nobody has two marriages that are marked as current. */
export function chooseMarriageStatus(draft: Draft, key: string, status: "current" | "former"): Draft {
  const spouseEntries = draft.spouseEntries.map((row) => {
    if (row.key === key) return { ...row, status, isUnmarked: false };
    return status === "current" && !row.isUnmarked ? { ...row, status: "former" as const } : row;
  });
  return { ...draft, spouseEntries };
}

/** A chosen 子区分. An adoption that comes back is the one that it was. */
export function chooseChildStatus(draft: Draft, key: string, status: string): Draft {
  const row = draft.children.find((of) => of.key === key)!;
  const { spouseJointAdoption, jointAdopterId } = isAdoptive(row) ? row : knownOfChild(draft, row.personId);
  return changeRow(draft, "children", key, withStatus({ ...row, spouseJointAdoption, jointAdopterId }, status));
}

/** A chosen 親区分. Beside a person it is never empty. Who adopted together stays of one kind. */
export function chooseParentRelation(document: ProjectDocument, draft: Draft, key: string, word: string): Draft {
  const row = draft.parents.find((of) => of.key === key)!;
  const relation = parentRelationChoice(word, relationsOf(document).person(row.personId)?.sex).value;
  const known = isAdoptive(row) ? row : openedParent(draft, key, row.personId);
  const { spouseJointAdoption, jointAdopterId } = (isAdoptive({ relation }) && known) || NO_JOINT_ADOPTION;
  const changed = changeRow(draft, "parents", key, { relation, spouseJointAdoption, jointAdopterId });
  const partner = draft.parents.find((row) => row.personId === jointAdopterId && jointAdopterId !== "");
  // Who is no adoptive parent after all leaves the other one as he is.
  if (partner === undefined || !isAdoptive(partner) || !isAdoptive({ relation })) return changed;
  const sex = partner.relation.includes("母") ? "女" : "男";
  return changeRow(changed, "parents", partner.key, { relation: parentRelationForSex(relation, sex) });
}

const NO_JOINT_ADOPTION = { spouseJointAdoption: "", jointAdopterId: "" } as const;

/** The row as it was at the opening, if it named this person then. */
function openedParent({ opened }: Draft, key: string, personId: string | undefined): ParentRow | undefined {
  return opened.parents.find((row) => row.key === key && row.personId === personId);
}

/** Whom the row named at the opening gets back what was told of him: arrow keys in the closed list pass over others. */
function knownOfParent(draft: Draft, key: string, person: Person | undefined) {
  const known = openedParent(draft, key, person?.id);
  const word = draft.parents.find((row) => row.key === key)!.relation;
  // 父 and 母 come from the program when the word so far does not fit somebody.
  const isTold = !["", "父", "母"].includes(word);
  const fitting = person === undefined ? "" : parentWord(word, person.sex);
  const relation = known === undefined || isTold ? fitting : known.relation;
  const { spouseJointAdoption, jointAdopterId } = known?.relation === relation ? known : NO_JOINT_ADOPTION;
  return { relation, isSpouseNoParent: false, spouseJointAdoption, jointAdopterId };
}

/** An adoption stays one when the other adoptive parent is chosen; every other word has to fit the sex. */
function parentWord(word: string, sex: Sex): string {
  const options = parentRelationOptions(sex);
  const counterpart = isAdoptive({ relation: word }) ? parentRelationForSex(word, sex) : "";
  return parentRelationChoice(wordForNewPerson(word, options) || counterpart, sex).value;
}

function childWord(word: string, childSex: Sex, parentSex: Sex): string {
  const counterpart = childStatusChoice(word, childSex, parentSex).value;
  const kept = wordForNewPerson(counterpart, childStatusOptions(childSex, parentSex));
  return childStatusChoice(kept, childSex, parentSex).value;
}

type KnownOfChild = Pick<
  ChildRow,
  "relation" | "noSpouseCoParent" | "otherParentId" | "refusedParentIds" | "spouseJointAdoption" | "jointAdopterId"
>;

/** 続柄 and the answers given about a child belong to him, not to the row. */
function knownOfChild({ opened, answered }: Draft, personId: string): KnownOfChild {
  const known = [...opened.children, ...answered].findLast((row) => row.personId === personId && personId !== "");
  const { relation, noSpouseCoParent, otherParentId, refusedParentIds, spouseJointAdoption, jointAdopterId } =
    known ?? blankRow("children", []);
  return { relation, noSpouseCoParent, otherParentId, refusedParentIds, spouseJointAdoption, jointAdopterId };
}

/** An answer about joint adoption and an old 続柄 "養子" do not outlast the adoption. */
function withStatus<Known extends KnownOfChild>(known: Known, status: string) {
  if (isAdoptive({ status })) return { ...known, status };
  const relation = isAdoptive({ relation: known.relation }) ? "子" : known.relation;
  return { ...known, status, relation, ...NO_JOINT_ADOPTION };
}
