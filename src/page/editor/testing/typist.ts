import type { ProjectDocument } from "../../document/types";
import { relationsOf } from "../../persons/relations";
import { isAdoptive } from "../../persons/rows";
import { personOptions } from "../candidates";
import { type Draft, openDraft } from "../draft";
import {
  addRow,
  changeRow,
  chooseChildStatus,
  chooseMarriageStatus,
  chooseParentRelation,
  choosePerson,
  releasePerson,
  removeRow,
} from "../draft-changes";
import { type DraftRows, fieldsOf, hasPerson, type PersonList } from "../draft-rows";
import { questionAfter } from "../questions";
import { savePerson } from "../save/save-person";
import { type Fact, factsOf, isAdopted, withoutData, wordOf } from "./facts";
import { TODAY } from "./save";

const WRONG_DATE = "昭和63年1月1日";

/**
 * Enters all relations of `truth` in the editor, as a user does who opens one card after the other. He tells each fact once, on
 * any card where it can be told, makes slips and corrects them, before or after a save, and answers every question truthfully.
 */
export function enterFamily(truth: ProjectDocument, random: () => number): ProjectDocument {
  const happens = (probability: number) => random() < probability;
  const one = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  const relations = relationsOf(truth);
  const factsOn = new Map(relations.persons.map((person) => [person.id, factsOf(relations, person)]));
  const parentOf = (childId: string, id: string) =>
    factsOn.get(childId)?.find(({ list, personId }) => list === "parents" && personId === id);
  const untold = new Set([...factsOn.values()].flat().map(({ name }) => name));
  const mistaken = new Set<string>();
  let document = withoutData(truth, ["spouseEntries", "parents", "children", "adoptionEntries"]);

  /** One card, from its opening to 保存. */
  const edit = (id: string, mistake?: Fact) => {
    const facts = factsOn.get(id)!;
    /** Whether somebody is a parent, by the last answer. */
    const answers = new Map<string, boolean>();
    let draft: Draft = openDraft(document, id)!;
    const rows = (list: PersonList): readonly DraftRows[PersonList][] => draft[list];
    const rowOf = ({ list, personId }: Fact) => rows(list).find((row) => row.personId === personId);

    const answer = (list: PersonList, key: string, what: "person" | "kind") => {
      const question = questionAfter(document, draft, { list, key, what });
      if (question === undefined) return;
      const asked = [...question.message.matchAll(/^選択した子：.*?（(L\d+)）/gm)].map(([, childId]) => childId!);
      const [, spouseId = ""] = /^現配偶者：.*（(L\d+)）/m.exec(question.message) ?? [];
      const [, parentId = id] = /^選択した親：.*（(L\d+)）/m.exec(question.message) ?? [];
      const children = asked.length > 0 ? asked : [id];
      const isAboutAdoption = question.message.includes("縁組");
      const isYes = children.every((childId) => {
        const [parent, spouse] = [parentId, spouseId].map((of) => parentOf(childId, of));
        // Who is going to adopt together with the other one may be called a parent already.
        const isEarly = isAdopted(parent) && isAdopted(spouse) && happens(0.5);
        return spouse !== undefined && (isAdopted(spouse) === isAboutAdoption || isEarly);
      });
      draft = isYes ? question.yes(question.draft) : question.no(question.draft);
      for (const childId of children) {
        // That a mother does not adopt makes her no less a mother.
        const isOther = isAboutAdoption && !isAdopted(parentOf(childId, spouseId));
        if (!isOther) answers.set(`${spouseId} > ${childId}`, isYes);
      }
    };
    const choose = (list: PersonList, key: string, personId: string) => {
      draft = choosePerson(document, draft, list, key, personId);
      answer(list, key, "person");
    };
    const chooseWord = (list: PersonList, key: string, word: string) => {
      if (list === "parents") draft = chooseParentRelation(document, draft, key, word);
      else if (list === "children") draft = chooseChildStatus(draft, key, word);
      else draft = chooseMarriageStatus(draft, key, word === "former" ? word : "current");
      answer(list, key, "kind");
    };
    const type = (list: PersonList, key: string, field: string, date: string) => {
      draft = changeRow(draft, list, key, { [field]: date });
    };

    /** The row for a fact, perhaps a new one in which another person or kind was chosen first. */
    const rowFor = (fact: Fact): string => {
      const { list, personId } = fact;
      const shown = rowOf(fact);
      if (shown !== undefined && happens(0.3)) draft = removeRow(draft, list, shown.key);
      if (rowOf(fact) !== undefined) return rowOf(fact)!.key;
      if (rows(list).every(hasPerson)) draft = addRow(draft, list);
      const row = rows(list).find((other) => !hasPerson(other))!;
      if (list !== "parents" && happens(0.3)) chooseWord(list, row.key, one([fact.word, fact.wrongWord]));
      const others = personOptions(document, draft, list, row).map(({ value }) => value);
      const wrong = others.filter((other) => other !== "" && rows(list).every((of) => of.personId !== other));
      if (wrong.length > 0 && happens(0.1)) choose(list, row.key, one(wrong));
      // A question about the wrong one may have brought the right one.
      if (rowOf(fact) === undefined) choose(list, row.key, personId);
      else if (rowOf(fact)!.key !== row.key) draft = releasePerson(draft, list, row.key);
      return rowOf(fact)!.key;
    };
    const correct = (fact: Fact) => {
      const { list, word, dates } = fact;
      const row = rowOf(fact)!;
      if (wordOf(row) !== word) chooseWord(list, row.key, word);
      for (const [field, date] of dates) type(list, row.key, field, date);
    };
    const enter = (fact: Fact) => {
      const { list, wrongWord, dates } = fact;
      const key = rowFor(fact);
      if (happens(0.1)) chooseWord(list, key, wrongWord);
      if (happens(0.1)) for (const [field] of dates) type(list, key, field, WRONG_DATE);
      correct(fact);
    };
    const isShown = (fact: Fact) => {
      const row = rowOf(fact);
      if (row === undefined || wordOf(row) !== fact.word) return false;
      const dates = fact.dates.map(([field, date]) => [fieldsOf(row)[field], date]);
      // Who adopted together did so on one day, which is typed once.
      const isJoint = answers.get(fact.name) === true && dates.every(([now]) => now === "");
      return isJoint || dates.every(([now, date]) => now === date);
    };

    if (mistake !== undefined) {
      const { key } = rowOf(mistake)!;
      const [, end] = mistake.dates;
      if (end !== undefined) type(mistake.list, key, end[0], WRONG_DATE);
      else chooseWord(mistake.list, key, mistake.wrongWord);
    } else {
      const open = facts.filter(({ name }) => untold.has(name));
      const first = one(open);
      for (const fact of open) if (fact === first || happens(0.5)) enter(fact);
      // What the program filled in is looked at, and 現 in one row takes it from another.
      const seen = facts.filter(({ name, list }) => untold.has(name) || list === "spouseEntries");
      for (const fact of seen) if (rowOf(fact) !== undefined && !isShown(fact)) correct(fact);
    }
    for (const { name } of facts.filter(isShown)) for (const names of [untold, mistaken]) names.delete(name);
    if (mistake !== undefined) for (const names of [untold, mistaken]) names.add(mistake.name);

    // Who enters his spouse and their child on one card has told whose child it is.
    for (const spouse of draft.spouseEntries.filter(hasPerson)) {
      for (const child of draft.children.filter(hasPerson)) {
        const parent = parentOf(child.personId, spouse.personId);
        if (parent === undefined || mistaken.has(parent.name)) continue;
        if (isAdopted(parent) && !isAdoptive(child)) continue;
        const isNew =
          draft.opened.spouseEntries.every(({ personId }) => personId !== spouse.personId) ||
          draft.opened.children.every(({ personId, status }) => personId !== child.personId || status !== child.status);
        const isCouples = spouse.status === "current" && child.status === "嫡出子" && child.noSpouseCoParent === "";
        if (answers.get(parent.name) ?? (isNew && isCouples)) untold.delete(parent.name);
      }
    }

    const result = savePerson(document, draft, TODAY);
    if (!result.ok) throw result.error ?? new Error(result.message);
    document = result.document;
  };

  for (let mistakes = 0; untold.size > 0; ) {
    const [id, facts] = one([...factsOn].filter(([, own]) => own.some(({ name }) => untold.has(name))));
    edit(id);
    const told = facts.filter(({ name }) => !untold.has(name));
    if (mistakes < 3 && told.length > 0 && happens(0.2)) {
      mistakes += 1;
      edit(id, one(told));
    }
  }
  return document;
}
