import { rememberFor } from "#shared/remember";
import { normalizePersonSearchText } from "#shared/search-text";
import { personData } from "../document/cards";
import { derived } from "../document/derived";
import type { Person } from "./model";
import { personsOf } from "./person";

export interface PersonSearchEntry {
  readonly person: Person;
  /** Name and reading as the search compares them. */
  readonly normName: string;
  readonly normKana: string;
}

/** Who can be chosen in a dialog, in canvas order. A card that was never saved has no name; 氏名未入力 is one. */
export const namedPersons = derived(personData, (data): readonly Person[] =>
  personsOf(data).filter((person) => person.name !== ""),
);

/** Everybody, named or not, in canvas order. */
export const personSearchIndex = derived(personData, (data): readonly PersonSearchEntry[] =>
  personsOf(data).map(searchEntryOf),
);

/** Remembered, so that a save normalises one name and not all. */
const searchEntryOf = rememberFor((person: Person): PersonSearchEntry => {
  const normName = normalizePersonSearchText(person.name);
  return { person, normName, normKana: normalizePersonSearchText(person.data.kana) };
});
