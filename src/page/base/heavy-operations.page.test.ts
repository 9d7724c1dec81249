/*
 * Checks the gate's count, the events on the window and the waiting for its release. The gate is
 * one shared object, so a test must leave it free for the next.
 */
import { expect, test, vi } from "vitest";
import {
  beginHeavyOperation,
  endHeavyOperation,
  heavyOperationState,
  isHeavyOperationActive,
  waitForHeavyWorkToFinish,
  withHeavyOperation,
} from "./heavy-operations";

const events: string[] = [];
for (const type of ["start", "end"]) {
  window.addEventListener(`zelkora:heavy-operation-${type}`, (event) =>
    events.push(`${type} ${(event as CustomEvent<{ tag: string }>).detail.tag}`),
  );
}

// A call such as "+a" begins tag a and "-a" ends it. The end event names the tag that freed the
// gate: after +a, +b, -a the depth is still 1, so only -b sends one.
test.each([
  ["one tag twice", ["+a", "+a", "-a", "-a"], [1, 2, 1, 0], ["start a", "end a"]],
  ["two tags", ["+a", "+b", "-a", "-b"], [1, 2, 1, 0], ["start a", "end b"]],
  ["an end of another tag", ["+a", "-b", "-a"], [1, 1, 0], ["start a", "end a"]],
  ["an end too many", ["+a", "-a", "-a"], [1, 0, 0], ["start a", "end a", "end a"]],
  ["no tag", ["+", "-"], [1, 0], ["start heavy-operation", "end heavy-operation"]],
])("%s", (_, calls, depths, expected) => {
  events.length = 0;
  const change = { "+": beginHeavyOperation, "-": endHeavyOperation };
  expect(calls.map((call) => change[call[0] as "+" | "-"](call.slice(1)))).toEqual(depths);
  expect(events).toEqual(expected);
  expect(heavyOperationState.tags.size).toBe(0);
});

test("the gate is free again after work that fails, and who waits for it hears so", async () => {
  vi.useFakeTimers();
  let fail = () => {};
  const work = withHeavyOperation("a", () => new Promise((_, reject) => (fail = () => reject(new Error("失敗")))));
  const [short, long] = [waitForHeavyWorkToFinish(250), waitForHeavyWorkToFinish()];
  // The wait looks again every 100 ms, so the limit of 250 is noticed at 300.
  await vi.advanceTimersByTimeAsync(300);
  expect(await short).toBe(false);
  fail();
  await expect(work).rejects.toThrow("失敗");
  await vi.advanceTimersByTimeAsync(100);
  expect(await long).toBe(true);
  expect(isHeavyOperationActive()).toBe(false);
  vi.useRealTimers();
});
