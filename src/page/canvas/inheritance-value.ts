import { createListeners } from "../document/listeners";

/** What person list and cards show of an inheritance calculation. */
export interface InheritanceValue {
  /** By person ID. Who is missing here has no result yet. */
  readonly persons: ReadonlyMap<string, CardListLedgerMeta>;
  /** The stage shown, which narrows the list to its candidates. */
  readonly stage?: InheritanceStage;
  readonly nextSuccession?: NextSuccessionSummary;
  readonly bulkStatus?: BulkInheritanceDisplayStatus;
  /** Card classes by person ID, separated by blanks. */
  readonly highlights: ReadonlyMap<string, string>;
}

export interface CardListLedgerMeta {
  readonly relation: string;
  readonly candidate: string;
  readonly legalShare: string;
}

export interface InheritanceStage {
  /** 1 for the first inheritance, 0 when it is not known. */
  readonly order: number;
  readonly decedentName: string;
  /** It is the estate that the decedent had at death, beside an earlier one. */
  readonly isEstateAtDeath: boolean;
  readonly candidateIds: readonly string[];
  /** It is not settled who inherits, or how much. */
  readonly isOpen: boolean;
}

/** The candidates of the stage shown who died in turn, the first death first. */
export interface NextSuccessionSummary {
  readonly count: number;
  readonly nextOrderBase: number;
  readonly items: readonly SuccessionDeath[];
}

export interface SuccessionDeath {
  readonly ledgerId: string;
  readonly name: string;
  /** The date as the user wrote it. */
  readonly death: string;
}

/** How far the last bulk calculation got. */
export interface BulkInheritanceDisplayStatus {
  readonly mode: "complete" | "partial" | "safety" | "supplement25-paused";
  readonly stepCount: number;
  readonly maxOrder: number;
  readonly pendingCount: number;
  /** The order that waits for the user's answer; 0 when none does. */
  readonly pausedStepOrder: number;
  readonly items: readonly (SuccessionDeath & { readonly order: number })[];
}

export const noInheritance: InheritanceValue = { persons: new Map(), highlights: new Map() };

let current = noInheritance;
const listeners = createListeners<[now: InheritanceValue]>();

export function shownInheritance(): InheritanceValue {
  return current;
}

/** Replaces all that is shown of a calculation. Whoever calculates also takes it away when it no longer holds. */
export function showInheritance(value: InheritanceValue): void {
  current = value;
  listeners.tell(value);
}

export function onInheritanceChange(listener: (now: InheritanceValue) => void): () => void {
  return listeners.add(listener);
}
