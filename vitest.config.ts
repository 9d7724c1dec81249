import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findBrowser } from "./src/backend/platform/browser-places.mjs";

const special = ["src/**/*.page.test.ts", "src/**/*.program.test.ts", "src/**/*.windows.test.ts"];
/** A slow computer fails no test. */
const patience = { testTimeout: 120_000, hookTimeout: 120_000 };

export default defineConfig({
  test: {
    projects: [
      { test: { name: "node", include: ["src/**/*.test.ts"], exclude: special, ...patience } },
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
