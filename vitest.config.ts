import { readdirSync, readFileSync } from "node:fs";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findBrowser } from "./src/backend/platform/browser-places.mjs";

const special = ["src/**/*.page.test.ts", "src/**/*.program.test.ts", "src/**/*.windows.test.ts"];
/** These change the program's own modules for as long as they are loaded, so each of them needs its own. */
const changing = readdirSync("src", { recursive: true, encoding: "utf8" })
  .map((file) => `src/${file.replaceAll("\\", "/")}`)
  .filter((file) => file.endsWith(".test.ts"))
  .filter((file) => /^(vi\.mock|\s*register(Section|ReadStep|ChangeStep))\(/m.test(readFileSync(file, "utf8")));
/** A slow computer fails no test. */
const patience = { testTimeout: 300_000, hookTimeout: 300_000 };

export default defineConfig({
  test: {
    // Vitest reads this one here only.
    browser: { connectTimeout: 600_000 },
    projects: [
      // Each worker loads the program's modules once, for all of its test files.
      {
        test: {
          name: "node",
          include: ["src/**/*.test.ts"],
          exclude: [...special, ...changing],
          isolate: false,
          ...patience,
        },
      },
      { test: { name: "isolated", include: changing, exclude: special, ...patience } },
      {
        test: {
          name: "page",
          include: ["src/**/*.page.test.ts"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findBrowser() } }),
            instances: [{ browser: "chromium", viewport: { width: 1400, height: 900 } }],
          },
          ...patience,
        },
      },
      // These find the built program in `dist`.
      {
        test: {
          name: "program",
          include: ["src/**/*.program.test.ts"],
          globalSetup: "scripts/build.mjs",
          ...patience,
        },
      },
      {
        test: {
          name: "windows",
          include: ["src/**/*.windows.test.ts"],
          runner: "src/testing/windows/runner.ts",
          // They share one desktop, and its keyboard.
          fileParallelism: false,
        },
      },
    ],
  },
});
