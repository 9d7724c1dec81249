import { isConceivedAfter } from "../../heirs/law/life";
import { dayOf } from "../dates";
import { isRepresentative } from "../relations";
import { rowById } from "../rows";
import type { SimulatorCase, SimulatorRow } from "../types";
import { lifeAtStart, standingOf } from "./qualification";

/** Whether only the chart says that somebody may inherit, while the user has chosen no relation for him. */
export function isRecordedOnly({ recordedRelation }: SimulatorRow): boolean {
  return recordedRelation !== "";
}

/**
 * The table as if everybody were what the chart makes of him, but for those whose relation the user has chosen. They have no
 * right yet. What is open counts in their favour: who of two died first on one day, whether a special adoption ended the tie,
 * and a birth soon after the start.
 */
export function withRecordedRelations(simulation: SimulatorCase): SimulatorCase {
  const { rows, settings } = simulation;
  const recorded = (row: SimulatorRow): SimulatorRow => {
    const { birth, death, recordedRelation, specialAdoptionState } = row;
    const isConceived = birth > settings.start && !isConceivedAfter(dayOf(birth), dayOf(settings.start));
    return {
      ...row,
      relation: recordedRelation || row.relation,
      subject: recordedSubject(simulation, row),
      substitutionException: true,
      inheritanceRight: "",
      birth: isConceived ? settings.start : birth,
      death: lifeAtStart(simulation, row) === "unknown" ? "" : death,
      specialAdoptionState: specialAdoptionState === "review" ? "" : specialAdoptionState,
    };
  };
  return { ...simulation, rows: rows.map((row) => (isRecordedOnly(row) ? recorded(row) : row)) };
}

/** The same table once everybody represents whom he can represent by the chart, where the user has named nobody. */
export function withRecordedSubjects(simulation: SimulatorCase): SimulatorCase {
  const rows = simulation.rows.map((row) =>
    isRepresentative(row) && row.subject === ""
      ? { ...row, subject: recordedSubject(simulation, row), substitutionException: true }
      : row,
  );
  return { ...simulation, rows };
}

/** Whom somebody can represent by the chart; empty for nobody. */
export function recordedSubject(simulation: SimulatorCase, { recordedParents }: SimulatorRow): string {
  const isRepresented = (id: string) => {
    const parent = rowById(simulation.rows, id);
    return parent !== undefined && standingOf(simulation, parent) === "represented";
  };
  return recordedParents.find(isRepresented) ?? "";
}
