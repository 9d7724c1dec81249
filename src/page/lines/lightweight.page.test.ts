/*
 * Runs the lightweight mode on a started page, from the button to the drawn lines. Mode and
 * cooldown live in module variables that outlast a test, so each test has to end with the mode off
 * and the cooldown over. Otherwise the first switch of the next one would be refused.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { updateCards } from "../document/cards";
import { changeDocument } from "../document/store";
import { startPage } from "../testing/start-page";
import { relationshipLines } from "./chart-lines";
import { drawnLines } from "./layer";
import { isLightweightModeActive, prepareLinesForOutput, toggleLightweightMode } from "./lightweight";
import { courses, openFamily } from "./testing/lines";

beforeAll(startPage);

beforeEach(() => {
  // Only timeouts are faked, so the cooldown can be skipped while animation frames stay real. The
  // fake clock also moves on with real time, so short waits end by themselves.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
});

afterEach(() => {
  vi.useRealTimers();
});

const button = () => byId("zkLightweightButton", HTMLButtonElement);
const isShown = () => byId("relationshipLayer", SVGElement).checkVisibility();

async function afterCooldown(): Promise<void> {
  // As long as COOLDOWN_MS in lightweight.ts, whose timer then enables the button again.
  await vi.advanceTimersByTimeAsync(3000);
  expect(button().disabled).toBe(false);
}

test("軽量 takes the lines away and brings them back where they belong by then; outputs have them all the time", async () => {
  openFamily({ A: { spouse: "B" } }, { A: [0, 0], B: [0, 200] });
  await eventually(() => expect(drawnLines()).toHaveLength(2));
  button().click();
  // Checked without waiting, since entering the mode runs to its end within the click.
  expect([isShown(), isLightweightModeActive(), button().ariaPressed, button().disabled]).toEqual([
    false,
    true,
    "true",
    true,
  ]);
  expect(byId("zkLightweightBanner").textContent).toBe("軽量中：関係線の表示と更新を停止しています");
  // Refused because of the cooldown, so the mode stays on for the steps below.
  expect(await toggleLightweightMode()).toBe(false);

  changeDocument((document) => updateCards(document, [{ personId: "B", style: { top: "500px" } }]));
  const moved = { "marriage:A↔B:primary": "105 82 → 105 500", "marriage:A↔B:secondary": "110 82 → 110 500" };
  expect(courses(await prepareLinesForOutput())).toEqual(moved);
  // The output is computed from the document, where B now begins at 500, while the canvas is still
  // held at the old course.
  expect(courses(drawnLines())).not.toEqual(moved);

  await afterCooldown();
  button().click();
  // Leaving waits for paints and for the reveal; this text comes only after the mode is off.
  await eventually(() => expect(byId("zkLightweightBanner").textContent).toBe("関係線の再現が完了しました。"));
  expect(courses(drawnLines())).toEqual(moved);
  expect([isShown(), isLightweightModeActive(), button().ariaPressed]).toEqual([true, false, "false"]);
  await afterCooldown();
});

test("a chart whose only relation has no line can leave 軽量 too", async () => {
  openFamily({ A: { data: { spouseEntries: JSON.stringify([{ name: "", prevHonseki: "東京都" }]) } } }, {});
  // No line expected and none drawn is no failure: leaving gives up only when the chart has lines
  // and the canvas shows none.
  expect(relationshipLines()).toEqual([]);
  await toggleLightweightMode();
  await afterCooldown();
  expect(await toggleLightweightMode()).toBe(true);
  expect(isLightweightModeActive()).toBe(false);
  await afterCooldown();
});
