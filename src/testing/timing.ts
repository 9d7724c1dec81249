import type { ProjectDocument } from "../page/document/types";
import { chart } from "./chart";

/** Gets a chart ready and gives back what is timed. That runs many times, so it must find the same work each time. */
type Operation = (document: ProjectDocument) => () => unknown;

/** Prints a line for each operation: how long it takes with 200 and with 1,000 persons. */
export async function time(operations: Readonly<Record<string, Operation>>): Promise<void> {
  const charts = [chart(200), chart(1000)];
  for (const [name, prepare] of Object.entries(operations)) {
    const durations: string[] = [];
    for (const document of charts)
      durations.push(`${(await meanDuration(prepare(document))).toFixed(2)} ms`.padStart(12));
    console.log(`${durations.join("")}  ${name}`);
  }
}

/** Prints a line for an operation that has nothing to do with a chart. */
export async function timeOne(name: string, run: () => unknown): Promise<void> {
  const duration = `${(await meanDuration(run)).toFixed(2)} ms`;
  console.log(`${duration.padStart(24)}  ${name}`);
}

/** The lines of a chart are drawn at most every 24 ms, so a run that follows sooner would be spared them. */
const PAUSE_MS = 30;
const MOST_RUNS = 20;
const ENOUGH_MS = 300;

async function meanDuration(run: () => unknown): Promise<number> {
  await run();
  let total = 0;
  let runs = 0;
  while (total < ENOUGH_MS && runs < MOST_RUNS) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    const start = performance.now();
    await run();
    total += performance.now() - start;
    runs += 1;
  }
  return total / runs;
}
