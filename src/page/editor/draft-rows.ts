import type { ProjectDocument } from "../document/types";
import type {
  ChildEntry,
  HonsekiHistoryEntry,
  KosekiEntry,
  ParentEntry,
  Person,
  Relations,
  RowLists,
  SpouseEntry,
} from "../persons/model";
import { relationsOf } from "../persons/relations";
import { isAdoptive, newRow } from "../persons/rows";
import { hasMeaningfulKosekiEntry } from "../persons/stored-rows";
import { knownParentRelation } from "../persons/vocabulary";
import { storedDate } from "./typed-dates";

/** The rows of the five lists of the dialog, under the names of the card's attributes. Dates are texts as typed. */
export interface DraftRows {
  readonly spouseEntries: SpouseRow;
  readonly parents: ParentRow;
  readonly children: ChildRow;
  readonly kosekiEntries: KosekiRow;
  readonly honsekiHistoryEntries: HonsekiRow;
}

export type DraftList = keyof DraftRows;

/** The lists whose rows each name a person. */
export const PERSON_LISTS = ["spouseEntries", "parents", "children"] as const satisfies readonly DraftList[];
export type PersonList = (typeof PERSON_LISTS)[number];

/** Each list begins with as many rows as the dialog always shows, blank ones if need be. */
export type DraftLists = { readonly [List in DraftList]: readonly DraftRows[List][] };

interface Keyed {
  /** Stays with the row whatever is entered there; no other row of the list has it. */
  readonly key: string;
}

interface OfPerson extends Keyed {
  /** The user said since the opening that the dates go to the other card, which has different ones. */
  readonly isSharingConfirmed: boolean;
}

export interface SpouseRow extends SpouseEntry, OfPerson {
  /** Neither 現 nor 前 is ticked; such a marriage counts as current. */
  readonly isUnmarked: boolean;
}

export interface ChildRow extends ChildEntry, OfPerson {
  /** The spouse whom the user confirmed as the child's other parent since the opening; empty: nobody. */
  readonly otherParentId: string;
  /** The spouses of whom he said since then that they are not. */
  readonly refusedParentIds: readonly string[];
  /** The spouse who adopted together with the person; empty: nobody. */
  readonly jointAdopterId: string;
}

export interface ParentRow extends ParentEntry, OfPerson {
  /** The user said since the opening that this parent's spouse is not the other parent. */
  readonly isSpouseNoParent: boolean;
  /** Of the parent's own row for the child. */
  readonly spouseJointAdoption: ChildEntry["spouseJointAdoption"];
  /** The spouse who adopted together with this parent; empty: nobody. */
  readonly jointAdopterId: string;
}

interface KosekiRow extends KosekiEntry, Keyed {}
interface HonsekiRow extends HonsekiHistoryEntry, Keyed {}

/** The rows with which the dialog opens. What only the other person's card records is among them. */
export function readLists(document: ProjectDocument, personId: string): DraftLists {
  const relations = relationsOf(document);
  const person = relations.person(personId)!;
  const spouses = oneCurrent(relations.spousesOf(personId));
  const parents = withOwnDates(relations.parentsOf(personId), person.parents, person).map((row) => ({
    ...row,
    relation: knownParentRelation(row.relation),
  }));
  const children = withOwnDates(relations.childrenOf(personId), person.children, person);
  return {
    spouseEntries: filled("spouseEntries", 1, spouses, () => ({ isUnmarked: false })),
    parents: filled("parents", 2, parents, ({ personId: parentId }) => ({
      spouseJointAdoption: ownChildRow(relations, parentId, personId)?.spouseJointAdoption ?? "",
      jointAdopterId: jointAdopterOf(relations, parentId, personId),
    })),
    children: filled("children", 1, children, (row) => ({
      jointAdopterId: jointAdopterOf(relations, personId, row.personId),
    })),
    kosekiEntries: filled("kosekiEntries", 1, person.kosekiEntries),
    honsekiHistoryEntries: filled("honsekiHistoryEntries", 1, person.honsekiHistoryEntries),
  };
}

/** A blank row to stand behind these. */
export function blankRow<List extends DraftList>(list: List, rows: readonly DraftRows[List][]): DraftRows[List] {
  let number = 1;
  while (rows.some(({ key }) => key === `new${number}`)) number += 1;
  return { ...BLANK[list], key: `new${number}` };
}

/** The rows as a card keeps them: without blank ones and without what only the dialog knows. */
export function storedRows<List extends DraftList>(
  list: List,
  rows: readonly DraftRows[List][],
  opened: readonly DraftRows[List][],
): readonly RowLists[List][] {
  return rows.flatMap((row) => {
    const entry = storedRow(list, row, opened);
    const isKept = hasPerson(entry) || hasMeaningfulKosekiEntry(entry) || isFromFile(row, opened);
    return isKept ? entry : [];
  });
}

/** What stands in the rows of all lists, without those that were added and left blank. */
export function typedRows(lists: DraftLists): object {
  const typed = (row: object) => JSON.stringify({ ...row, key: "", isUnmarked: false });
  const rowsOfList = (list: DraftList) => {
    const blank = typed(BLANK[list]);
    return lists[list].map(typed).filter((row) => row !== blank);
  };
  return (Object.keys(BLANK) as DraftList[]).map(rowsOfList);
}

export function hasPerson({ personId }: { readonly personId: string }): boolean {
  return personId !== "";
}

/** Rows without a person stand last. */
export function personsFirst<Row extends { readonly personId: string }>(rows: readonly Row[]): readonly Row[] {
  return [...rows.filter(hasPerson), ...rows.filter((row) => !hasPerson(row))];
}

/** Whether a row still means the person, and the kind of relation, that it meant when the dialog opened. */
export function isSameLink(row: Keyed, opened: readonly Keyed[]): boolean {
  const [now, before] = [row, opened.find(({ key }) => key === row.key)].map(fieldsOf);
  return ["personId", "status", "relation"].every((field) => now![field] === before![field]);
}

const ENTRIES: Pick<RowLists, DraftList> = {
  spouseEntries: newRow("spouseEntries", { personId: "" }),
  parents: newRow("parents", { personId: "" }),
  children: newRow("children", { personId: "" }),
  kosekiEntries: newRow("kosekiEntries", { personId: "" }),
  honsekiHistoryEntries: newRow("honsekiHistoryEntries", { personId: "" }),
};

/** No file has them. */
const own = { stored: {}, key: "" };
const ofPerson = { ...own, isSharingConfirmed: false };
const BLANK: DraftRows = {
  spouseEntries: { ...ENTRIES.spouseEntries, ...ofPerson, isUnmarked: true },
  parents: { ...ENTRIES.parents, ...ofPerson, isSpouseNoParent: false, spouseJointAdoption: "", jointAdopterId: "" },
  children: { ...ENTRIES.children, ...ofPerson, otherParentId: "", refusedParentIds: [], jointAdopterId: "" },
  kosekiEntries: { ...ENTRIES.kosekiEntries, ...own },
  honsekiHistoryEntries: { ...ENTRIES.honsekiHistoryEntries, ...own },
};

function filled<List extends DraftList>(
  list: List,
  least: number,
  entries: readonly RowLists[List][],
  extras?: (entry: RowLists[List]) => Partial<DraftRows[List]>,
): readonly DraftRows[List][] {
  const rows: DraftRows[List][] = entries.map((entry, index) => {
    const key = entry.personId === "" || list === "kosekiEntries" ? `row${index}` : entry.personId;
    return { ...BLANK[list], ...entry, ...extras?.(entry), key };
  });
  while (rows.length < least) {
    rows.push({ ...BLANK[list], ...extras?.(ENTRIES[list] as RowLists[List]), key: `row${rows.length}` });
  }
  return rows;
}

function ownChildRow(relations: Relations, parentId: string, childId: string): ChildEntry | undefined {
  return relations.person(parentId)?.children.find((row) => row.personId === childId);
}

/** The spouse who adopted a child together with a parent, as the card of one of them says; empty: nobody, or not clear who. */
function jointAdopterOf(relations: Relations, parentId: string, childId: string): string {
  const own = ownChildRow(relations, parentId, childId);
  const [spouse, another] = relations.spousesOf(parentId).filter((row) => {
    const other = ownChildRow(relations, row.personId, childId);
    return other !== undefined && isAdoptive(other) && [own, other].some((of) => of?.spouseJointAdoption === "1");
  });
  return another === undefined ? (spouse?.personId ?? "") : "";
}

/** Only the first current marriage is shown as such. */
function oneCurrent(rows: readonly SpouseEntry[]): readonly SpouseEntry[] {
  const sorted = personsFirst(rows);
  const current = sorted.find((row) => row.status === "current");
  return sorted.map((row) => (row === current ? row : { ...row, status: "former" }));
}

/**
 * The rows of both cards say more in words, but each card has dates of its own. The date of an adoption may stand in
 * 縁組情報 alone; a blank one in the row was deleted.
 */
function withOwnDates<Entry extends ChildEntry | ParentEntry>(
  rows: readonly Entry[],
  ownRows: readonly Entry[],
  { adoptionEntries }: Person,
): readonly Entry[] {
  return rows.map((row) => {
    const own = ownRows.find(({ personId }) => personId === row.personId) ?? row;
    const date = (field: "adoptionDate" | "dissolutionDate") => {
      if (own[field] !== "" || field in own.stored || !isAdoptive(row)) return own[field];
      return adoptionEntries.find((entry) => entry.personId === row.personId && entry[field] !== "")?.[field] ?? "";
    };
    const { adoptionDateEnabled, dissolutionDateEnabled } = own;
    return {
      ...row,
      adoptionDate: date("adoptionDate"),
      dissolutionDate: date("dissolutionDate"),
      adoptionDateEnabled,
      dissolutionDateEnabled,
    };
  });
}

/** A row that holds only what the dialog does not show. */
function isFromFile<Row extends DraftRows[DraftList]>(row: Row, opened: readonly Row[]): boolean {
  return opened.includes(row) && Object.keys(row.stored).length > 0;
}

function storedRow<List extends DraftList>(
  list: List,
  row: DraftRows[List],
  opened: readonly DraftRows[List][],
): RowLists[List] {
  const now = fieldsOf(row);
  const before = fieldsOf(opened.find(({ key }) => key === row.key));
  // What the program knows of a person's row goes with him when he is chosen in another one.
  const isSame = ({ personId, key }: Keyed & { readonly personId: string }) =>
    personId === row.personId && (personId !== "" || key === row.key);
  const known = fieldsOf(opened.find(isSame));
  // What the user left blank is blank, whatever 縁組情報 says. A date that was missing may stand on the other card.
  const isOwnDate = (date: string) => date in ENTRIES[list] && !(isAdoptive(known) && known[date] === "");
  const ownDates = Object.fromEntries(["adoptionDate", "dissolutionDate"].filter(isOwnDate).map((date) => [date, ""]));
  const stored: Fields = {
    ...now,
    stored: { ...ownDates, ...fieldsOf(known.stored as object | undefined) },
    reciprocalLink: known.reciprocalLink === true,
    autoLinkedFromSpouse: now.autoLinkedFromSpouse === true && isSameLink(row, opened),
  };
  const entry = Object.keys(ENTRIES[list]).map((field) => {
    const value = stored[field];
    return [field, field.endsWith("Date") ? storedDate(String(value), String(before[field] ?? "")) : value];
  });
  return Object.fromEntries(entry);
}

type Fields = Readonly<Record<string, unknown>>;

/** A row as a record, for who reads its fields by name. */
export function fieldsOf(row: object | undefined): Fields {
  return { ...row };
}
