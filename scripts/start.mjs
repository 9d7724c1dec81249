import { execFileSync } from "node:child_process";
import { pathToFileURL } from "node:url";
import { startVirtualDisplay } from "./display.mjs";
import { installFileDialogs } from "./install.mjs";

/** Builds the program and runs it in this very process, so that signals reach it. */
export default async function start() {
  endWithParent();
  installFileDialogs();
  execFileSync(process.execPath, ["scripts/run.mjs", "build"], { stdio: "inherit" });
  const page = pathToFileURL("dist/page/index.html").href;
  const program = pathToFileURL("dist/backend/main.js").href;

  const { DISPLAY, WAYLAND_DISPLAY, INIT_CWD } = process.env;
  if (process.platform === "linux" && !DISPLAY && !WAYLAND_DISPLAY) {
    const display = await startVirtualDisplay();
    process.on("exit", display.end);
    process.env.DISPLAY = display.name;
    console.log(`There is no display here: the program runs on the virtual display ${process.env.DISPLAY}.`);
    console.log(`Its page also opens in any browser: ${page}`);
  }

  // A project file that the command names lies where the command was given.
  if (INIT_CWD) process.chdir(INIT_CWD);
  await import(program);
}

/** npm passes a signal on to its shell, which dies of it and tells nobody. */
function endWithParent() {
  const parent = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(timer);
    process.kill(process.pid, "SIGTERM");
  }, 500);
  timer.unref();
}
