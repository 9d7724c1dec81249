import { spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, mkdirSync, openSync, readFileSync } from "node:fs";

/** Longer than a slow computer takes for a whole test file. A message that nobody expected would wait for ever. */
const TIME_LIMIT_MS = 600_000;

export interface Ended {
  readonly code: number | null;
  readonly output: string;
}

/** Gives a function that runs commands in the Windows that Wine keeps in `folder`. */
export function wineIn(folder: string, env: Readonly<Record<string, string>> = {}) {
  const surroundings = {
    LC_ALL: "C.UTF-8",
    WINEPREFIX: folder,
    WINEDEBUG: "-all",
    NODE_SKIP_PLATFORM_CHECK: "1",
    ...env,
  };
  let runs = 0;
  mkdirSync(folder, { recursive: true });
  return (command: string, ...args: readonly string[]): Promise<Ended> => {
    runs += 1;
    return runToEnd(command, args, `${folder}/output-${runs}`, surroundings);
  };
}

/** What is printed goes through a file: under Wine, Node.js knows no other way. */
export async function runToEnd(
  command: string,
  args: readonly string[],
  outputFile: string,
  env: Readonly<Record<string, string>> = {},
): Promise<Ended> {
  const file = openSync(outputFile, "w");
  const child = spawn(command, args, {
    env: { ...process.env, ...env },
    stdio: ["ignore", file, file],
    timeout: TIME_LIMIT_MS,
  });
  closeSync(file);
  const [code] = await once(child, "exit");
  return { code, output: readFileSync(outputFile, "utf8") };
}
