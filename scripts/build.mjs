import { build } from "vite";
import { viteSingleFile } from "vite-plugin-singlefile";

/** Builds the program into `dist`. A program that runs from there goes on undisturbed. */
export default async function buildProgram() {
  await buildPage("dist/page");
  await buildForNode("src/backend/main.ts", "dist/backend");
}

/**
 * The page as one `index.html`, with all scripts and styles as text in it.
 * @param {string} folder
 * @param {import("vite").Plugin[]} plugins
 */
export async function buildPage(folder, plugins = []) {
  await build({
    configFile: false,
    logLevel: "warn",
    root: "src/page",
    plugins: [...plugins, viteSingleFile()],
    build: { outDir: `${process.cwd()}/${folder}`, emptyOutDir: false, modulePreload: false },
  });
}

/**
 * A module with all that it imports, except for packages.
 * @param {string} entry
 * @param {string} folder
 */
export async function buildForNode(entry, folder) {
  await build({
    configFile: false,
    logLevel: "warn",
    build: { ssr: entry, outDir: folder, emptyOutDir: false, target: "node20" },
  });
}
