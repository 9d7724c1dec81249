import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { claimInstance } from "./instance";
import type { Launch } from "./platform";

const launch: Launch = { commandLine: ["node", "main.js", "山田家.zelkora"], folder: "/home/user" };

function newAddress(): string {
  if (process.platform === "win32") return `\\\\.\\pipe\\zelkora-test-${process.pid}-${Math.random()}`;
  const folder = mkdtempSync(join(tmpdir(), "zelkora-test-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, "instance");
}

test("a later launch hands itself over, until the program has ended", async () => {
  const address = newAddress();
  const heard: Launch[] = [];
  const first = await claimInstance(address, launch, (later) => heard.push(later));
  expect(await claimInstance(address, launch, () => {})).toBeUndefined();
  expect(heard).toEqual([launch]);

  first?.beginEnd();
  const next = claimInstance(address, launch, () => {});
  await first?.release();
  expect(await next).toBeDefined();
  expect(heard).toHaveLength(1);
  await (await next)?.release();
});

test("the place of a program that was killed is taken over", async () => {
  const address = newAddress();
  const script = `require("net").createServer().listen(${JSON.stringify(address)}, () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", script]);

  const instance = await claimInstance(address, launch, () => {});
  expect(instance).toBeDefined();
  await instance?.release();
});
