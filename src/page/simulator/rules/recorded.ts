import { isConceivedAfter } from "../../heirs/law/life";
import { dayOf } from "../dates";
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
  const represented = new Set(rows.filter((row) => standingOf(simulation, row) === "represented").map((row) => row.id));
  const recorded = (row: SimulatorRow): SimulatorRow => {
    const { birth, death, recordedRelation, recordedParents, specialAdoptionState } = row;
    const isConceived = birth > settings.start && !isConceivedAfter(dayOf(birth), dayOf(settings.start));
    return {
      ...row,
      relation: recordedRelation || row.relation,
      subject: recordedParents.find((id) => represented.has(id)) ?? "",
      substitutionException: true,
      inheritanceRight: "",
      birth: isConceived ? settings.start : birth,
      death: lifeAtStart(simulation, row) === "unknown" ? "" : death,
      specialAdoptionState: specialAdoptionState === "review" ? "" : specialAdoptionState,
    };
  };
  return { ...simulation, rows: rows.map((row) => (isRecordedOnly(row) ? recorded(row) : row)) };
}
