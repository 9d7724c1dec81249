/*
 * Measures edits to the objects drawn on a chart: dragging one, dragging everything, drawing all
 * again and making a picture of the largest size. The operations go through onChart, which gives
 * the project one object for every two cards before onPage runs them. It also hands the same
 * objects to the operation, which can then take them off and put them back.
 */
import { createRasterizedPng } from "../page/annotations/images/picture";
import { updateItems } from "../page/annotations/state";
import { moveAnnotations } from "../page/canvas/linked-annotations";
import { personIdOf, placeOf, placeStyle, updateCards } from "../page/document/cards";
import { changeDocument } from "../page/document/store";
import type { OpenRecord, ProjectDocument } from "../page/document/types";
import { onPage } from "./on-page";
import { time } from "./timing";

/** Prints how long the work with titles, texts, lines and masks takes: one for every second person. */
export async function benchAnnotations(): Promise<void> {
  await time({
    "drag one object": onChart((run) => {
      changeDocument((project) => updateItems(project, ["ann-1"], (item) => ({ ...item, x: run % 500 })));
    }),
    "drag all cards and objects": onChart((run) => {
      // Even runs add 1 and odd runs take it away, so that the chart does not wander off over many
      // runs.
      const by = run % 2 === 0 ? 1 : -1;
      changeDocument((project) => {
        const moves = project.cards.map((card) => {
          const { left, top } = placeOf(card);
          return { personId: personIdOf(card), style: placeStyle({ left: left + by, top }) };
        });
        return moveAnnotations(updateCards(project, moves), project.annotations!.items, by, 0);
      });
    }),
    "draw all objects": onChart((_, annotations) => {
      // The objects go first, so that putting them back is a change from none to all.
      changeDocument((project) => ({ ...project, annotations: null }));
      changeDocument((project) => ({ ...project, annotations }));
    }),
    "take the largest picture": onChart(() => createRasterizedPng({ left: 0, top: 0, width: 794, height: 561 })),
  });
}

/** An operation on the open chart with its objects. It gets the number of its run. */
function onChart(operation: (run: number, annotations: ProjectDocument["annotations"]) => void) {
  return (project: ProjectDocument) => {
    // Array.from drops a fraction in the length: 5 cards give 2 objects.
    const annotations = { items: Array.from({ length: project.cards.length / 2 }, (_, index) => itemAt(index)) };
    return onPage((run) => operation(run, annotations))({ ...project, annotations });
  };
}

function itemAt(index: number): OpenRecord {
  // Twenty objects to a row: index 23 gets x 450 and y 350.
  const [x, y] = [(index % 20) * 150, 150 + Math.floor(index / 20) * 200];
  const common = { id: `ann-${index + 1}`, x, y };
  const points = [
    { x, y },
    { x: x + 80, y },
    { x, y: y + 40 },
  ];
  // The remainder picks the kind, so index 5 is a text. A mask has its corners in points instead
  // of a place and a size.
  return [
    { ...common, type: "title", text: "相続関係説明図", fontSize: 14, w: 140, h: 42 },
    { ...common, type: "text", text: "(申出人)", fontSize: 12, stampType: "x", w: 160, h: 44 },
    { ...common, type: "line", lineType: "wave", w: 140, h: 28 },
    { id: common.id, type: "mask", points },
  ][index % 4]!;
}
