import { pathToFileURL } from "node:url";
import { buildForNode, buildPage } from "./build.mjs";

/** Builds `src/testing/bench.ts`, and beside it the program's page with `bench.page.ts` added; the first one runs both. */
export default async function bench() {
  await buildPage("dist/bench", [withScript("../testing/bench.page.ts")]);
  await buildForNode("src/testing/bench.ts", "dist/bench");
  await import(pathToFileURL("dist/bench/bench.js").href);
}

/**
 * @param {string} src
 * @returns {import("vite").Plugin}
 */
function withScript(src) {
  return {
    name: "with-script",
    transformIndexHtml: {
      order: "pre",
      handler: () => [{ tag: "script", attrs: { type: "module", src }, injectTo: "body" }],
    },
  };
}
