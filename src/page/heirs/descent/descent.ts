import { getOrCompute, rememberFor } from "#shared/remember";
import { parseDay } from "../../base/era-dates";
import type { Day, Relations } from "../../persons/model";
import type { Stage } from "../law/types";
import { adoptionOnLine, type LinkState, leavesDescendantsInHouse, linkStateOn } from "./adoptions";
import { linksInStage } from "./legal-links";

/*
 * Who descends from whom on a day. A link between parent and child begins with the birth or with the adoption, and a line is a
 * chain of links. An adoption makes relatives from its day on (民法727条), so two neighbouring links hold together unless the
 * upper one is an adoption and the lower one began before it. Every rank of every law asks here.
 */

/** The part of a stage on which descent depends. */
export type Moment = Pick<Stage, "day" | "period" | "decedentId" | "admitsDoubtful">;

/** What decides on single links. */
export type Start = Omit<Moment, "period">;

export interface Kin {
  /** Of the nearest line that counts; 1 for a parent or a child. */
  readonly generation: number;
  /** The neighbour on that line, one step nearer to the start. */
  readonly through: string;
  /** What stands in the way on the best line; missing for a relative. */
  readonly obstacle?: Obstacle;
}

/** An adoption that had ended, came later, was made after the next link began, or lacks a date that would tell. */
export interface Obstacle {
  readonly kind: "dissolved" | "notYetEffective" | "madeTooLate" | "dateMissing";
  readonly adopteeId: string;
  /** Generations between the obstacle and the person; 0 for the first whom it keeps out. */
  readonly below: number;
}

/**
 * Everybody whom recorded links reach from a person, up or down, whether or not they make him a relative. Of several lines one
 * without an obstacle wins, then one that only lacks a date, then the nearest.
 */
export function kinOf(
  relations: Relations,
  moment: Moment,
  id: string,
  direction: "up" | "down",
): ReadonlyMap<string, Kin> {
  return getOrCompute(answersAt(relations, moment).kin[direction], id, () => findKin(relations, moment, id, direction));
}

/** Those of the nearest generation. */
export function nearest<Place extends Pick<Kin, "generation">>(
  places: ReadonlyMap<string, Place>,
): ReadonlyMap<string, Place> {
  const generation = Math.min(...[...places.values()].map((place) => place.generation));
  return new Map([...places].filter(([, place]) => place.generation === generation));
}

/** The children of a person, or his parents, to whom a link in force ties him. */
export function linkedOnDay(
  relations: Relations,
  start: Start,
  id: string,
  direction: "up" | "down",
): readonly string[] {
  const links = linksFrom(relations, start, id, direction).filter((link) => link.state === "inForce");
  return links.map((link) => link[END[direction]]);
}

/**
 * The children through whom a line goes on below the person at its end. They descend from one of `ancestors`, be it through
 * him or not: a child whom an adoptee had before represents him if another line makes the child a relative.
 */
export function childrenOnLine(
  relations: Relations,
  moment: Moment,
  ancestors: readonly string[],
  line: readonly string[],
): readonly string[] {
  const { decedentId } = moment;
  const descends = (id: string) =>
    ancestors.some((ancestor) => {
      const kin = kinOf(relations, moment, ancestor, "down").get(id);
      return kin !== undefined && kin.obstacle === undefined;
    });
  const children = linkedOnDay(relations, moment, line.at(-1) ?? decedentId, "down");
  return children.filter((id) => id !== decedentId && !line.includes(id) && descends(id));
}

/** The adoptees of a person who had left him, but whose descendants stayed in the house under the old law. */
export function leftDescendantsBehind(relations: Relations, moment: Moment, id: string): readonly string[] {
  const links = linksFrom(relations, moment, id, "down").filter((link) =>
    hasDescendantsInHouse(relations, moment, link),
  );
  return links.map((link) => link.childId);
}

/**
 * Whether a child had entered the family of his parent before the parent was adopted into that of `ancestors`, as far as dates
 * tell: then he is no relative through that parent.
 */
export function cameBeforeAdoption(
  relations: Relations,
  moment: Moment,
  ancestors: readonly string[],
  parentId: string,
  childId: string,
): boolean {
  const lower = linkBetween(relations, moment, parentId, childId);
  return ancestors.every((id) => jointObstacle(linkBetween(relations, moment, id, parentId), lower, moment));
}

/** A link between parent and child, as it stands on the day. */
interface Link {
  readonly parentId: string;
  readonly childId: string;
  readonly isAdoption: boolean;
  /** The day of the adoption or of the birth; +Infinity when it is unknown. */
  readonly begin: Day;
  readonly birth: Day;
  /** The day on which an adoption ended; +Infinity when it did not. */
  readonly end: Day;
  readonly state: LinkState;
}

const END = { up: "parentId", down: "childId" } as const;

/** A person whom the search has reached. */
interface Step {
  readonly id: string;
  /** The last link on the way. */
  readonly link?: Link;
  readonly generation: number;
  /** What stands in the way of everybody behind him. */
  readonly obstacle?: Found;
}

type Hindrance = Omit<Obstacle, "below">;

/** An obstacle, and the generation of the first whom it keeps out. */
interface Found extends Hindrance {
  readonly generation: number;
}

/** What was asked about a moment, by the person who was asked for. */
interface Answers {
  readonly kin: Readonly<Record<"up" | "down", Map<string, ReadonlyMap<string, Kin>>>>;
  readonly links: Readonly<Record<"up" | "down", Map<string, readonly Link[]>>>;
}

const answers = rememberFor((_: Relations) => ({
  byStart: new WeakMap<Start, Answers>(),
  byKey: new Map<string, Answers>(),
}));

/** Stages of one moment share their answers. A stage asks so often that it is looked up as an object first. */
function answersAt(relations: Relations, start: Start & Partial<Moment>): Answers {
  const { byStart, byKey } = answers(relations);
  let found = byStart.get(start);
  if (found === undefined) {
    const { day, period, decedentId, admitsDoubtful = false } = start;
    found = getOrCompute(byKey, [day, period, decedentId, admitsDoubtful].join("|"), () => ({
      kin: { up: new Map(), down: new Map() },
      links: { up: new Map(), down: new Map() },
    }));
    byStart.set(start, found);
  }
  return found;
}

/** Looks for lines without an obstacle first, and for worse ones only if something stood in the way. */
function findKin(relations: Relations, moment: Moment, fromId: string, direction: "up" | "down") {
  const kin = new Map<string, Kin>();
  for (const tolerated of [0, 1, 2]) if (search(relations, moment, fromId, direction, tolerated, kin)) break;
  return kin;
}

/*
 *   故 ══ 養子 ── 孫 ── 曾孫    ══ an adoption, ── a birth. The search passes the links from left to right, and everybody
 *       1      2               behind an obstacle has it: 1 the adoption had ended, or came after the day (`stateObstacle`);
 *                              2 孫 was born before it, so he did not come into the family with his father (`jointObstacle`).
 *   故 ── 娘 ── 孫              Another line to the same person. It has no obstacle, so it counts.
 */

/**
 * Adds everybody reached over no worse obstacles than `tolerated`, the nearest first; true when there was none that is worse.
 * It passes each link once, not each person: whoever is reached by birth and by adoption stands on two lines.
 */
function search(
  relations: Relations,
  moment: Moment,
  fromId: string,
  direction: "up" | "down",
  tolerated: number,
  kin: Map<string, Kin>,
): boolean {
  let isComplete = true;
  const isTolerated = (obstacle: Found | undefined) => {
    const isFine = severity(obstacle) <= tolerated;
    if (!isFine) isComplete = false;
    return isFine;
  };
  const passed = new Set<Link>();
  const steps: Step[] = [{ id: fromId, generation: 0 }];
  for (const step of steps) {
    const generation = step.generation + 1;
    for (const link of linksFrom(relations, moment, step.id, direction)) {
      const id = link[END[direction]];
      if (id === fromId || passed.has(link)) continue;
      const [upper, lower] = direction === "down" ? [step.link, link] : [link, step.link];
      const joint = worse(step.obstacle, jointObstacle(upper, lower, moment), generation);
      const own = worse(joint, stateObstacle(link), generation);
      // Who stayed in the house when an adoption ended keeps the relatives whom the adoptee lost.
      const endsForOthers = link.childId === fromId || !hasDescendantsInHouse(relations, moment, link);
      const behind = endsForOthers ? own : joint;
      const obstacle = id === link.childId ? own : behind;
      if (isTolerated(obstacle) && !kin.has(id)) kin.set(id, kinFrom(step.id, generation, obstacle));
      if (!isTolerated(behind)) continue;
      passed.add(link);
      steps.push({ id, link, generation, obstacle: behind });
    }
  }
  return isComplete;
}

function kinFrom(through: string, generation: number, obstacle: Found | undefined): Kin {
  if (obstacle === undefined) return { generation, through };
  const { kind, adopteeId, generation: place } = obstacle;
  return { generation, through, obstacle: { kind, adopteeId, below: generation - place } };
}

/** Of two obstacles of one weight the first on the way tells more. */
function worse(known: Found | undefined, next: Hindrance | undefined, generation: number) {
  return next !== undefined && severity(next) > severity(known) ? { ...next, generation } : known;
}

function severity(obstacle: Hindrance | undefined): number {
  if (obstacle === undefined) return 0;
  return obstacle.kind === "dateMissing" ? 1 : 2;
}

function stateObstacle({ state, childId }: Link): Hindrance | undefined {
  return state === "inForce" ? undefined : { kind: state, adopteeId: childId };
}

/**
 * Whether two neighbouring links hold together. An adoption without a date began no earlier than the adoptee was born. One that
 * had ended never concerned who came later, also where it goes on for those who stayed in the house.
 */
function jointObstacle(
  upper: Link | undefined,
  lower: Link | undefined,
  { admitsDoubtful }: Moment,
): Hindrance | undefined {
  if (!upper?.isAdoption || lower === undefined) return undefined;
  const adopteeId = upper.childId;
  if (upper.state === "dissolved" && lower.begin !== Infinity && lower.begin > upper.end) {
    return { kind: "dissolved", adopteeId };
  }
  const isDated = upper.begin !== Infinity && lower.begin !== Infinity;
  if (isDated) return lower.begin < upper.begin ? { kind: "madeTooLate", adopteeId } : undefined;
  const isBornAfter = lower.birth !== Infinity && lower.birth >= upper.begin;
  return isBornAfter || admitsDoubtful ? undefined : { kind: "dateMissing", adopteeId };
}

function hasDescendantsInHouse(relations: Relations, moment: Moment, { state, childId }: Link): boolean {
  return state === "dissolved" && leavesDescendantsInHouse(relations, moment, childId);
}

/** The links of a person that the law knows on the day, whatever became of an ordinary adoption. */
function linksFrom(relations: Relations, start: Start, id: string, direction: "up" | "down"): readonly Link[] {
  return getOrCompute(answersAt(relations, start).links[direction], id, () => {
    const links = linksInStage(relations, start);
    return direction === "down"
      ? links.childrenOf(id).flatMap((row) => linkBetween(relations, start, id, row.personId) ?? [])
      : links.parentsOf(id).flatMap((row) => linkBetween(relations, start, row.personId, id) ?? []);
  });
}

function linkBetween(relations: Relations, start: Start, parentId: string, childId: string): Link | undefined {
  const child = relations.person(childId);
  if (child === undefined || relations.person(parentId) === undefined) return undefined;
  const edge = adoptionOnLine(relations, parentId, childId, start.decedentId);
  const birth = parseDay(child.data.birth);
  return {
    parentId,
    childId,
    isAdoption: edge.isAdoptive,
    begin: edge.isAdoptive ? edge.adoptionSort : birth,
    birth,
    end: edge.dissolutionSort,
    state: linkStateOn(edge, start.day),
  };
}
