import type { Clock, ProgramWindow } from "./platform/platform";
import { allWritten } from "./writes";

const CLOSE_FALLBACK_MS = 5000;
const LAST_WRITES_MS = 5000;

export interface CloseHandshake {
  requestClose(): void;
  /** Ends the program once running writes have ended. `cleanExit`: the page said that it is ready. */
  finalizeSafeWindowClose(cleanExit: boolean): Promise<void>;
}

/**
 * Gives the page its chance to save before the window closes. `end` comes after the page's answer, or when its time is up,
 * and hears whether the page was ready and every file is written.
 */
export function createCloseHandshake(
  clock: Clock,
  tellPage: ProgramWindow["notify"],
  end: (clean: boolean) => Promise<void>,
): CloseHandshake {
  let state: "open" | "preparing" | "closed" = "open";
  let stopFallback = () => {};

  const finalizeSafeWindowClose = async (cleanExit: boolean) => {
    if (state === "closed") return;
    state = "closed";
    stopFallback();
    const isWritten = await within(clock, LAST_WRITES_MS, allWritten());
    await end(cleanExit && isWritten);
  };

  return {
    requestClose() {
      if (state !== "open") return;
      state = "preparing";
      stopFallback = clock.after(CLOSE_FALLBACK_MS, () => void finalizeSafeWindowClose(false));
      tellPage("lifecycleBridge.onPrepareClose");
    },
    finalizeSafeWindowClose,
  };
}

function within(clock: Clock, milliseconds: number, work: Promise<void>): Promise<boolean> {
  return new Promise((resolve) => {
    const stop = clock.after(milliseconds, () => resolve(false));
    void work.then(() => {
      stop();
      resolve(true);
    });
  });
}
