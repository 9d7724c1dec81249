import { benchCanvas } from "./bench-canvas";
import { benchInheritance } from "./bench-inheritance";
import { benchKoseki } from "./bench-koseki";
import { benchLayout } from "./bench-layout";
import { benchLines } from "./bench-lines";
import { time } from "./timing";

async function runBench(): Promise<void> {
  // Nobody is here to dismiss a message, and the next one would wait for that.
  setInterval(() => document.getElementById("zkAppModalAlertOk")?.click());
  await benchCanvas();
  await benchLines();
  await benchLayout();
  await time(benchInheritance);
  await time(benchKoseki);
}
import { benchSimulator } from "./bench-simulator";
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
  await benchKoseki();
  await benchSimulator();
};

Object.assign(window, { runBench });
