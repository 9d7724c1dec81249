import { errorText } from "#shared/errors";
import type { BackEnd } from "./bridge";
import { delay } from "./delay";
import type { Platform, ProgramWindow } from "./platform/platform";

const IME_CMODE_NATIVE = 0x0001;
const IME_CMODE_KATAKANA = 0x0002;
const IME_CMODE_FULLSHAPE = 0x0008;

/** The page asks for Japanese input when the user goes on from a number to a text. */
export function serveInputMethod({ platform, mainWindow, handle }: BackEnd): void {
  handle("imeBridge.setJapanese", async () => {
    const window = await mainWindow;
    await delay(platform.clock, 50); // The page first tells the system which field has the focus now.
    return { ok: applyJapaneseIme(window, "setJapanese") };
  });
}

/**
 * Windows starts every program with half-width letters, so the first focus switches to Japanese. Whatever the user chooses
 * afterwards stays. The second attempt is for a page that was not ready at the first one.
 */
export function attachJapaneseImeAutoOn(
  window: ProgramWindow,
  { isWindows, clock }: Pick<Platform, "isWindows" | "clock">,
): void {
  if (!isWindows) return;
  let hadFocus = false;
  window.on("focus", () => {
    if (hadFocus) return;
    hadFocus = true;
    for (const wait of [200, 700]) clock.after(wait, () => applyJapaneseIme(window, `first-focus+${wait}ms`));
  });
}

/** Switches the field with the focus to full-width hiragana; the user's other choices stay. False: there is no input method. */
function applyJapaneseIme(window: Pick<ProgramWindow, "inputMethod">, reason: string): boolean {
  try {
    const inputMethod = window.inputMethod();
    if (inputMethod === undefined) return false;
    inputMethod.setOpen(true);
    const mode = inputMethod.conversionMode();
    if (mode !== undefined) {
      inputMethod.setConversionMode((mode | IME_CMODE_NATIVE | IME_CMODE_FULLSHAPE) & ~IME_CMODE_KATAKANA);
    }
    return true;
  } catch (error) {
    console.warn(`[IME] 日本語IME自動オンに失敗しました (${reason}):`, errorText(error));
    return false;
  }
}
