/*
 * Drives the companion control with real child processes and a real pipe, where the program that
 * runs is Node itself with a small script for the companion. Each test builds its own back end
 * through startBackEnd, asks for the companion as the page would, and compares the states that the
 * page hears. The first test goes through three starts in a fixed order, because the script picks
 * its behaviour by the number of the start. The second uses a script that stays silent and moves
 * the test clock by hand.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { GaijiAppSnapshot } from "#shared/bridge";
import { createBackEndBridge } from "../bridge";
import { createTestPlatform } from "../testing/platform";
import { serveCompanion } from "./control";

/** Stands in for the companion. Each start behaves in another way when it is called to the front. */
const COMPANION = `
  const [start, pipe, token] = process.argv.slice(2).map((argument) => argument.replace(/^--.*=/, ""));
  const connection = require("node:net").connect(pipe);
  const send = (message) => connection.write(JSON.stringify(message) + "\\r\\n");
  connection.on("close", () => process.exit());
  connection.on("data", (data) => {
    const { type } = JSON.parse(data);
    if (type === "shutdown") process.exit(77);
    if (start === "1") {
      const [head, tail] = [Buffer.from('{"type":"error","message":"外'), Buffer.from('字がありません。"}\\n')];
      connection.write(Buffer.concat([head, tail.subarray(0, 1)]), () => connection.write(tail.subarray(1)));
    }
    if (start === "2") {
      send({ type: "closing" });
      connection.end();
    }
  });
  send({ type: "hello", token });
  send({ type: "unknown" });
  send({ type: "ready" });
`;

/**
 * Joins a test platform, a bridge and serveCompanion, and returns the handles a test needs: the
 * platform, the processes started so far, the asking function and the shutdown call.
 */
async function startBackEnd(script: string) {
  const platform = createTestPlatform();
  const bridge = createBackEndBridge();
  const window = await platform.openWindow({
    page: "",
    title: "",
    backgroundColor: "",
    size: { width: 1, height: 1 },
    minimumSize: { width: 1, height: 1 },
    maximized: false,
    bridge: { operations: [], answer: bridge.answer, listens() {} },
    contextMenu: () => [],
  });
  const scriptFile = join(platform.folders.userData, "companion.cjs");
  writeFileSync(scriptFile, script);

  const started: { process: ChildProcess; pipe: string }[] = [];
  const backEnd = { platform, mainWindow: Promise.resolve(window), handle: bridge.handle };
  // Node's own executable is hashed on the spot, so the expected hash fits whichever Node runs the
  // tests.
  const shutdownGaijiAppForZelkoraExit = serveCompanion(backEnd, {
    executablePath: process.execPath,
    sha256: createHash("sha256").update(readFileSync(process.execPath)).digest("hex"),
    start(path, launchArguments) {
      // The count is read before the new process is pushed, so the first start gets "1", the
      // second "2".
      const process = spawn(path, [scriptFile, String(started.length + 1), ...launchArguments], { stdio: "ignore" });
      // The lazy pattern cuts only up to the first equals sign, which leaves the bare pipe path
      // for tests that connect to it themselves.
      started.push({ process, pipe: launchArguments[0]!.replace(/^.*?=/, "") });
      return process;
    },
  });

  // A queue of waiters: each state goes to the oldest one, and a state that comes while nobody
  // waits is dropped.
  const waiting: ((snapshot: GaijiAppSnapshot) => void)[] = [];
  platform.window().listen("gaijiAppBridge.onState", (snapshot) => waiting.shift()?.(snapshot));
  /** The next states that the page hears of, after it has asked for the companion. */
  const activate = async (count: number) => {
    // The waiters must be queued before the question is asked. A state sent while the answer is
    // still pending would otherwise be lost, and the test would hang.
    const heard = Array.from(
      { length: count },
      () => new Promise<GaijiAppSnapshot>((resolve) => waiting.push(resolve)),
    );
    await platform.window().ask("gaijiAppBridge.activate");
    return (await Promise.all(heard)).map(({ state, error }) =>
      error ? `${state} ${error.id} ${error.message}` : state,
    );
  };
  return { platform, started, activate, shutdownGaijiAppForZelkoraExit };
}

test("the companion starts, comes forward, fails, closes, and ends with the program", async () => {
  const { platform, started, activate, shutdownGaijiAppForZelkoraExit } = await startBackEnd(COMPANION);
  expect(await activate(2)).toEqual(["starting", "ready"]);
  // Start 1 cuts its error message after the first byte of 字, so this text comes out whole only if
  // the bytes are joined before they are decoded.
  expect(await activate(1)).toEqual(["idle 1 外字がありません。"]);
  expect(await activate(2)).toEqual(["starting", "ready"]);
  // Start 2 announces its closing and then ends the connection, which gives the two states.
  expect(await activate(2)).toEqual(["closing", "idle"]);
  expect(platform.asked.slice(-3)).toContainEqual(["focus"]);
  expect(await activate(2)).toEqual(["starting", "ready"]);
  // The error and the closing each led to a new start, while calling a ready companion forward
  // started nothing.
  expect(started).toHaveLength(3);

  const { process, pipe } = started[2]!;
  const hello = (token: unknown) => `${JSON.stringify({ type: "hello", token })}\n`;
  // Callers that must be turned away: two wrong tokens, no token, a message without a hello before
  // it, and 16385 characters without a line end.
  for (const text of [
    hello("0".repeat(64)),
    hello("short"),
    hello(undefined),
    '{"type":"ready"}\n',
    "x".repeat(16385),
  ]) {
    // Without resume() nothing would read the socket, and its end and close would not be reported.
    const connection = connect(pipe).resume();
    connection.write(text);
    // The other side has to hang up; a connection that stayed open would keep the test waiting
    // here.
    await once(connection, "close");
  }
  expect(await platform.window().ask("gaijiAppBridge.getState")).toEqual({ state: "ready", error: null });

  shutdownGaijiAppForZelkoraExit();
  // The script exits with 77 only on a shutdown message. A mere loss of the connection would give
  // 0.
  expect(await once(process, "exit")).toEqual([77, null]);
  // After the shutdown a request still gets the last state as its answer, but it starts no fourth
  // process.
  expect(await platform.window().ask("gaijiAppBridge.activate")).toEqual({ state: "ready", error: null });
  expect(started).toHaveLength(3);
});

test("a companion that never answers is ended after half a minute", async () => {
  // The timer keeps the process alive without it ever connecting to the pipe.
  const { platform, started, activate } = await startBackEnd("setInterval(() => {}, 1000)");
  expect(await activate(1)).toEqual(["starting"]);
  // One millisecond before the limit the start still counts as running, and asking again does not
  // launch a second process.
  await platform.clock.turn(29_999);
  expect(await platform.window().ask("gaijiAppBridge.activate")).toEqual({ state: "starting", error: null });
  // The listener is set before the last millisecond, so that the exit cannot slip by unheard.
  const ended = once(started[0]!.process, "exit");
  await platform.clock.turn(1);
  await ended;
  expect(await platform.window().ask("gaijiAppBridge.getState")).toEqual({
    state: "idle",
    error: { id: 1, message: "外字画面の起動完了を確認できませんでした。もう一度お試しください。" },
  });
  expect(started).toHaveLength(1);
});
