import { type Program, startProgram } from "../start";
import type { TestPlatform } from "./platform";

/** Starts the program as a user does who opens no file with it. */
export function startTestProgram(platform: TestPlatform): Promise<Program | undefined> {
  return startProgram(platform, { launch: { commandLine: ["q4"], folder: "." }, page: "index.html" });
}
