import { rememberFor } from "#shared/remember";
import type { Card, CardData } from "../document/types";
import type { Person, Sex } from "./model";
import { hasName, rowsOf } from "./rows";

/** Who stands on a card. The same data gives the same object. */
export function personOf(card: Pick<Card, "dataset">): Person {
  return readPerson(card.dataset);
}

/** The persons on cards with these data. */
export function personsOf(data: readonly CardData[]): readonly Person[] {
  return data.map(readPerson);
}

/** Either mark makes a person the decedent. */
export function isDecedent(data: CardData): boolean {
  return data.relation?.trim() === "被相続人" || ["1", "true"].includes(data.isDecedent?.trim() ?? "");
}

/** What a person is called; empty as long as nobody has given him a name. */
export function nameOf(data: CardData): string {
  const name = data.name?.trim() ?? "";
  return hasName({ name }) ? name : "";
}

/** 続柄表記: as what relative his card names a person. */
export function relationLabelOf(data: CardData): string {
  return data.displayRelation?.trim() || data.relation?.trim() || "";
}

/** Where a person lives, or lived last. Old files have it under another name, which says nothing of the decedent. */
export function addressOf(data: CardData): string {
  return data.lastAddress?.trim() || (isDecedent(data) ? "" : (data.address?.trim() ?? ""));
}

/** Whether a person has died, also on a day that cannot be read. */
export function hasDied(data: CardData): boolean {
  return (data.death?.trim() ?? "") !== "";
}

/** All attributes of a new card; the others are absent until the person is first saved. */
export function newPersonData(person: {
  readonly id: string;
  readonly name?: string;
  readonly sex?: string;
}): CardData {
  const empty = [
    "relation",
    "displayRelation",
    "kana",
    "birth",
    "death",
    "nyufuMarriageEnabled",
    "nyufuMarriage",
    "retirementEnabled",
    "retirement",
    "nyufuMarriageKeepHouseHead",
    "nyufuDivorceEnabled",
    "nyufuDivorce",
    "address",
    "lastAddress",
    "honseki",
    "regAddress",
  ];
  return {
    ledgerId: person.id,
    name: person.name?.trim() ?? "",
    sex: person.sex?.trim() || "不明",
    ...Object.fromEntries(empty.map((field) => [field, ""])),
    spouseEntries: "[]",
    children: "[]",
    parents: "[]",
  };
}

const readPerson = rememberFor(
  (data: CardData): Person => ({
    id: data.ledgerId?.trim() ?? "",
    name: data.name?.trim() ?? "",
    sex: sexOf(data.sex),
    isDecedent: isDecedent(data),
    data,
    spouseEntries: rowsOf(data, "spouseEntries"),
    children: rowsOf(data, "children"),
    parents: rowsOf(data, "parents"),
    marriageEntries: rowsOf(data, "marriageEntries"),
    adoptionEntries: rowsOf(data, "adoptionEntries"),
    kosekiEntries: rowsOf(data, "kosekiEntries"),
    honsekiHistoryEntries: rowsOf(data, "honsekiHistoryEntries"),
  }),
);

function sexOf(text: string | undefined): Sex {
  const sex = text?.trim();
  return sex === "男" || sex === "女" ? sex : "不明";
}
