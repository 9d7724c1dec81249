import type { ProjectDocument } from "../../document/types";
import type { ChildEntry, ParentEntry, Person, Sex } from "../../persons/model";
import { isAdoptive, knownSex, newRow, withRows } from "../../persons/rows";
import {
  childStatusToParentRelation,
  deriveParentRelationBySex,
  isNonMaritalUnrecognizedChildStatus,
  knownParentRelation,
  parentRelationForSex,
  parentRelationToChildStatus,
} from "../../persons/vocabulary";
import type { Draft } from "../draft";
import { hasPerson, isSameLink } from "../draft-rows";
import { changeCards, personIn, rowFor, takenOut, withoutPerson, withRow } from "./linked-cards";
import { emptiedDates, sharedAdoptionDates } from "./shared-dates";

/** The parents and children of the saved person on their own cards. */
export function withParentsAndChildren(document: ProjectDocument, draft: Draft): ProjectDocument {
  const self = personIn(document, draft.personId);
  let next = document;
  next = changeCards(next, takenOut(draft, "children"), (card, child) =>
    withRows(card, "parents", withoutPerson(child.parents, self.id)),
  );
  next = changeCards(next, takenOut(draft, "parents"), (card, parent) =>
    withRows(card, "children", withoutPerson(parent.children, self.id)),
  );
  for (const shown of draft.children.filter(hasPerson)) {
    next = changeCards(next, [shown.personId], (card, child) => {
      const own = rowFor(self, child.parents);
      const row = rowFor(child, self.children)!;
      const parent = parentRowFor(self, row, own, emptiedDates(draft, "children", child.id));
      const autoLinkedFromSpouse = parent.autoLinkedFromSpouse && isSameLink(shown, draft.opened.children);
      return withRows(card, "parents", withRow(child.parents, { ...parent, autoLinkedFromSpouse }));
    });
  }
  for (const shown of draft.parents.filter(hasPerson)) {
    next = changeCards(next, [shown.personId], (card, parent) => {
      const own = rowFor(self, parent.children);
      const row = rowFor(parent, self.parents)!;
      const child = childRowFor(self, row, own, emptiedDates(draft, "parents", parent.id));
      const autoLinkedFromSpouse = child.autoLinkedFromSpouse && isSameLink(shown, draft.opened.parents);
      const answers = {
        noSpouseCoParent: shown.isSpouseNoParent ? "1" : child.noSpouseCoParent,
        spouseJointAdoption: shown.spouseJointAdoption,
      } as const;
      return withRows(card, "children", withRow(parent.children, { ...child, autoLinkedFromSpouse, ...answers }));
    });
  }
  return next;
}

/** The child's row for a parent whose row for him is `row`. */
export function parentRowFor(
  parent: Person,
  row: ChildEntry,
  own?: ParentEntry,
  emptied?: readonly string[],
): ParentEntry {
  const known = own === undefined || isAdoptive(own) ? "" : knownParentRelation(own.relation);
  const relation = childStatusToParentRelation(row.status, knownSex(parent) ?? sexInWords(row, own)) || known;
  return {
    ...(own ?? newRow("parents", { personId: parent.id, ...madeFrom(row) })),
    name: parent.name,
    relation: relation || deriveParentRelationBySex("", parent.sex),
    ...sharedAdoptionDates({ row, own, emptied }),
  };
}

/** The parent's row for a child whose row for him is `row`. */
export function childRowFor(
  child: Person,
  row: ParentEntry,
  own?: ChildEntry,
  emptied?: readonly string[],
): ChildEntry {
  const known = own === undefined || isAdoptive(own) ? "" : own.status;
  const status = parentRelationToChildStatus(row.relation, child.sex) || known;
  return {
    ...(own ?? newRow("children", { personId: child.id, ...madeFrom(row) })),
    name: child.name,
    relation: fittingRelation(own?.relation || "子", status, child),
    status,
    ...sharedAdoptionDates({ row, own, emptied }),
  };
}

/**
 * Calls a parent on the child's card as this sex wants it. A mother whose sex was unknown may stand there as 父, and so
 * take the father's place.
 */
export function withParentWord(
  document: ProjectDocument,
  parentId: string,
  childId: string,
  sex: Sex,
): ProjectDocument {
  return changeCards(document, [childId], (card, { parents }) => {
    const row = parents.find(({ personId }) => personId === parentId);
    if (row === undefined) return card;
    // Where the child's card has no word, the parent's may say that he was born outside a marriage.
    const status = personIn(document, parentId).children.find(({ personId }) => personId === childId)?.status;
    const word =
      knownParentRelation(row.relation) === ""
        ? childStatusToParentRelation(status || "嫡出子", sex)
        : parentRelationForSex(row.relation, sex);
    if (word === "") return card;
    const isTaken = parents.some((other) => other !== row && !isAdoptive(other) && other.relation[0] === word[0]);
    return isTaken ? card : withRows(card, "parents", withRow(parents, { ...row, relation: word }));
  });
}

/**
 * Who did not recognise a child is a father; else the child's card may call a parent of unknown sex 父 or 母. 養父 is also what
 * the program calls him when nobody knows.
 */
function sexInWords({ status }: ChildEntry, { relation }: Pick<ParentEntry, "relation"> = { relation: "" }): Sex {
  if (isNonMaritalUnrecognizedChildStatus(status) || relation.startsWith("父")) return "男";
  return relation.includes("母") ? "女" : "不明";
}

function madeFrom(row: ChildEntry | ParentEntry) {
  return { reciprocalLink: true, dateSyncEnabled: !isAdoptive(row) || row.dateSyncEnabled };
}

/** 長男 stays, but not with a daughter; 養子 not with somebody who is adopted no more. */
function fittingRelation(relation: string, status: string, child: Person): string {
  const sex = knownSex(child);
  const isOtherSex = sex !== undefined && /^(長|[二三四五六七八九十])[男女]$/.test(relation) && !relation.endsWith(sex);
  const isAdoptionOver = relation.includes("養") && status !== "" && !status.includes("養");
  return isOtherSex || isAdoptionOver ? "子" : relation;
}
