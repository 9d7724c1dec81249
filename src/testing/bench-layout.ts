/*
 * Times the arranging of all cards together with its undo and a redrawing of the lines. The undo
 * lets the next run begin with the unarranged chart.
 */
import { performUndo } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { autoLayoutFamilyTree } from "../page/layout/arrange";
import { relationshipLines } from "../page/lines/chart-lines";
import { drawLines } from "../page/lines/layer";
import { onPage } from "./on-page";
import { time } from "./timing";

/** Prints how long 整列 takes. */
export async function benchLayout(): Promise<void> {
  // The promise is not awaited: the undo follows as soon as the arranging returns or first waits.
  const arrange = onPage(() => {
    void autoLayoutFamilyTree();
    performUndo();
    drawLines(relationshipLines());
  });
  await time({ "arrange all cards and undo it": (project) => arrange(withAllSheets(project)) });
}

/** Nobody is here to say whether the paper may grow. */
function withAllSheets(project: ProjectDocument): ProjectDocument {
  return { ...project, paper: { ...project.paper, cols: 10, rows: 10 } };
}
