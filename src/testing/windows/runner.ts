import { existsSync, readFileSync, rmSync } from "node:fs";
import { basename } from "node:path";
import { fileURLToPath } from "node:url";
import { build, normalizePath, type Plugin } from "vite";
import { type RunnerTestCase, TestRunner } from "vitest";
import { runOnWindows, WORK_FOLDER } from "./node-for-windows";

/** Runs the tests of a file in Node.js for Windows, all at once, and reports here how each of them ended. */
export default class WindowsTestRunner extends TestRunner {
  private errors: Promise<(name: string) => string> | undefined;

  async runTask({ file, name }: RunnerTestCase): Promise<void> {
    // Keeps the promise, so later tests wait for the same run.
    this.errors ??= runFile(file.filepath);
    const text = (await this.errors)(name);
    if (text === "") return;
    const error = new Error(text);
    // The stack from Windows replaces the one that would point here.
    error.stack = text;
    throw error;
  }
}

/** Gives the error of each test by its name, or the empty text. */
async function runFile(testFile: string): Promise<(name: string) => string> {
  const name = basename(testFile, ".ts");
  const outcomes = `${WORK_FOLDER}/${name}.json`;
  // Results of an earlier run must not pass for those of this one.
  rmSync(outcomes, { force: true });
  await build({
    configFile: false,
    logLevel: "warn",
    plugins: [standInForVitest],
    ssr: { noExternal: true, external: ["koffi"] },
    build: { ssr: testFile, outDir: WORK_FOLDER, emptyOutDir: false, target: "node20", sourcemap: true },
  });
  const output = await runOnWindows(`${WORK_FOLDER}/${name}.js`, outcomes);
  const errors: Record<string, string> = existsSync(outcomes) ? JSON.parse(readFileSync(outcomes, "utf8")) : {};
  return (test) => errors[test] ?? `This test has not ended.\n${output}`;
}

const STAND_IN = normalizePath(fileURLToPath(new URL("vitest.ts", import.meta.url)));

const standInForVitest: Plugin = {
  name: "stand-in-for-vitest",
  enforce: "pre",
  resolveId: (source, importer) => (source === "vitest" && importer !== STAND_IN ? STAND_IN : undefined),
};
