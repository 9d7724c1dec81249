import type { BulkInheritanceDisplayStatus } from "../canvas/inheritance-value";
import { createListeners } from "../document/listeners";
import { currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { inheritanceKey } from "../heirs/law/flags";
import type { EstateBasis, LegalShareText } from "../heirs/law/types";
import { relationsOf } from "../persons/relations";
import { asksForNewLaw } from "./new-law";

/** One inheritance of a chain. A house head who handed over and died later can be the decedent of two. */
export interface ChainStage {
  readonly ledgerId: string;
  readonly estateBasis: EstateBasis;
  /** 1 for the first decedent. */
  readonly order: number;
  /** Among several that follow from one stage; 0 without others. Never shown. */
  readonly subOrder: number;
}

/** A stage and the key of another from which it follows: of several the one with the lowest order. Empty for the first. */
export interface TreeStage extends ChainStage {
  readonly parentKey: string;
}

export interface CalculatedStage extends TreeStage {
  /** The part of the first decedent's estate that reached this stage, by whatever ways. */
  readonly inheritedShareFromRoot: LegalShareText;
}

/** How far 一括相続計算 followed the inheritances. */
export interface Chain {
  /** In the order in which they were worked out, the first decedent's first. */
  readonly done: readonly TreeStage[];
  /** The next one first. */
  readonly waiting: readonly TreeStage[];
  /** Stages beyond this order wait until the user goes on. */
  readonly batchLimit: number;
  /** An inheritance beyond the last possible order was left out. */
  readonly isCutOff: boolean;
}

/** Which inheritances were followed, never what came out: results are functions of this value and of the document. */
export interface Calculation {
  /** Each run makes a new object of it, also for the same stage. */
  readonly shown: ChainStage;
  /** All that were calculated, in the order of the chain. The first decedent's is always there. */
  readonly stages: readonly CalculatedStage[];
  /** Those that 一括相続計算 found and did not come to. */
  readonly waiting: readonly TreeStage[];
  /** The project from which the stages follow, with their parts of the first decedent's estate. */
  readonly document: ProjectDocument;
  /** After 一括相続計算: how far it got. */
  readonly bulk?: {
    readonly status: BulkInheritanceDisplayStatus;
    /** With what 続きから計算 goes on. */
    readonly rest?: Pick<Chain, "batchLimit" | "isCutOff">;
  };
  /** How long the run took. */
  readonly durationMs?: number;
}

const NOBODY: ReadonlySet<string> = new Set();

let current: Calculation | undefined;
let accepted = NOBODY;
const listeners = createListeners<[now: Calculation | undefined]>();

/** Undefined: nothing is calculated. */
export function shownCalculation(): Calculation | undefined {
  return current;
}

/** Hears of another value, not of changes of the persons, which can alter its results. */
export function onCalculationChange(listener: (now: Calculation | undefined) => void): () => void {
  return listeners.add(listener);
}

/** The decedents for whom 附則25条2項 was accepted. An acceptance counts only while the question would still be asked. */
export function acceptedNewLaw(document: ProjectDocument = currentDocument()): ReadonlySet<string> {
  if (accepted.size === 0) return accepted;
  const relations = relationsOf(document);
  const counting = [...accepted].filter((id) => asksForNewLaw(relations, id));
  return counting.length === accepted.size ? accepted : new Set(counting);
}

/** Puts a calculation in force, with all acceptances of 附則25条2項, or ends it. */
export function setCalculation(calculation: Calculation | undefined, newLaw = calculation ? accepted : NOBODY): void {
  if (calculation === current && newLaw === accepted) return;
  current = calculation;
  accepted = newLaw;
  listeners.tell(calculation);
}

/** Names one inheritance: "L0012|auto". */
export function stageKey({ ledgerId, estateBasis }: Pick<ChainStage, "ledgerId" | "estateBasis">): string {
  return inheritanceKey(ledgerId, estateBasis);
}
