/*
 * Replays short sentences of steps on the state machine, starting from notStarted, and compares
 * the state and error that are left at the end.
 */
import { expect, test } from "vitest";
import { type CompanionEvent, eventOf, nextState, notStarted } from "./state";

const events = {
  launch: { type: "launch" },
  failed: { type: "error", message: "壊れています。" },
  overdue: { type: "overdue" },
  disconnected: { type: "disconnected" },
  ended: { type: "ended" },
} as const satisfies Record<string, CompanionEvent>;

/** Words that name no event here are messages of the companion. */
const after = (steps: string) =>
  steps.split(" ").reduce((state, step) => {
    // The table is searched first, so "failed" brings its own message, while "error" goes through
    // eventOf without one and ends with the default text. "hello" yields no event and leaves the
    // state alone.
    const event = events[step as keyof typeof events] ?? eventOf({ type: step });
    return event ? nextState(state, event) : state;
  }, notStarted);

// Error ids go on counting after an error is cleared: in "launch failed launch failed" the second
// launch removes error 1, and the next failure gets id 2.
test.each([
  ["launch", "starting"],
  ["launch ready", "ready"],
  ["launch shown", "ready"],
  ["launch hello", "starting"],
  ["launch ended", "starting"],
  ["launch ended ready", "ready"],
  ["launch ready overdue", "ready"],
  ["launch ready ended", "ready"],
  ["launch ready closing", "closing"],
  ["launch ready exiting ended", "idle"],
  ["launch ready closing ready", "ready"],
  ["launch ready disconnected", "idle"],
  ["launch overdue", "idle", 1, "外字画面の起動完了を確認できませんでした。もう一度お試しください。"],
  ["launch failed", "idle", 1, "壊れています。"],
  ["launch error", "idle", 1, "外字画面を起動できませんでした。"],
  ["launch failed disconnected", "idle", 1, "壊れています。"],
  ["launch failed launch", "starting"],
  ["launch failed launch failed", "idle", 2, "壊れています。"],
  ["launch failed ready closing failed ended", "idle", 2, "壊れています。"],
] as const)("%s: %s", (steps, state, id?: number, message?: string) => {
  // A row without an id demands that no error is left.
  expect(after(steps)).toMatchObject({ state, error: id === undefined ? null : { id, message } });
});
