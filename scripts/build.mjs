import { resolve } from "node:path";
import { build as buildWithVite, mergeConfig } from "vite";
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
  await buildWithVite({
    configFile: false,
    logLevel: "warn",
    root: "src/page",
    plugins: [...plugins, viteSingleFile()],
    build: { outDir: resolve(folder), emptyOutDir: false, modulePreload: false },
  });
}

/**
 * A module with all that it imports, except for packages unless `config` says otherwise.
 * @param {string} entry
 * @param {string} folder
 * @param {import("vite").UserConfig} config
 */
export async function buildForNode(entry, folder, config = {}) {
  const build = { ssr: entry, outDir: folder, emptyOutDir: false, target: "node20" };
  await buildWithVite(mergeConfig({ configFile: false, logLevel: "warn", build }, config));
}
