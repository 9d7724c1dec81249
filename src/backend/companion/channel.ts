import { randomBytes, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import { createServer, type Socket } from "node:net";

const GAIJI_APP_MAX_CONTROL_CHARS = 16 * 1024;

/** Where the companion and this program talk to each other. Only signals pass here, never data of a project. */
export interface ControlChannel {
  /** What the companion must be started with. */
  readonly launchArguments: readonly string[];
  isConnected(): boolean;
  /** Asks the companion to come to the front. False when none is connected. */
  show(): boolean;
  /** Tells the companion to end, and takes no other. */
  shutDown(): void;
}

export interface ChannelListener {
  onMessage(message: ControlMessage): void;
  onDisconnect(): void;
  onError(error: Error): void;
}

export interface ControlMessage {
  readonly type?: unknown;
  readonly message?: unknown;
  readonly token?: unknown;
}

export async function openControlChannel(listener: ChannelListener): Promise<ControlChannel> {
  const pipeName = `\\\\.\\pipe\\zelkora-gaiji-${process.pid}-${randomBytes(8).toString("hex")}`;
  const token = randomBytes(32).toString("hex");
  let companion: Socket | undefined;
  let isShutDown = false;

  const server = createServer((connection) => {
    connection.on("error", () => {});
    if (isShutDown) return void connection.destroy();
    connection.on("close", () => {
      if (connection !== companion) return;
      companion = undefined;
      listener.onDisconnect();
    });
    readMessages(connection, (message) => {
      if (connection === companion) return listener.onMessage(message);
      if (message.type !== "hello" || !isSame(token, message.token)) return void connection.destroy();
      const former = companion;
      companion = connection;
      former?.destroy();
    });
  });
  await once(server.listen(pipeName), "listening");
  server.on("error", listener.onError);

  return {
    launchArguments: [`--zelkora-control-pipe=${pipeName}`, `--zelkora-control-token=${token}`],
    isConnected: () => companion !== undefined,
    show() {
      if (!companion?.writable) return false;
      companion.write(lineOf("show"));
      return true;
    },
    shutDown() {
      isShutDown = true;
      const last = companion;
      companion = undefined;
      last?.end(lineOf("shutdown"));
      server.close();
    },
  };
}

/** One JSON object stands on each line; anything else there counts as an empty one. */
function readMessages(connection: Socket, onMessage: (message: ControlMessage) => void): void {
  let pending = "";
  connection.setEncoding("utf8").on("data", (piece) => {
    pending += piece;
    if (pending.length > GAIJI_APP_MAX_CONTROL_CHARS) return void connection.destroy();
    const lines = pending.split("\n");
    pending = lines.pop() ?? "";
    for (const line of lines) {
      if (line.trim() !== "" && !connection.destroyed) onMessage(parseMessage(line));
    }
  });
}

function parseMessage(line: string): ControlMessage {
  try {
    return Object(JSON.parse(line));
  } catch {
    return {};
  }
}

/** Takes the same time wherever the texts differ. */
function isSame(token: string, given: unknown): boolean {
  const [expected, actual] = [Buffer.from(token), Buffer.from(String(given))];
  return expected.length === actual.length && timingSafeEqual(expected, actual);
}

function lineOf(type: "show" | "shutdown"): string {
  return `${JSON.stringify({ type })}\n`;
}
