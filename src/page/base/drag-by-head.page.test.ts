/*
 * Drags dialogs with synthetic pointer events in a real layout and reads the place back from the
 * bounding box. The expected numbers assume a window of 1400 by 900 px. The drags of one test
 * build on each other, since each starts where the last one left the box.
 */
import { expect, test } from "vitest";
import "./look.css";
import { eventually } from "../../testing/eventually";
import { createWindow } from "./dialog-parts";
import { dragByHead } from "./drag-by-head";
import { element } from "./elements";
import { painted } from "./painted";

const close = element("button", {}, "閉じる");
const head = element("div", { class: "modal-head" }, "設定", close);
const box = element("div", { class: "modal", style: "width: 400px; height: 300px" }, head);
document.body.append(element("div", { class: "modal-backdrop open" }, box));
dragByHead(box, head);

const placeOf = (dialog: Element) => {
  const { left, top } = dialog.getBoundingClientRect();
  return [left, top];
};
const drag = (from: HTMLElement, dx: number, dy: number) => {
  const point = (type: string, clientX: number, clientY: number, buttons = 1) =>
    from.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, buttons, clientX, clientY }));
  point("pointerdown", 600, 320);
  point("pointermove", 600 + dx, 320 + dy);
  // The release reports the pending move synchronously, so the place can be read without waiting
  // for a frame.
  point("pointerup", 600 + dx, 320 + dy, 0);
  return placeOf(from.closest(".modal")!);
};

test("a dialog follows its head, stops 8 px before the edge of the window, and stays on a press on a button", () => {
  // A distance of 0 reports no move, so the box is still centred: (1400 - 400) / 2 = 500.
  expect(drag(head, 0, 0)).toEqual([500, 300]);
  expect(drag(head, 30, -20)).toEqual([530, 280]);
  expect(drag(close, 30, 30)).toEqual([530, 280]);
  expect(drag(head, 5000, 5000)).toEqual([1400 - 400 - 8, 900 - 300 - 8]);
  expect(drag(head, -5000, -5000)).toEqual([8, 8]);
});

test("a dialog that grows stays whole in the window after it was moved, and in the middle before", async () => {
  const dialog = createWindow("growing", "設定", { body: [] });
  dialog.backdrop.classList.add("open");
  const expectPlace = async (height: number, ...place: number[]) => {
    dialog.box.style.height = `${height}px`;
    await painted();
    await eventually(() => expect(placeOf(dialog.box)).toEqual(place));
  };
  await expectPlace(300, 380, 300);
  await expectPlace(500, 380, 200);
  expect(drag(dialog.head, 50, 100)).toEqual([430, 300]);
  await expectPlace(700, 430, 900 - 700 - 8);
  // The dragged top of 300 stays in the style rule. A height of 700 only capped it at 192; at 400
  // the cap is 492, so 300 applies again.
  await expectPlace(400, 430, 300);
});
