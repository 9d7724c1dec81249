import { execFile, execFileSync } from "node:child_process";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import type { FileFilter, Rectangle } from "./platform";
import { type DialogRequest, noProtectedStorage, type System } from "./system";

/** The desktop's own tools do what is asked. A missing one costs only what it is for. */
export const linux: System = {
  isWindows: false,
  dataFolder: process.env.XDG_CONFIG_HOME || join(homedir(), ".config"),
  documentsFolder: () => outputOf("xdg-user-dir", "DOCUMENTS").trim(),
  workAreas: () => [...outputOf("xrandr", "--listmonitors").matchAll(MONITOR)].map(rectangleOf),
  userRegistryText: () => "",
  protectedStorage: noProtectedStorage,

  instanceAddress: (userData) => join(userData, "instance"),
  allowOthersForward() {},

  openPath: open,
  showInFolder: (filePath) => open(dirname(filePath)),
  async showDialog(request) {
    for (const [tool, toArguments] of DIALOG_TOOLS) {
      const { code, output, error } = await run(tool, toArguments(request), IN_JAPANESE);
      if (code === 0) return output.replace(/\n$/, "");
      if (code === 1) return "";
      if (code !== "ENOENT") throw new Error(error.trim() || `${tool}: ${code}`);
    }
    throw new Error("ファイルを選ぶ画面を開けません。zenity または kdialog をインストールしてください。");
  },
  async showStartError() {},
  windowOf: () => undefined,
};

const TOOL_LIMIT_MS = 2000;

/** Such as "1600/423x1000/265+0+0": each length is followed by the same in millimetres. */
const MONITOR = /(\d+)\/\d+x(\d+)\/\d+([+-]\d+)([+-]\d+)/g;

function rectangleOf([, width, height, x, y]: RegExpMatchArray): Rectangle {
  return { x: Number(x), y: Number(y), width: Number(width), height: Number(height) };
}

/** Where the user's language is none that the computer knows, a tool takes no Japanese text, and so opens no dialog. */
const IN_JAPANESE = { LC_ALL: "C.UTF-8", LANGUAGE: "ja" };

const DIALOG_TOOLS: readonly (readonly [string, (request: DialogRequest) => string[]])[] = [
  ["zenity", zenityArguments],
  ["kdialog", kdialogArguments],
];

function zenityArguments({ kind, dialog }: DialogRequest): string[] {
  const mode = { save: ["--save", "--confirm-overwrite"], open: [], folder: ["--directory"] }[kind];
  const start = kind === "save" ? dialog.path : join(dialog.path, "/");
  const filters = dialog.filters.map((filter) => `--file-filter=${filter.name} | ${patterns(filter)}`);
  return ["--file-selection", ...mode, `--title=${dialog.title}`, `--filename=${start}`, ...filters];
}

function kdialogArguments({ kind, dialog }: DialogRequest): string[] {
  const mode = { save: "--getsavefilename", open: "--getopenfilename", folder: "--getexistingdirectory" }[kind];
  const filters = dialog.filters.map((filter) => `${filter.name} (${patterns(filter)})`).join(" | ");
  return ["--title", dialog.title, mode, dialog.path, ...(filters === "" ? [] : [filters])];
}

function patterns({ extensions }: FileFilter): string {
  return extensions.map((extension) => (extension === "*" ? "*" : `*.${extension}`)).join(" ");
}

/** Some desktops keep this tool running as long as the program that it opened. */
async function open(path: string): Promise<string> {
  const ended = await Promise.race([run("xdg-open", [path]), delay(TOOL_LIMIT_MS)]);
  if (ended === undefined || ended.code === 0) return "";
  return ended.error.trim() || `開けませんでした。(xdg-open: ${ended.code})`;
}

interface ToolResult {
  /** The exit code, or a text when the tool could not run. */
  readonly code: number | string;
  readonly output: string;
  readonly error: string;
}

function run(tool: string, toolArguments: readonly string[], environment = {}): Promise<ToolResult> {
  return new Promise((resolve) => {
    execFile(tool, toolArguments, { env: { ...process.env, ...environment } }, (failure, output, error) => {
      resolve({ code: failure ? (failure.code ?? "") : 0, output, error });
    });
  });
}

function outputOf(tool: string, toolArgument: string): string {
  try {
    return execFileSync(tool, [toolArgument], { encoding: "utf8", timeout: TOOL_LIMIT_MS, stdio: "pipe" });
  } catch {
    return "";
  }
}
