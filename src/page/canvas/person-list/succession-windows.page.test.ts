/*
 * Opens the floating succession windows on a real page and checks their places, their rows and the
 * buttons that continue or drop a calculation. The page is started once, while each test opens a
 * chart anew, which also removes the windows of the test before. Most checks read the windows from
 * the DOM, in the order in which they were opened.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { selectCard, selection } from "../../document/selection";
import { performUndo } from "../../document/store";
import { openChart, startPage } from "../../testing/start-page";
import { setCardPinned } from "../pins";
import {
  hideSuccessionFloatWindow,
  type SuccessionContinuation,
  showSuccessionFloatWindow,
  successionWindowPosition,
} from "./succession-windows";

beforeAll(startPage);
beforeEach(() => openChart({ L0001: [0, 0], L0002: [300, 0] }));

/**
 * The first name contains markup, which must appear as plain text. L0099 has no card on the chart.
 */
const summary = {
  count: 2,
  nextOrderBase: 2,
  items: [
    { ledgerId: "L0002", name: "二郎<b>", death: "昭和40年3月1日" },
    { ledgerId: "L0099", name: "", death: "" },
  ],
};
const windows = () => [...document.querySelectorAll<HTMLElement>(".succession-float-win")];
const slots = () => windows().map((box) => box.dataset.sfwSlot);
/**
 * Takes the first match over all windows, so with several open it is the oldest one that is
 * clicked.
 */
const button = (text: string) =>
  [...document.querySelectorAll<HTMLButtonElement>(".succession-float-win button")].find(({ textContent }) =>
    textContent.includes(text),
  )!;

// In slot 14 the offset is 14 * 30 = 420. From left 300 to 948 that fits and gives 720; from top
// 120 to 530 there are 411 places, so it wraps to 9 and gives 129. The small view counts as 360 by
// 280: left runs from 12 to 28, 17 places, and 30 wraps to 13, which gives 25.
test.each([
  ["a large view", 0, 1280, 720, { left: 300, top: 120 }],
  ["beside the first", 1, 1280, 720, { left: 330, top: 150 }],
  ["wrapped at the lower end alone", 14, 1280, 720, { left: 720, top: 129 }],
  ["a view that is too small", 1, 200, 100, { left: 25, top: 70 }],
])("where a window opens: %s", (_, slot, width, height, place) => {
  expect(successionWindowPosition(slot, { width, height })).toEqual(place);
});

test("windows take the smallest free slot and stay inside the page; without a hint none opens", () => {
  showSuccessionFloatWindow("", summary);
  for (const hint of ["一", "二", "三"]) showSuccessionFloatWindow(hint);
  windows()[0]!.querySelector<HTMLElement>(".sfw-close")!.click();
  showSuccessionFloatWindow("四");
  // Closing the first window frees slot 0, which the fourth takes. It is the newest, so it comes
  // last in the page.
  expect(slots()).toEqual(["1", "2", "0"]);
});

test("a row selects its person, and every window marks the selected one", async () => {
  showSuccessionFloatWindow("一", summary);
  const rows = () => [...document.querySelectorAll<HTMLElement>(".sfw-row")];
  expect(rows()[0]!.checkVisibility()).toBe(false);
  await userEvent.click(button("内訳を表示"));
  // This window's list stays closed; its rows can still be read and marked.
  showSuccessionFloatWindow("二", summary);
  expect(rows().map(({ textContent }) => textContent)).toEqual([
    "【2次】二郎<b>（死亡：昭和40年3月1日）",
    "【2次】（氏名未入力）（死亡：不明）",
    "【2次】二郎<b>（死亡：昭和40年3月1日）",
    "【2次】（氏名未入力）（死亡：不明）",
  ]);
  const marked = () => rows().map(({ classList }) => classList.contains("sfw-selected"));
  expect(marked()).toEqual([false, false, false, false]);
  rows()[0]!.click();
  expect([selection().focus, marked()]).toEqual(["L0002", [true, false, true, false]]);
  // There is no card to select for L0099, so the selection stays where it was.
  rows()[1]!.click();
  expect(selection().focus).toBe("L0002");
  selectCard("L0001");
  expect(marked()).toEqual([false, false, false, false]);
});

test("another project closes all windows, an undo none", () => {
  showSuccessionFloatWindow("一", summary);
  // Gives the undo a step to take back. Only a restored project removes the windows, and an undo
  // is not reported as one.
  setCardPinned(["L0001"], true);
  performUndo();
  expect(windows()).toHaveLength(1);
  openChart({ L0001: [0, 0] });
  expect(windows()).toHaveLength(0);
});

test("what is left of a bulk calculation can be continued, until it is dropped or done", async () => {
  // One answer for each click: a busy calculation and a failed one leave the window open for
  // another try, and only the third closes it.
  const answers: (() => ReturnType<SuccessionContinuation["run"]>)[] = [
    async () => "busy",
    async () => Promise.reject(new Error("failed")),
    async () => "nothing",
  ];
  const discard = vi.fn();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const continuation = { pendingCount: 3, run: () => answers.shift()!(), discard };
  showSuccessionFloatWindow("途中", undefined, { continuation });
  for (const left of [2, 1]) {
    await userEvent.click(button("続きから計算（3件）"));
    // Both buttons are disabled while the calculation runs, so being enabled again shows that the
    // answer has been dealt with.
    await eventually(() => expect(button("続きから計算").disabled).toBe(false));
    expect([answers.length, windows().length]).toEqual([left, 1]);
  }
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  await userEvent.click(button("続きから計算"));
  await eventually(() => expect(windows()).toHaveLength(0));

  showSuccessionFloatWindow("途中", undefined, { continuation });
  // Removing the windows from outside does not drop the calculation. The check also covers the run
  // above, which closed its window without discarding.
  hideSuccessionFloatWindow();
  expect(discard).not.toHaveBeenCalled();
  // The close mark and the finish button do the same: drop what is left, then remove the window.
  // That makes two calls in all.
  for (const text of ["✕", "ここで終了"]) {
    showSuccessionFloatWindow("途中", undefined, { continuation });
    await userEvent.click(button(text));
  }
  expect([discard.mock.calls.length, windows().length]).toEqual([2, 0]);
});
