// What the tests for Windows find under the name "vitest" where they run.
import { writeFileSync } from "node:fs";

export { expect } from "vitest";

const tests = new Map<string, () => unknown>();
const cleanups: (() => unknown)[] = [];

export function test(name: string, run: () => unknown): void {
  tests.set(name, run);
}

export function onTestFinished(cleanup: () => unknown): void {
  cleanups.unshift(cleanup);
}

// By then the test file has been read to its end.
process.once("beforeExit", async () => {
  const outcomes: Record<string, string> = {};
  for (const [name, run] of tests) {
    outcomes[name] = await outcomeOf(run);
    writeFileSync(process.argv[2]!, JSON.stringify(outcomes));
  }
  process.exit();
});

/** The errors of a test and of what it has to clean up; the empty text if there are none. */
async function outcomeOf(run: () => unknown): Promise<string> {
  const errors: string[] = [];
  const attempt = async (step: () => unknown) => {
    try {
      await step();
    } catch (error) {
      errors.push((error instanceof Error && error.stack) || String(error));
    }
  };
  await attempt(run);
  for (const cleanup of cleanups.splice(0)) await attempt(cleanup);
  return errors.join("\n");
}
