import { startDocument } from "../../document/start";
import type { Card, ProjectDocument } from "../../document/types";
import type { ChildEntry, ParentEntry, Relations, RowLists, Sex, SpouseEntry } from "../model";
import { newPersonData } from "../person";
import { relationsOf } from "../relations";
import { newRow, rowsOf, withRows } from "../rows";
import { deepFreeze } from "../strict-reading";
import { childStatusToParentRelation, deriveParentRelationBySex, parentRelationToChildStatus } from "../vocabulary";

/** The persons of a test. The key is the ID and, unless `name` says otherwise, the name. Whoever is only named by others gets a card too. */
export type Family = Readonly<Record<string, FamilyMember>>;

export interface FamilyMember {
  readonly name?: string;
  readonly sex?: Sex;
  readonly birth?: string;
  readonly death?: string;
  readonly decedent?: true;
  readonly spouse?: Link<SpouseEntry>;
  readonly spouses?: readonly Link<SpouseEntry>[];
  /** Without more words: 子, 嫡出子. */
  readonly children?: readonly Link<ChildEntry>[];
  /** Without more words: 父 or 母 by sex. */
  readonly parents?: readonly Link<ParentEntry>[];
  /** Any other texts of the card. */
  readonly data?: Readonly<Record<string, string>>;
}

/**
 * A person, or a person with what the row says of him. His own card gets the row that a save writes there, unless his
 * own description has one or the link is `oneSided`.
 */
export type Link<Entry> = string | readonly [string, Partial<Entry> & { readonly oneSided?: true }];

export function family(members: Family): Relations {
  return relationsOf(familyDocument(members));
}

/** The same persons as a project, in which nothing can be changed. Their cards stand in the order in which they are first named. */
export function familyDocument(members: Family): ProjectDocument {
  const cards = new Map<string, Card>();
  const addCard = (id: string) => {
    if (!cards.has(id)) cards.set(id, cardOf(id, members[id] ?? {}, cards.size + 1));
  };
  for (const [id, member] of Object.entries(members)) {
    addCard(id);
    for (const [other] of linksOf(member)) addCard(other);
  }

  const sexOf = (id: string) => members[id]?.sex ?? "不明";
  const add = <List extends keyof RowLists>(id: string, list: List, other: string, fields: Partial<RowLists[List]>) => {
    const card = cards.get(id)!;
    const rows = rowsOf(card.dataset, list);
    if (rows.some((row) => row.personId === other)) return;
    const row = newRow(list, { name: members[other]?.name ?? other, ...fields, personId: other });
    cards.set(id, withRows(card, list, [...rows, row]));
  };

  for (const [id, member] of Object.entries(members)) {
    for (const [other, row] of spousesOf(member)) add(id, "spouseEntries", other, row);
    for (const [other, row] of links(member.children)) add(id, "children", other, { ...USUAL_CHILD, ...row });
    for (const [other, row] of links(member.parents)) {
      add(id, "parents", other, { relation: deriveParentRelationBySex("", sexOf(other)), ...row });
    }
  }
  // The other side comes second, so that what a test says of it stands.
  for (const [id, member] of Object.entries(members)) {
    for (const [other, row, isOneSided] of spousesOf(member)) {
      const { status, marriageDate, divorceDate } = row;
      if (isOneSided) continue;
      add(other, "spouseEntries", id, { status, ...fromOtherSide(row, { marriageDate, divorceDate }) });
    }
    for (const [other, row, isOneSided] of links(member.children)) {
      const { status = USUAL_CHILD.status, adoptionDate, dissolutionDate } = row;
      const relation = childStatusToParentRelation(status, sexOf(id));
      if (isOneSided) continue;
      add(other, "parents", id, { relation, ...fromOtherSide(row, { adoptionDate, dissolutionDate }) });
    }
    for (const [other, row, isOneSided] of links(member.parents)) {
      const { relation = "", adoptionDate, dissolutionDate } = row;
      const status = parentRelationToChildStatus(relation, sexOf(id)) || USUAL_CHILD.status;
      if (isOneSided) continue;
      add(other, "children", id, { ...USUAL_CHILD, status, ...fromOtherSide(row, { adoptionDate, dissolutionDate }) });
    }
  }
  return deepFreeze({ ...startDocument, cards: [...cards].map(([id, card]) => withData(card, members[id]?.data)) });
}

const USUAL_CHILD = { relation: "子", status: "嫡出子" };

function cardOf(id: string, member: FamilyMember, number: number): Card {
  const stateId = `cardstate-${String(number).padStart(4, "0")}`;
  const { name = id, sex, birth = "", death = "" } = member;
  return {
    stateId,
    className: "person open-editor",
    style: { left: "0px", top: "0px", width: "210px", height: "" },
    dataset: {
      ...newPersonData({ id, name, sex }),
      cardStateId: stateId,
      birth,
      death,
      ...(member.decedent && { relation: "被相続人", isDecedent: "1" }),
    },
  };
}

function withData(card: Card, data: FamilyMember["data"]): Card {
  return data === undefined ? card : { ...card, dataset: { ...card.dataset, ...data } };
}

function linksOf(member: FamilyMember) {
  return [...spousesOf(member), ...links(member.children), ...links(member.parents)];
}

function spousesOf(member: FamilyMember) {
  return links(member.spouse === undefined ? member.spouses : [member.spouse, ...(member.spouses ?? [])]);
}

function links<Entry>(given: readonly Link<Entry>[] = []): readonly (readonly [string, Partial<Entry>, boolean])[] {
  return given.map((link) => {
    if (typeof link === "string") return [link, {}, false];
    const { oneSided = false, ...row } = link[1];
    return [link[0], row as Partial<Entry>, oneSided];
  });
}

/** Dates go to the other card only when the row shares them. */
function fromOtherSide<Dates extends object>(row: { readonly dateSyncEnabled?: boolean }, dates: Dates) {
  return { reciprocalLink: true, ...(row.dateSyncEnabled !== false && dates) };
}
