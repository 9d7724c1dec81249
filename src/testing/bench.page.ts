import { type CardPatch, updateCards } from "../page/document/cards";
import { projectRecord, restoreAppState } from "../page/document/project-file";
import { startDocument } from "../page/document/start";
import { changeDocument, currentDocument, performUndo, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { autoLayoutFamilyTree } from "../page/layout/arrange";
import { relationshipLines } from "../page/lines/chart-lines";
import { drawLines } from "../page/lines/layer";
import { benchAnnotations } from "./bench-annotations";
import { benchInheritance } from "./bench-inheritance";
import { benchKoseki } from "./bench-koseki";
import { time } from "./timing";

const runBench = async () => {
  await time({
    "open a project": onPage((_, file) => {
      replaceDocument(startDocument);
      restoreAppState(JSON.parse(file));
    }),
    "move a card": onPage((run) => changeCard({ style: { left: `${run}px` } })),
    "move a card with its lines": onPage((run) => {
      changeCard({ style: { left: `${run}px` } });
      drawLines(relationshipLines());
    }),
    "draw all lines": onPage(() => {
      drawLines([]);
      drawLines(relationshipLines({ ...currentDocument().relationshipLayout }));
    }),
    "change a person": onPage((run) => changeCard({ dataset: { name: `花子${run}` } })),
    "change a person and undo it": onPage((run) => {
      changeCard({ dataset: { name: `花子${run}` } });
      performUndo();
    }),
    "arrange all cards and undo it": onPage(() => {
      autoLayoutFamilyTree();
      performUndo();
      drawLines(relationshipLines());
    }),
    ...benchInheritance,
  });
  await benchAnnotations();
  await benchKoseki();
};

Object.assign(window, { runBench });

/** An operation on the open project, with all that the program draws and lays out for it. It gets the number of its run. */
function onPage(operation: (run: number, file: string) => void) {
  return (project: ProjectDocument) => {
    replaceDocument(project);
    const file = JSON.stringify(projectRecord());
    let run = 0;
    return () => {
      run += 1;
      operation(run, file);
      document.body.getBoundingClientRect();
    };
  };
}

function changeCard(patch: Omit<CardPatch, "personId">): void {
  changeDocument((project) => updateCards(project, [{ personId: "L0100", ...patch }]));
}
