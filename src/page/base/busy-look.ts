import "./busy-look.css";
import { painted, pause } from "./painted";

/**
 * Runs an action that holds up the page, with its buttons showing that it does: from before the work begins until it is
 * over, and long enough to be seen. A call for a button that is busy does nothing.
 */
export async function withBusyLook(buttons: readonly HTMLElement[], run: () => unknown): Promise<void> {
  if (buttons.some((button) => button.ariaBusy === "true")) return;
  const isOver = pause(SHORTEST_MS);
  show(buttons, true);
  try {
    await painted();
    await run();
  } finally {
    await isOver;
    show(buttons, false);
  }
}

const SHORTEST_MS = 500;

function show(buttons: readonly HTMLElement[], isBusy: boolean): void {
  for (const button of buttons) {
    button.classList.toggle("zk-person-saving", isBusy);
    button.ariaBusy = isBusy ? "true" : null;
  }
}
