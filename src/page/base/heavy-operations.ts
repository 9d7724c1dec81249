import { pause } from "./painted";

/** Who holds the gate. While anybody does, nothing saves by itself and no other chart comes in. */
export const heavyOperationState = {
  depth: 0,
  /** How often each tag has begun and not ended. */
  tags: new Map<string, number>(),
  /** When the gate was last taken and last set free, in milliseconds since 1970; 0 for never. */
  startedAt: 0,
  lastEndedAt: 0,
};

/** Runs long work that needs the chart to stay as it is, also when it waits on the way. */
export async function withHeavyOperation<Result>(tag: string, work: () => Result | Promise<Result>): Promise<Result> {
  beginHeavyOperation(tag);
  try {
    return await work();
  } finally {
    endHeavyOperation(tag);
  }
}

/** Gives how many hold the gate now. Each call needs an `endHeavyOperation` with the same tag, also when the work fails. */
export function beginHeavyOperation(tag?: unknown): number {
  const name = nameOf(tag);
  const state = heavyOperationState;
  state.tags.set(name, (state.tags.get(name) ?? 0) + 1);
  state.depth += 1;
  if (state.depth === 1) {
    state.startedAt = Date.now();
    tell("zelkora:heavy-operation-start", name);
  }
  return state.depth;
}

/** A tag that has not begun takes nothing away, but while the gate is free each call tells of its end again. */
export function endHeavyOperation(tag?: unknown): number {
  const name = nameOf(tag);
  const state = heavyOperationState;
  const count = state.tags.get(name) ?? 0;
  if (count > 1) state.tags.set(name, count - 1);
  else state.tags.delete(name);
  if (count > 0) state.depth -= 1;
  if (state.depth === 0) {
    state.lastEndedAt = Date.now();
    tell("zelkora:heavy-operation-end", name);
  }
  return state.depth;
}

export function isHeavyOperationActive(): boolean {
  return heavyOperationState.depth > 0;
}

/** Waits as long as the gate is held, at most so many milliseconds, and gives whether it is free. */
export async function waitForHeavyWorkToFinish(maxWaitMs = Number.POSITIVE_INFINITY): Promise<boolean> {
  const start = performance.now();
  while (isHeavyOperationActive() && performance.now() - start < maxWaitMs) await pause(100);
  return !isHeavyOperationActive();
}

function nameOf(tag: unknown): string {
  return String(tag ?? "") || "heavy-operation";
}

function tell(type: string, tag: string): void {
  window.dispatchEvent(new CustomEvent(type, { detail: { tag } }));
}
