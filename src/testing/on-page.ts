import { type CardPatch, updateCards } from "../page/document/cards";
import { projectRecord } from "../page/document/project-file";
import { changeDocument, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";

/** An operation on the open project, with all that the program draws and lays out for it. It gets the number of its run. */
export function onPage(operation: (run: number, file: string) => void) {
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

export function changeCard(patch: Omit<CardPatch, "personId">): void {
  changeDocument((project) => updateCards(project, [{ personId: "L0100", ...patch }]));
}
