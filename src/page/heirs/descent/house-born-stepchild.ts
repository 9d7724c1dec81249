import type { Day, Relations } from "../../persons/model";
import { lawPeriodOn } from "../law/law-periods";
import { collectRelations, endOf, isSuperseded, type SpecialRelation } from "./special-relations";

/*
 * A stepchild born in the house that the step-parent had entered (家附の継子) goes on inheriting from him like a child of his own
 * in inheritances since 1948 (民法附則26条). Whether somebody is one is for the user to say.
 */

/**
 * What the rule gives: "heir" since 1948, "claim" on property, but no share, under the emergency law. "terminated": the
 * step-parent had changed his surname by then. "pending": the user has not decided, or has entered the end in part.
 */
export type HouseBornMode = "none" | "old_law" | "claim" | "heir" | "terminated" | "pending";

export interface HouseBornStepchild {
  readonly row: SpecialRelation;
  readonly mode: Exclude<HouseBornMode, "none" | "old_law">;
}

/** The stepchildren of a decedent for whom the rule matters on `day`: nobody as long as the old civil code was in force. */
export function iezukiStatusesForParent(
  relations: Relations,
  parentId: string,
  day: Day,
): readonly HouseBornStepchild[] {
  return collectRelations(relations).flatMap((row) => {
    const mode = iezukiStatus(row, day);
    if (row.specialParentId !== parentId || mode === "none" || mode === "old_law") return [];
    if (relations.person(row.childId) === undefined) return [];
    return isSuperseded(relations, row, day) ? [] : { row, mode };
  });
}

export function iezukiStatus({ type, confirmed, iezuki }: SpecialRelation, day: Day): HouseBornMode {
  const period = lawPeriodOn(day);
  if (type !== "step" || period === "") return "none";
  if (period === "old_civil_code") return "old_law";
  if (iezuki.state === "exclude") return "none";
  const end = endOf(iezuki.termination);
  if (iezuki.state === "pending" || !confirmed || end === undefined) return "pending";
  if (end <= day) return "terminated";
  return period === "emergency_law" ? "claim" : "heir";
}
