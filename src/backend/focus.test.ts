/*
 * Requests keyboard focus as the page would and compares the calls made on the window with an
 * expected list. Each row scripts the answers of hasFocus, which decide whether
 * restoreWindowKeyboardFocus stops, focuses or tries again.
 */
import { expect, test } from "vitest";
import { ask } from "./testing/ask";
import { createTestPlatform } from "./testing/platform";
import { startTestProgram } from "./testing/start";

test.each([
  ["a window with the focus is left alone", {}, [true], ["focusPage"], true],
  ["a window without it is focused", {}, [false, true], ["focus", "focusPage"], true],
  ["it is tried twice at most", {}, [false, false, false], ["focus", "focusPage", "focus", "focusPage"], false],
  [
    "a hard reset takes the focus away first",
    { hardReset: true },
    [true],
    ["blur", "moveToTop", "focus", "focusPage"],
    true,
  ],
])("%s", async (_, request, answers, expected, ok) => {
  const platform = createTestPlatform();
  await startTestProgram(platform);
  const hasFocus = [...answers];
  platform.window().hasFocus = async () => hasFocus.shift() ?? false;
  const before = platform.asked.length;
  expect(await ask(platform, "windowBridge.refocusMain", request)).toEqual({ ok });
  expect(platform.asked.slice(before).flat()).toEqual(expected);

  // The row has used up its answers by now, so the pushed true comes next: the minimized window is
  // restored, has the focus, and only its page is focused.
  platform.window().place({ state: "minimized" });
  hasFocus.push(true);
  await ask(platform, "windowBridge.refocusMain");
  expect(platform.asked.slice(before + expected.length).flat()).toEqual(["restore", "focusPage"]);
});
