import { rememberFor } from "#shared/remember";
import { updateCards } from "../document/cards";
import type { CardData, ProjectDocument } from "../document/types";
import { generationsFrom, isAscendantWord, isDescendantWord } from "./kinship";
import { currentSpouseRow } from "./marriages";
import type { ChildEntry, ParentEntry, Person, Relations, Sex } from "./model";
import { relationsOf } from "./relations";
import {
  childRelationOptions,
  deriveChildRelationBySex,
  deriveChildStatusSummaryLabel,
  deriveParentRelationBySex,
  deriveSelfRoleFromChildEntry,
  deriveSelfRoleFromParentEntry,
  deriveSpouseRelationBySex,
  descendantWord,
  parentRelationOptions,
} from "./vocabulary";

/** The word that lists and forms show for a person: 兄弟姉妹, 前配偶者. */
export type WordInForms = (relations: Relations, id: string) => string;

/**
 * The document with new relation words on the cards of these persons: `relation`, and what the card shows of it
 * (`displayRelation`, 続柄表記) unless the user chose that text himself.
 */
export function withRelationWords(
  document: ProjectDocument,
  ids: Iterable<string>,
  wordInForms: WordInForms,
): ProjectDocument {
  const relations = relationsOf(document);
  const patches = [...ids].flatMap((personId) => {
    const person = relations.person(personId);
    if (person === undefined) return [];
    if (person.isDecedent) return { personId, dataset: { displayRelation: "", displayRelationMode: "auto" } };
    const { relation, shown } = wordsFor(relations, personId, wordInForms);
    const display = isOwnText(person.data) ? {} : { displayRelation: shown, displayRelationMode: "auto" };
    return { personId, dataset: { relation, ...display } };
  });
  return updateCards(document, patches);
}

/** The same for all who are something else to the decedent, or to their own family, than they were in `before`, and for `others`. */
export function withRelationWordsSince(
  before: ProjectDocument,
  document: ProjectDocument,
  wordInForms: WordInForms,
  others: Iterable<string> = [],
): ProjectDocument {
  const [was, is] = [relationsOf(before), relationsOf(document)];
  const isConcerned = ({ id }: Person) => {
    const [old, now] = [was, is].map((relations) => wordsFor(relations, id, wordInForms));
    return now!.relation !== old!.relation || now!.shown !== old!.shown;
  };
  const concerned = was === is ? [] : is.persons.filter(isConcerned).map(({ id }) => id);
  return withRelationWords(document, new Set([...concerned, ...others]), wordInForms);
}

/** The 続柄 that a card stores: what the person is to the decedent, or without a decedent to his own family; 人物 when no word fits. */
export function derivePrimaryRelation(relations: Relations, id: string): string {
  const person = relations.person(id);
  if (person === undefined) return "人物";
  if (person.isDecedent) return "被相続人";
  const family = decedentFamily(relations);
  return family === undefined ? roleInFamily(relations, person) : roleToDecedent(family, person);
}

/** 関係サマリー: all that a person is, each word once: to the decedent, as spouse, as child, as parent. */
export function deriveRoleSummary(relations: Relations, id: string): readonly string[] {
  const person = relations.person(id);
  if (person === undefined) return [];
  if (person.isDecedent) return ["被相続人"];
  const words = [
    derivePrimaryRelation(relations, id),
    currentSpouseRow(relations.spousesOf(id)) ? deriveSpouseRelationBySex(person.sex) : "",
    ...relations.parentsOf(id).map((row) => deriveSelfRoleFromParentEntry(row, person.sex)),
    ...relations.childrenOf(id).map((row) => deriveSelfRoleFromChildEntry(row, person.sex)),
  ];
  return [...new Set(words)].filter((word) => word !== "" && word !== "人物");
}

/** Whom the decedent's relations reach, looked up once for all persons. */
interface DecedentFamily {
  readonly spouseId: string | undefined;
  readonly children: ReadonlyMap<string, ChildEntry>;
  /** By the child's current spouse. */
  readonly childrenInLaw: ReadonlyMap<string, ChildEntry>;
  readonly generations: ReadonlyMap<string, number>;
  readonly parents: ReadonlyMap<string, ParentEntry>;
}

const decedentFamily = rememberFor((relations: Relations): DecedentFamily | undefined => {
  const decedentId = relations.decedent?.id;
  if (decedentId === undefined) return undefined;
  const children = relations.childrenOf(decedentId);
  const childrenInLaw = new Map<string, ChildEntry>();
  for (const child of children) {
    const spouse = currentSpouseRow(relations.spousesOf(child.personId));
    if (spouse && !childrenInLaw.has(spouse.personId)) childrenInLaw.set(spouse.personId, child);
  }
  return {
    spouseId: currentSpouseRow(relations.spousesOf(decedentId))?.personId,
    children: new Map(children.map((row) => [row.personId, row])),
    childrenInLaw,
    generations: generationsFrom(decedentId, (id) => relations.childrenOf(id)),
    parents: new Map(relations.parentsOf(decedentId).map((row) => [row.personId, row])),
  };
});

function roleToDecedent(family: DecedentFamily, { id, sex }: Person): string {
  if (family.spouseId === id) return deriveSpouseRelationBySex(sex);
  const child = family.children.get(id);
  if (child !== undefined) {
    const kind = deriveChildStatusSummaryLabel(child.status, sex);
    return kind === "子" ? deriveChildRelationBySex(child.relation) : kind;
  }
  const childInLaw = family.childrenInLaw.get(id);
  const inLaw = childInLaw && roleOfChildsSpouse(childInLaw, sex);
  if (inLaw) return inLaw;
  const generation = family.generations.get(id);
  if (generation !== undefined) return descendantWord(generation);
  const parent = family.parents.get(id);
  return parent === undefined ? "人物" : deriveParentRelationBySex(parent.relation, sex);
}

/** Only the spouse of an adopted child, or of one without an ordinal, has a word. */
function roleOfChildsSpouse(child: ChildEntry, sex: Sex): string | undefined {
  const isPlainChild = deriveChildRelationBySex(child.relation) === "子";
  if (sex === "女" && (isPlainChild || /^養子（(普通|特別)）$/.test(child.status))) return "子の妻";
  if (sex === "男" && (isPlainChild || /^養女（(普通|特別)）$/.test(child.status))) return "子の夫";
  return undefined;
}

function roleInFamily(relations: Relations, { id, sex }: Person): string {
  if (currentSpouseRow(relations.spousesOf(id))) return deriveSpouseRelationBySex(sex);
  const [parent] = relations.parentsOf(id);
  if (parent !== undefined) return deriveSelfRoleFromParentEntry(parent, sex);
  const [child] = relations.childrenOf(id);
  return child === undefined ? "人物" : deriveSelfRoleFromChildEntry(child, sex);
}

/** Where 続柄 has no word for a person, the card shows the one of the forms. */
function wordsFor(relations: Relations, id: string, wordInForms: WordInForms) {
  const relation = derivePrimaryRelation(relations, id);
  if (relation !== "" && relation !== "人物") return { relation, shown: relation };
  const word = wordInForms(relations, id).replace(/・家督相続人$/, "");
  return { relation, shown: ["", "その他", "不明"].includes(word) ? "人物" : word };
}

/** Whether the user chose the text on the card. Cards of older versions do not say so; there, the program's own words count as chosen by it. */
function isOwnText(data: CardData): boolean {
  const [text, mode] = [data.displayRelation?.trim() ?? "", data.displayRelationMode?.trim()];
  if (text === "" || mode === "auto") return false;
  return mode === "manual" || !isWordOfProgram(text);
}

function isWordOfProgram(text: string): boolean {
  const word = text.replace(/・家督相続人$/, "");
  return OWN_WORDS.has(word) || isDescendantWord(word) || isAscendantWord(word);
}

const OWN_WORDS: ReadonlySet<string> = new Set([
  "被相続人",
  "人物",
  "その他",
  "不明",
  "夫",
  "妻",
  "配偶者",
  "前配偶者",
  "子の妻",
  "子の夫",
  "子孫",
  "兄弟姉妹",
  "半血兄弟姉妹",
  "甥姪",
  "養子",
  "養女",
  "養親",
  "非嫡出子",
  "非嫡出子（認知あり）",
  "非嫡出子（認知なし）",
  ...[...childRelationOptions("男"), ...childRelationOptions("女"), ...parentRelationOptions("不明")].map(
    (option) => option.value,
  ),
]);
