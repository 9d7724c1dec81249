/*
 * Runs Biome's fixes and hands on its exit status, or 1 without one.
 */
import { spawnSync } from "node:child_process";

export default function format() {
  process.exitCode = spawnSync("biome check --write", { shell: true, stdio: "inherit" }).status ?? 1;
}
