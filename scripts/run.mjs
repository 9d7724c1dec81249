// Every command of package.json begins here. Nothing is installed yet on a fresh checkout, so this file and what it
// imports use Node.js alone; the commands themselves are loaded when their packages are there.
import { fileURLToPath } from "node:url";
import { findBrowser } from "../src/backend/platform/browser-places.mjs";
import { installBrowser, installPackages } from "./install.mjs";

const command = process.argv[2] ?? "";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
installPackages();
if (["start", "test", "bench"].includes(command) && findBrowser() === undefined) installBrowser();

const { default: run } = await import(`./${command}.mjs`);
await run();
