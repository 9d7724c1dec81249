/*
 * Checks when the line scheduler draws and under which reason, without a browser or real time.
 * `start` hands it a world whose clock moves only through `wait` and by 5 ms per drawing; each
 * drawing is noted as its reason and duration.
 */
import { expect, test } from "vitest";
import { createLineScheduler } from "./scheduler";

/** A scheduler on a clock that the test turns. Drawing takes 5 ms. */
function start(cards = 99) {
  const state = { now: 1000, isPressed: false, drawings: [] as string[], onDraw: () => {} };
  let timers: { readonly at: number; readonly run: () => void }[] = [];
  const scheduler = createLineScheduler({
    now: () => state.now,
    later: (milliseconds, run) => timers.push({ at: state.now + milliseconds, run }),
    draw() {
      state.now += 5;
      state.onDraw();
    },
    drawn: (reason, duration) => state.drawings.push(`${reason} ${duration}`),
    isCardPressed: () => state.isPressed,
    cardCount: () => cards,
  });
  const wait = (milliseconds: number) => {
    state.now += milliseconds;
    // Due timers leave the list before they run, so one that is set meanwhile waits for a later
    // call.
    const due = timers.filter(({ at }) => at <= state.now);
    timers = timers.filter(({ at }) => at > state.now);
    for (const { run } of due) run();
  };
  // `drawings` empties the list, so each call tells only what was drawn since the one before.
  return { ...scheduler, state, wait, drawings: () => state.drawings.splice(0) };
}

test("the first request draws at once, and a burst after it becomes one drawing", () => {
  const { request, wait, drawings, counts } = start();
  request("first");
  expect(drawings()).toEqual(["first 5"]);
  for (const reason of ["a", "b", "c"]) request(reason);
  // The first drawing ends at 1005, so the next may start at 1029. The three requests share one
  // timer, and the last reason is the one reported.
  wait(23);
  expect(drawings()).toEqual([]);
  wait(1);
  expect(drawings()).toEqual(["c 5"]);
  wait(1000);
  expect(drawings()).toEqual([]);
  expect(counts()).toMatchObject({ requests: 4, coalesced: 3, drawings: 2, totalMs: 10, maxMs: 5 });
});

test("a change that comes while the lines are drawn is drawn afterwards", () => {
  const { request, wait, drawings, state } = start();
  state.onDraw = () => {
    // Taken away at once, or every drawing would ask for another.
    state.onDraw = () => {};
    request("meanwhile");
  };
  request("first");
  wait(24);
  expect(drawings()).toEqual(["first 5", "meanwhile 5"]);
});

test("the lines follow a pressed card every 90 ms, and on a large chart at its release", () => {
  const small = start(99);
  small.state.isPressed = true;
  small.request("move");
  small.request("move");
  small.wait(89);
  expect(small.drawings()).toEqual(["move 5"]);
  small.wait(1);
  expect(small.drawings()).toEqual(["move 5"]);

  // From 100 cards on no timer is set during the press, so waiting brings nothing.
  const large = start(100);
  large.state.isPressed = true;
  large.request("move");
  large.wait(1000);
  expect(large.drawings()).toEqual([]);
  // The press must be over before `cardReleased` is called, as a pressed card would still keep the
  // drawing back.
  large.state.isPressed = false;
  large.cardReleased();
  expect(large.drawings()).toEqual(["drag-end 5"]);
  large.cardReleased();
  expect(large.drawings()).toEqual([]);
});

test("what is held back, also from before, is drawn once when the last hold ends", () => {
  const { request, hold, wait, drawings, counts } = start();
  request("first");
  // This request has set a timer. It runs out during the hold and draws nothing, but the drawing
  // stays owed.
  request("owed");
  drawings();
  const [outer, inner] = [hold(), hold()];
  request("held");
  // One hold is left, so nothing is drawn yet.
  inner("inner-end");
  wait(1000);
  expect(drawings()).toEqual([]);
  outer("outer-end");
  expect(drawings()).toEqual(["outer-end 5"]);
  hold()("nothing-changed");
  expect(drawings()).toEqual([]);
  expect(counts().deferred).toBe(1);
});
