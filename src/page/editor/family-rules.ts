/*
 * Finds the first reason why the relations entered in the dialog cannot stand, as a message for
 * the user. The typed rows are checked against two views of the chart: the saved one and one with
 * the draft's card put in. The rules are generators that run lazily and only the first message is
 * taken, so their order decides which problem the user hears of, and a later rule runs only when
 * the earlier ones found nothing.
 */
import { parseDay } from "../base/era-dates";
import type { ProjectDocument } from "../document/types";
import { type MarriageRestriction, marriageRestrictions } from "../persons/marriage-restrictions";
import { currentSpouseRow } from "../persons/marriages";
import type { ChildEntry, Day, ParentEntry, Relations, SpouseEntry } from "../persons/model";
import { relationsOf, relationsWithDraft } from "../persons/relations";
import { dedupeSpouseEntries } from "../persons/row-merging";
import { isAdoptive } from "../persons/rows";
import { type Draft, draftCard } from "./draft";
import { hasPerson } from "./draft-rows";

/** The first rule that the spouses, children and parents of the dialog break, in words for the user; empty: none. */
export function validateFamilySelections(document: ProjectDocument, draft: Draft): string {
  // Taking one element ends the generator, and the default covers the case that it yields nothing.
  // Spouse rows are merged beforehand, while repeated children and parents stay in for the rules
  // to report.
  const [message = ""] = brokenRules({
    id: draft.personId,
    sex: draft.fields.sex,
    birth: parseDay(draft.fields.birth),
    spouses: dedupeSpouseEntries(draft.spouseEntries),
    children: draft.children.filter(hasPerson),
    parents: draft.parents.filter(hasPerson),
    stored: relationsOf(document),
    relations: relationsWithDraft(document, draftCard(document, draft)),
  });
  return message;
}

/**
 * Sex and birth are the typed ones, so a correction counts before it is saved.
 */
interface Family {
  readonly id: string;
  readonly sex: string;
  readonly birth: Day;
  readonly spouses: readonly SpouseEntry[];
  readonly children: readonly ChildEntry[];
  readonly parents: readonly ParentEntry[];
  /** What is saved so far. */
  readonly stored: Relations;
  /** What would be saved. */
  readonly relations: Relations;
}

/** In order; whoever takes only the first message does not pay for the rules after it. */
function* brokenRules(family: Family): Generator<string> {
  const { spouses, children, parents, relations } = family;
  // Adoptive parents have no kind here: a 父 beside a 養父（普通） gives one 実父, not two.
  const count = (kind: RealParent) => parents.filter((row) => realParentKind(relations, row) === kind).length;
  if (spouses.filter(({ status }) => status === "current").length > 1) yield "現配偶者は1名だけ設定できます。";
  if (hasRepeats(children)) yield "同じ人物を子情報に重複設定できません。";
  if (hasRepeats(parents)) yield "同じ人物を親情報に重複設定できません。";
  if (count("実父") > 1) {
    yield "実父は1人だけ設定できます。養父を追加する場合は、親区分を「養父（普通）」または「養父（特別）」にしてください。";
  }
  if (count("実母") > 1) {
    yield "実母は1人だけ設定できます。養母を追加する場合は、親区分を「養母（普通）」または「養母（特別）」にしてください。";
  }
  yield* brokenByRealParents(family);
  yield* brokenByMarriages(family);
  for (const child of children) {
    if (child.personId === family.id) yield "自分自身を子には設定できません。";
    if (parents.some(samePerson(child))) yield "同じ人物を親と子の両方に設定できません。";
    if (isBornBefore(birthOf(relations, child), family.birth)) {
      yield `子「${nameOf(relations, child)}」の生年月日が本人より前になっています。`;
    }
  }
  for (const parent of parents) {
    if (parent.personId === family.id) yield "自分自身を親には設定できません。";
    if (isBornBefore(family.birth, birthOf(relations, parent))) {
      yield `親「${nameOf(relations, parent)}」の生年月日が本人より後になっています。`;
    }
  }
}

/** A child has one real father and one real mother, and whoever shares one of them with somebody is no real parent of him. */
function* brokenByRealParents({ id, sex, children, parents, relations }: Family): Generator<string> {
  const realChildren = children.filter((row) => !isAdoptive(row));
  const kind = realParentBySex(sex);
  for (const child of realChildren) {
    // The draft's relations already list this person among the child's parents, so he must not
    // count as the one who took the place.
    const isTaken = (row: ParentEntry) => row.personId !== id && realParentKind(relations, row) === kind;
    // With sex 不明 there is no kind and the search is skipped; otherwise undefined would equal the
    // missing kind of an adoptive parent and report a conflict.
    const other = kind && relations.parentsOf(child.personId).find(isTaken);
    if (other) {
      yield `相手のカード「${nameOf(relations, child)}」さんには ${kind}（${other.name || "別の人物"}さん）がすでに設定されているため、実子として設定できません。${kind}は1人だけです。養子・養女として設定する場合は、身分を「養子（普通）」「養子（特別）」等にしてください。`;
    }
  }
  for (const child of realChildren) {
    const shared = sharedRealParent(relations, id, child.personId);
    if (shared) {
      yield `相手のカード「${nameOf(relations, child)}」さんとは実親（${shared}さん）を共有する兄弟姉妹のため、実子として設定できません。養子・養女として設定する場合は、身分を「養子（普通）」「養子（特別）」等にしてください。`;
    }
  }
  for (const parent of parents.filter((row) => !isAdoptive(row))) {
    const shared = sharedRealParent(relations, id, parent.personId);
    if (shared) {
      yield `相手のカード「${nameOf(relations, parent)}」さんとは実親（${shared}さん）を共有する兄弟姉妹のため、実父・実母として設定できません。養父・養母として設定する場合は、親区分を「養父（普通）」「養母（普通）」等にしてください。`;
    }
  }
}

function* brokenByMarriages({ id, sex, spouses, children, parents, stored, relations }: Family): Generator<string> {
  // Worked out with the draft's card, so parents and children entered but not yet saved restrict
  // marriages too.
  const restrictions = marriageRestrictions(relations, id);
  for (const row of spouses.filter(hasPerson)) {
    const spouse = stored.person(row.personId);
    if (row.personId === id) yield "自分自身を配偶者には設定できません。";
    if (spouse === undefined) {
      yield "配偶者に選択した人物が見つかりません。";
      // The rules below read the spouse's saved card, so without one the next row is taken.
      continue;
    }
    if (sex === spouse.sex && sex !== "不明") {
      yield `同性婚は設定できません。（配偶者「${nameOf(relations, row)}」と性別が同じです。どちらかの性別を修正するか、配偶者リンクを解除してください）`;
    }
    // Asked of the saved chart, because the draft's relations already contain the marriage being
    // entered. A current marriage with this person himself is no conflict, and a row marked as
    // former is not checked.
    const current = currentSpouseRow(stored.spousesOf(spouse.id));
    if (row.status === "current" && current !== undefined && current.personId !== id) {
      yield "その人物にはすでに別の現配偶者が設定されています。";
    }
    if (children.some(samePerson(row))) yield "子を配偶者には設定できません。";
    if (parents.some(samePerson(row))) yield "親を配偶者には設定できません。";
    // These are the rows of the spouse's own saved card, so a link standing there counts even if
    // the dialog shows no row for it.
    if ([...spouse.children, ...spouse.parents].some(({ personId }) => personId === id)) {
      yield "親子関係にある人物とは婚姻設定できません。";
    }
    const restriction = restrictions.get(spouse.id);
    if (restriction !== undefined) yield `${RESTRICTED[restriction]}とは婚姻設定できません。`;
  }
}

/**
 * Keyed by the full union, so a new kind of restriction does not compile until it has words here.
 */
const RESTRICTED: Readonly<Record<MarriageRestriction, string>> = {
  直系血族: "直系血族（父母・祖父母・子・孫など）",
  三親等内の傍系血族: "三親等内の傍系血族（兄弟姉妹・おじ・おば・甥・姪など）",
  直系姻族: "直系姻族（配偶者の父母・子の配偶者など）",
};

type RealParent = "実父" | "実母";

/** 親区分 tells what a parent is; where it does not, his sex does. */
function realParentKind(relations: Relations, { personId, relation }: ParentEntry): RealParent | undefined {
  // The anchors keep 養父（普通） out, while 父 alone or with a note beginning with 認知 passes. These
  // words go before the sex on the parent's card.
  if (/^父(（認知.*）)?$/.test(relation)) return "実父";
  if (/^母(（非嫡出）)?$/.test(relation)) return "実母";
  return isAdoptive({ relation }) ? undefined : realParentBySex(relations.person(personId)?.sex);
}

function realParentBySex(sex: string | undefined): RealParent | undefined {
  return sex === "男" ? "実父" : sex === "女" ? "実母" : undefined;
}

/** The name of the first real parent whom two persons have in common. */
function sharedRealParent(relations: Relations, a: string, b: string): string | undefined {
  // Only real parents are compared, so two persons adopted by the same man share nobody here. One
  // common parent is enough.
  const [ofA, ofB] = [a, b].map((id) => relations.parentsOf(id).filter((row) => !isAdoptive(row)));
  const shared = ofA!.find((row) => ofB!.some(samePerson(row)));
  return shared && nameOf(relations, shared);
}

interface NamesPerson {
  readonly personId: string;
  readonly name: string;
}

function samePerson({ personId }: NamesPerson) {
  return (other: NamesPerson) => other.personId === personId;
}

/**
 * Blank rows must be filtered out first: two empty ids, as in an unfilled parents list, would
 * count as a repeat.
 */
function hasRepeats(rows: readonly NamesPerson[]): boolean {
  return new Set(rows.map(({ personId }) => personId)).size < rows.length;
}

/**
 * An empty name is passed over like a missing one, down to the id, so a message still names
 * somebody.
 */
function nameOf(relations: Relations, { personId, name }: NamesPerson): string {
  return relations.person(personId)?.name || name || personId;
}

function birthOf(relations: Relations, { personId }: NamesPerson): Day {
  return parseDay(relations.person(personId)?.data.birth);
}

/** Only when both days are known. */
function isBornBefore(earlier: Day, later: Day): boolean {
  // An unknown day is Infinity. As the earlier one it fails the comparison by itself; as the later
  // one it would exceed every known day, hence the second test. Equal days pass as not before.
  return earlier < later && later !== Infinity;
}
