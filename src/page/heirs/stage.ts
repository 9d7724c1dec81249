import { clamp } from "../base/numbers";
import type { Relations } from "../persons/model";
import { lawPeriodOn } from "./law/law-periods";
import { dayOfDeathOf } from "./law/life";
import type { BuildOptions, Road, Stage, StageFields } from "./law/types";
import { leavesOldLawEstate } from "./old-law/estate";
import { headshipSuccession } from "./old-law/successor";

const NOBODY: ReadonlySet<string> = new Set();
export const MAX_SUCCESSION_ORDER = 200;

/**
 * Which inheritance this is. A house head whose successor is named leaves the headship on the day when he hands it over, his
 * own estate at death. Without an ID it is the inheritance of the project's decedent.
 */
export function openStage(relations: Relations, id: string, order: number, options: BuildOptions = {}): Stage {
  const decedentId = id || (relations.decedent?.id ?? "");
  const { estateBasis = "auto", newLawFor = NOBODY, respectDisinheritance = true } = options;
  const succession = headshipSuccession(relations, decedentId);
  const handover = succession.eventInfo;
  const isSucceeded = estateBasis === "auto" && succession.status !== "none";
  const isHeadship = isSucceeded || estateBasis === "headship";

  const death = dayOfDeathOf(relations, decedentId);
  const day = isHeadship && handover.referenceSort !== Infinity ? handover.referenceSort : death;
  const deathText = relations.person(decedentId)?.data.death?.trim() ?? "";
  const dayText = (isHeadship && handover.dateText) || deathText;
  const period = newLawFor.has(decedentId) ? "postwar_1948_1980" : lawPeriodOn(day) || "current";

  const road = (): Road => {
    if (isSucceeded) return "katoku";
    if (estateBasis === "headship") return "undesignated";
    if (leavesOldLawEstate(relations, decedentId, { newLawFor, estateBasis })) return "isan";
    return period === "old_civil_code" ? "undesignated" : "modern";
  };
  return {
    decedentId,
    order: clamp(order, 1, MAX_SUCCESSION_ORDER),
    estateBasis,
    newLawFor,
    day,
    dayText,
    period,
    road: road(),
    handover,
    succession,
    respectDisinheritance,
  };
}

/** What every row of the stage says of it. */
export function stageFields({ dayText, day, period, newLawFor, decedentId, handover }: Stage): StageFields {
  return {
    inheritanceReferenceDate: dayText,
    inheritanceReferenceSort: day,
    inheritanceLawPeriodKey: period,
    supplement25NewLawApplied: newLawFor.has(decedentId),
    katokuCause: handover.cause,
    katokuCauseLabel: handover.causeLabel,
  };
}
