import { spawnSync } from "node:child_process";
import { startVitest } from "vitest/node";

/** Checks types, format and behaviour. It goes on after a failure, so that one run shows everything. */
export default async function test() {
  const failed = ["tsc --noEmit", "biome check --error-on-warnings"].filter((check) => !succeeds(check));

  const runsWindowsTests = process.platform === "win32" || spawnSync("wine", ["--version"]).status === 0;
  const vitest = await startVitest("test", [], {
    watch: false,
    project: runsWindowsTests ? [] : ["!windows"],
  });
  const results = vitest.state
    .getTestModules()
    .flatMap((module) => [...module.children.allTests()])
    .map((test) => test.result().state);
  await vitest.close();

  if (!runsWindowsTests) {
    console.log("The tests for Windows were left out: they need Wine (on Debian: apt-get install wine).");
  }
  for (const check of failed) console.log(`Failed: ${check}`);
  if (failed.length > 0) process.exitCode = 1;
  const count = (/** @type {string} */ state) => results.filter((result) => result === state).length;
  console.log(`${count("passed")} passed, ${count("failed")} failed, ${count("skipped")} skipped`);
}

/** @param {string} command */
function succeeds(command) {
  return spawnSync(command, { shell: true, stdio: "inherit" }).status === 0;
}
