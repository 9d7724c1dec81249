import { isRecord } from "#shared/fields";
import { isComposing } from "../base/keys";
import { loadFromChart } from "./session";
import { createSimulatorWindow } from "./view/window";

let simulator: ReturnType<typeof createSimulatorWindow> | undefined;

/** Builds the closed window 詳細設定計算, which Ctrl+Alt+S opens and closes from anywhere in the page. */
export function installSimulator(): void {
  simulator = createSimulatorWindow();
  const { root, open, toggle } = simulator;
  window.addEventListener(
    "keydown",
    (event) => {
      if (!isSimulatorShortcut(event)) return;
      event.preventDefault();
      event.stopPropagation();
      if (!event.repeat) toggle();
    },
    true,
  );
  // The page remembers a press that came before the program ran.
  if (Reflect.get(window, "__zkInheritanceShortcutPending") === true) open();

  // Other programs ask for the chart with this event; they find the answer in its detail.
  root.addEventListener("zelkora:inheritance-simulator-request-load", ({ detail }: CustomEventInit) => {
    Object.assign(isRecord(detail) ? detail : {}, { handled: true }, loadFromChart());
  });
}

/** What `inheritanceSimulator` on the page's global object can do. */
export const simulatorWindow = {
  open: () => simulator?.open(),
  close: () => simulator?.close(),
  toggle: () => simulator?.toggle(),
  isOpen: () => simulator?.isOpen() ?? false,
};

function isSimulatorShortcut(event: KeyboardEvent): boolean {
  const { ctrlKey, altKey, shiftKey, metaKey, code, key, keyCode } = event;
  const isS = code === "KeyS" || key.toLowerCase() === "s" || keyCode === 83;
  return isS && ctrlKey && altKey && !shiftKey && !metaKey && !isComposing(event);
}
