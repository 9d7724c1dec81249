/*
 * Shows two notices on a faked clock to check that the timer of the first does not hide the
 * second.
 */
import "./look.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { byId } from "./elements";
import { showLoadCompletedNotice } from "./notice";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a second notice takes the place of the first and stays its whole time", () => {
  showLoadCompletedNotice("復元しました。");
  vi.advanceTimersByTime(2000);
  showLoadCompletedNotice();
  // This reaches 4000 ms, past the first notice's end at 2400 but before the second's at 4400.
  vi.advanceTimersByTime(2000);
  const notice = byId("zkLoadCompletedNotice");
  expect([notice.textContent, notice.className]).toEqual(["読込が完了しました。", "open"]);
  vi.advanceTimersByTime(400);
  expect(notice.className).toBe("");
});
