import type { InputMethod } from "./platform";
import { systemLibrary } from "./windows-library";

const imm32 = systemLibrary("imm32.dll");
const user32 = systemLibrary("user32.dll");

/** The input method of the field that has the focus in a thread's window, which can belong to another process. */
export function inputMethodOf(thread: number): InputMethod | undefined {
  const field = focusedField(thread);
  const window = field === 0 ? 0 : imm32("intptr ImmGetDefaultIMEWnd(intptr)")(field);
  return window === 0 ? undefined : controlInputMethod((command, value) => send(window, command, value));
}

/** `ask` sends a command to the window of an input method, and gives the answer if there is one. */
export function controlInputMethod(ask: (command: number, value: number) => number | undefined): InputMethod {
  const GET_CONVERSION_MODE = 1;
  const SET_CONVERSION_MODE = 2;
  const SET_OPEN_STATUS = 6;
  return {
    setOpen: (open) => void ask(SET_OPEN_STATUS, Number(open)),
    conversionMode: () => ask(GET_CONVERSION_MODE, 0),
    setConversionMode: (mode) => void ask(SET_CONVERSION_MODE, mode),
  };
}

/** The window with the focus, which can be a part of a larger one; 0 for none. */
export function focusedField(thread: number): number {
  const FOCUS = 16;
  const info = Buffer.alloc(72);
  info.writeUInt32LE(info.length);
  const isKnown = user32("int GetGUIThreadInfo(uint32, _Inout_ uint8 *)")(thread, info);
  return isKnown ? Number(info.readBigInt64LE(FOCUS)) : 0;
}

/** A browser that hangs must not hold up the program. */
function send(window: number, command: number, value: number): number | undefined {
  const WM_IME_CONTROL = 0x0283;
  const ABORT_IF_HUNG = 2;
  const LIMIT_MS = 200;
  const answer = [0];
  const ask = user32("intptr SendMessageTimeoutW(intptr, uint32, uintptr, intptr, uint32, uint32, _Out_ uintptr *)");
  return ask(window, WM_IME_CONTROL, command, value, ABORT_IF_HUNG, LIMIT_MS, answer) ? answer[0] : undefined;
}
