/*
 * Polls the window's bounds over the DevTools session and turns differences into "move" and
 * "maximize" events. Periodic and explicit looks share one function and its state: the last
 * placement, the bounds last reported and the last state that was not minimised. They differ in
 * whether a change since the previous look counts as a drag still under way. After `stop` the
 * placement is undefined, which also silences a look that is still waiting.
 */
import type { CDPSession, Protocol } from "puppeteer-core";
import type { Placement, Rectangle, WindowEvent, WindowOptions } from "./platform";

export interface PlacementTracker {
  /** As last seen; undefined when the window is gone. */
  now(): Placement | undefined;
  /** Looks now, and raises the events for what has changed. */
  look(): Promise<void>;
  restore(): Promise<void>;
  stop(): void;
}

const LOOK_EVERY_MS = 1000;

/** The browser tells nobody when its window moves, so this looks again and again, and reports a move once it has ended. */
export async function trackPlacement(
  session: CDPSession,
  { maximized, minimumSize }: Pick<WindowOptions, "maximized" | "minimumSize">,
  emit: (event: WindowEvent) => void,
): Promise<PlacementTracker> {
  const { windowId, bounds: first } = await session.send("Browser.getWindowForTarget");
  const setBounds = (bounds: Protocol.Browser.Bounds) => session.send("Browser.setWindowBounds", { windowId, bounds });
  // Comes after the first reading, so that `normalBounds` starts with the size from before
  // maximising.
  if (maximized) await setBounds({ windowState: "maximized" });

  let placement: Placement | undefined = {
    state: maximized ? "maximized" : "normal",
    normalBounds: rectangleOf(first),
  };
  // Differs from the placement during a drag: going from x 100 to 200, the first look leaves this
  // at 100, and the next, finding 200 again, reports it.
  let reported = placement.normalBounds;
  let shownState: "normal" | "maximized" = maximized ? "maximized" : "normal";

  const look = async (isMoving: (from: Rectangle, to: Rectangle) => boolean) => {
    const { bounds } = await session.send("Browser.getWindowForTarget");
    // `stop` can run while the answer is awaited.
    if (placement === undefined) return;
    const before = placement.normalBounds;
    const state = stateOf(bounds);
    const normalBounds = state === "normal" ? rectangleOf(bounds) : before;
    placement = { state, normalBounds };

    // Minimising leaves `shownState` alone, so `restore` can return to a maximised window.
    if (state !== "minimized" && state !== shownState) {
      shownState = state;
      emit("maximize");
    }
    if (isSame(normalBounds, reported) || isMoving(before, normalBounds)) return;
    reported = normalBounds;
    emit("move");
    const width = Math.max(normalBounds.width, minimumSize.width);
    const height = Math.max(normalBounds.height, minimumSize.height);
    if (width !== normalBounds.width || height !== normalBounds.height) await setBounds({ width, height });
  };
  // A failed look is dropped; the next tick tries again.
  const timer = setInterval(() => void look((from, to) => !isSame(from, to)).catch(() => {}), LOOK_EVERY_MS);

  return {
    now: () => placement,
    look: () => look(() => false),
    async restore() {
      const { bounds } = await session.send("Browser.getWindowForTarget");
      if (stateOf(bounds) !== "minimized") return;
      await setBounds({ windowState: shownState });
      await look(() => false);
    },
    stop() {
      clearInterval(timer);
      placement = undefined;
    },
  };
}

function stateOf({ windowState }: Protocol.Browser.Bounds): Placement["state"] {
  return windowState === "maximized" || windowState === "minimized" ? windowState : "normal";
}

function rectangleOf({ left = 0, top = 0, width = 0, height = 0 }: Protocol.Browser.Bounds): Rectangle {
  return { x: left, y: top, width, height };
}

function isSame(a: Rectangle, b: Rectangle): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}
