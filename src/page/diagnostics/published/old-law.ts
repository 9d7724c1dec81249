/*
 * Translates between cards, which other programs hold, and person ids, with which the rules work.
 * On the way in idOn takes the id from a card; on the way out ids are replaced by cards of the
 * open project. Special relations travel as records: recordOf builds them from a relation, and
 * read turns whatever comes back into a relation or undefined, for which each method has an empty
 * answer. Document and relations are fetched at each call, so nothing is kept between calls.
 */
import { isRecord } from "#shared/fields";
import { findCard, personIdOf } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import { iezukiStatus, iezukiStatusesForParent } from "../../heirs/descent/house-born-stepchild";
import {
  biologicalChildrenOf,
  collectRelations,
  isSpecialRelationActive,
  isSuperseded,
  readRelation,
  type SpecialRelation,
  specialAppliedDescendantIds,
} from "../../heirs/descent/special-relations";
import { isRecordedHeirOf } from "../../heirs/old-law/estate";
import { diedAsFormerHead, handoverOf } from "../../heirs/old-law/handover";
import { iezukiNotes, ledgerNotesFor } from "../../heirs/old-law/special-relation-notes";
import { headshipSuccession } from "../../heirs/old-law/successor";
import type { Day } from "../../persons/model";
import { relationsOf } from "../../persons/relations";

/*
 * The rules of the old law for other programs, which know a person by his card: whatever has a `dataset` will do. They get the
 * cards of the open project back, and 継親子 and 嫡母庶子 as the file has them.
 */

export type GivenCard = Pick<Card, "dataset"> | null | undefined;

/**
 * Supplied by the caller. Without the function nobody counts as disinherited.
 */
interface Context {
  isDisinherited?(card: Card): boolean;
}

export function houseHeadRules(document: () => ProjectDocument, newLawFor: () => ReadonlySet<string>) {
  const relations = () => relationsOf(document());
  // The assertion holds as long as the ids come from the relations of the same document, as those
  // of the candidates below do.
  const cardOf = (id: string) => findCard(document(), id)!;
  return {
    getKatokuTransferEventInfo: (card: GivenCard) => handoverOf(relations(), idOn(card)),
    hasLifetimeKatokuTransferBeforeDeath: (card: GivenCard) => diedAsFormerHead(relations(), idOn(card)),
    getKatokuSuccessionAssessment(card: GivenCard) {
      const assessment = headshipSuccession(relations(), idOn(card));
      // Takes personId out of each candidate and puts the card in its place. designatedCards is
      // then the cards of these candidates in the same order.
      const candidateAssessments = assessment.candidateAssessments.map(({ personId, ...candidate }) => ({
        card: cardOf(personId),
        ...candidate,
      }));
      return { ...assessment, candidateAssessments, designatedCards: candidateAssessments.map(({ card }) => card) };
    },
    oldLawSelectionTargetsDecedent: (card: GivenCard, decedent: GivenCard) =>
      isRecordedHeirOf(relations(), idOn(card), idOn(decedent), { newLawFor: newLawFor() }),
  };
}

export function specialRelationRules(document: () => ProjectDocument) {
  const relations = () => relationsOf(document());
  const cardOf = (id: string) => findCard(document(), id);
  // The stored fields come first, so childId and __ownerCard replace fields of the same name in
  // them.
  const recordOf = ({ stored, childId, ownerId }: SpecialRelation) => ({
    ...stored,
    childId,
    __ownerCard: cardOf(ownerId),
  });
  // Without a relation the mode is "none". iezuki is given just for a step relation and a finite
  // day; with NaN as the day it is null. needsReview is true for "pending" alone.
  const statusOf = (relation: SpecialRelation | undefined, day: Day) => {
    const mode = relation === undefined ? "none" : iezukiStatus(relation, day);
    const isKnown = relation?.type === "step" && Number.isFinite(day);
    return { mode, needsReview: mode === "pending", iezuki: isKnown ? relation.iezuki : null };
  };
  // The rules for notes ask by id, the caller's function wants a card. This joins the two, and an
  // id without a card counts as not disinherited.
  const disinheritedIn = (context: Context | undefined) => (id: string) => {
    const card = cardOf(id);
    return card !== undefined && (context?.isDisinherited?.(card) ?? false);
  };

  return {
    collect: () => collectRelations(relations()).map(recordOf),
    isActive(record: unknown, day: Day) {
      const relation = read(record);
      return relation !== undefined && isSpecialRelationActive(relation, day);
    },
    isSupersededByNormalRelation(record: unknown, day: Day) {
      // Needs the family's relations as well as the record, because an ordinary relation between
      // the persons decides here.
      const relation = read(record);
      return relation !== undefined && isSuperseded(relations(), relation, day);
    },
    biologicalChildren: (card: GivenCard) => biologicalChildrenOf(relations(), idOn(card)).map(cardOf),
    /** The user has decided; nothing is examined again. */
    isGrandchildEligible: (record: unknown, card: unknown) => Boolean(record && card),
    descendantEntries: (record: unknown) => read(record)?.grandchildren ?? [],
    appliedDescendantIds(record: unknown, parentId: string) {
      const relation = read(record);
      return relation === undefined ? new Set<string>() : specialAppliedDescendantIds(relation, parentId.trim());
    },
    ledgerNotes: (id: string, decedent: GivenCard, day: Day, context?: Context) =>
      ledgerNotesFor(relations(), id, idOn(decedent), day, disinheritedIn(context)),
    // A key of this object does not become a name inside it, so the bare iezukiStatusesForParent
    // and iezukiNotes below call the imported functions and not these methods themselves.
    iezukiStatus: (record: unknown, day: Day) => statusOf(read(record), day),
    iezukiStatusesForParent: (card: GivenCard, day: Day) =>
      iezukiStatusesForParent(relations(), idOn(card), day).map(({ row }) => ({
        row: recordOf(row),
        card: cardOf(row.childId),
        childLedgerId: row.childId,
        parentName: relations().person(row.specialParentId)?.name || "氏名未入力",
        ...statusOf(row, day),
      })),
    // Uses just the row of the item. The mode is worked out again for the day given here, so a
    // mode the item brings along has no effect. For "none" and "old_law" there are no notes.
    iezukiNotes(item: { readonly row?: unknown } | null | undefined, day: Day, context?: Context) {
      const row = read(item?.row);
      const { mode } = statusOf(row, day);
      if (row === undefined || mode === "none" || mode === "old_law") return [];
      return iezukiNotes(relations(), { row, mode }, day, disinheritedIn(context));
    },
  };
}

/**
 * An object without a dataset is treated like a missing card. The empty string stands for nobody,
 * so callers need no null check of their own.
 */
export function idOn(card: GivenCard): string {
  return card?.dataset ? personIdOf(card) : "";
}

/**
 * The check for a record comes first, so null, undefined and text do not reach readRelation.
 * Callers have one case to test, undefined.
 */
function read(record: unknown): SpecialRelation | undefined {
  return isRecord(record) ? readRelation(record, "") : undefined;
}
