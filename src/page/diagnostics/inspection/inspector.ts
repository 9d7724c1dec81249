/*
 * Wraps the inspection, the common model and its comparison in one frozen object, and supplies the
 * time that they need. `cards` and `now` are functions called anew on each use, so a long-lived
 * inspector follows the current cards and clock.
 */
import type { Card } from "../../document/types";
import { collectPersons, type ReportOptions } from "../../persons/strict-reading";
import { buildReadOnlyRelationshipModel, compareRelationshipModel } from "./common-model";
import { ERROR_CODES } from "./findings";
import { inspectPersons } from "./inspection";

/**
 * `at` is removed because the time comes from `now`; it is also spread after the options, so a
 * caller cannot override it.
 */
type Options = Omit<ReportOptions, "at">;

/** Inspection and common model for whoever looks in from outside: bound to the open project's cards and to the clock. */
export function relationshipInspector(cards: () => readonly Card[], now: () => string) {
  return Object.freeze({
    ERROR_CODES,
    inspectPersons: (persons: unknown, options?: Options) => inspectPersons(persons, { ...options, at: now() }),
    buildReadOnlyRelationshipModel: (persons: unknown, options?: Options) =>
      buildReadOnlyRelationshipModel(persons, { ...options, at: now() }),
    compareRelationshipModel: (
      model: Parameters<typeof compareRelationshipModel>[0],
      inspectionResult: Parameters<typeof compareRelationshipModel>[1],
      options?: Options,
    ) => compareRelationshipModel(model, inspectionResult, { ...options, at: now() }),
    collectPersonsFromDocument: () => collectPersons(cards()),
  });
}
