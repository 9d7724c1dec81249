import { execFileSync } from "node:child_process";
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { buildForNode, buildPage } from "./build.mjs";
import { installInstallerMaker } from "./install.mjs";
import { makeExecutable } from "./installer/executable.mjs";
import { installWindowsPackages, NODE_LICENSE, PACKAGES } from "./windows-packages.mjs";

const { version } = JSON.parse(readFileSync("package.json", "utf8"));

const LICENSES = "licenses.md";

/** Writes the one file that installs the program on Windows. */
export default async function installer() {
  const program = resolve(".cache/installer/program");
  const file = resolve("dist/ZelkoraQ4-Setup.exe");
  installInstallerMaker();
  installWindowsPackages();
  await collectProgram(program);
  mkdirSync("dist", { recursive: true });
  makeInstaller(program, file);
  console.log(file);
}

/**
 * Puts into a folder all that stands on the user's computer when the program is installed.
 * @param {string} folder
 */
export async function collectProgram(folder) {
  rmSync(folder, { recursive: true, force: true });
  await buildPage(`${folder}/page`);
  await buildForNode("src/backend/main.ts", `${folder}/backend`, {
    ssr: { noExternal: true, external: ["koffi"] },
    build: { license: { fileName: LICENSES } },
  });
  collectKoffi(`${folder}/node_modules`);
  collectLicenses(folder);
  writeFileSync(`${folder}/package.json`, '{ "type": "module" }\n');
  writeFileSync(`${folder}/start.cjs`, 'import("./backend/main.js");\n');
  const script = "scripts/installer/launch.cjs";
  makeExecutable({ script, file: `${folder}/ZelkoraQ4.exe`, name: "ゼルコーラQ4", version });
}

/**
 * Of koffi, what the program loads on Windows.
 * @param {string} folder
 */
function collectKoffi(folder) {
  const needed = /^(koffi[/\\](package\.json|(?!cnoke).*\.cjs)|@koromix[/\\]koffi-win32-x64[/\\].*\.(json|js|node))$/;
  for (const file of readdirSync(PACKAGES, { recursive: true, encoding: "utf8" })) {
    if (needed.test(file)) cpSync(`${PACKAGES}/${file}`, `${folder}/${file}`);
  }
}

/**
 * The build has written down what the back end brings along; beside that stand Node.js and koffi.
 * @param {string} folder
 */
function collectLicenses(folder) {
  const bundled = `${folder}/backend/${LICENSES}`;
  const texts = [
    readFileSync(bundled, "utf8"),
    `## koffi\n\n${readFileSync(`${PACKAGES}/koffi/LICENSE.txt`, "utf8")}`,
    `## Node.js\n\n${readFileSync(NODE_LICENSE, "utf8")}`,
  ];
  rmSync(bundled);
  writeFileSync(`${folder}/${LICENSES}`, texts.join("\n"));
}

/**
 * @param {string} program
 * @param {string} file
 * @param {{ isCompressed?: boolean }} options
 */
export function makeInstaller(program, file, { isCompressed = true } = {}) {
  const values = { VERSION: version, SOURCE: program, OUT: file, ...(!isCompressed && { UNCOMPRESSED: "" }) };
  const definitions = Object.entries(values).map(([name, value]) => `-D${name}=${value}`);
  execFileSync("makensis", ["-V2", "-WX", "-INPUTCHARSET", "UTF8", ...definitions, "scripts/installer/setup.nsi"], {
    stdio: "inherit",
  });
}
