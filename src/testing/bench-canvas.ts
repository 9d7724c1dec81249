import { restoreAppState } from "../page/document/project-file";
import { startDocument } from "../page/document/start";
import { performUndo, replaceDocument } from "../page/document/store";
import { changeCard, onPage } from "./on-page";
import { time } from "./timing";

/** Prints how long it takes until the canvas shows what was opened or changed, with its lines. */
export async function benchCanvas(): Promise<void> {
  await time({
    "open a project": onPage((_, file) => {
      replaceDocument(startDocument);
      restoreAppState(JSON.parse(file));
    }),
    "move a card with its lines": onPage((run) => changeCard({ style: { left: `${run}px` } })),
    "change a person": onPage((run) => changeCard({ dataset: { name: `花子${run}` } })),
    "change a person and undo it": onPage((run) => {
      changeCard({ dataset: { name: `花子${run}` } });
      performUndo();
    }),
  });
}
