import { existsSync, rmSync, writeFileSync } from "node:fs";
import { installWindowsPackages, NODE_FOR_WINDOWS, WORK_FOLDER } from "../../../scripts/windows-packages.mjs";
import { runToEnd, wineIn } from "./wine";

export { WORK_FOLDER };

/** Runs a script in Node.js for Windows: in this very one on Windows itself, elsewhere under Wine. Gives what it printed. */
export async function runOnWindows(...script: string[]): Promise<string> {
  const args = ["--enable-source-maps", ...script];
  if (process.platform === "win32") {
    return (await runToEnd(process.execPath, args, `${WORK_FOLDER}/output`)).output;
  }
  const run = await prepareWine();
  const { output } = await run("xvfb-run", ...ON_A_DISPLAY, NODE_FOR_WINDOWS, ...args);
  await run("wineserver", "-k");
  return output;
}

/** A display of its own, where no window of a test gets in anybody's way. */
const ON_A_DISPLAY = ["-a", "wine"];

/** Kept for the next run. */
async function prepareWine() {
  installWindowsPackages();
  const folder = `${WORK_FOLDER}/wine`;
  const record = `${folder}/prepared`;
  if (existsSync(record)) return wineIn(folder);
  rmSync(folder, { recursive: true, force: true });
  const run = wineIn(folder);
  await run("xvfb-run", ...ON_A_DISPLAY, "wineboot", "-i");
  writeFileSync(record, "");
  return run;
}
