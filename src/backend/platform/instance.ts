import { createHmac, randomBytes } from "node:crypto";
import { once } from "node:events";
import { linkSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createConnection, createServer, type Socket } from "node:net";
import { join } from "node:path";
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

/** Where the programs of one user find each other. */
export interface MeetingPlace {
  /** The user's own folder. It holds the secret that they share. */
  readonly folder: string;
  /** Where a program listens. Other users can read the name, but only once somebody listens there. */
  addressOf(name: string): string;
}

const SECRET_FILE_NAME = "instance.secret";

/**
 * Makes this program the one that listens. If another one does, that gets `launch`, and nothing comes back. A program that
 * is about to end takes no launch: this one waits until it is gone, and then takes its place. Whoever listens there without
 * knowing the secret hears of no launch, and this program listens under a new name.
 */
export async function claimInstance(
  { folder, addressOf }: MeetingPlace,
  launch: Launch,
  onLaterLaunch: (launch: Launch) => void,
): Promise<Instance | undefined> {
  const limit = Date.now() + END_LIMIT_MS;
  while (Date.now() < limit) {
    const secret = sharedSecret(folder);
    const address = addressOf(proofOf(secret, "address"));
    const answer = await send(address, secret, launch);
    if (answer === "received") return undefined;
    if (answer === "silence") break;
    if (answer === "ending") {
      await delay(RETRY_AFTER_MS);
      continue;
    }
    if (answer === "stranger") rmSync(join(folder, SECRET_FILE_NAME), { force: true });
    if (answer === "killed") rmSync(address, { force: true });
    const instance = answer === "stranger" ? undefined : await listen(address, secret, onLaterLaunch);
    if (instance !== undefined) return instance;
  }
  throw new Error("実行中のゼルコーラQ4が応答しません。");
}

/** The first program that asks makes it. It lasts, so that two programs that start at once meet at one address. */
function sharedSecret(folder: string): string {
  const file = join(folder, SECRET_FILE_NAME);
  const known = readSecret(file);
  if (known !== "") return known;
  const secret = randomBytes(32).toString("hex");
  const temporary = `${file}.${process.pid}`;
  writeFileSync(temporary, secret, { mode: 0o600 });
  try {
    linkSync(temporary, file);
  } catch {
    // Another program was faster, or half a file lies there.
    if (readSecret(file) === "") renameSync(temporary, file);
  }
  rmSync(temporary, { force: true });
  return readSecret(file);
}

function readSecret(file: string): string {
  try {
    return /^[0-9a-f]{64}$/.exec(readFileSync(file, "utf8"))?.[0] ?? "";
  } catch {
    return "";
  }
}

/** Shows that its maker knows the secret, and tells nothing of it. */
function proofOf(secret: string, question: string): string {
  return createHmac("sha256", secret).update(question).digest("hex");
}

/** Gives nothing when the address is taken. */
async function listen(
  address: string,
  secret: string,
  onLaunch: (launch: Launch) => void,
): Promise<Instance | undefined> {
  let isEnding = false;
  const server = createServer((connection) => {
    connection.on("error", () => {});
    if (isEnding) return void connection.end();
    onLine(connection, (line) => {
      if (!line.startsWith("{")) return void connection.write(`${proofOf(secret, `answer ${line}`)}\n`);
      connection.end("received\n");
      onLaunch(JSON.parse(line));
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

/**
 * "nobody": no program has listened there. "killed": one has, and left its socket. "stranger": who listens there does not
 * know the secret.
 */
type Answer = "received" | "ending" | "silence" | "nobody" | "killed" | "stranger";

function send(address: string, secret: string, launch: Launch): Promise<Answer> {
  const answers: Readonly<Record<string, Answer>> = { ENOENT: "nobody", ECONNREFUSED: "killed" };
  const question = randomBytes(32).toString("hex");
  return new Promise((resolve) => {
    const finish = (answer: Answer) => {
      resolve(answer);
      connection.destroy();
    };
    const connection = createConnection(address, () => connection.write(`${question}\n`));
    connection.setTimeout(ANSWER_LIMIT_MS, () => finish("silence"));
    let isKnown = false;
    onLine(connection, (line) => {
      if (isKnown) return finish("received");
      isKnown = line === proofOf(secret, `answer ${question}`);
      if (isKnown) connection.write(`${JSON.stringify(launch)}\n`);
      else finish("stranger");
    });
    connection.on("error", (error) => resolve(answers[codeOf(error) ?? ""] ?? "ending"));
    connection.on("close", () => resolve("ending"));
  });
}

function onLine(connection: Socket, hear: (line: string) => void): void {
  let received = "";
  connection.setEncoding("utf8").on("data", (part) => {
    const lines = (received + part).split("\n");
    received = lines.pop() ?? "";
    for (const line of lines) hear(line);
  });
}

function codeOf(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException).code;
}
