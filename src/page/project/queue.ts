import { errorText } from "#shared/errors";
import { showAlert } from "../base/messages";
import { hideLoadProcessingWindow } from "../base/progress-window";

let last: Promise<unknown> = Promise.resolve();
let roads = 0;

/**
 * Everything that saves, opens or adds to the project goes one after another, each from its first question to its
 * result. An alert that only tells of a result is not waited for.
 */
export function inQueue(road: () => Promise<void>): Promise<void> {
  roads += 1;
  const end = last.then(road).finally(() => {
    roads -= 1;
  });
  last = end.catch(() => {});
  return end;
}

/** For buttons: a press while something else is on its way does nothing. */
export async function ifQueueIsFree(road: () => Promise<void>): Promise<void> {
  if (roads === 0) await inQueue(road);
}

/** Goes a road, and tells the user if it fails. */
export async function attempt(headline: string, road: () => Promise<void>, title?: string): Promise<void> {
  try {
    await road();
  } catch (error) {
    tellFailure(headline, error, title);
  } finally {
    hideLoadProcessingWindow();
  }
}

/** Nobody waits until the user has read it. */
export function tellFailure(headline: string, error: unknown, title?: string): void {
  console.error("[project]", error);
  void showAlert(`${headline}\n${errorText(error)}`, { title }).then(() => window.windowBridge?.refocusMain?.());
}
