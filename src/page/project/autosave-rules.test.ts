/*
 * Checks the autosave rules as plain functions, with moments made up by hand, so that no clock has
 * to run.
 */
import { expect, test } from "vitest";
import { type Moment, paceFor, waitBeforeSave } from "./autosave-rules";

// Both sides of each limit: 99 persons still have no spacing, 100 have 15 s, 180 have 20 s.
test.each([
  [0, 6000, 0, 0],
  [99, 6000, 0, 0],
  [100, 9000, 15_000, 1200],
  [179, 9000, 15_000, 1200],
  [180, 12_000, 20_000, 1200],
])("the pace with %i persons", (personCount, delay, spacing, idleWait) => {
  expect(paceFor(personCount)).toEqual({ delay, spacing, idleWait });
});

/**
 * A save that may start: −Infinity makes the time since the last one endless, so nothing is left
 * of the 15 s spacing for 120 persons.
 */
const due: Moment = {
  now: 100_000,
  savedAt: -Infinity,
  personCount: 120,
  isOn: true,
  isStored: false,
  isDragging: false,
  isHeavyWorkRunning: false,
};

// With 85_500 the last save is 14.5 s past; the 500 ms left are raised to 1000. In the last three
// rows the drag alone would give 1200, so undefined shows that it is looked at later.
test.each<[string, Partial<Moment>, number | undefined]>([
  ["a first save starts at once", {}, 0],
  ["5 s after the last one it waits for the rest of the spacing", { savedAt: 95_000 }, 10_000],
  ["just before its end it waits a second", { savedAt: 85_500 }, 1000],
  ["at its end it starts", { savedAt: 85_000 }, 0],
  ["a larger chart has the longer spacing", { savedAt: 85_000, personCount: 180 }, 5000],
  ["a small one has none", { savedAt: 99_999, personCount: 99 }, 0],
  ["a drag puts it off", { isDragging: true }, 1200],
  ["heavy work ends it", { isHeavyWorkRunning: true, isDragging: true }, undefined],
  ["so does the switch", { isOn: false, isDragging: true }, undefined],
  ["and a chart that is stored", { isStored: true, isDragging: true }, undefined],
])("%s", (_, moment, wait) => {
  expect(waitBeforeSave({ ...due, ...moment })).toBe(wait);
});
