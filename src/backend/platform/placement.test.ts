/*
 * Runs the tracker against a fake session that holds one set of bounds, answering each command
 * with them and merging in what setBounds sends. Fake timers drive the periodic look: `place`
 * changes the bounds first and then lets time pass, so each simulated second makes the tracker see
 * them once. The tests compare the raised events with the placement and the bounds left behind.
 */
import type { CDPSession, Protocol } from "puppeteer-core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { trackPlacement } from "./placement";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const start = { left: 100, top: 50, width: 1400, height: 900, windowState: "normal" } as const;
const startBounds = { x: 100, y: 50, width: 1400, height: 900 };

/** A browser's window, and the events that were raised for it. */
async function track({ maximized = false } = {}) {
  // Shared by the fake session and `place`, so a test also sees what the tracker itself has set.
  let bounds: Protocol.Browser.Bounds = start;
  const session = {
    async send(method: string, sent?: Protocol.Browser.SetWindowBoundsRequest) {
      if (method === "Browser.setWindowBounds") bounds = { ...bounds, ...sent?.bounds };
      return { windowId: 1, bounds };
    },
  };
  const events: string[] = [];
  const tracker = await trackPlacement(
    session as unknown as CDPSession,
    { maximized, minimumSize: { width: 900, height: 600 } },
    (event) => events.push(event),
  );
  const place = async (change: Protocol.Browser.Bounds, seconds = 1) => {
    bounds = { ...bounds, ...change };
    await vi.advanceTimersByTimeAsync(seconds * 1000);
  };
  return { tracker, events, place, bounds: () => bounds };
}

test("a drag is reported once, when it has ended", async () => {
  const { tracker, events, place } = await track();
  await place({ left: 200 });
  await place({ left: 300 });
  expect(events).toEqual([]);
  // The first of these looks finds left at 300 as before and reports the move; the later two find
  // it already reported.
  await place({}, 3);
  expect(events).toEqual(["move"]);
  expect(tracker.now()).toEqual({ state: "normal", normalBounds: { ...startBounds, x: 300 } });
});

test("a look at the close sees a move at once", async () => {
  const { tracker, events, place } = await track();
  // Zero seconds pass, so no periodic look runs before the explicit one.
  await place({ top: 0 }, 0);
  await tracker.look();
  expect(events).toEqual(["move"]);
  expect(tracker.now()?.normalBounds.y).toBe(0);
});

test("the normal bounds stay while the window is maximised or minimised", async () => {
  const { tracker, events, place, bounds } = await track({ maximized: true });
  expect(bounds().windowState).toBe("maximized");
  await place({ left: 0, top: 0, width: 1920, height: 1040 });
  expect(tracker.now()).toEqual({ state: "maximized", normalBounds: startBounds });

  await place({ windowState: "minimized" });
  expect(tracker.now()).toEqual({ state: "minimized", normalBounds: startBounds });
  expect(events).toEqual([]);
  await tracker.restore();
  expect(bounds().windowState).toBe("maximized");

  // Leaving the maximised state raises "maximize" too. No "move" follows, since the bounds equal
  // those reported at the start.
  await place(start);
  expect(events).toEqual(["maximize"]);
});

test("a window below the minimum size grows back", async () => {
  const { place, bounds } = await track();
  // The first look sees a change, the second finds it settled and sets the width to 900; the
  // height of 700 is kept.
  await place({ width: 300, height: 700 }, 3);
  expect(bounds()).toMatchObject({ width: 900, height: 700 });
});
