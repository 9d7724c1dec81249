import type { Point } from "../../base/paper-geometry";
import { windowPoint } from "../../canvas/surface";

/** Sends an event to whatever is seen at a point of the canvas. */
export function point(type: string, [x, y]: readonly [number, number], more: PointerEventInit = {}): void {
  const { x: clientX, y: clientY }: Point = windowPoint({ x, y });
  const init = { bubbles: true, cancelable: true, pointerId: 1, buttons: 1, detail: 1, clientX, clientY, ...more };
  const event = type.startsWith("pointer") ? new PointerEvent(type, init) : new MouseEvent(type, init);
  document.elementFromPoint(clientX, clientY)!.dispatchEvent(event);
}

export function click(at: readonly [number, number], more: PointerEventInit = {}): void {
  point("pointerdown", at, more);
  point("pointerup", at, { ...more, buttons: 0 });
  point("click", at, more);
}

/** The second press of a double click adds to the first one what the browser adds. */
export function doubleClick(at: readonly [number, number]): void {
  click(at);
  click(at, { detail: 2 });
  point("dblclick", at, { detail: 2 });
}

/** Moves what is at `from` and releases it at `to`, after Escape if it is called off. */
export async function drag(
  from: readonly [number, number],
  to: readonly [number, number],
  more: PointerEventInit = {},
): Promise<void> {
  point("pointerdown", from, more);
  point("pointermove", to, more);
  await new Promise(requestAnimationFrame);
  point("pointerup", to, { ...more, buttons: 0 });
}
