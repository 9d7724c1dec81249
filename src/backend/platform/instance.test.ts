/*
 * Tests how programs of one user meet, with real sockets or pipes and several claims inside one
 * process. Each test has a fresh folder, and so a fresh secret and address. The recorded addresses
 * let a test put something else where the program would listen: a killed process or a stranger.
 */
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { claimInstance, type MeetingPlace } from "./instance";
import type { Launch } from "./platform";

const launch: Launch = { commandLine: ["node", "main.js", "山田家.zelkora"], folder: "/home/user" };

/** Tells where a program listened last. */
function newPlace(): MeetingPlace & { readonly addresses: string[] } {
  const folder = mkdtempSync(join(tmpdir(), "zelkora-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const addresses: string[] = [];
  return {
    folder,
    addresses,
    addressOf(name) {
      // On Windows the pipe lies outside the folder. Its name still differs between tests, because
      // it is derived from the secret in that folder.
      addresses.push(process.platform === "win32" ? `\\\\.\\pipe\\zelkora-test-${name}` : join(folder, name));
      return addresses.at(-1)!;
    },
  };
}

test("a later launch hands itself over, until the program has ended", async () => {
  const place = newPlace();
  const heard: Launch[] = [];
  const first = await claimInstance(place, launch, (later) => heard.push(later));
  expect(await claimInstance(place, launch, () => {})).toBeUndefined();
  expect(heard).toEqual([launch]);

  first?.beginEnd();
  // Not awaited here: the first program still listens but hangs up on each connection, so this
  // claim keeps retrying until the release below frees the address.
  const next = claimInstance(place, launch, () => {});
  await first?.release();
  expect(await next).toBeDefined();
  // Still one, so the launch that waited was never handed to the ending program.
  expect(heard).toHaveLength(1);
  await (await next)?.release();
});

test("the place of a program that was killed is taken over", async () => {
  const place = newPlace();
  // This round only makes the secret and records the address that the next claim will use.
  await (await claimInstance(place, launch, () => {}))?.release();
  const address = place.addresses.at(-1);
  // SIGKILL leaves no time to tidy up, so on Linux the socket file stays behind and connecting to
  // it is refused.
  const script = `require("net").createServer().listen(${JSON.stringify(address)}, () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", script]);

  const instance = await claimInstance(place, launch, () => {});
  expect(instance).toBeDefined();
  await instance?.release();
});

test("who does not know the secret hears of no file, and the program listens under a new name", async () => {
  const place = newPlace();
  await (await claimInstance(place, launch, () => {}))?.release();
  const [address = ""] = place.addresses;
  let heard = "";
  const stranger = createServer((connection) => {
    connection.on("error", () => {});
    connection.on("data", (part) => {
      heard += part;
      // The word that means success, but sent without the proof that must come first. The claim
      // must take it for a stranger's answer.
      connection.write("received\n");
    });
  });
  await once(stranger.listen(address), "listening");

  const files: Launch[] = [];
  const instance = await claimInstance(place, launch, (later) => files.push(later));
  // The first claim has replaced the secret, so this one reads the new secret, finds the new
  // address and hands over its launch there.
  expect(await claimInstance(place, launch, () => {})).toBeUndefined();
  expect(files).toEqual([launch]);
  expect(place.addresses.at(-1)).not.toBe(address);
  // One line of hex digits is the random question; a launch would have added a line of JSON.
  expect(heard).toMatch(/^[0-9a-f]+\n$/);
  await instance?.release();
  stranger.close();
});
