import { startDrag } from "./drag";

/** Lets the user move a dialog or window by its head. It stays where it was put, and always 8 px inside the page. */
export function dragByHead(box: HTMLElement, head: HTMLElement): void {
  head.classList.add("drag-head");
  head.addEventListener("pointerdown", (press) => {
    const isControl = (press.target as Element).closest("button, input, select, textarea, label") !== null;
    if (press.button !== 0 || isControl) return;
    const { left, top } = box.getBoundingClientRect();
    startDrag(press, { kind: "window", threshold: 0, move: ({ dx, dy }) => placeInside(box, left + dx, top + dy) });
  });
}

/** Puts a window there, or as near as it is whole on the page. `noteSize` must follow each change of its size. */
export function placeInside(box: HTMLElement, left: number, top: number): void {
  noteSize(box);
  // Written as a rule, it holds as well when the page is made smaller later.
  Object.assign(box.style, {
    position: "fixed",
    margin: "0",
    left: `max(8px, min(${left}px, 100vw - 8px - var(--placed-width)))`,
    top: `max(8px, min(${top}px, 100vh - 8px - var(--placed-height)))`,
  });
}

/** Keeps a window that was put somewhere whole on the page. One that was not stays where it is. */
export function noteSize(box: HTMLElement): void {
  const { width, height } = box.getBoundingClientRect();
  box.style.setProperty("--placed-width", `${width}px`);
  box.style.setProperty("--placed-height", `${height}px`);
}
