/*
 * Plays sequences of steps against the close handshake and compares the log of what it did. A test
 * clock stands in for real time, so the limits of five seconds pass at once. Each case gets its
 * own handshake, clock and log, while writes go through the module that the handshake itself asks.
 */
import { expect, test } from "vitest";
import { createCloseHandshake } from "./close";
import { createTestClock } from "./testing/platform";
import { trackWrite } from "./writes";

/** A number lets milliseconds pass; "write" begins to write a file, and "written" ends that. */
type Step = "request" | "ready" | "write" | "written" | number;

// Both limits are 5000 ms and run in succession: in the last case the page's time is up at 5000
// and the write's would be at 10000, so a write that ends at 9999 still comes before the end.
test.each<[string, Step[], string[]]>([
  ["the page answers", ["request", 1200, "ready", 9000], ["asked", "clean end"]],
  ["two requests ask once and start one timer", ["request", 3000, "request", 1999], ["asked"]],
  ["a page that does not answer", ["request", 3000, "request", 2000], ["asked", "unclean end"]],
  ["an answer without a question", ["ready"], ["clean end"]],
  ["an answer after the end", ["request", 5000, "ready", "request"], ["asked", "unclean end"]],
  ["a slow write ends before the program", ["write", "ready", 4999, "written"], ["written", "clean end"]],
  ["a write that never ends", ["write", "ready", 5000, "written"], ["unclean end", "written"]],
  ["a write after a missing answer", ["write", "request", 9999, "written"], ["asked", "written", "unclean end"]],
])("%s", async (_, steps, expected) => {
  const log: string[] = [];
  const clock = createTestClock();
  const close = createCloseHandshake(
    clock,
    () => void log.push("asked"),
    async (clean) => void log.push(clean ? "clean end" : "unclean end"),
  );
  let endWrite = () => {};
  const actions = {
    request: () => close.requestClose(),
    ready: () => void close.finalizeSafeWindowClose(true),
    write: () => void trackWrite(new Promise<void>((resolve) => (endWrite = resolve))),
    // Logged before the promise resolves, so that the log shows the write ahead of the end it
    // releases.
    written: () => {
      log.push("written");
      endWrite();
    },
  };
  for (const step of steps) {
    if (typeof step === "string") actions[step]();
    // A named step also takes a turn of 0 ms, which lets pending promise callbacks run before the
    // next step.
    await clock.turn(typeof step === "number" ? step : 0);
  }
  expect(log).toEqual(expected);
});
