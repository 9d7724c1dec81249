/** Marks a page that stands in the program's window, and asks for the keyboard, which a window just opened may not have yet. */
export function settleInProgramWindow(): void {
  const { windowBridge } = window;
  if (windowBridge === undefined) return;
  document.body.classList.add("desktop-env");
  for (const delay of [180, 780]) setTimeout(() => void windowBridge.refocusMain?.({ hardReset: true }), delay);
}
