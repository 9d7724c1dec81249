import { updateCards } from "../page/document/cards";
import { changeDocument, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { calculateInheritance } from "../page/inheritance/calculate";
import { followWholeChain } from "../page/inheritance/calculate-chain";
import { firstStage } from "../page/inheritance/chain";

/** The first inheritance, without the question about those that follow. */
const showFirst = () => calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });

/** What the user waits for when he calculates, and while he goes on working with a result on display. */
export const benchInheritance = {
  "calculate one inheritance and show it": onNewPersons(showFirst),
  "follow the whole chain": onNewPersons(followWholeChain),
  "change a name while a result is shown": (project: ProjectDocument) => {
    replaceDocument(project);
    const isShown = showFirst();
    let run = 0;
    return async () => {
      await isShown;
      run += 1;
      change({ name: `花子${run}` });
      document.body.getBoundingClientRect();
    };
  },
};

/** Nothing is known from the run before: somebody's reading has changed. */
function onNewPersons(operation: () => Promise<unknown>) {
  return (project: ProjectDocument) => {
    replaceDocument(project);
    let run = 0;
    return async () => {
      run += 1;
      change({ kana: `ハナコ${run}` });
      await operation();
      document.body.getBoundingClientRect();
    };
  };
}

function change(dataset: Readonly<Record<string, string>>): void {
  changeDocument((project) => updateCards(project, [{ personId: "L0100", dataset }]));
}
