/*
 * Checks how the window state is read, judged and saved, using the desktop in memory and its
 * clock. Reading is tested with files written by hand, visibility with positions right at the
 * limits, and saving by moving a window and letting time pass. The tests use the real file in the
 * user data folder, so they also cover its name and format.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { createTestPlatform, type TestPlatform } from "./testing/platform";
import { attachWindowStatePersistence, isBoundsVisibleOnSomeDisplay, readWindowStateSync } from "./window-state";

const STANDARD = { width: 1400, height: 900, maximized: false };

// Fields fall back one by one. A width of 800 is under the minimum of 900 and becomes 1400, while
// the height of 700 stays. "1000.4" is rounded to 1000, but a list is no number. A position needs
// both x and y and a display to show it: x of 2500 lies beyond 1920, so the position goes and the
// width is kept.
test.each<[string, string | undefined, object]>([
  ["no file", undefined, STANDARD],
  ["a damaged file", '{"width": 1000', STANDARD],
  ["a list", "[1000, 700]", STANDARD],
  ["a size below the minimum gives the standard one", '{"width": 800, "height": 700}', { ...STANDARD, height: 700 }],
  ["numbers as texts", '{"width": "1000.4", "height": [700]}', { ...STANDARD, width: 1000 }],
  ["x without y", '{"x": 10}', STANDARD],
  ["null counts as 0", '{"x": null, "y": 30.6}', { ...STANDARD, position: { x: 0, y: 31 } }],
  ["a display that is gone", '{"x": 2500, "y": 0, "width": 1000}', { ...STANDARD, width: 1000 }],
  ["only true is maximised", '{"maximized": 1}', STANDARD],
])("reading: %s", (_, content, expected) => {
  const platform = createTestPlatform();
  if (content !== undefined) writeFileSync(stateFile(platform), content);
  expect(readWindowStateSync(platform)).toEqual(expected);
});

// More than 80 pixels must show. At x = -820 a width of 900 ends at 80, which is too little; at
// -819 it ends at 81. On the right, 1920 - 1840 leaves 80. Vertically the top edge counts: it must
// lie below -160 and above 960, which is 1040 - 80.
test.each([
  ["right edge 80 inside", { x: -820, y: 0 }, false],
  ["right edge 81 inside", { x: -819, y: 0 }, true],
  ["left edge 80 inside", { x: 1840, y: 0 }, false],
  ["left edge 81 inside", { x: 1839, y: 0 }, true],
  ["top edge 160 above", { x: 0, y: -160 }, false],
  ["top edge 159 above", { x: 0, y: -159 }, true],
  ["top edge 80 above the lower edge", { x: 0, y: 960 }, false],
  ["top edge 81 above the lower edge", { x: 0, y: 959 }, true],
])("visible on a display of 1920 × 1040: %s", (_, position, expected) => {
  const bounds = { ...position, width: 900, height: 600 };
  expect(isBoundsVisibleOnSomeDisplay(bounds, [{ x: 0, y: 0, width: 1920, height: 1040 }])).toBe(expected);
  expect(isBoundsVisibleOnSomeDisplay(bounds, [])).toBe(false);
});

test("a moved window is saved once, a maximised one at once and with its normal bounds", async () => {
  const platform = createTestPlatform();
  const window = await openWindow(platform);
  const saveNow = attachWindowStatePersistence(window, platform);

  window.place({ normalBounds: { x: 5, y: 6, width: 1000, height: 500 } });
  window.raise("move");
  await platform.clock.turn(399);
  // The second move restarts the wait of 400 ms. After 798 ms nothing is written yet; one more
  // completes 400 since this move.
  window.raise("move");
  await platform.clock.turn(399);
  expect(readdirSync(platform.folders.userData)).toEqual([]);
  await platform.clock.turn(1);
  // The height of 500 is stored as 600, the minimum.
  expect(JSON.parse(readFileSync(stateFile(platform), "utf8"))).toEqual({
    version: 1,
    updatedAt: new Date(platform.clock.now()).toISOString(),
    x: 5,
    y: 6,
    width: 1000,
    height: 600,
    maximized: false,
  });

  window.place({ state: "maximized" });
  window.raise("maximize");
  const maximized = { position: { x: 5, y: 6 }, width: 1000, height: 600, maximized: true };
  // Read without turning the clock, so the save cannot have waited for a timer.
  expect(readWindowStateSync(platform)).toEqual(maximized);
  // One entry: saving has left no temporary file beside the state file.
  expect(readdirSync(platform.folders.userData)).toHaveLength(1);

  await window.close();
  // A closed window has no placement, so this late save must leave the file as it was.
  saveNow();
  expect(readWindowStateSync(platform)).toEqual(maximized);
});

function stateFile({ folders }: TestPlatform): string {
  return join(folders.userData, "zelkora-q4-window-state.json");
}

async function openWindow(platform: TestPlatform) {
  await platform.openWindow({
    page: "",
    title: "",
    backgroundColor: "",
    size: { width: 1000, height: 700 },
    minimumSize: { width: 900, height: 600 },
    maximized: false,
    bridge: { operations: [], answer: async () => undefined, listens: () => {} },
    contextMenu: () => [],
  });
  // Returned in place of the result of `openWindow`, whose type lacks `place` and `raise`.
  return platform.window();
}
