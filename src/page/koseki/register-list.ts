import { compareJapanese } from "../base/japanese-order";
import { personIdOf } from "../document/cards";
import type { Card, OpenRecord } from "../document/types";
import type { RowList } from "../persons/model";
import { hasName, NO_NAME } from "../persons/rows";
import { relationEntryId, storedName, storedRowsOf, storedText } from "../persons/stored-rows";

/** One family register, named by its head (戸主・筆頭者) and its 本籍. */
export interface RegisterRow {
  /** Its place in the list, "００１". */
  readonly displayId: string;
  readonly headName: string;
  /** Empty when nobody on the chart bears the head's name. */
  readonly headPersonId: string;
  readonly honseki: string;
  readonly memo: string;
  /** Under this key the memo is read and written. */
  readonly memoKey: string;
  /** Everybody whom the register concerns, by name. */
  readonly relatedPersons: readonly RelatedPerson[];
}

export interface RelatedPerson {
  /** Empty for somebody whom a row only names. */
  readonly id: string;
  readonly name: string;
}

export type RegisterMemos = Readonly<Record<string, string>>;

/** Every register that the cards mention. Spellings that differ only in widths and blanks are one, shown as first met. */
export function listRegisters(cards: readonly Card[], memos: RegisterMemos): readonly RegisterRow[] {
  const registers = collectRegisters(cards);
  registers.sort((a, b) => compareJapanese(a.headName, b.headName) || compareJapanese(a.honseki, b.honseki));
  return registers.map(({ headName, headPersonId, honseki, memoKeys, persons }, index) => {
    const memoKey = memoKeyOf(memoKeys, memos);
    const relatedPersons = [...persons.values()].sort((a, b) => compareJapanese(a.name, b.name));
    const displayId = formatKosekiDisplayId(index + 1);
    return { displayId, headName, headPersonId, honseki, memo: memos[memoKey] ?? "", memoKey, relatedPersons };
  });
}

/** Memos belong to the spelling that was typed, so they outlive a register that is not mentioned any more. */
export function makeKosekiInfoMemoKey(headName: string, honseki: string): string {
  return `${headName.trim()}__${honseki.trim()}`;
}

export function formatKosekiDisplayId(place: number): string {
  const digits = String(place).padStart(3, "0");
  return digits.replace(/\d/g, (digit) => String.fromCharCode(digit.charCodeAt(0) + 0xfee0));
}

interface Register {
  readonly headName: string;
  readonly headPersonId: string;
  readonly honseki: string;
  /** One for each spelling, in the order in which they were met. */
  readonly memoKeys: Set<string>;
  readonly persons: Map<string, RelatedPerson>;
}

/** The lists of a card that mention registers, in the order in which they are read. */
const SOURCES: readonly RowList[] = [
  ...(["spouseEntries", "children", "parents", "marriageEntries", "adoptionEntries"] as const),
  ...(["honsekiHistoryEntries", "kosekiEntries"] as const),
];
/** 前, 後 and 後2: fields of the head and of the 本籍. */
const PAIRS = [
  ["prevHeadName", "prevHonseki"],
  ["nextHeadName", "nextHonseki"],
  ["next2HeadName", "next2Honseki"],
] as const;
const ENTRY_PAIR = [["headName", "honseki"]] as const;

function collectRegisters(cards: readonly Card[]): Register[] {
  const registers = new Map<string, Register>();
  const [names, idsByName] = indexPersons(cards);
  const fold = createFold();

  const record = (headName: string, honseki: string, persons: readonly RelatedPerson[]) => {
    const key = `${fold(headName)}__${fold(honseki)}`;
    let register = registers.get(key);
    if (register === undefined) {
      const headPersonId = idsByName.get(headName) ?? "";
      register = { headName, headPersonId, honseki, memoKeys: new Set(), persons: new Map() };
      registers.set(key, register);
    }
    register.memoKeys.add(makeKosekiInfoMemoKey(headName, honseki));
    for (const person of persons) {
      const identity = person.id === "" ? `name ${person.name}` : `id ${person.id}`;
      if (!register.persons.has(identity)) register.persons.set(identity, person);
    }
  };

  for (const card of cards) {
    const id = personIdOf(card);
    const own = { id, name: nameOn(card) || NO_NAME };
    for (const list of SOURCES) {
      const isEntry = list === "kosekiEntries";
      for (const row of storedRowsOf(card.dataset, list)) {
        const other = isEntry ? undefined : personInRow(row, names);
        for (const [headField, honsekiField] of isEntry ? ENTRY_PAIR : PAIRS) {
          const [headName, honseki] = [storedText(row[headField]), storedText(row[honsekiField])];
          if (headName !== "" || honseki !== "") record(headName, honseki, other ? [own, other] : [own]);
        }
      }
    }
  }
  return [...registers.values()];
}

/** Names by ID, and IDs by name. Of several persons with one name the first counts. */
function indexPersons(cards: readonly Card[]) {
  const names = new Map<string, string>();
  const ids = new Map<string, string>();
  for (const card of cards) {
    const [id, name] = [personIdOf(card), nameOn(card)];
    if (id === "" || name === "") continue;
    if (!names.has(id)) names.set(id, name);
    if (!ids.has(name)) ids.set(name, id);
  }
  return [names, ids] as const;
}

function nameOn({ dataset }: Card): string {
  const name = storedText(dataset.name);
  return hasName({ name }) ? name : "";
}

function personInRow(row: OpenRecord, names: ReadonlyMap<string, string>): RelatedPerson | undefined {
  const id = relationEntryId(row);
  const name = storedName(row) || names.get(id) || "";
  return id === "" && name === "" ? undefined : { id, name: name || "（相手方）" };
}

/** The spelling that already has a memo, else the first. */
function memoKeyOf(keys: ReadonlySet<string>, memos: RegisterMemos): string {
  const candidates = [...keys];
  return candidates.find((key) => (memos[key] ?? "").trim() !== "") ?? candidates[0]!;
}

/** The same names and addresses come again and again. */
function createFold(): (text: string) => string {
  const folded = new Map<string, string>();
  return (text) => {
    let result = folded.get(text);
    if (result === undefined) {
      result = text.normalize("NFKC").replace(/\s/g, "");
      folded.set(text, result);
    }
    return result;
  };
}
