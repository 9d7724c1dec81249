/*
 * Times both ways of a project file's text: writing it from the open document, and parsing and
 * checking it. The document is replaced first because projectRecord takes no argument.
 */
import { checkAppState, projectRecord, registerReadStep } from "../page/document/project-file";
import { replaceDocument } from "../page/document/store";
import { putPersonsInOrder } from "../page/persons/reading";
import { time } from "./timing";

/** Prints how long the text of a project file takes. */
export async function benchProjectFile(): Promise<void> {
  // Registered before the timing starts, so that it can belong to the reading.
  registerReadStep(putPersonsInOrder);
  await time({
    "write the text of a project file": (document) => {
      replaceDocument(document);
      return () => JSON.stringify(projectRecord());
    },
    "read the text of a project file": (document) => {
      replaceDocument(document);
      const text = JSON.stringify(projectRecord());
      return () => checkAppState(JSON.parse(text));
    },
  });
}
