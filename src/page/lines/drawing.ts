/*
 * Keeps the drawn relationship lines in step with the page. Card and document events do not draw
 * at once: showLines turns them into calls to lineScheduler, which decides when drawChart runs. A
 * change of selection skips the scheduler and only moves a mark. Whoever holds lineScheduler, as
 * 軽量 does, holds back these drawings.
 */
import { runningDrag } from "../base/drag";
import { onCardSizeChange } from "../canvas/card-elements";
import { onCardDrag } from "../canvas/drag";
import { createListeners } from "../document/listeners";
import { changeSelection, onSelectionChange, selection } from "../document/selection";
import { currentDocument, onDocumentChange } from "../document/store";
import { drawOnceAnOperation } from "../document/timed";
import { relationshipLines } from "./chart-lines";
import { drawLines, drawnLine, markLine } from "./layer";
import { createLineScheduler } from "./scheduler";

const drawnListeners = createListeners<[reason: string, duration: number]>();

export const lineScheduler = createLineScheduler({
  now: () => performance.now(),
  // The frame is asked for only after the wait, so a drawing starts with a repaint, never sooner
  // than the given time.
  later: (milliseconds, run) => void setTimeout(() => requestAnimationFrame(run), milliseconds),
  draw: drawChart,
  drawn: drawnListeners.tell,
  isCardPressed: () => runningDrag() === "card",
  cardCount: () => currentDocument().cards.length,
});

/** Hears of each drawing of the lines, why it came and how many milliseconds it took. */
export function onLinesDrawn(listener: (reason: string, duration: number) => void): () => void {
  return drawnListeners.add(listener);
}

/** Draws the lines and keeps them in step with cards, relations, shifts and selection. */
export function showLines(): void {
  drawOnceAnOperation({ hold: lineScheduler.hold, count: () => lineScheduler.counts().drawings });
  lineScheduler.request("start");
  onDocumentChange((now, before) => {
    // Compared by identity: a change must put a new array or object in place, as
    // setRelationshipHiddenByKey does.
    const isSame =
      now.cards === before.cards &&
      now.relationshipLayout === before.relationshipLayout &&
      now.hiddenRelationshipKeys === before.hiddenRelationshipKeys;
    if (!isSame) lineScheduler.request("document");
  });
  onCardSizeChange(() => lineScheduler.request("card-size"));
  onCardDrag((news) => {
    if (news !== "pressed") lineScheduler.cardReleased();
  });
  onSelectionChange(({ line }) => markLine("relationship-selected", line));
}

function drawChart(): void {
  drawLines(relationshipLines());
  // Must follow drawLines, because drawnLine looks among the lines drawn last.
  const isSelectedGone = drawnLine(selection().line) === undefined;
  if (isSelectedGone) changeSelection((now) => ({ ...now, line: "" }));
}
