import type { Day, Relations } from "../persons/model";
import { hasDied } from "../persons/person";
import { dayOfDeathOf, outlived } from "./law/life";
import type { BuildOptions, EstateBasis, Form2Row, NextSuccessionInfo, Stage } from "./law/types";
import { diedAsFormerHead, handoverOf, isCauseInLife } from "./old-law/handover";
import { hasNamedSuccessor } from "./old-law/successor";
import { findHeirs } from "./ranks/find-heirs";
import { factsOf } from "./row/facts";
import { judge } from "./row/judge";
import { MAX_SUCCESSION_ORDER, openStage } from "./stage";

/*
 * 数次相続: what an heir received passes on when he dies after the decedent, or hands over the headship in his lifetime.
 */

/** From this number of persons on only the order of the next inheritance is announced, not who inherits there. */
const FREEZE_GUARD_LIMIT = 80;

type JudgedRow = Pick<Form2Row, "ledgerId" | "candidate">;

/** By person ID: whoever opens a further inheritance, be he an heir of this stage or of one that follows from it. */
export function nextInheritances(
  relations: Relations,
  stage: Stage,
  rows: readonly JudgedRow[],
  { skipNextSuccessionDepth = false, forceDeepSuccessionInfo = false }: BuildOptions,
): ReadonlyMap<string, NextSuccessionInfo> {
  const sources = rows.filter((row) => opensNextInheritance(relations, row, stage.day)).map((row) => row.ledgerId);
  const isLarge = relations.persons.length >= FREEZE_GUARD_LIMIT && !forceDeepSuccessionInfo;
  if (!isLarge && !skipNextSuccessionDepth) return lookAhead(relations, stage, sources);
  const order = stage.order + 1;
  if (order > MAX_SUCCESSION_ORDER) return new Map();
  return new Map(sources.map((id) => [id, { order, heirNames: [], freezeSafe: true }]));
}

/** Whether an heir of an inheritance that started on `parentDay` passes on what he received. */
export function opensNextInheritance(relations: Relations, row: JudgedRow, parentDay: Day): boolean {
  return row.candidate === "候補" && passesOn(relations, row.ledgerId, parentDay);
}

/** Whether an inheritance is a hand-over of the headship by somebody who lived on. */
export function isHandoverInLife(
  relations: Relations,
  { ledgerId, estateBasis }: { readonly ledgerId: string; readonly estateBasis: EstateBasis },
): boolean {
  if (estateBasis !== "auto") return estateBasis === "headship";
  return hasNamedSuccessor(relations, ledgerId) && hasHandedOverInLife(relations, ledgerId);
}

/** The day by which inheritances that follow from one stage are put in order. */
export function dayOfNextInheritance(relations: Relations, id: string): Day {
  const death = dayOfDeathOf(relations, id);
  const isHandover = death === Infinity && hasHandedOverInLife(relations, id);
  return isHandover ? handoverOf(relations, id).referenceSort : death;
}

export interface EstateChoice {
  readonly estateBasis: EstateBasis;
  /** Tells apart the headship and the estate left at death, also for somebody who was house head until he died. */
  readonly basisKey: "katoku" | "death";
}

/**
 * Which of a person's inheritances passes on what came to him on `parentDay`: that of the headship, or, when he had handed it
 * over by then, the one at his death.
 */
export function chooseEstateBasis(relations: Relations, id: string, parentDay: Day): EstateChoice {
  const handoverDay = handoverOf(relations, id).referenceSort;
  if (!hasNamedSuccessor(relations, id)) {
    const hadStillToRetire = hasHandedOverInLife(relations, id) && handoverDay > parentDay;
    return hadStillToRetire
      ? { estateBasis: "headship", basisKey: "katoku" }
      : { estateBasis: "auto", basisKey: "death" };
  }
  const hadHandedOver = diedAsFormerHead(relations, id) && handoverDay <= parentDay;
  return hadHandedOver ? { estateBasis: "death", basisKey: "death" } : { estateBasis: "auto", basisKey: "katoku" };
}

/** Goes from estate to estate, nearest first, and comes to each once, however the persons inherit from each other. */
function lookAhead(
  relations: Relations,
  stage: Stage,
  sources: readonly string[],
): ReadonlyMap<string, NextSuccessionInfo> {
  const found = new Map<string, NextSuccessionInfo>();
  const visited = new Set<string>();
  const queue = sources.map((id) => ({ id, order: stage.order + 1, parentDay: stage.day }));
  for (const { id, order, parentDay } of queue) {
    const { estateBasis } = chooseEstateBasis(relations, id, parentDay);
    const estate = `${id}|${estateBasis}`;
    if (order > MAX_SUCCESSION_ORDER || visited.has(estate)) continue;
    visited.add(estate);
    const next = openStage(relations, id, order, { estateBasis, newLawFor: stage.newLawFor });
    const { heirs, isOpen } = heirsOf(relations, next);
    const names = heirs.map((heirId) => relations.person(heirId)?.name ?? "");
    const heirNames = [...new Set(names.filter(Boolean))];
    if (!found.has(id)) found.set(id, { order, heirNames, ...(isOpen && { isOpen }) });
    const passingOn = heirs.filter((heirId) => passesOn(relations, heirId, next.day));
    queue.push(...passingOn.map((heirId) => ({ id: heirId, order: order + 1, parentDay: next.day })));
  }
  return found;
}

/** Whom the rows of the stage will show as heirs, the spouse first. While it is on hold, only the spouse is certain. */
function heirsOf(relations: Relations, stage: Stage) {
  const { hold, ...places } = findHeirs(relations, stage);
  const { road, succession } = stage;
  const isOpen = hold !== undefined || road === "undesignated" || (road === "katoku" && succession.status !== "valid");
  const spouses = relations.spousesOf(stage.decedentId).map((row) => row.personId);
  const heirs = [...new Set([...spouses, ...places.heirs])].filter((id) => {
    const person = relations.person(id);
    if (person === undefined) return false;
    const facts = factsOf(relations, stage, places, person, 0);
    const isCertain = hold === undefined || facts.relation === "配偶者";
    return isCertain && judge(relations, stage, places, facts).judgment.candidate === "候補";
  });
  return { heirs, isOpen };
}

/** Who had handed over the headship before, and still lives, keeps what he received. */
function passesOn(relations: Relations, id: string, parentDay: Day): boolean {
  if (!outlived(relations, id, parentDay)) return false;
  if (hasDied(relations.person(id)!.data)) return true;
  if (!hasHandedOverInLife(relations, id)) return false;
  return parentDay === Infinity || handoverOf(relations, id).referenceSort > parentDay;
}

/** Whether a house head handed over before he died, be it known to whom or not. */
function hasHandedOverInLife(relations: Relations, id: string): boolean {
  const { cause, isHouseHead } = handoverOf(relations, id);
  return isCauseInLife(cause) && (isHouseHead || hasNamedSuccessor(relations, id));
}
