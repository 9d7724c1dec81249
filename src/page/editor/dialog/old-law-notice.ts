/*
 * Shows a notice about the old law that applies to a list of events. `legacyNotice` turns the
 * events into texts, and a single window, built at the first need and kept in `dialog`, is
 * refilled with them each time. `createNotice` builds the window and returns the parts that
 * `showOldLawAlert` has to reach.
 */
import "./old-law-notice.css";
import { button, createWindow } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import type { LegacyEvent } from "../legacy-events";
import { type LegacyNotice, type Line, legacyNotice } from "../legacy-notice";

let dialog: ReturnType<typeof createNotice> | undefined;

/** Tells the user which old law a saved person's dates fall under; shows nothing when there are none. */
export function showOldLawAlert(events: readonly LegacyEvent[]): void {
  const notice = legacyNotice(events);
  if (notice === undefined) return;
  // Reusing the window keeps its ids unique on the page.
  dialog ??= createNotice();
  const { close } = openDialog(dialog.backdrop, { level: levels.smallDialog, focus: dialog.closeButton });
  // Each opening yields its own `close`. Assigning `onclick` replaces the handler of the opening
  // before, where added listeners would pile up.
  for (const button of [dialog.cross, dialog.closeButton]) button.onclick = () => close();
  dialog.write(notice);
}

function createNotice() {
  const title = element("h2", { id: "oldLawAlertTitle" });
  const cross = button("×", { id: "oldLawAlertClose", class: "close-mark", "aria-label": "閉じる" });
  const chip = element("span", { id: "oldLawAlertChip" });
  const range = element("span", { id: "oldLawAlertRange" });
  const message = element("p", { id: "oldLawAlertMessage" });
  const closeButton = button("閉じる", { id: "oldLawAlertCloseBtn", class: "btn primary" });
  const { backdrop, body } = createWindow("oldLawAlertOverlay", title, {
    body: [element("div", { class: "old-law-period" }, chip, range), message],
    foot: [closeButton],
    closeButton: cross,
    moves: false,
  });
  return {
    backdrop,
    cross,
    closeButton,
    write(notice: LegacyNotice): void {
      title.textContent = notice.title;
      chip.textContent = notice.chip;
      range.textContent = notice.range;
      // The lines "a" and ["b", "c"] become "", "a", "\n", a strong b, and "c": a break stands
      // between lines but not before the first.
      message.replaceChildren(...notice.lines.flatMap((line, index) => [index === 0 ? "" : "\n", ...written(line)]));
      // The window is reused, so it could otherwise open where the last notice was scrolled to.
      body.scrollTop = 0;
    },
  };
}

function written(line: Line): readonly (string | Node)[] {
  return typeof line === "string" ? [line] : [element("strong", {}, line[0]), line[1]];
}
