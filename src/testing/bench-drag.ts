import type { Page } from "puppeteer-core";
import { projectRecord } from "../page/document/project-file";
import { replaceDocument } from "../page/document/store";
import { chart } from "./chart";

const STEPS = 100;

/** Prints how long the page works for each step of a card that the mouse drags, with 200 and with 1,000 persons. */
export async function benchDrag(page: Page): Promise<void> {
  await page.setViewport({ width: 1400, height: 900 });
  const durations: string[] = [];
  for (const count of [200, 1000]) {
    replaceDocument(chart(count));
    await page.evaluate(`restoreAppState(${JSON.stringify(projectRecord())})`);
    const nextFrame = () => page.evaluate("new Promise(requestAnimationFrame)");
    await nextFrame();
    const card = await page.$('.person[data-ledger-id="L0003"]');
    const { x, y } = (await card!.boundingBox())!;
    const moveTo = async (way: number) => {
      await page.mouse.move(x + 30 + way, y + 30 + way);
      await nextFrame();
    };

    await moveTo(0);
    await page.mouse.down();
    await moveTo(20);
    const before = await workOf(page);
    for (let step = 0; step < STEPS; step += 1) await moveTo(20 + 5 * (step % 20));
    durations.push(`${((1000 * ((await workOf(page)) - before)) / STEPS).toFixed(2)} ms`.padStart(12));
    // Behind a dialog, a drag would cost nothing.
    if ((await card!.boundingBox())!.x === x) throw new Error("The card did not move.");
    await page.mouse.up();
  }
  console.log(`${durations.join("")}  drag a card one step further`);
}

/** All that the page has done so far, script and drawing, in seconds. */
async function workOf(page: Page): Promise<number> {
  return (await page.metrics()).TaskDuration ?? 0;
}
