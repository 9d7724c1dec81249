import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

/**
 * Where a Chromium-family browser can lie, the preferred one first.
 * @param {NodeJS.Platform} platform
 * @param {NodeJS.ProcessEnv} env
 * @returns {string[]}
 */
export function browserPlaces(platform = process.platform, env = process.env) {
  if (platform === "win32") {
    const roots = [env["ProgramFiles(x86)"], env.ProgramFiles, env.LOCALAPPDATA].filter((root) => root !== undefined);
    return ["Microsoft\\Edge\\Application\\msedge.exe", "Google\\Chrome\\Application\\chrome.exe"].flatMap((file) =>
      roots.map((root) => `${root}\\${file}`),
    );
  }
  const folders = (env.PATH ?? "").split(delimiter).filter((folder) => folder !== "");
  return ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"].flatMap((file) =>
    folders.map((folder) => join(folder, file)),
  );
}

/** The browser that this computer has, or nothing. */
export function findBrowser() {
  return browserPlaces().find((file) => {
    try {
      accessSync(file, constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
