import { execSync, spawnSync } from "node:child_process";
import { existsSync, readFileSync, statSync } from "node:fs";

/** All that comes from the system, by the names of Debian's packages. */
const SYSTEM_PACKAGES = {
  // With a virtual display, and fonts with Japanese and pictographs.
  browser: "chromium xvfb fonts-noto-cjk fonts-noto-color-emoji",
  // What this one recommends is a whole desktop.
  fileDialogs: "--no-install-recommends zenity",
  wine: "wine xvfb",
  installerMaker: "nsis",
  pdfReader: "poppler-utils",
};

/** Runs `npm ci` unless the installed packages are as new as the lock file. */
export function installPackages() {
  const installed = statSync("node_modules/.package-lock.json", { throwIfNoEntry: false });
  if (installed !== undefined && installed.mtimeMs >= statSync("package-lock.json").mtimeMs) return;
  execSync("npm ci", { stdio: "inherit" });
}

/** Installs a browser and what it needs, or ends with a message that names them. */
export function installBrowser() {
  if (installFromSystem("browser")) return;
  console.error(
    process.platform === "win32"
      ? "Please install Microsoft Edge or Google Chrome."
      : "Please install Chromium, Google Chrome or Microsoft Edge, Xvfb (for work without a display) and a Japanese font.",
  );
  process.exit(1);
}

/** Windows has such dialogs. Elsewhere the program starts without them, but can neither open nor save a file. */
export function installFileDialogs() {
  if (process.platform === "win32" || isThere("zenity") || isThere("kdialog")) return;
  if (!installFromSystem("fileDialogs")) console.log("Please install zenity or kdialog: they ask where a file lies.");
}

/** Installs what makes the installer for Windows, or ends with a message that names it. */
export function installInstallerMaker() {
  if (isThere("makensis") || installFromSystem("installerMaker")) return;
  console.error("Please install NSIS 3: its makensis makes the installer.");
  process.exit(1);
}

/** For `.ci/run`: what lets `npm test` leave out nothing. */
export function installForAllTests() {
  if (!isThere("wine") && !installFromSystem("wine")) console.log("Wine could not be installed.");
  if (!isThere("makensis") && !installFromSystem("installerMaker")) console.log("NSIS could not be installed.");
  if (!isThere("pdftotext") && !installFromSystem("pdfReader")) console.log("Poppler could not be installed.");
}

/** @param {string} command */
export function isThere(command) {
  return spawnSync(command, ["--version"]).error === undefined;
}

/**
 * Whether the packages are installed now. That takes Debian and its administrator.
 * @param {keyof typeof SYSTEM_PACKAGES} purpose
 */
function installFromSystem(purpose) {
  const isDebian = existsSync("/etc/os-release") && /^ID=debian$/m.test(readFileSync("/etc/os-release", "utf8"));
  if (!isDebian || process.getuid?.() !== 0) return false;
  const get = "apt-get -o Acquire::Retries=3 -o DPkg::Lock::Timeout=600";
  const command = `${get} update && ${get} install -y ${SYSTEM_PACKAGES[purpose]}`;
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const install = () => spawnSync(command, { shell: true, stdio: ["ignore", "inherit", "inherit"], env }).status === 0;
  return install() || install() || install();
}
