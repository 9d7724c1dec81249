/*
 * Lists the usual places of Chromium browsers on Windows or elsewhere, the preferred browser
 * first, and takes the first file that may be run.
 */
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

/** The browser of the Chromium family that this computer has, the preferred one if there are several; undefined for none. */
export function findBrowser() {
  return (process.platform === "win32" ? windowsPlaces() : linuxPlaces()).find((file) => {
    try {
      accessSync(file, constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

function windowsPlaces() {
  const { ProgramFiles, LOCALAPPDATA, "ProgramFiles(x86)": olderPrograms } = process.env;
  // An unset variable is dropped, since join throws on undefined.
  const folders = [olderPrograms, ProgramFiles, LOCALAPPDATA].filter((folder) => folder !== undefined);
  return ["Microsoft/Edge/Application/msedge.exe", "Google/Chrome/Application/chrome.exe"].flatMap((file) =>
    folders.map((folder) => join(folder, file)),
  );
}

function linuxPlaces() {
  const folders = (process.env.PATH ?? "").split(delimiter).filter((folder) => folder !== "");
  // The name counts before the folder: chromium in the last folder of PATH wins over google-chrome
  // in the first.
  return ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"].flatMap((file) =>
    folders.map((folder) => join(folder, file)),
  );
}
