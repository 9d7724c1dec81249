import { once } from "node:events";
import { rmSync } from "node:fs";
import { createConnection, createServer } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import type { Launch } from "./platform";

export interface Instance {
  /** Later launches wait from now on, until this program is gone. */
  beginEnd(): void;
  release(): Promise<void>;
}

const ANSWER_LIMIT_MS = 10_000;
/** Longer than a program takes to end that waits for its page, its files and its browser. */
const END_LIMIT_MS = 30_000;
const RETRY_AFTER_MS = 100;

/**
 * Makes this program the one that listens at `address`. If another one does, that gets `launch`, and nothing comes back.
 * A program that is about to end takes no launch: this one waits until it is gone, and then takes its place.
 */
export async function claimInstance(
  address: string,
  launch: Launch,
  onLaterLaunch: (launch: Launch) => void,
): Promise<Instance | undefined> {
  const limit = Date.now() + END_LIMIT_MS;
  while (Date.now() < limit) {
    const answer = await send(address, launch);
    if (answer === "received") return undefined;
    if (answer === "silence") break;
    if (answer === "ending") {
      await delay(RETRY_AFTER_MS);
      continue;
    }
    if (answer === "killed") rmSync(address, { force: true });
    const instance = await listen(address, onLaterLaunch);
    if (instance !== undefined) return instance;
  }
  throw new Error("実行中のゼルコーラQ4が応答しません。");
}

/** Gives nothing when the address is taken. */
async function listen(address: string, onLaunch: (launch: Launch) => void): Promise<Instance | undefined> {
  let isEnding = false;
  const server = createServer((connection) => {
    connection.on("error", () => {});
    if (isEnding) return void connection.end();
    let received = "";
    connection.setEncoding("utf8").on("data", (part) => {
      received += part;
      if (!received.endsWith("\n")) return;
      connection.end("received");
      onLaunch(JSON.parse(received));
    });
  });
  try {
    await once(server.listen(address), "listening");
  } catch (error) {
    if (codeOf(error) === "EADDRINUSE") return undefined;
    throw error;
  }
  server.unref();
  return {
    beginEnd() {
      isEnding = true;
    },
    release: () => new Promise((resolve) => server.close(() => resolve())),
  };
}

/** "nobody": no program has listened there. "killed": one has, and left its socket. */
type Answer = "received" | "ending" | "silence" | "nobody" | "killed";

function send(address: string, launch: Launch): Promise<Answer> {
  const answers: Readonly<Record<string, Answer>> = { ENOENT: "nobody", ECONNREFUSED: "killed" };
  return new Promise((resolve) => {
    const connection = createConnection(address, () => connection.write(`${JSON.stringify(launch)}\n`));
    connection.setTimeout(ANSWER_LIMIT_MS, () => {
      resolve("silence");
      connection.destroy();
    });
    connection.on("data", () => {
      resolve("received");
      connection.destroy();
    });
    connection.on("error", (error) => resolve(answers[codeOf(error) ?? ""] ?? "ending"));
    connection.on("close", () => resolve("ending"));
  });
}

function codeOf(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException).code;
}
