/*
 * Follows one run of `withBusyLook` on fake timers, from the busy look to the restored buttons.
 */
import { afterEach, expect, test, vi } from "vitest";
import { withBusyLook } from "./busy-look";
import { element } from "./elements";

afterEach(() => void vi.useRealTimers());

test("all buttons look busy from a frame before the work until after it, also when it fails; meanwhile a call does nothing", async () => {
  vi.useFakeTimers();
  const buttons = [element("button", { class: "btn" }), element("button", { class: "btn" })];
  const look = () => buttons.map((button) => [button.className, button.getAttribute("aria-busy")]);
  const busy = Array(2).fill(["btn zk-person-saving", "true"]);
  const run = vi.fn(() => Promise.reject(new Error("refused")));
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes.
  const saving = expect(withBusyLook(buttons, run)).rejects.toThrow("refused");
  expect([look(), run.mock.calls.length]).toEqual([busy, 0]);
  await vi.advanceTimersByTimeAsync(499);
  // At 499 of 500 ms the look still holds though the action has failed, and one shared busy button
  // is enough to make this call return.
  await withBusyLook(buttons.slice(1), run);
  expect([look(), run.mock.calls.length]).toEqual([busy, 1]);
  await vi.advanceTimersByTimeAsync(1);
  await saving;
  expect(look()).toEqual(Array(2).fill(["btn", null]));
});
