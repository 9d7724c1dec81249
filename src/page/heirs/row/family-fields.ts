/*
 * Describes a person's spouse, parents, children and siblings in the short texts of the form. The
 * fields are made from the relations alone, without a stage, so they are built once for each
 * person and handed out again for every later stage. Counts become texts in which empty groups do
 * not appear.
 */
import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import { currentSpouseRow, formatSpouseSummary } from "../../persons/marriages";
import type { Person, Relations } from "../../persons/model";
import { hasDied } from "../../persons/person";
import { childrenOnBothCards } from "../descent/stored-links";
import type { PersonFields } from "../law/types";

type FamilyFields = Pick<
  PersonFields,
  | "spouse"
  | "spouseSummary"
  | "father"
  | "mother"
  | "adoptiveFather"
  | "adoptiveMother"
  | "childCount"
  | "childSummary"
  | "siblingCount"
  | "siblingSummary"
  | "halfSiblingNamesSummary"
>;

/** A person's own family, as form 2 describes it. It is the same in every inheritance, and no rule reads it. */
export function familyFields(relations: Relations, person: Person): FamilyFields {
  // The map belongs to these relations and is filled person by person. The result is shared
  // between callers, so it must not be changed. The key is the person object, not the ID.
  const known = fieldsByPerson(relations);
  let fields = known.get(person);
  if (fields === undefined) {
    const spouses = relations.spousesOf(person.id);
    fields = {
      spouse: currentSpouseRow(spouses)?.name ?? "",
      spouseSummary: formatSpouseSummary(spouses),
      ...parentFields(relations, person.id),
      ...childFields(relations, person.id),
      ...siblingFields(relations, person.id),
    };
    known.set(person, fields);
  }
  return fields;
}

/**
 * The caching in `familyFields` works because the same relations get the same map back. Changed
 * relations, as a new object, start with an empty one.
 */
const fieldsByPerson = rememberFor((_: Relations) => new Map<Person, FamilyFields>());

function parentFields(relations: Relations, id: string) {
  const parents = relations.parentsOf(id);
  // 養父 contains 父 too, so the second test has to match as well: for `father` a relation with 養 is
  // refused, for `adoptiveFather` it is required. The first fitting parent gives the name.
  const nameOf = (word: string, isAdoptive: boolean) =>
    parents.find(({ relation }) => relation.includes(word) && relation.includes("養") === isAdoptive)?.name ?? "";
  return {
    father: nameOf("父", false),
    mother: nameOf("母", false),
    adoptiveFather: nameOf("養父", true),
    adoptiveMother: nameOf("養母", true),
  };
}

function childFields(relations: Relations, id: string) {
  // The groups overlap. Of three children, one dead and one of the living adopted, the count is 3
  // and the summary 子2、養子（普通）1、死亡子1: 子 counts the living, adopted ones included, and a dead
  // adoptee would appear under both 養子 and 死亡子.
  const children = childrenOnBothCards(relations, id);
  const dead = children.filter((row) => isDead(relations.person(row.personId)));
  const adopted = (kind: string) => children.filter((row) => new RegExp(`養[子女]（${kind}）`).test(row.status)).length;
  return {
    childCount: children.length,
    childSummary: summary([
      ["子", children.length - dead.length],
      ["養子（普通）", adopted("普通")],
      ["養子（特別）", adopted("特別")],
      ["死亡子", dead.length],
    ]),
  };
}

function siblingFields(relations: Relations, id: string) {
  const parents = relations.parentsOf(id);
  // A sibling turns up once for each parent whom both have. Grouping by ID brings these links
  // together, and their number tells full from half blood. The person himself is among his
  // parents' children and is dropped.
  const links = parents.flatMap(({ personId, relation }) =>
    relations.childrenOf(personId).map((child) => ({ siblingId: child.personId, relation })),
  );
  const siblings = [...groupBy(links, (link) => link.siblingId)].flatMap(([siblingId, shared]) => {
    const sibling = relations.person(siblingId);
    if (sibling === undefined || siblingId === id) return [];
    return { name: sibling.name, kind: `${isDead(sibling) ? "死亡" : ""}${kindOf(shared)}` };
  });
  const namesOf = (kind: string) => siblings.filter((sibling) => sibling.kind === kind && sibling.name !== "");
  return {
    siblingCount: siblings.filter((sibling) => sibling.name !== "").length,
    siblingSummary: summary(
      SIBLING_KINDS.map((kind) => [kind, siblings.filter((sibling) => sibling.kind === kind).length]),
    ),
    halfSiblingNamesSummary: ["異父", "異母", "死亡異父", "死亡異母"]
      .filter((kind) => namesOf(kind).length > 0)
      .map(
        (kind) =>
          `${kind}：${namesOf(kind)
            .map((sibling) => sibling.name)
            .join("、")}`,
      )
      .join(" / "),
  };
}

/**
 * The order here is the order in the summary. The list has to hold every result of `kindOf`, with
 * and without 死亡, since a kind that is missing would not be counted.
 */
const SIBLING_KINDS = ["全血", "異父", "異母", "兄弟姉妹", "死亡全血", "死亡異父", "死亡異母", "死亡兄弟姉妹"];

/** By the parents whom both have: with the same father the mothers differ. */
function kindOf(shared: readonly { readonly relation: string }[]): string {
  // Two shared links are full blood. With one, the parent who is not shared gives the name: a
  // shared 父 makes 異母, and 養父 does so too, because it contains 父.
  const [first, second] = shared;
  if (second !== undefined) return "全血";
  if (first?.relation.includes("父")) return "異母";
  return first?.relation.includes("母") ? "異父" : "兄弟姉妹";
}

function summary(counts: readonly (readonly [label: string, count: number])[]): string {
  return counts
    .filter(([, count]) => count > 0)
    .map(([label, count]) => `${label}${count}`)
    .join("、");
}

function isDead(person: Person | undefined): boolean {
  return person !== undefined && hasDied(person.data);
}
