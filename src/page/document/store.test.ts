import { beforeEach, expect, test, vi } from "vitest";
import { startDocument } from "./start";
import {
  type ChangeOptions,
  changeDocument,
  clearUndo,
  currentDocument,
  endUndoStep,
  MAX_UNDO_STEPS,
  onDocumentChange,
  onUndoChange,
  performUndo,
  registerChangeStep,
  replaceDocument,
  undoStepCount,
} from "./store";

beforeEach(() => {
  replaceDocument(startDocument);
  clearUndo();
});

test.each<[string, () => void, number[]]>([
  ["every edit is a step", () => setCounters([2], [3]), [2, 1]],
  ["changes that join are one", () => setCounters([2, "a"], [3, "a"], [4, "a"]), [1]],
  ["another text ends the joining", () => setCounters([2, "a"], [3, "b"], [4, "a"]), [3, 2, 1]],
  ["so does an edit between", () => setCounters([2, "a"], [3], [4, "a"]), [3, 2, 1]],
  [
    "and the end of the step",
    () => {
      setCounters([2, "a"]);
      endUndoStep();
      setCounters([3, "a"]);
    },
    [2, 1],
  ],
  [
    "what is no edit neither ends a step nor makes one",
    () => {
      setCounters([2, "a"]);
      setCounter(7, { undo: false });
      setCounters([3, "a"]);
    },
    [1],
  ],
  [
    "a step that is called off is none",
    () => {
      setCounters([2]);
      const began = currentDocument();
      setCounters([3, "a"], [4, "a"]);
      changeDocument(() => began, { joins: "a" });
      setCounters([5, "a"]);
    },
    [2, 1],
  ],
  [
    "an undo ends the joining",
    () => {
      setCounters([2], [3, "a"]);
      performUndo();
      setCounters([4, "a"]);
    },
    [2, 1],
  ],
  [
    "another project in between is taken back, too",
    () => {
      setCounters([2, "a"]);
      replaceDocument({ ...startDocument, counters: { newCardCounter: 50 } });
      setCounters([3, "a"]);
    },
    [50, 1],
  ],
])("undo: %s", (_, act, expected) => {
  act();
  const states: number[] = [];
  while (undoStepCount() > 0) {
    performUndo();
    states.push(counter());
  }
  expect(states).toEqual(expected);
});

test("only the last 40 steps can be taken back, and whoever asked hears when none is left", () => {
  const heard: boolean[] = [];
  const stop = onUndoChange((possible) => heard.push(possible));
  for (let number = 2; number <= MAX_UNDO_STEPS + 2; number += 1) setCounter(number);
  for (let step = 0; step < MAX_UNDO_STEPS + 5; step += 1) performUndo();
  expect(counter()).toBe(2);
  setCounter(3);
  clearUndo();
  stop();
  setCounter(4);
  expect(heard).toEqual([true, false, true, false]);
});

test("no change is no step and no news; an error changes nothing and reaches the caller", () => {
  const listener = vi.fn();
  const stop = onDocumentChange(listener);
  changeDocument((document) => document);
  const fail = () =>
    changeDocument(() => {
      throw new Error("refused");
    });
  expect(fail).toThrow("refused");
  stop();
  expect(listener).not.toHaveBeenCalled();
  expect([currentDocument(), undoStepCount()]).toEqual([startDocument, 0]);
  setCounter(2);
  expect(counter()).toBe(2);
});

test("everybody hears of a change before a listener's own change happens; one that fails stops no other", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const heard: string[] = [];
  const stops = [
    onDocumentChange((now, before, why) => {
      heard.push(`first ${before.counters.newCardCounter}→${now.counters.newCardCounter} ${why}`);
      if (now.counters.newCardCounter !== 2) return;
      changeDocument((document) => document);
      changeDocument(() => {
        throw new Error("refused");
      });
      setCounter(3, { undo: false });
    }),
    onDocumentChange(() => {
      throw new Error("broken view");
    }),
    onDocumentChange((now) => heard.push(`last ${now.counters.newCardCounter}`)),
  ];
  setCounter(2);
  performUndo();
  for (const stop of stops) stop();
  expect(heard).toEqual(["first 1→2 edit", "last 2", "first 2→3 edit", "last 3", "first 3→1 undo", "last 1"]);
  expect(log).toHaveBeenCalledTimes(4);
  log.mockRestore();
});

test("a step follows each change within its undo step, but neither the pointer, nor an undo, nor another project", () => {
  registerChangeStep((now, before) => ({ ...now, otherKeys: { cameFrom: before.counters.newCardCounter } }));
  const cameFrom = () => currentDocument().otherKeys.cameFrom;
  setCounter(2);
  expect([cameFrom(), undoStepCount()]).toEqual([1, 1]);
  const began = currentDocument();
  setCounter(3, { joins: "drag", byPointer: true });
  expect(cameFrom()).toBe(1);
  changeDocument(() => began, { joins: "drag", byPointer: true });
  expect([currentDocument() === began, undoStepCount()]).toEqual([true, 1]);
  setCounter(4);
  performUndo();
  expect(currentDocument()).toBe(began);
  replaceDocument(startDocument);
  expect(currentDocument()).toBe(startDocument);
});

function counter(): number {
  return currentDocument().counters.newCardCounter;
}

function setCounter(newCardCounter: number, options?: ChangeOptions): void {
  changeDocument((document) => ({ ...document, counters: { newCardCounter } }), options);
}

function setCounters(...changes: [number: number, joins?: string][]): void {
  for (const [number, joins] of changes) setCounter(number, { joins });
}
