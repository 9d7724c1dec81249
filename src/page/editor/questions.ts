/*
 * Decides which yes/no question follows a change in a row of parents, spouses or children, and
 * what each answer makes of the draft. `questionAfter` picks one of four `ask…` functions by list
 * and by whether the row is adoptive; each first rules out what is known or impossible, then gives
 * a message, a draft to show and two functions. The current marriage of the edited person is read
 * from the draft, those of his parents from the document. The answers work on the draft passed to
 * them, not on the one that was examined.
 */
import type { ProjectDocument } from "../document/types";
import type { Person, Relations, Sex, SpouseEntry } from "../persons/model";
import { relationsOf } from "../persons/relations";
import { isAdoptive, knownSex } from "../persons/rows";
import { parentRelationChoice, parentRelationForSex } from "../persons/vocabulary";
import { personOptions } from "./candidates";
import type { Draft } from "./draft";
import { addRow, changeRow } from "./draft-changes";
import { blankRow, type ChildRow, hasPerson, type ParentRow, type PersonList } from "./draft-rows";
import { hasOtherParent, isNonMarital } from "./save/other-parents";

/** What the user just did in a row. */
export interface RowChange {
  readonly list: PersonList;
  readonly key: string;
  /** "kind": 現 or 前, 子区分, 親区分. */
  readonly what: "person" | "kind";
}

/** A yes/no question. The dialog shows `draft` while it is open, and then what the answer makes of it. */
export interface Question {
  readonly message: string;
  /**
   * Already filled in with the proposal in `askForSecondParent`; the other three hand on the draft
   * they got.
   */
  readonly draft: Draft;
  readonly yes: (draft: Draft) => Draft;
  readonly no: (draft: Draft) => Draft;
}

/** What to ask after a change that `draft` already has; undefined when nothing is unclear. */
export function questionAfter(document: ProjectDocument, draft: Draft, change: RowChange): Question | undefined {
  const isChanged = ({ key }: { readonly key: string }) => key === change.key;
  if (change.list === "parents") {
    const place = draft.parents.findIndex(isChanged);
    const parent = draft.parents[place];
    // An adoptive parent is asked about after both kinds of change, because a new 親区分 can turn a
    // person who already stands there into an adopter. For other parents only a new person counts.
    if (parent !== undefined && hasPerson(parent) && isAdoptive(parent)) {
      return askForSecondAdopter(document, draft, parent);
    }
    return change.what === "person" ? askForSecondParent(document, draft, place) : undefined;
  }
  if (change.list === "spouseEntries") {
    // The changed row itself must be a current marriage with a person. It then raises the question
    // for all children of the draft at once.
    const isMarried = draft.spouseEntries.some((row) => isChanged(row) && hasPerson(row) && row.status === "current");
    return isMarried ? askForOtherParent(document, draft, draft.children) : undefined;
  }
  const child = draft.children.find(isChanged);
  // `childLabel` relies on finding the child in the document.
  if (child === undefined || relationsOf(document).person(child.personId) === undefined) return undefined;
  return isAdoptive(child) ? askForJointAdoption(document, draft, child) : askForOtherParent(document, draft, [child]);
}

/** Whether the spouse of a chosen parent, already shown in the empty row beside him, is the other parent. */
function askForSecondParent(document: ProjectDocument, draft: Draft, place: number): Question | undefined {
  const chosen = draft.parents[place];
  // Row 0 is paired with row 1, and a later row with row 0. With `place` -1 `chosen` is undefined
  // and nothing is asked.
  const other = draft.parents[place === 0 ? 1 : 0];
  if (chosen === undefined || other === undefined || hasPerson(other)) return undefined;
  const relations = relationsOf(document);
  const spouse = onlyCurrentSpouse(relations, relations.spousesOf(chosen.personId));
  if (spouse === undefined || draft.parents.some(names(spouse))) return undefined;
  if (!personOptions(document, draft, "parents", other).some(({ value }) => value === spouse.id)) return undefined;

  const parent = relations.person(chosen.personId)!;
  const { id: personId, name } = spouse;
  const spouseSex = sexBeside(chosen, spouse);
  // The chosen parent's 親区分 follows from the spouse only when the spouse's sex is known and his
  // own is not: beside a spouse of 女 he gets the word for 男. An empty word leaves the relation
  // that was there.
  const isDecided = knownSex(spouse) !== undefined && knownSex(parent) === undefined;
  const word = isDecided ? parentRelationForSex(chosen.relation, spouseSex === "男" ? "女" : "男") : "";
  const withParent = changeRow(draft, "parents", chosen.key, { relation: word || chosen.relation });
  return {
    message: [
      `選択した親：${labelOf(parent)}`,
      `現配偶者：${labelOf(spouse)}`,
      "",
      "現配偶者を、もう一方の親として設定しますか？",
    ].join("\n"),
    draft: changeRow(withParent, "parents", other.key, {
      personId,
      name,
      relation: parentRelationChoice("", spouseSex).value,
    }),
    // The draft shown already holds both rows as proposed, so はい has nothing left to do.
    yes: (now) => now,
    // Puts back the empty row and the chosen parent's relation. `isSpouseNoParent` keeps the いいえ:
    // `askForSecondAdopter` reads it and does not ask about the spouse again when the row becomes
    // adoptive.
    no: (now) =>
      changeRow(changeRow(now, "parents", other.key, other), "parents", chosen.key, {
        relation: chosen.relation,
        isSpouseNoParent: true,
      }),
  };
}

/** Whether the spouse of an adoptive parent, who may stand in a row since the opening, adopted together with him. */
function askForSecondAdopter(document: ProjectDocument, draft: Draft, adopter: ParentRow): Question | undefined {
  const relations = relationsOf(document);
  const parent = relations.person(adopter.personId);
  const spouse = onlyCurrentSpouse(relations, relations.spousesOf(adopter.personId));
  if (parent === undefined || spouse === undefined) return undefined;
  // Settled by a いいえ about the second parent, by an earlier answer to this question, or by a row
  // for the spouse at the opening that was not linked automatically.
  const isAnswered =
    adopter.isSpouseNoParent ||
    adopter.spouseJointAdoption !== "" ||
    draft.opened.parents.some((row) => names(spouse)(row) && !row.autoLinkedFromSpouse);
  const shown = draft.parents.find(names(spouse));
  // A spouse without a row must be selectable in a blank one. A spouse with a row is asked about
  // only while that row is not adoptive, since はい makes it so.
  const isPossible =
    shown === undefined
      ? personOptions(document, draft, "parents", blankRow("parents", [])).some(({ value }) => value === spouse.id)
      : !isAdoptive(shown);
  if (isAnswered || !isPossible) return undefined;

  const answer = (now: Draft, spouseJointAdoption: "0" | "1", jointAdopterId: string) =>
    changeRow(now, "parents", adopter.key, { spouseJointAdoption, jointAdopterId });
  return {
    message: [
      `選択した親：${labelOf(parent)}`,
      `親区分：${adopter.relation}`,
      "",
      "現配偶者とも縁組していますか？（夫婦共同縁組）",
      "",
      `現配偶者：${labelOf(spouse)}`,
      "",
      "「いいえ」の場合は、選択した親だけの縁組（単独縁組）として登録します。",
    ].join("\n"),
    draft,
    yes(now) {
      // The spouse's own row is preferred, so that he is not entered twice; then comes the first
      // row without a person. The search is repeated after `addRow` to find the new row.
      const rowFor = ({ parents }: Draft) => parents.find(names(spouse)) ?? parents.find((row) => !hasPerson(row));
      const withRoom = rowFor(now) === undefined ? addRow(now, "parents") : now;
      const relation = parentRelationForSex(adopter.relation, sexBeside(adopter, spouse));
      // The two rows point at each other: this one names the adopter, and `answer` writes the
      // spouse's id into the adopter's row.
      const row = { personId: spouse.id, name: spouse.name, relation, jointAdopterId: adopter.personId };
      return answer(changeRow(withRoom, "parents", rowFor(withRoom)!.key, row), "1", spouse.id);
    },
    no: (now) => answer(now, "0", ""),
  };
}

/** One of the two is the father and one the mother. Whose sex is known decides. */
function sexBeside(parent: ParentRow, spouse: Person): Sex {
  // With the spouse's sex unknown, 養母 gives 男, while 養父 and an empty relation both give 女.
  return knownSex(spouse) ?? (parent.relation.includes("母") ? "男" : "女");
}

/** Whether the current spouse is the other parent of these children. Those of whom it is known are left out. */
function askForOtherParent(
  document: ProjectDocument,
  draft: Draft,
  children: readonly ChildRow[],
): Question | undefined {
  const relations = relationsOf(document);
  const spouse = onlyCurrentSpouse(relations, draft.spouseEntries);
  if (spouse === undefined) return undefined;
  // A はい holds for as long as that spouse is there, be the marriage over or not.
  const isAnswered = ({ otherParentId }: ChildRow) =>
    otherParentId !== "" && draft.spouseEntries.some(({ personId }) => personId === otherParentId);
  // A child must pass every test to be asked about. `parentsOf` reads the parents stored in the
  // document, while the marriage may so far exist only in the draft.
  const isUnclear = (row: ChildRow) =>
    relations.person(row.personId) !== undefined &&
    row.personId !== spouse.id &&
    !isAdoptive(row) &&
    !isNonMarital(row) &&
    !isNoParent(spouse, row) &&
    !isAnswered(row) &&
    !relations.parentsOf(row.personId).some(names(spouse)) &&
    !hasOtherParent(document, row.personId, draft.personId);
  // One question covers all unclear children, and its answer goes to each of them. Of three
  // children with one adopted, at most two are asked about.
  const asked = children.filter(isUnclear);
  if (asked.length === 0) return undefined;

  return {
    message: [
      ...asked.map((row) => `選択した子：${childLabel(relations, row)}`),
      "",
      "現配偶者を、この子のもう一方の親として設定しますか？",
      "",
      `現配偶者：${labelOf(spouse)}`,
    ].join("\n"),
    draft,
    yes: (now) => withAnswer(now, asked, () => ({ otherParentId: spouse.id })),
    // Only this spouse's id is added, so after another marriage the new spouse can still be asked
    // about.
    no: (now) =>
      withAnswer(now, asked, ({ refusedParentIds }) => ({ refusedParentIds: [...refusedParentIds, spouse.id] })),
  };
}

/** Whether the user said that a spouse is not the child's other parent. What he said before the opening holds for everybody. */
function isNoParent({ id }: Person, { noSpouseCoParent, refusedParentIds }: ChildRow): boolean {
  return noSpouseCoParent === "1" || refusedParentIds.includes(id);
}

/** Whether the current spouse adopts the child too. */
function askForJointAdoption(document: ProjectDocument, draft: Draft, child: ChildRow): Question | undefined {
  const relations = relationsOf(document);
  const spouse = onlyCurrentSpouse(relations, draft.spouseEntries);
  if (spouse === undefined || spouse.id === child.personId) return undefined;
  const { spouseJointAdoption, jointAdopterId } = child;
  // A joint adopter counts only while he is in some spouse row, current or former. A "0" has no
  // such condition and also holds for a later spouse.
  const isJoint = jointAdopterId !== "" && draft.spouseEntries.some(({ personId }) => personId === jointAdopterId);
  const isAnswered = isNoParent(spouse, child) || spouseJointAdoption === "0" || isJoint;
  const isEntered = relations.parentsOf(child.personId).some((row) => names(spouse)(row) && !row.autoLinkedFromSpouse);
  if (isAnswered || isEntered) return undefined;

  return {
    message: [
      `選択した子：${childLabel(relations, child)}`,
      `身分：${child.status}`,
      "",
      "現配偶者とも縁組していますか？（夫婦共同縁組）",
      "",
      `現配偶者：${labelOf(spouse)}`,
      "",
      "「いいえ」の場合は、この人物だけの縁組（単独縁組）として登録します。",
    ].join("\n"),
    draft,
    yes: (now) => withAnswer(now, [child], () => ({ spouseJointAdoption: "1", jointAdopterId: spouse.id })),
    no: (now) => withAnswer(now, [child], () => ({ spouseJointAdoption: "0", jointAdopterId: "" })),
  };
}

/** Undefined also when there are several, or when the only one is not on the chart. */
function onlyCurrentSpouse(relations: Relations, rows: readonly SpouseEntry[]): Person | undefined {
  // Two elements are enough to tell one from several: with current, former, current both names are
  // filled and the result is undefined.
  const [spouse, another] = rows.filter((row) => hasPerson(row) && row.status === "current");
  return spouse === undefined || another !== undefined ? undefined : relations.person(spouse.personId);
}

function names({ id }: Person) {
  return ({ personId }: { readonly personId: string }) => personId === id;
}

/**
 * Finds the rows by key and calls `answer` with each as it stands in this draft, so a refusal is
 * added to the present `refusedParentIds`. A row that has gone is passed over.
 */
function withAnswer(draft: Draft, asked: readonly ChildRow[], answer: (row: ChildRow) => Partial<ChildRow>): Draft {
  const keys = asked.map(({ key }) => key);
  const children = draft.children.map((row) => (keys.includes(row.key) ? { ...row, ...answer(row) } : row));
  const answered = children.filter(({ key }) => keys.includes(key));
  // Notes the rows with their new values. A second answer for the same child adds an entry and
  // leaves the earlier one.
  return { ...draft, children, answered: [...draft.answered, ...answered] };
}

/** "山田花子（L0003）" */
function labelOf({ name, id }: Person): string {
  return `${name || "（無名）"}（${id}）`;
}

function childLabel(relations: Relations, { personId }: ChildRow): string {
  // The callers guarantee the child: `questionAfter` for a single one, `isUnclear` for several. A
  // birth of 昭和50年1月1日 makes the label end in （昭和50年1月1日生）.
  const child = relations.person(personId)!;
  return child.data.birth ? `${labelOf(child)}（${child.data.birth}生）` : labelOf(child);
}
