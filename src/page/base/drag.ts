export interface DragMove {
  /** Window px since the press. */
  readonly dx: number;
  readonly dy: number;
  readonly clientX: number;
  readonly clientY: number;
}

export interface DragOptions {
  /** What is dragged: "card", "line", "dialog" … */
  readonly kind: string;
  /** Window px that the pointer has to leave behind in one direction before anything moves. */
  readonly threshold?: number;
  /** At most once a frame, and once more with the last position before the end. */
  readonly move: (move: DragMove) => void;
  /** The release. `moved` is false for a press without a movement. A pointer or window that got lost counts as a release. */
  readonly end?: (moved: boolean) => void;
  /** Escape or `cancelDrag`, in place of `end`. */
  readonly cancel?: () => void;
}

interface Running {
  readonly kind: string;
  readonly finish: (cancelled: boolean) => void;
}

let running: Running | undefined;

/** What is dragged now, from the press on. */
export function runningDrag(): string | undefined {
  return running?.kind;
}

/** Ends the drag as Escape does. */
export function cancelDrag(): void {
  running?.finish(true);
}

/** Follows the pointer from its press, the event given, to its release. While a drag runs, another one does not start. */
export function startDrag(press: PointerEvent, options: DragOptions): void {
  if (running !== undefined) return;
  const { kind, threshold = 3, move, end, cancel } = options;
  const holder = press.currentTarget instanceof Element ? press.currentTarget : document.documentElement;
  const listening = new AbortController();
  const listen = { capture: true, signal: listening.signal };
  let moved = false;
  let latest: DragMove | undefined;
  let frame = 0;

  const report = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    const at = latest;
    latest = undefined;
    if (at !== undefined) move(at);
  };

  const finish = (cancelled: boolean) => {
    if (listening.signal.aborted) return;
    listening.abort();
    if (holder.hasPointerCapture(press.pointerId)) holder.releasePointerCapture(press.pointerId);
    try {
      if (cancelled) cancelAnimationFrame(frame);
      else report();
    } finally {
      running = undefined;
      if (moved) swallowNextClick();
      if (cancelled) cancel?.();
      else end?.(moved);
    }
  };
  running = { kind, finish };

  const isOurs = (event: PointerEvent) => event.pointerId === press.pointerId;
  window.addEventListener(
    "pointermove",
    (event) => {
      if (!isOurs(event)) return;
      if (event.buttons === 0) {
        finish(false);
        return;
      }
      const dx = event.clientX - press.clientX;
      const dy = event.clientY - press.clientY;
      if (!moved) {
        if (Math.abs(dx) <= threshold && Math.abs(dy) <= threshold) return;
        moved = true;
        capture(holder, press.pointerId);
      }
      latest = { dx, dy, clientX: event.clientX, clientY: event.clientY };
      if (frame === 0) frame = requestAnimationFrame(report);
    },
    listen,
  );
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(type, (event) => isOurs(event) && finish(false), listen);
  }
  window.addEventListener(
    "lostpointercapture",
    // A touch is captured by what it pressed until the holder takes over; that loss is none.
    (event) => isOurs(event) && !holder.hasPointerCapture(press.pointerId) && finish(false),
    listen,
  );
  window.addEventListener("selectstart", (event) => event.preventDefault(), listen);
  window.addEventListener("blur", (event) => event.target === window && finish(false), listen);
  window.addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "Escape") return;
      event.preventDefault();
      event.stopImmediatePropagation();
      finish(true);
    },
    listen,
  );
}

function capture(holder: Element, pointerId: number): void {
  try {
    holder.setPointerCapture(pointerId);
  } catch {
    // The pointer is gone already. The drag needs no capture to hear of its end.
  }
}

/** The click that the browser sends for the released press; the next press ends the wait for it. */
function swallowNextClick(): void {
  const waiting = new AbortController();
  const listen = { capture: true, signal: waiting.signal };
  window.addEventListener("pointerdown", () => waiting.abort(), listen);
  window.addEventListener(
    "click",
    (event) => {
      if (event.detail === 0) return; // from the keyboard or from code
      waiting.abort();
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    listen,
  );
}
