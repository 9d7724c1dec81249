import type { KosekiStatus } from "#shared/person-index";
import { groupBy } from "../base/group-by";
import { compareJapanese } from "../base/japanese-order";
import { findCard } from "../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../document/types";
import { textOf } from "../document/values";
import { relationLabelOf } from "../persons/person";
import { storedText } from "../persons/stored-rows";

/** One register to request for one person. Unknown fields of a file stay in it. */
export interface KosekiRequestRow extends OpenRecord, PersonValues {
  /** "kreq-1": by this a line is found, never by its place. */
  readonly id: string;
  /** The table shows the line without its person; in older files only. */
  readonly topHidden: boolean;
  /** Empty only in older files. */
  readonly ledgerId: string;
  readonly headName: string;
  readonly honseki: string;
  /** 請求先. Only the user fills it. */
  readonly dest: string;
  readonly from: string;
  readonly to: string;
  /** Never true together with `obtained`. */
  readonly requesting: boolean;
  readonly obtained: boolean;
  readonly memo: string;
}

/** What a line repeats of its person. It counts only while he has no card: see `withPersonValues`. */
export interface PersonValues {
  readonly name: string;
  readonly birth: string;
  readonly death: string;
  readonly relationLabel: string;
}

/** The request lines of the project, which were put in order when its file was read. */
export function requestRowsOf(document: ProjectDocument): readonly KosekiRequestRow[] {
  return document.kosekiRequestRows as readonly KosekiRequestRow[];
}

/** How far the requests of the whole project are. */
export function requestStatus(document: ProjectDocument): KosekiStatus {
  return countRequests(requestRowsOf(document));
}

export function countRequests(rows: readonly KosekiRequestRow[]): KosekiStatus {
  const obtained = rows.filter((row) => row.obtained).length;
  const requesting = rows.filter((row) => row.requesting && !row.obtained).length;
  return { total: rows.length, obtained, requesting, pending: rows.length - obtained - requesting };
}

/** What is counted, in the words of the user. */
export const REQUEST_STATES = [
  ["requesting", "請求中"],
  ["obtained", "取得済"],
  ["pending", "未設定"],
  ["total", "合計"],
] as const;

/** Puts the lines of a file in order. Each has an ID of its own afterwards: of two with the same one, the second gets a new one. */
export function readRequestRows(stored: readonly OpenRecord[]): readonly KosekiRequestRow[] {
  for (const row of stored) skipNumberOf(textOf(row.id));
  const taken = new Set<string>();
  return stored.map((row) => {
    const ownId = textOf(row.id);
    const id = ownId === "" || taken.has(ownId) ? nextId() : ownId;
    taken.add(id);
    const obtained = Boolean(row.obtained);
    const known = {
      id,
      topHidden: row.topHidden === true,
      ledgerId: storedText(row.ledgerId),
      name: textOf(row.name),
      birth: textOf(row.birth),
      death: textOf(row.death),
      relationLabel: textOf(row.relationLabel ?? row.displayRelation ?? row.relation),
      headName: textOf(row.headName),
      honseki: textOf(row.honseki),
      dest: textOf(row.dest),
      from: textOf(row.from),
      to: textOf(row.to),
      requesting: Boolean(row.requesting) && !obtained,
      obtained,
      memo: textOf(row.memo),
    };
    // Other fields follow these.
    return { ...known, ...row, ...known };
  });
}

/** The lines with what the cards say of their persons. A line whose person has no card stays as it is. */
export function withPersonValues<Row extends OpenRecord>(
  rows: readonly Row[],
  cardOf: (personId: string) => Card | undefined,
): readonly Row[] {
  const next = rows.map((row) => {
    const card = cardOf(storedText(row.ledgerId));
    if (card === undefined) return row;
    const values = valuesOf(card);
    return VALUE_FIELDS.every((field) => row[field] === values[field]) ? row : { ...row, ...values };
  });
  return next.every((row, index) => row === rows[index]) ? rows : next;
}

/** The project with some fields of one line changed. A line that is gone stays gone. */
export function withRequestFields(
  document: ProjectDocument,
  id: string,
  fields: Partial<KosekiRequestRow>,
): ProjectDocument {
  const rows = requestRowsOf(document);
  const place = rows.findIndex((row) => row.id === id);
  const row = rows[place];
  if (row === undefined || Object.entries(fields).every(([field, value]) => row[field] === value)) return document;
  return { ...document, kosekiRequestRows: rows.with(place, { ...row, ...fields }) };
}

/** The project with a further blank line for a person. */
export function withNewRequest(document: ProjectDocument, personId: string): ProjectDocument {
  return { ...document, kosekiRequestRows: [...document.kosekiRequestRows, newRequestRow(document, personId)] };
}

/** The project with at least one line for a person, each of which shows him. */
export function withRequestsOf(document: ProjectDocument, personId: string): ProjectDocument {
  const own = requestRowsOf(document).filter((row) => row.ledgerId === personId);
  if (own.length === 0) return withNewRequest(document, personId);
  return own.reduce((next, row) => withRequestFields(next, row.id, { topHidden: false }), document);
}

export function withoutRequest(document: ProjectDocument, id: string): ProjectDocument {
  const rows = requestRowsOf(document).filter((row) => row.id !== id);
  return rows.length === document.kosekiRequestRows.length ? document : { ...document, kosekiRequestRows: rows };
}

/** Whether the user entered anything in the line. What it says of its person is not his input. */
export function hasContent(row: KosekiRequestRow): boolean {
  const texts = [row.from, row.to, row.headName, row.honseki, row.dest, row.memo];
  return row.requesting || row.obtained || texts.some((text) => text.trim() !== "");
}

export interface RequestPerson {
  readonly ledgerId: string;
  readonly name: string;
}

/** Whom the lines are for, L0002 before L0010. */
export function personsOfRequests(rows: readonly KosekiRequestRow[]): readonly RequestPerson[] {
  const persons = [...groupBy(rows, (row) => row.ledgerId)].filter(([ledgerId]) => ledgerId !== "");
  return persons
    .map(([ledgerId, own]) => ({ ledgerId, name: own.find((row) => row.name !== "")?.name ?? "" }))
    .sort((a, b) => numberIn(a.ledgerId) - numberIn(b.ledgerId) || compareJapanese(a.ledgerId, b.ledgerId));
}

/** The place of each line among those of its person, from 1. Lines without a person are counted together. */
export function runningNumbers(rows: readonly KosekiRequestRow[]): readonly number[] {
  const counts = new Map<string, number>();
  return rows.map(({ ledgerId }) => {
    const count = (counts.get(ledgerId) ?? 0) + 1;
    counts.set(ledgerId, count);
    return count;
  });
}

/** A blank line for a person. For one without a card it takes over what his other lines say of him. */
function newRequestRow(document: ProjectDocument, ledgerId: string): KosekiRequestRow {
  const card = findCard(document, ledgerId);
  const own = requestRowsOf(document).filter((row) => row.ledgerId === ledgerId);
  const known = VALUE_FIELDS.map((field) => [field, own.find((row) => row[field] !== "")?.[field]]);
  return readRequestRows([{ ledgerId, ...(card === undefined ? Object.fromEntries(known) : valuesOf(card)) }])[0]!;
}

const VALUE_FIELDS = ["name", "birth", "death", "relationLabel"] as const;

function valuesOf({ dataset }: Card): PersonValues {
  const { name = "", birth = "", death = "" } = dataset;
  return { name, birth, death, relationLabel: relationLabelOf(dataset) };
}

function numberIn(personId: string): number {
  return Number(/\d+/.exec(personId)?.[0] ?? 0);
}

/** Never goes down while the page lives, so that no ID is given twice. */
let nextNumber = 1;

function nextId(): string {
  const id = `kreq-${nextNumber}`;
  nextNumber += 1;
  return id;
}

/** Longer numbers than a program could count up from are left out. */
function skipNumberOf(id: string): void {
  nextNumber = Math.max(nextNumber, Number(/^kreq-(\d{1,15})$/.exec(id)?.[1] ?? 0) + 1);
}
