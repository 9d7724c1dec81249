/*
 * Checks the switch to Japanese input, both on request of the page and at the first focus. A fake
 * message function records the commands that controlInputMethod sends and gives the same answer to
 * each, so the tests see the order of the messages and the mode that is worked out from the
 * answer.
 */
import { expect, test, vi } from "vitest";
import { attachJapaneseImeAutoOn } from "./input-method";
import { controlInputMethod } from "./platform/windows-input";
import { ask } from "./testing/ask";
import { createTestPlatform } from "./testing/platform";
import { startTestProgram } from "./testing/start";

async function open(mode: number | undefined) {
  const platform = createTestPlatform();
  await startTestProgram(platform);
  const messages: number[][] = [];
  const window = platform.window();
  window.inputMethod = () =>
    controlInputMethod((command, value) => {
      messages.push([command, value]);
      return mode;
    });
  return { platform, window, messages };
}

const [OPEN, READ_MODE, SET_MODE] = [6, 1, 2];

// Native (1) and full shape (8) are added and katakana (2) is removed: 0x10 becomes 0x19, and 0x0b
// becomes 0x09. Without a readable mode nothing is set, as the user's other choices would be lost.
test.each([
  ["half-width letters, typed as Roman", 0x10, 0x19],
  ["full-width katakana, typed as kana", 0x0b, 0x09],
  ["a mode that cannot be read", undefined, undefined],
])("Japanese input from %s", async (_, before, after) => {
  const { platform, messages } = await open(before);
  expect(await ask(platform, "imeBridge.setJapanese")).toEqual({ ok: true });
  expect(messages).toEqual([[OPEN, 1], [READ_MODE, 0], ...(after === undefined ? [] : [[SET_MODE, after]])]);
});

test("only the first focus switches by itself, and once more for a slow page", async () => {
  const { platform, window, messages } = await open(undefined);
  const switches = async (milliseconds: number) => {
    await platform.clock.turn(milliseconds);
    // Emptying the list makes each count cover its own span of time only.
    return messages.splice(0).filter(([command]) => command === OPEN).length;
  };
  window.raise("focus");
  window.raise("focus");
  // The attempts are due at 200 and 700 milliseconds: 199 + 1 reaches the first, 499 + 1 more the
  // second. Had the second focus counted too, each would show 2.
  expect([await switches(199), await switches(1), await switches(499), await switches(1)]).toEqual([0, 1, 0, 1]);
  window.raise("focus");
  expect(await switches(1000)).toBe(0);
});

test("without an input method nothing is switched, and a failing one is only logged", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { platform, window } = await open(0);
  window.inputMethod = () => undefined;
  expect(await ask(platform, "imeBridge.setJapanese")).toEqual({ ok: false });
  window.inputMethod = () => {
    throw new Error("imm32.dll");
  };
  expect(await ask(platform, "imeBridge.setJapanese")).toEqual({ ok: false });
  // One warning for two failures: a missing input method returns false without being logged.
  expect(warn).toHaveBeenCalledOnce();

  const { clock } = platform;
  const on = vi.fn();
  attachJapaneseImeAutoOn({ ...window, on }, { isWindows: false, clock });
  expect(on).not.toHaveBeenCalled();
});
