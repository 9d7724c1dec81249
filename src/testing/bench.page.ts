import { type CardPatch, updateCards } from "../page/document/cards";
import { collectAppState, restoreAppState } from "../page/document/project-file";
import { startDocument } from "../page/document/start";
import { changeDocument, performUndo, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { time } from "./timing";

const runBench = () =>
  time({
    "open a project": onPage((_, file) => {
      replaceDocument(startDocument);
      restoreAppState(JSON.parse(file));
    }),
    "move a card": onPage((run) => changeCard({ style: { left: `${run}px` } })),
    "change a person": onPage((run) => changeCard({ dataset: { name: `花子${run}` } })),
    "change a person and undo it": onPage((run) => {
      changeCard({ dataset: { name: `花子${run}` } });
      performUndo();
    }),
  });

Object.assign(window, { runBench });

/** An operation on the open project, with all that the program draws and lays out for it. It gets the number of its run. */
function onPage(operation: (run: number, file: string) => void) {
  return (project: ProjectDocument) => {
    replaceDocument(project);
    const file = JSON.stringify(collectAppState());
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
