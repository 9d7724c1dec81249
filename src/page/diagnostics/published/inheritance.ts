/*
 * Answers questions about adoptions, relation words and inheritance calculations with plain data.
 * Each factory takes functions for the document and, where needed, the clock, so a rules object
 * can be kept while projects change: the relations are derived anew at each call. idOn turns a
 * given card into an id before the actual rules are asked. inheritanceRules also brings loose
 * arguments into one request form and notes certain calculations in the log, from which the status
 * and the history are then read.
 */
import { findCard } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { adoptionBetween, isAdoptionLater } from "../../heirs/descent/adoptions";
import { specialAdoptionEffects } from "../../heirs/descent/special-adoption-effects";
import { commonRelationWords, expectedRelation } from "../../heirs/estimated-relations";
import { dayOfDeathOf } from "../../heirs/law/life";
import type { BuildOptions } from "../../heirs/law/types";
import { buildForm2Rows } from "../../heirs/rows";
import type { Day, Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { parseStoredArray } from "../../persons/stored-rows";
import { withCommonRows, withCommonRowsOnCard } from "../audit/common-rows";
import type { InheritanceAuditLog } from "../audit/log";
import { buildSnapshot, compareSnapshots } from "../audit/snapshot";
import { compareKinship, getCommonContext } from "../inspection/common-context";
import type { CommonRelationshipModel } from "../inspection/common-model";
import { type GivenCard, idOn } from "./old-law";

/*
 * The rules of inheritance for other programs. They ask about the open project, and name a person by his card: whatever has a
 * `dataset` will do.
 */

export function adoptionRules(document: () => ProjectDocument) {
  const relations = () => relationsOf(document());
  return {
    /** An unknown date is no number here. */
    getEdgeInfo(parent: GivenCard, child: GivenCard) {
      const edge = adoptionBetween(relations(), idOn(parent), idOn(child));
      // The names come from the cards handed in, not from the project, and are empty for a missing
      // card. They are set after the spread of edge.
      return {
        ...edge,
        adoptionSort: numberOrNaN(edge.adoptionSort),
        dissolutionSort: numberOrNaN(edge.dissolutionSort),
        adoptiveParentName: parent?.dataset.name?.trim() ?? "",
        adoptedChildName: child?.dataset.name?.trim() ?? "",
      };
    },
    // True while the adoption is still to come: one of 20000401 is not yet effective on 20000331.
    isNotYetEffectiveAtReference: (parent: GivenCard, child: GivenCard, day: Day) =>
      isAdoptionLater(relations(), idOn(parent), idOn(child), day),
  };
}

export function specialAdoptionRules(document: () => ProjectDocument) {
  return Object.freeze({
    buildAssessmentMap(decedent: GivenCard) {
      const relations = relationsOf(document());
      const id = idOn(decedent);
      // The effects are judged as of the decedent's day of death. Just state and message go out,
      // in a new map whose keys are person ids.
      const effects = specialAdoptionEffects(relations, id, dayOfDeathOf(relations, id));
      return new Map([...effects].map(([personId, { state, message }]) => [personId, { state, message }]));
    },
  });
}

/** Words for everybody's relation to the decedent. `now` gives milliseconds since 1970. */
export function relationWordRules(document: () => ProjectDocument, now: () => number) {
  const relations = () => relationsOf(document());
  return {
    getCommonEstimatedRelationMap: () => commonRelationWords(relations()),
    getEstimatedRelationMap: () => wordsByPerson(relations()),
    ensureKinshipStatus() {
      // One time is taken for both the context and the comparison, so the two carry the same
      // moment.
      const at = new Date(now()).toISOString();
      const context = getCommonContext(document(), at);
      // If there are no common words, an empty record is compared instead.
      return compareKinship(context, commonRelationWords(relations()) ?? {}, wordsByPerson(relations()), at);
    },
  };
}

/** Results without the words around them, and what the log of their comparisons says. */
export function inheritanceRules(
  document: () => ProjectDocument,
  newLawFor: () => ReadonlySet<string>,
  log: InheritanceAuditLog,
  now: () => number,
) {
  const timeText = () => new Date(now()).toISOString();
  // Brings outside arguments into shape. The order may be text: "3" becomes 3, while 0, -2 and
  // "abc" become 1. The default of decedentId applies to undefined alone; otherwise it has to be a
  // string. The caller's options are spread last and so win over the two set here, and newLawFor
  // is asked anew for each request.
  const requestOf = (decedentId = "", order: unknown = 1, options?: BuildOptions) => ({
    decedentId: decedentId.trim(),
    order: Math.max(Number(order) || 1, 1),
    options: { skipNextSuccessionDepth: true, newLawFor: newLawFor(), ...options },
  });
  type Request = ReturnType<typeof requestOf>;
  type Asked = Parameters<typeof requestOf>;

  const snapshotOf = (project: ProjectDocument, { decedentId, order, options }: Request) =>
    buildSnapshot(project, decedentId, order, options, timeText());
  /** Notes what `calculate` does, so that it is compared when somebody asks. */
  const noted = <Result>(request: Request, calculate: () => Result) => {
    const start = now();
    const result = calculate();
    // Noted after the calculation has returned, so one that throws leaves no entry. The note holds
    // the same request values that the calculation used.
    log.noteCalculation({ document: document(), ...request, durationMs: now() - start });
    return result;
  };

  return {
    bridge: Object.freeze({
      stage: "4A-4-relationship-render-bridge-v1",
      // An empty string if the project has no decedent.
      getDefaultDecedentLedgerId: () => relationsOf(document()).decedent?.id ?? "",
      /** Results follow from the persons, so there is nothing to forget. */
      invalidate() {},
      // This snapshot and the common one below are calculated without a note. They differ in their
      // input: the document as it is here, the one that withCommonRows returns there.
      buildLegacySnapshot: (...asked: Asked) => snapshotOf(document(), requestOf(...asked)),
      buildCommonSnapshot: (...asked: Asked) => snapshotOf(withCommonRows(document(), timeText()), requestOf(...asked)),
      buildSnapshot(...asked: Asked) {
        // The request is built once and shared, so that the snapshot and the note cannot differ in
        // their options.
        const request = requestOf(...asked);
        return noted(request, () => snapshotOf(document(), request));
      },
      // Status and history records go out as shallow copies, so a caller who sets a field on one
      // does not change the log's own object.
      getProductionStatus: () => ({ ...log.status() }),
      getAuditHistory: () => log.history().map((record) => ({ ...record })),
    }),
    comparison: Object.freeze({
      compareSnapshots,
      buildCommonRowsForCard(given: GivenCard, model: CommonRelationshipModel) {
        // The given card serves just to find the project's card with the same id; the rows come
        // from that one. If there is none, the three lists are parsed from undefined.
        const card = findCard(document(), idOn(given));
        const rows = card && withCommonRowsOnCard(relationsOf(document()), model, card).dataset;
        return {
          spouseEntries: parseStoredArray(rows?.spouseEntries),
          children: parseStoredArray(rows?.children),
          parents: parseStoredArray(rows?.parents),
        };
      },
    }),
    runFastProductionTest() {
      const request = requestOf();
      // The rows themselves are dropped. The call is made for its note in the log, from which the
      // status returned next is read.
      noted(request, () => buildForm2Rows(relationsOf(document()), "", request.order, request.options));
      return { ...log.status() };
    },
  };
}

/**
 * Asks for one word per person, by id. Unlike the common words it does not come from a single call
 * for the whole family.
 */
function wordsByPerson(relations: Relations): Readonly<Record<string, string>> {
  return Object.fromEntries(relations.persons.map(({ id }) => [id, expectedRelation(relations, id)]));
}

/**
 * Turns an infinite day into NaN and leaves a day such as 20000401 alone. Comparisons of NaN with
 * < or > are false, so callers have to test for it explicitly.
 */
function numberOrNaN(day: Day): number {
  return Number.isFinite(day) ? day : Number.NaN;
}
