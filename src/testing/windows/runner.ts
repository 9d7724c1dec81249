import { existsSync, readFileSync, rmSync } from "node:fs";
import { basename } from "node:path";
import { fileURLToPath } from "node:url";
import { build, type Plugin } from "vite";
import { type RunnerTestCase, TestRunner } from "vitest";
import { runOnWindows, WORK_FOLDER } from "./node-for-windows";

/** Runs the tests of a file in Node.js for Windows, all at once, and reports here how each of them ended. */
export default class WindowsTestRunner extends TestRunner {
  private errors: Promise<(name: string) => string> | undefined;

  async runTask({ file, name }: RunnerTestCase): Promise<void> {
    this.errors ??= runFile(file.filepath);
    const stack = (await this.errors)(name);
    if (stack !== "") throw Object.assign(new Error(), { stack });
  }
}

/** Gives the error of each test by its name, or the empty text. */
async function runFile(testFile: string): Promise<(name: string) => string> {
  const script = `${WORK_FOLDER}/${basename(testFile, ".ts")}.js`;
  const outcomes = `${script}on`;
  rmSync(outcomes, { force: true });
  await build({
    configFile: false,
    logLevel: "warn",
    plugins: [standInForVitest],
    ssr: { noExternal: true, external: ["koffi"] },
    build: { ssr: testFile, outDir: WORK_FOLDER, emptyOutDir: false, target: "node20", sourcemap: true },
  });
  const output = await runOnWindows(script, outcomes);
  const errors: Record<string, string> = existsSync(outcomes) ? JSON.parse(readFileSync(outcomes, "utf8")) : {};
  return (name) => errors[name] ?? `This test has not ended.\n${output}`;
}

const STAND_IN = fileURLToPath(new URL("vitest.ts", import.meta.url));

const standInForVitest: Plugin = {
  name: "stand-in-for-vitest",
  enforce: "pre",
  resolveId: (source, importer) => (source === "vitest" && importer !== STAND_IN ? STAND_IN : undefined),
};
