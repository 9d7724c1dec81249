import type { BackEnd } from "./bridge";
import { delay } from "./delay";
import type { Clock, ProgramWindow } from "./platform/platform";

/** The page asks for the keyboard after its own dialogs, and when the user cannot type. */
export function serveFocusRecovery({ platform, mainWindow, handle }: BackEnd): void {
  handle("windowBridge.refocusMain", async ({ hardReset }) => ({
    ok: await restoreWindowKeyboardFocus(await mainWindow, platform.clock, { hardReset: hardReset === true }),
  }));
}

/** Shows the window to a user who was busy elsewhere. */
export async function bringForward(window: ProgramWindow): Promise<void> {
  await window.restore();
  await window.focus();
}

/** After a native dialog, lets the user go on typing without a click. Never rejects. */
export async function restoreFocusAfterNativeDialog(window: ProgramWindow, clock: Clock): Promise<void> {
  await delay(clock, 60);
  await restoreWindowKeyboardFocus(window, clock);
}

/**
 * Gives the keyboard focus to the window and its page, and says whether they have it. A window that has it already is not
 * touched, or it would flicker; a hard reset takes the focus away first and brings the window forward.
 */
export async function restoreWindowKeyboardFocus(
  window: ProgramWindow,
  clock: Clock,
  { hardReset = false } = {},
): Promise<boolean> {
  const placement = window.placement();
  if (placement === undefined) return false;
  if (placement.state === "minimized") await window.restore();
  if (!hardReset && (await window.hasFocus())) {
    await window.focusPage();
    return true;
  }
  if (hardReset) {
    await window.blur();
    await delay(clock, 35);
  }

  const applyFocus = async () => {
    if (hardReset) await window.moveToTop();
    await window.focus();
    await window.focusPage();
    await delay(clock, 70);
    return window.hasFocus();
  };
  const hasFocus = (await applyFocus()) || (await applyFocus());
  return hasFocus && window.pageHasFocus();
}
