/*
 * Checks whether the role summary of the person being edited would be the same from the common
 * model. Editor events only note what was written, and the costly comparison waits until somebody
 * reads the record. A read works through the waiting writings in order, updates the status and the
 * tally, and empties the queue. Inputs are counted but not compared. Restoring a project drops
 * what still waits.
 */
import { errorKind } from "#shared/errors";
import { findCard } from "../../document/cards";
import { startDocument } from "../../document/start";
import { currentDocument, onDocumentChange } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import { currentDraft, onEditorChange } from "../../editor/session";
import { deriveRoleSummary } from "../../persons/relation-words";
import { relationsOf, relationsWithDraft } from "../../persons/relations";
import { commonCard } from "../inspection/common-comparison";
import { getCommonContext } from "../inspection/common-context";

/** When the text was written: at the end of the opening, of a save, or after an input by the user. */
type Moment = "open-flush" | "save-flush" | "direct";

interface Writing {
  readonly at: Date;
  readonly moment: Moment;
}

interface SettledWriting extends Writing {
  readonly personId: string;
  readonly document: ProjectDocument;
}

/** The last openings and saves that wait for a comparison: each keeps a whole list of cards. */
const MAX_WAITING = 20;

/**
 * Has to be called for the shared record to receive anything: it subscribes to the editor and to
 * document changes.
 */
export function recordSummaries(): void {
  onEditorChange((news) => {
    const draft = currentDraft();
    if (draft === undefined || news === "close") return;
    // An input is only counted. What remains is an opening or a save, which gives open-flush or
    // save-flush.
    if (news === "input") summaryRecord.addInput();
    else summaryRecord.add(`${news}-flush`, draft.personId, currentDocument());
  });
  onDocumentChange((_now, _before, why) => {
    if (why === "restore") summaryRecord.forgetWaiting();
  });
}

/** Compares when it is read, and never what was written after an input, which no card has yet. */
export function createSummaryRecord() {
  let notCompared: readonly SettledWriting[] = [];
  // Kept apart from the queue because it also remembers inputs, which never enter the queue.
  let last: Writing | undefined;
  let status: ReturnType<typeof statusOf> | undefined;
  let tally = emptyTally;
  return {
    addInput(at = new Date()): void {
      last = { at, moment: "direct" };
      tally = { ...tally, skippedCount: tally.skippedCount + 1 };
    },
    add(moment: "open-flush" | "save-flush", personId: string, { cards }: ProjectDocument, at = new Date()): void {
      // A list of its own, so that whatever was worked out for the project's own list can be freed.
      const writing = { at, moment, personId, document: { ...startDocument, cards: [...cards] } };
      last = writing;
      // Keeps the newest twenty. A writing pushed out here appears in none of the counts.
      notCompared = [...notCompared, writing].slice(-MAX_WAITING);
    },
    /** The persons of another project stay in memory no longer than that. */
    forgetWaiting(): void {
      // The status, the tally and the last moment stay as they are.
      notCompared = [];
    },
    // Reading changes the record: it compares whatever waits. Emptying the queue afterwards keeps
    // a second read from counting the same writings again.
    read() {
      for (const writing of notCompared) {
        const comparison = compare(writing);
        status = statusOf(writing, comparison);
        tally = withComparison(tally, writing, comparison);
      }
      notCompared = [];
      // Must come after the loop, so that an input made last decides the status even when older
      // writings have just been compared.
      if (last?.moment === "direct") status = statusOf(last);
      return { status, tally };
    },
  };
}

/**
 * Three outcomes are told apart: no commonRoles means not compared, commonRoles with an empty
 * reason is a match, and commonRoles with a reason is a mismatch.
 */
interface Comparison {
  readonly roles: readonly string[];
  /** Absent when there was nothing to compare with. */
  readonly commonRoles?: readonly string[];
  /** Empty when both are the same. */
  readonly reason: string;
}

function compare({ document, personId, at }: SettledWriting): Comparison {
  const roles = deriveRoleSummary(relationsOf(document), personId);
  try {
    const context = getCommonContext(document, at.toISOString());
    if (!context.usable) return { roles, reason: context.reason };
    const card = findCard(document, personId);
    // Object.hasOwn looks at the model's own entries only, so an ID such as "toString" is not
    // found by way of the prototype.
    if (card === undefined || !Object.hasOwn(context.model.personsById, personId)) {
      return { roles, reason: "選択中人物のledgerIdを共通データで特定できません。" };
    }
    // Only this person's card is taken from the common model; it is combined with the document
    // that holds the other cards.
    const commonRoles = deriveRoleSummary(relationsWithDraft(document, commonCard(card, context.model)), personId);
    // The order of the roles counts too: the same words in another order are a mismatch.
    const isSame = commonRoles.join("\n") === roles.join("\n");
    return { roles, commonRoles, reason: isSame ? "" : "共通データと従来方式の関係サマリーが一致しません。" };
  } catch (error) {
    // A failure becomes a reason without commonRoles, so it is tallied as not compared and the
    // remaining writings still get their turn.
    return { roles, reason: `関係サマリー比較中に例外が発生しました：${errorKind(error)}` };
  }
}

/**
 * Without a comparison the mode is legacy-only. One that could not be carried out gives
 * legacy-fallback just like a mismatch, and only compared tells the two apart.
 */
function statusOf({ at, moment }: Writing, comparison?: Comparison) {
  const matchesLegacy = comparison?.reason === "";
  const mode = matchesLegacy ? "common-model" : comparison === undefined ? "legacy-only" : "legacy-fallback";
  return {
    checkedAt: at.toISOString(),
    mode,
    label: LABELS[mode],
    context: moment,
    compared: comparison?.commonRoles !== undefined,
    matchesLegacy,
    reason: comparison?.reason ?? "",
    writeBack: false,
  };
}

const LABELS = {
  "legacy-only": "従来方式のみ（編集中のため比較せず）",
  "common-model": "共通データ参照中",
  "legacy-fallback": "従来方式へ退避",
};

/**
 * Applies to openings and saves separately, so a tally holds up to ten samples.
 */
const MAX_SAMPLES = 5;

interface Sample {
  readonly at: string;
  readonly context: Moment;
  readonly legacyCount: number;
  readonly commonCount: number;
  readonly legacyRoles: readonly string[];
  readonly commonRoles: readonly string[];
}

/**
 * Every record starts from this one object. That works because updates build new objects and leave
 * it unchanged.
 */
const emptyTally = {
  matchCount: 0,
  mismatchCount: 0,
  notComparedCount: 0,
  skippedCount: 0,
  openFlush: { match: 0, mismatch: 0, notCompared: 0 },
  saveFlush: { match: 0, mismatch: 0, notCompared: 0 },
  firstMismatchAt: "",
  firstMismatchReason: "",
  lastMismatchAt: "",
  lastMismatchReason: "",
  lastNotComparedReason: "",
  mismatchSamples: [] as readonly Sample[],
};

/** What 関係サマリー showed beside what follows from the common model. */
export const summaryRecord = createSummaryRecord();

function withComparison(tally: typeof emptyTally, writing: Writing, comparison: Comparison): typeof emptyTally {
  const { roles, commonRoles, reason } = comparison;
  // The result is also used as a key: match raises matchCount and the match count of the moment's
  // bucket. Renaming one of these fields means changing the words here.
  const result = commonRoles === undefined ? "notCompared" : reason === "" ? "match" : "mismatch";
  const bucket = writing.moment === "save-flush" ? "saveFlush" : "openFlush";
  const counted = {
    ...tally,
    [`${result}Count`]: tally[`${result}Count`] + 1,
    [bucket]: { ...tally[bucket], [result]: tally[bucket][result] + 1 },
  };
  // A writing that was not compared leaves the mismatch fields alone.
  if (commonRoles === undefined) return { ...counted, lastNotComparedReason: reason };
  if (reason === "") return counted;

  const at = writing.at.toISOString();
  // The counts cover the full lists while the words stop at eight: ten roles give a count of 10
  // and eight words.
  const sample: Sample = {
    at,
    context: writing.moment,
    legacyCount: roles.length,
    commonCount: commonRoles.length,
    legacyRoles: roles.slice(0, 8),
    commonRoles: commonRoles.slice(0, 8),
  };
  // Counts only samples of the same moment, so many openings do not crowd out the saves.
  const isFull = tally.mismatchSamples.filter(({ context }) => context === writing.moment).length >= MAX_SAMPLES;
  // An empty text stands for no mismatch so far, so || fills the first time and reason once, while
  // the last ones are replaced on each mismatch.
  return {
    ...counted,
    firstMismatchAt: tally.firstMismatchAt || at,
    firstMismatchReason: tally.firstMismatchReason || reason,
    lastMismatchAt: at,
    lastMismatchReason: reason,
    mismatchSamples: isFull ? tally.mismatchSamples : [...tally.mismatchSamples, sample],
  };
}
