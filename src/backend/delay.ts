/*
 * Wraps a callback of the given clock in a promise.
 */
import type { Clock } from "./platform/platform";

export function delay(clock: Clock, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    clock.after(milliseconds, resolve);
  });
}
