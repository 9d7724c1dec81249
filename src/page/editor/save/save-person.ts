import { findCard, personIdOf, updateCards } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { expectedRelation } from "../../heirs/estimated-relations";
import { connectedPersons } from "../../persons/family-groups";
import { isDecedent } from "../../persons/person";
import { withPrintedDates } from "../../persons/printed-dates";
import { RELATION_LISTS, refreshPersonName } from "../../persons/references";
import { withCorrectedRegisters } from "../../persons/register-memos";
import { withRelationWordsSince } from "../../persons/relation-words";
import { relationsOf } from "../../persons/relations";
import { areRelationsChanged, type Draft, reopenDraft, savedCard } from "../draft";
import { type LegacyEvent, legacyEventsOf } from "../legacy-events";
import { deathRefusal, refusalOf, storedDeathMessage } from "../refusals";
import { withAdoptions, withForgottenAdoptions, withJointAdoptionDates } from "./adoptions";
import { leftChildrenMessage } from "./left-children";
import { cardsWithOtherRows } from "./linked-cards";
import { lostInputMessage } from "./lost-input";
import { withOtherParents } from "./other-parents";
import { withParentsAndChildren } from "./parents-and-children";
import { withoutPopupMarks } from "./popup-marks";
import { withSpouses } from "./spouses";
import type { Unclear } from "./unclear-relations";

export type SaveResult = Saved | NotSaved;

export interface Saved {
  readonly ok: true;
  /** The same object when nothing changed. */
  readonly document: ProjectDocument;
  /** What the dialog goes on with: the rows as stored, the basic fields as typed. */
  readonly draft: Draft;
  /** Names what could not be stored, and what may be wrong; empty: nothing. */
  readonly message: string;
  /** What the user is to be told of old law. */
  readonly events: readonly LegacyEvent[];
  readonly work: SaveWork;
}

/** The document stays as it is. */
interface NotSaved {
  readonly ok: false;
  readonly message: string;
  readonly draft: Draft;
  readonly unclear?: Unclear;
  /** Absent after a refusal. */
  readonly error?: unknown;
}

/** How much a save had to do for other persons. */
interface SaveWork {
  /** How long their relations took; absent when no relation changed. */
  readonly relationsMs?: number;
  /** Whose relation words were renewed; absent when it was only the saved person. */
  readonly wordCount?: number;
}

/** What 保存 makes of the open project. `clock` gives milliseconds. */
export function savePerson(
  document: ProjectDocument,
  draft: Draft,
  today: Date,
  clock: () => number = () => 0,
): SaveResult {
  try {
    const refusal = refusalOf(document, draft) ?? deathRefusal(draft, today);
    if (refusal !== undefined) return { ok: false, draft, ...refusal };
    return save(document, draft, today, clock);
  } catch (error) {
    return { ok: false, draft, message: "保存処理でエラーが発生しました。", error };
  }
}

function save(document: ProjectDocument, typed: Draft, today: Date, clock: () => number): Saved {
  const { personId } = typed;
  const isRelated = areRelationsChanged(typed);
  const draft = isRelated ? withForgottenAdoptions(document, withJointAdoptionDates(typed)) : typed;
  let next = updateCards(document, [savedCard(document, draft)]);

  const start = clock();
  if (isRelated) {
    next = withSpouses(next, draft);
    next = withParentsAndChildren(next, draft);
    next = withAdoptions(next, draft);
    next = withOtherParents(next, draft);
  }
  const relationsMs = clock() - start;
  next = withoutPopupMarks(next, personId);

  const [before, after] = [document, next].map((state) => findCard(state, personId)!.dataset);
  if (after!.name !== before!.name) next = refreshPersonName(next, personId);
  const isForAll = isDecedent(after!) !== isDecedent(before!);
  const renewed = isForAll ? next.cards.map(personIdOf) : isRelated ? familyOf(personId, [document, next]) : [personId];
  next = withRelationWordsSince(document, next, expectedRelation, renewed);
  next = updateCards(next, cardsWithOtherRows(document, next, RELATION_LISTS).map(withPrintedDates));
  next = withCorrectedRegisters(next, typed.opened, typed);

  return {
    ok: true,
    document: next,
    draft: reopenDraft(next, draft),
    message: messageAfterSave(next, typed, today),
    events: legacyEventsOf(after!),
    work: { ...(isRelated && { relationsMs }), ...((isRelated || isForAll) && { wordCount: renewed.length }) },
  };
}

function messageAfterSave(document: ProjectDocument, draft: Draft, today: Date): string {
  const messages = [lostInputMessage(draft), leftChildrenMessage(document, draft), storedDeathMessage(draft, today)];
  return messages.filter((message) => message !== "").join("\n\n");
}

/** Whoever was taken out of the family needs another word too. */
function familyOf(personId: string, states: readonly ProjectDocument[]): readonly string[] {
  return [...new Set(states.flatMap((state) => [...connectedPersons(relationsOf(state), personId)]))];
}
