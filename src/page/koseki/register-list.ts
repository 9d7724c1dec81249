/*
 * Turns the rows stored on the cards into a sorted, numbered list of family registers with their
 * memos. collectRegisters merges all mentions of a register under its folded key, and
 * listRegisters then sorts them and joins in the memos. Nothing is kept between calls. A display
 * ID is merely the place in the sorted list and shifts when a register is added, so memos are tied
 * to memoKey instead.
 */
import { getOrCompute } from "#shared/remember";
import { groupBy } from "../base/group-by";
import { compareJapanese } from "../base/japanese-order";
import { personIdOf } from "../document/cards";
import type { Card, OpenRecord } from "../document/types";
import { nameOf } from "../persons/person";
import { memosByRegister, type RegisterMemos } from "../persons/register-memos";
import { foldSpelling, REGISTER_LISTS, type Register, registersIn } from "../persons/registers";
import { NO_NAME } from "../persons/rows";
import { relationEntryId, storedName, storedRowsOf } from "../persons/stored-rows";

/** One family register as the user reads it. */
export interface RegisterRow {
  /** Its place in the list, "００１". */
  readonly displayId: string;
  readonly headName: string;
  /** Empty unless exactly one person on the chart bears the head's name. */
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

/** Every register that the cards mention. Spellings that differ only in widths and blanks are one, shown as first met. */
export function listRegisters(cards: readonly Card[], memos: RegisterMemos): readonly RegisterRow[] {
  const known = memosByRegister(memos);
  return collectRegisters(cards)
    .sort((a, b) => compareJapanese(a.headName, b.headName) || compareJapanese(a.honseki, b.honseki))
    .map(({ headName, honseki, key, folded, headPersonId, persons }, index) => {
      // A stored memo keeps the key it was found under, even if the cards spell the register
      // otherwise. A register without one offers its own key for the first memo.
      const { key: memoKey, memo } = known.get(folded) ?? { key, memo: "" };
      const relatedPersons = [...persons.values()].sort((a, b) => compareJapanese(a.name, b.name));
      const displayId = formatKosekiDisplayId(index + 1);
      return { displayId, headName, headPersonId, honseki, memo, memoKey, relatedPersons };
    });
}

/**
 * Adding 0xfee0 moves an ASCII digit to its full-width form: 12 is padded to "012" and becomes
 * "０１２".
 */
export function formatKosekiDisplayId(place: number): string {
  const digits = String(place).padStart(3, "0");
  return digits.replace(/\d/g, (digit) => String.fromCharCode(digit.charCodeAt(0) + 0xfee0));
}

interface CollectedRegister extends Register {
  /** The same for all its spellings. */
  readonly folded: string;
  readonly headPersonId: string;
  readonly persons: Map<string, RelatedPerson>;
}

function collectRegisters(cards: readonly Card[]): CollectedRegister[] {
  const registers = new Map<string, CollectedRegister>();
  // Cards without an ID or a name are left out here, so they cannot become the head of a register.
  const named = cards
    .map((card) => ({ id: personIdOf(card), name: nameOf(card.dataset) }))
    .filter(({ id, name }) => id !== "" && name !== "");
  const names = new Map(named.map(({ id, name }) => [id, name]));
  const bearers = groupBy(named, ({ name }) => foldSpelling(name));

  const record = ({ headName, honseki, key }: Register, concerned: readonly RelatedPerson[]) => {
    const folded = foldSpelling(key);
    // The first mention fixes spelling and head; later ones only add persons.
    const { persons } = getOrCompute(registers, folded, () => {
      const heads = bearers.get(foldSpelling(headName)) ?? [];
      const headPersonId = heads.length === 1 ? heads[0]!.id : "";
      return { headName, honseki, key, folded, headPersonId, persons: new Map() };
    });
    for (const person of concerned) {
      // The prefixes keep a bare name from meeting an equal ID. Somebody named once with an ID and
      // once without therefore counts as two.
      const identity = person.id === "" ? `name ${person.name}` : `id ${person.id}`;
      if (!persons.has(identity)) persons.set(identity, person);
    }
  };

  for (const card of cards) {
    const own = { id: personIdOf(card), name: nameOf(card.dataset) || NO_NAME };
    for (const list of REGISTER_LISTS) {
      for (const row of storedRowsOf(card.dataset, list)) {
        // Rows of kosekiEntries concern the card's owner alone, whoever else they name.
        const other = list === "kosekiEntries" ? undefined : personInRow(row, names);
        for (const register of registersIn(list, row)) {
          if (register.key !== "") record(register, other ? [own, other] : [own]);
        }
      }
    }
  }
  return [...registers.values()];
}

function personInRow(row: OpenRecord, names: ReadonlyMap<string, string>): RelatedPerson | undefined {
  // The name in the row goes before the name on the card. An ID with neither gets the placeholder,
  // and a row with neither ID nor name adds nobody.
  const id = relationEntryId(row);
  const name = storedName(row) || names.get(id) || "";
  return id === "" && name === "" ? undefined : { id, name: name || "（相手方）" };
}
