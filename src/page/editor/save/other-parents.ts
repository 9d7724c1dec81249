/*
 * Goes through the children in the draft that the saved person's card still has and hands the
 * changed document from one child to the next. For each child, spouses already recorded as parents
 * lose a presumed link that proved wrong, or get the row that one of the two cards lacks. Then at
 * most one more spouse becomes a parent: the joint adopter first, then the chosen other parent,
 * then the only current spouse by presumption. Child rows are read from the document, so the saved
 * person's card must hold its new rows before this runs.
 */
import { findCard } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import type { ChildEntry } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { isAdoptive, knownSex, newRow, withRows } from "../../persons/rows";
import type { Draft } from "../draft";
import type { ChildRow } from "../draft-rows";
import { jointDates, withAdoptionEntries } from "./adoptions";
import { changeCards, personIn, rowFor, withoutPerson, withRow } from "./linked-cards";
import { childRowFor, parentRowFor, withParentWord } from "./parents-and-children";

interface Spouses {
  readonly selfId: string;
  /** Former ones too. */
  readonly ids: readonly string[];
  /** The current spouse of somebody who never had another one; else empty. */
  readonly onlyId: string;
}

/** Makes the spouses of the saved person the other parents of his children, as the user answered in the dialog. */
export function withOtherParents(document: ProjectDocument, draft: Draft): ProjectDocument {
  const self = personIn(document, draft.personId);
  // Rows that lead to no card drop out before the count, so one current spouse beside such a row
  // still is the only one.
  const rows = self.spouseEntries.filter(({ personId }) => findCard(document, personId) !== undefined);
  const isOnly = rows.length === 1 && rows[0]!.status === "current";
  const ids = rows.map(({ personId }) => personId);
  const spouses = { selfId: self.id, ids, onlyId: isOnly ? ids[0]! : "" };
  let next = document;
  for (const shown of draft.children) {
    const isChild = ({ personId }: ChildEntry) => personId === shown.personId;
    const row = self.children.find(isChild);
    if (row === undefined) continue;
    // Where both have a field, the stored row wins over the dialog's; what the dialog row alone
    // has stays. `opened` is undefined for a child added since the dialog was opened.
    next = withOtherParent(next, spouses, { ...shown, ...row }, draft.opened.children.find(isChild));
  }
  return next;
}

function withOtherParent(
  document: ProjectDocument,
  spouses: Spouses,
  row: ChildRow,
  opened: ChildRow | undefined,
): ProjectDocument {
  const { personId: childId, name, relation } = row;
  // Blocks the presumption at the end and lets presumed links go, but a spouse whom the user names
  // is linked all the same.
  const isOnlyHis = row.noSpouseCoParent === "1" || isAdoptive(row) || isNonMarital(row);

  // Who is a parent stays one, also after a divorce. Only a presumption may prove wrong.
  const known = spousesWithChild(document, spouses.ids, childId);
  // Example: A and B are known parents and only A's link is presumed. For a child who is only his,
  // `wrong` is [A] and `parentIds` is [B]; else `wrong` is empty and both stay.
  const wrong = isOnlyHis ? known.filter((id) => isPresumed(document, id, childId)) : [];
  const parentIds = known.filter((id) => !wrong.includes(id));
  let next = wrong.reduce((result, id) => withoutLink(result, id, childId), document);
  next = parentIds.reduce((result, id) => withBothRows(result, id, childId), next);

  const withParent = (id: string, fields: Partial<ChildEntry>) => {
    // Who is a parent already keeps his row and status. A presumed link taken out above is not in
    // `parentIds`, so naming the same spouse makes a new row.
    if (parentIds.includes(id)) return next;
    const made = newRow("children", { name, relation, ...fields, personId: childId, reciprocalLink: true });
    const linked = changeCards(next, [id], (card, { children }) => withRows(card, "children", withRow(children, made)));
    const both = withBothRows(linked, id, childId);
    // Needs one known and one unknown sex: beside a new parent who is 男, the saved person of
    // unknown sex is called as 女 on the child's card.
    const [sex, ownSex] = [id, spouses.selfId].map((parentId) => knownSex(personIn(both, parentId)));
    // Beside the father, a parent of unknown sex is the mother.
    const isMeant = sex !== undefined && ownSex === undefined && !isAdoptive(row);
    return isMeant ? withParentWord(both, spouses.selfId, childId, sex === "男" ? "女" : "男") : both;
  };
  const { status, adoptionDate, dissolutionDate, jointAdopterId } = row;
  if (spouses.ids.includes(jointAdopterId)) {
    // With the same partner as when the dialog was opened, the rows exist and only the dates may
    // have to follow.
    return opened?.jointAdopterId === jointAdopterId
      ? withJointDates(next, jointAdopterId, row, opened)
      : withParent(jointAdopterId, { status, adoptionDate, dissolutionDate });
  }
  if (spouses.ids.includes(row.otherParentId)) return withParent(row.otherParentId, { status: "嫡出子" });
  // Looks at `next`, so a link completed above counts. A child that was there when the dialog
  // opened is never given a parent by presumption.
  const isPresumable =
    !isOnlyHis && opened === undefined && spouses.onlyId !== "" && !hasOtherParent(next, childId, spouses.selfId);
  // The mark is what lets a later save take this link back, see `isPresumed`.
  return isPresumable ? withParent(spouses.onlyId, { status: "嫡出子", autoLinkedFromSpouse: true }) : next;
}

/** Gives who adopted together with the person of `row` the dates that were entered since. */
function withJointDates(document: ProjectDocument, partnerId: string, row: ChildRow, opened: ChildRow) {
  const [partner, child] = [personIn(document, partnerId), personIn(document, row.personId)];
  const [onPartner, onChild] = [rowFor(child, partner.children), rowFor(partner, child.parents)];
  if (onPartner === undefined || onChild === undefined || !isAdoptive(onPartner)) return document;
  const [dates, sameDates] = [onPartner, onChild].map((own) => jointDates(own, row, opened));
  const next = changeCards(document, [partnerId], (card) =>
    withRows(card, "children", withRow(partner.children, { ...onPartner, ...dates })),
  );
  // `child` was read before the change above, which touched the partner's card alone, so his
  // parents are still current here.
  const both = changeCards(next, [child.id], (card) =>
    withRows(card, "parents", withRow(child.parents, { ...onChild, ...sameDates })),
  );
  return withAdoptionEntries(both, partnerId, child.id, { ...onPartner, ...dates });
}

/** The child's card decides; when it names none of them, their own cards do. */
function spousesWithChild(document: ProjectDocument, ids: readonly string[], childId: string): readonly string[] {
  const { parents } = personIn(document, childId);
  const named = ids.filter((id) => parents.some(({ personId }) => personId === id));
  // Example: the child names A, while B's card claims him too. Only A comes back, so
  // `withBothRows` does not add B to the child's card.
  if (named.length > 0) return named;
  return ids.filter((id) => personIn(document, id).children.some(({ personId }) => personId === childId));
}

function isPresumed(document: ProjectDocument, parentId: string, childId: string): boolean {
  const [parent, child] = [personIn(document, parentId), personIn(document, childId)];
  const rows = [rowFor(child, parent.children), rowFor(parent, child.parents)];
  // A row that is missing says nothing against the presumption, but one row without the mark, on
  // either card, makes the link firm.
  return rows.every((row) => row === undefined || row.autoLinkedFromSpouse);
}

/**
 * Both rows must go: one left behind would look like a one-sided relation, and `withBothRows`
 * would restore the other.
 */
function withoutLink(document: ProjectDocument, parentId: string, childId: string): ProjectDocument {
  const next = changeCards(document, [parentId], (card, { children }) =>
    withRows(card, "children", withoutPerson(children, childId)),
  );
  return changeCards(next, [childId], (card, { parents }) =>
    withRows(card, "parents", withoutPerson(parents, parentId)),
  );
}

/** Gives a relation that one of the two cards records its row on the other. */
function withBothRows(document: ProjectDocument, parentId: string, childId: string): ProjectDocument {
  const [parent, child] = [personIn(document, parentId), personIn(document, childId)];
  const [onParent, onChild] = [rowFor(child, parent.children), rowFor(parent, child.parents)];
  const known = onParent ?? onChild;
  if (known === undefined || (onParent !== undefined && onChild !== undefined)) return document;

  // Without the copied mark the new row would make a presumed link firm.
  const { autoLinkedFromSpouse } = known;
  const next = changeCards(document, [onParent === undefined ? parentId : childId], (card) => {
    if (onParent !== undefined) {
      const row = { ...parentRowFor(parent, onParent), autoLinkedFromSpouse };
      return withRows(card, "parents", withRow(child.parents, row));
    }
    const row = { ...childRowFor(child, onChild!), autoLinkedFromSpouse };
    return withRows(card, "children", withRow(parent.children, row));
  });
  return isAdoptive(known) ? withAdoptionEntries(next, parentId, childId, known) : next;
}

/**
 * Adoptive parents do not count, so a child with an adoptive father can still get a presumed
 * mother.
 */
export function hasOtherParent(document: ProjectDocument, childId: string, selfId: string): boolean {
  const parents = relationsOf(document).parentsOf(childId);
  return parents.some((row) => row.personId !== selfId && !isAdoptive(row));
}

export function isNonMarital({ status, relation }: ChildEntry): boolean {
  // 認知 is looked for in `relation` alone, where it also matches a word that says 認知なし.
  return status.includes("非嫡出") || /非嫡出|認知/.test(relation);
}
