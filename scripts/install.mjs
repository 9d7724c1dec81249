import { execSync } from "node:child_process";
import { existsSync, readFileSync, statSync } from "node:fs";

/** Runs `npm ci` unless the installed packages are as new as the lock file. */
export function installPackages() {
  const installed = statSync("node_modules/.package-lock.json", { throwIfNoEntry: false });
  if (installed !== undefined && installed.mtimeMs >= statSync("package-lock.json").mtimeMs) return;
  execSync("npm ci", { stdio: "inherit" });
}

/** Installs a browser, a virtual display and fonts with Japanese and pictographs, or ends with a message that names them. */
export function installBrowser() {
  const isDebian = existsSync("/etc/os-release") && /^ID=debian$/m.test(readFileSync("/etc/os-release", "utf8"));
  if (!isDebian || process.getuid?.() !== 0) {
    console.error(
      process.platform === "win32"
        ? "Please install Microsoft Edge or Google Chrome."
        : "Please install Chromium, Google Chrome or Microsoft Edge, Xvfb (for work without a display) and a Japanese font.",
    );
    process.exit(1);
  }
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  execSync("apt-get update -o Acquire::Retries=3", { stdio: "inherit", env });
  execSync("apt-get install -y -o Acquire::Retries=3 chromium xvfb fonts-noto-cjk fonts-noto-color-emoji", {
    stdio: "inherit",
    env,
  });
}
