/*
 * Exercises `startDrag` through a card whose callbacks write to a shared `log`, so that the order
 * of moves, ends and clicks can be compared. One test uses the browser's own pointer, the others
 * dispatch events with chosen ids, buttons and positions. The log and the card are new for each
 * test.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { cancelDrag, runningDrag, startDrag } from "./drag";
import { byId } from "./elements";

let log: string[] = [];

beforeEach(() => {
  document.body.innerHTML = `
    <button id="card" style="position:absolute;left:20px;top:20px;width:60px;height:40px">山田</button>
    <div id="place" style="position:absolute;left:220px;top:120px;width:60px;height:40px"></div>`;
  log = [];
  byId("card").addEventListener("click", () => log.push("click"));
  byId("card").addEventListener("pointerdown", (press) =>
    startDrag(press, {
      kind: "card",
      move: ({ dx, dy }) => log.push(`${dx},${dy}`),
      end: (moved) => log.push(moved ? "dropped" : "pressed"),
      cancel: () => log.push("cancelled"),
    }),
  );
});

// The running drag is module state and blocks any new one. The last test leaves its drag running,
// so without this a following test could not start its own.
afterEach(cancelDrag);

const point = (type: string, clientX: number, clientY: number, more: PointerEventInit = {}) =>
  byId("card").dispatchEvent(
    new PointerEvent(type, { pointerId: 1, buttons: 1, clientX, clientY, bubbles: true, ...more }),
  );
const press = () => point("pointerdown", 50, 40);
const nextFrame = () => new Promise(requestAnimationFrame);

test("a drag ends at the last position and no click follows it; a press without movement is a click", async () => {
  await userEvent.dragAndDrop(byId("card"), byId("place"));
  // From centre to centre the card moves from 50,40 to 250,140. Only the last two entries are
  // compared, as the number of moves before them depends on the frames.
  expect(log.slice(-2)).toEqual(["200,100", "dropped"]);
  log = [];
  await userEvent.click(byId("card"));
  expect(log).toEqual(["pressed", "click"]);
});

test("nothing is reported up to the threshold, then the latest position once a frame", async () => {
  press();
  expect(runningDrag()).toBe("card");
  // This is 3 px each way, which the default threshold of 3 still holds back.
  point("pointermove", 53, 37);
  await nextFrame();
  expect(log).toEqual([]);
  for (const distance of [4, 5, 6]) point("pointermove", 50 + distance, 40);
  await nextFrame();
  // The release comes before the next frame, so it has to report 10,0 itself ahead of `end`.
  point("pointermove", 60, 40);
  point("pointerup", 60, 40, { buttons: 0 });
  expect(log).toEqual(["6,0", "10,0", "dropped"]);
  expect(runningDrag()).toBeUndefined();
});

// The move to 80,40 is still waiting for its frame when the drag finishes. Cancelling discards it,
// while a release reports it first. The move without buttons only ends the drag, so its own 40,0
// is not reported.
test.each([
  ["Escape", () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })), ["cancelled"]],
  ["code", cancelDrag, ["cancelled"]],
  ["the loss of the window's focus", () => window.dispatchEvent(new Event("blur")), ["30,0", "dropped"]],
  ["a release that was not seen", () => point("pointermove", 90, 40, { buttons: 0 }), ["30,0", "dropped"]],
  ["a cancelled pointer", () => point("pointercancel", 80, 40), ["30,0", "dropped"]],
])("ends exactly once by %s", async (_, finish, expected) => {
  press();
  point("pointermove", 80, 40);
  finish();
  point("pointermove", 99, 40);
  point("pointerup", 99, 40);
  await nextFrame();
  expect(log).toEqual(expected);
});

test("a second pointer neither starts a drag nor moves the running one", async () => {
  press();
  point("pointerdown", 50, 40, { pointerId: 2 });
  point("pointermove", 90, 40, { pointerId: 2 });
  point("pointerup", 90, 40, { pointerId: 2 });
  await nextFrame();
  expect([runningDrag(), log]).toEqual(["card", []]);
});
