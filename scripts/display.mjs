import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { installBrowser } from "./install.mjs";

/** Starts a display that nobody sees. Gives its name, and the function that ends it. */
export async function startVirtualDisplay() {
  if (spawnSync("Xvfb", ["-help"]).error) installBrowser();
  // Detached, or a Ctrl+C would take the display away before the program has ended.
  const display = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "1920x1080x24", "-nolisten", "tcp"], {
    detached: true,
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const [number] = await once(/** @type {import("node:stream").Readable} */ (display.stdio[3]), "data");
  return { name: `:${String(number).trim()}`, end: () => void display.kill() };
}
