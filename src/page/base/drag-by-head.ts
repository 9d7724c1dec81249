import { startDrag } from "./drag";

/** Lets the user move a dialog or window by its head. It stays where it was put, and always 8 px inside the page. */
export function dragByHead(box: HTMLElement, head: HTMLElement): void {
  head.classList.add("drag-head");
  head.addEventListener("pointerdown", (press) => {
    const isControl = (press.target as Element).closest("button, input, select, textarea, label") !== null;
    if (press.button !== 0 || isControl) return;
    const { left, top, width, height } = box.getBoundingClientRect();
    startDrag(press, {
      kind: "window",
      threshold: 0,
      move({ dx, dy }) {
        // Written as a rule, it holds as well when the page is made smaller later.
        Object.assign(box.style, {
          position: "fixed",
          margin: "0",
          left: `max(8px, min(${left + dx}px, 100vw - ${width + 8}px))`,
          top: `max(8px, min(${top + dy}px, 100vh - ${height + 8}px))`,
        });
      },
    });
  });
}
