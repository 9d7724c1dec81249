/*
 * Times the relationship lines: each run takes them all away, then works them out from a fresh
 * copy of the layout and draws them.
 */
import { currentDocument } from "../page/document/store";
import { relationshipLines } from "../page/lines/chart-lines";
import { drawLines } from "../page/lines/layer";
import { onPage } from "./on-page";
import { time } from "./timing";

/** Prints how long the relationship lines take. */
export async function benchLines(): Promise<void> {
  await time({
    "draw all lines": onPage(() => {
      drawLines([]);
      drawLines(relationshipLines({ ...currentDocument().relationshipLayout }));
    }),
  });
}
