import { spawn } from "node:child_process";
import { text } from "node:stream/consumers";
import { startVitest } from "vitest/node";
import { isThere } from "./install.mjs";
import { installWindowsPackages } from "./windows-packages.mjs";

const counts = { passed: 0, failed: 0, skipped: 0, pending: 0 };

/** Checks types, format and behaviour, all at once. It goes on after a failure, so that one run shows everything. */
export default async function test() {
  // Vitest may end the process by itself.
  process.on("exit", () => {
    console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
  });
  const checks = ["tsc --noEmit", "biome check --error-on-warnings"].map(outcomeOf);
  const isWindows = process.platform === "win32";
  const hasWine = !isWindows && isThere("wine");
  // Now, or both runs below would begin with it.
  if (hasWine) installWindowsPackages();
  // The tests for Windows run one after the other, which Vitest would do only when all others have ended.
  await Promise.all([runTests("!windows"), (isWindows || hasWine) && runTests("windows")]);

  if (!isWindows && !(hasWine && isThere("makensis"))) {
    console.log("Tests for Windows were left out: they need Wine and NSIS (on Debian: apt-get install wine nsis).");
  }
  for (const { command, succeeded, output } of await Promise.all(checks)) {
    if (succeeded) continue;
    console.log(`${output}\nFailed: ${command}`);
    process.exitCode = 1;
  }
}

/** @param {string} project */
async function runTests(project) {
  await startVitest("test", [], {
    watch: false,
    project,
    reporters: [
      // A summary that is drawn anew all the time would hide what the other projects print.
      ["default", { summary: false }],
      { onTestCaseResult: (test) => void counts[test.result().state]++ },
    ],
  });
}

/** @param {string} command */
async function outcomeOf(command) {
  const child = spawn(`${command} 2>&1`, { shell: true, stdio: ["ignore", "pipe", "inherit"] });
  const ended = new Promise((resolve) => child.on("close", resolve));
  const output = await text(child.stdout);
  return { command, succeeded: (await ended) === 0, output };
}
