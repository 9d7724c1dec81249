import { getOrCompute, rememberFor } from "#shared/remember";
import { parseDay } from "../base/era-dates";
import type { SelectOption } from "../base/select-options";
import { personData } from "../document/cards";
import type { CardData, ProjectDocument } from "../document/types";
import { marriageRestrictions } from "../persons/marriage-restrictions";
import { currentSpouseRow } from "../persons/marriages";
import type { Person } from "../persons/model";
import { namedPersons } from "../persons/person-lists";
import { relationsOf, relationsWithDraft } from "../persons/relations";
import { isAdoptive, knownSex } from "../persons/rows";
import { type Draft, draftCard } from "./draft";
import type { DraftRows, PersonList } from "./draft-rows";

/**
 * The persons that the select of a row offers, and always the one it has: `value` is the person ID, empty for nobody. An
 * adoption is ended by 解除, not by choosing nobody. The same array comes back as long as nothing changes.
 */
export function personOptions(
  document: ProjectDocument,
  draft: Draft,
  list: PersonList,
  row: DraftRows[PersonList],
): readonly SelectOption[] {
  const { offered, made } = candidatesFor(document, list === "spouseEntries" ? withoutPerson(draft, row) : draft);
  const isFormer = "status" in row && row.status === "former";
  const kind = list === "spouseEntries" && isFormer ? "formerSpouses" : list;
  const canBeNobody = row.personId === "" || !isAdoptive(row);
  const key = [kind, canBeNobody, row.personId].join();
  let options = made.get(key);
  if (options === undefined) {
    const isOffered = row.personId === "" || offered[kind].some(({ value }) => value === row.personId);
    const person = relationsOf(document).person(row.personId);
    const chosen = person ? optionOf(person) : { value: row.personId, label: `${row.name}（${row.personId}）` };
    options = [...(canBeNobody ? [NOBODY] : []), ...offered[kind], ...(isOffered ? [] : [chosen])];
    made.set(key, options);
  }
  return options;
}

/** Who was chosen as spouse by mistake bars his parents and children only until another one takes his place. */
function withoutPerson(draft: Draft, { key, personId }: DraftRows[PersonList]): Draft {
  if (personId === "") return draft;
  return { ...draft, spouseEntries: draft.spouseEntries.filter((row) => row.key !== key) };
}

const NOBODY: SelectOption = { value: "", label: "未選択" };

interface Candidates {
  /** Those who can be chosen in each kind of row, in canvas order. */
  readonly offered: Readonly<Record<PersonList | "formerSpouses", readonly SelectOption[]>>;
  /** What `personOptions` made of them. */
  readonly made: Map<string, readonly SelectOption[]>;
}

/** By what is chosen in the dialog. */
const remembered = rememberFor((_: readonly CardData[]) => new Map<string, Candidates>());

/** Typing dates, memos or a name changes no candidate. */
function candidatesFor(document: ProjectDocument, draft: Draft): Candidates {
  const { personId, spouseEntries, parents, children } = draft;
  const chosen = JSON.stringify([personId, spouseEntries, parents, children], ["personId", "status", "relation"]);
  const known = remembered(personData(document));
  return getOrCompute(known, chosen, () => ({ offered: findCandidates(document, draft), made: new Map() }));
}

/** Sex and birth are those of the saved card, relations those of the dialog. */
function findCandidates(document: ProjectDocument, draft: Draft): Candidates["offered"] {
  const relations = relationsOf(document);
  const self = relations.person(draft.personId)!;
  const others = namedPersons(document).filter(({ id }) => id !== self.id);
  const currentSpouse = (id: string) => currentSpouseRow(relations.spousesOf(id))?.personId;

  const restrictions = marriageRestrictions(relationsWithDraft(document, draftCard(document, draft)), self.id);
  const sex = knownSex(self);
  const spouses = others.filter((person) => !restrictions.has(person.id) && (sex === undefined || person.sex !== sex));
  const ownSpouse = currentSpouse(self.id);
  const isFree = ({ id }: Person) => id === ownSpouse || [undefined, self.id].includes(currentSpouse(id));

  const [asSpouse, asParent, asChild] = [draft.spouseEntries, draft.parents, draft.children].map(
    (rows) => new Set(rows.map(({ personId }) => personId)),
  );
  const birth = birthOf(self);
  const isOlder = (person: Person) => birthOf(person) < birth;
  const isAgeKnown = (person: Person) => birth !== Infinity && birthOf(person) !== Infinity;
  const children = others.filter((person) => !asSpouse!.has(person.id) && !asParent!.has(person.id));
  const parents = others.filter((person) => !asChild!.has(person.id));

  return {
    spouseEntries: spouses.filter(isFree).map(optionOf),
    formerSpouses: spouses.map(optionOf),
    children: children.filter((person) => !isAgeKnown(person) || !isOlder(person)).map(optionOf),
    parents: parents.filter((person) => !isAgeKnown(person) || isOlder(person)).map(optionOf),
  };
}

function birthOf({ data }: Person): number {
  return parseDay(data.birth);
}

const optionOf = rememberFor((person: Person): SelectOption => ({ value: person.id, label: labelOf(person) }));

/** "山田花子（長女・女・L0003）" */
function labelOf(person: Person): string {
  const relation = person.data.relation?.trim();
  const details = relation ? [relation, knownSex(person), person.id] : [person.id];
  return `${person.name}（${details.filter(Boolean).join("・")}）`;
}
