import { url as inspectorUrl } from "node:inspector";
import { fileURLToPath } from "node:url";
import { errorText } from "#shared/errors";
import { createPlatform, thisSystem } from "./platform/desktop";
import { startProgram } from "./start";

const isStartedForDebugging =
  inspectorUrl() !== undefined ||
  [...process.execArgv, ...process.argv].some((argument) => /^--(inspect|remote-debugging-)/.test(argument));
if (isStartedForDebugging) process.exit(1);

// Without a listener this signal opens Node.js's debugger, to every program of the computer.
process.on("SIGUSR1", () => {});

// An open chart is worth more than a quick end: whatever fails in the background, the window stays.
process.on("uncaughtException", (error) => console.error(error));

try {
  const launch = { commandLine: process.argv, folder: process.cwd() };
  const platform = createPlatform();
  // A program keeps its working folder from being renamed, and Windows looks there first for whatever it is to run. This
  // one begins in the folder of the file that it opens, where anybody may have put something.
  process.chdir(platform.folders.userData);
  const program = await startProgram(platform, {
    launch,
    page: fileURLToPath(new URL("../page/index.html", import.meta.url)),
  });
  for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => program?.requestClose());
  await program?.ended;
  process.exit();
} catch (error) {
  console.error(errorText(error));
  await thisSystem.showStartError(errorText(error)).finally(() => process.exit(1));
}
