import { placeStyle } from "../document/cards";
import { startDocument } from "../document/start";
import { clearUndo, replaceDocument } from "../document/store";
import type { Card, ProjectDocument } from "../document/types";
import markup from "../index.html?raw";

/** Starts the whole program in the page of the test. */
export async function startPage(): Promise<void> {
  document.body.innerHTML = new DOMParser().parseFromString(markup, "text/html").body.innerHTML;
  await import("../main");
}

/** Opens a project with cards of the standard size at these places, by person ID. There is nothing to undo. */
export function openChart(
  places: Readonly<Record<string, readonly [left: number, top: number]>>,
  more: Partial<ProjectDocument> = {},
): void {
  const cards = Object.entries(places).map(
    ([ledgerId, [left, top]], index): Card => ({
      stateId: `cardstate-${index + 1}`,
      className: "person open-editor",
      style: { ...placeStyle({ left, top }), width: "", height: "" },
      dataset: { ledgerId, name: ledgerId },
    }),
  );
  replaceDocument({ ...startDocument, ...more, cards });
  clearUndo();
}
