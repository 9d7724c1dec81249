/*
 * Feeds durations into fresh stores and checks the metrics, the limits on kept records, the
 * judgement and the timing of work that returns, throws or gives a promise. No test shares records
 * with another, as each calls `start` for its own store.
 */
import { expect, test } from "vitest";
import { createOperationTimes } from "./operation-times";

function start() {
  return createOperationTimes({
    kinds: {
      save: { label: "人物情報保存", threshold: 2000 },
      draw: { label: "関係線1回描画", kept: 2 },
    },
    kept: 5,
    personCount: () => 3,
    around: (type) => () => ({ around: type }),
  });
}

test("the metric of a kind comes from its records", () => {
  const times = start();
  for (const duration of [10, 20, 30, 41]) times.record("save", duration);
  // The average is 101 / 4 = 25.25, rounded to 25.3; the median is the mean of the middle two, 20
  // and 30.
  expect(times.metrics().get("save")).toEqual({ count: 4, lastMs: 41, averageMs: 25.3, maxMs: 41, medianMs: 25 });
});

test("the oldest records go, of one kind and of all", () => {
  const times = start();
  const kept = () => times.records().map(({ type, durationMs }) => `${type} ${durationMs}`);
  // `draw` keeps two records, so 1 goes. Four saves then make six against a limit of five for all
  // kinds, and the oldest, draw 2, goes too.
  for (const duration of [1, 2, 3]) times.record("draw", duration);
  expect(kept()).toEqual(["draw 2", "draw 3"]);
  for (const duration of [4, 5, 6, 7]) times.record("save", duration);
  expect(kept()).toEqual(["draw 3", "save 4", "save 5", "save 6", "save 7"]);
});

test("only a last duration above the threshold is a warning", () => {
  const times = start();
  expect(times.judgement()).toEqual({ overallStatus: "計測待機中", hasWarning: false });
  times.record("save", 2000.1);
  expect(times.judgement()).toEqual({ overallStatus: "要確認（目安超過あり）", hasWarning: true });
  times.record("save", 2000);
  expect(times.judgement()).toEqual({ overallStatus: "正常範囲", hasWarning: false });
});

test("a timed operation is recorded at its end, and its outcome passes through", async () => {
  const times = start();
  const details = () => times.records().map((record) => record.details);
  expect(times.timed("save", () => 1)).toBe(1);
  expect(() => times.timed("save", () => JSON.parse("{"))).toThrow(SyntaxError);
  expect(
    times.timed(
      "save",
      () => "broken off",
      (result) => result === "broken off",
    ),
  ).toBe("broken off");
  const done = times.timed("save", async () => 2);
  const failed = times.timed("save", async () => JSON.parse("{"));
  const failure = { around: "save", error: true };
  // The two promises have not settled yet, so only the three finished calls stand here; theirs
  // follow after the awaits.
  expect(details()).toEqual([{ around: "save" }, failure, failure]);
  await expect(done).resolves.toBe(2);
  await expect(failed).rejects.toThrow(SyntaxError);
  expect(details().slice(3)).toEqual([{ around: "save" }, failure]);
});
