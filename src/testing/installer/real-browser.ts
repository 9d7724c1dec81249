import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { type AddressInfo, createServer, type Socket } from "node:net";
import type { Readable, Writable } from "node:stream";
import puppeteer, { type Page } from "puppeteer-core";
import { findBrowser } from "../../backend/platform/browser-places.mjs";
import { eventually } from "../eventually";

/** Under Wine everything takes several times as long. */
const START_LIMIT_MS = 600_000;

/** Does what the stand-in for the browser is told under Wine. `driveC` is the folder with the files of Wine's drive C. */
export async function serveRealBrowser(driveC: string, display: string) {
  const toHere = (text: string) => text.replaceAll("file:///C:/", `file://${driveC}/`);
  const toWine = (text: string) => text.replaceAll(`file://${driveC}/`, "file:///C:/");
  const PROFILE = "--user-data-dir=";
  let profile = "";

  const start = (args: readonly string[], connection: Socket) => {
    const others = args.filter((argument) => !argument.startsWith(PROFILE)).map(toHere);
    const profileOnC = args.find((argument) => argument.startsWith(PROFILE))!.slice(`${PROFILE}C:`.length);
    profile = driveC + profileOnC.replaceAll("\\", "/");
    const browser = spawn(
      findBrowser()!,
      [...others, `${PROFILE}${profile}`, "--no-sandbox", "--test-type", "--remote-debugging-port=0"],
      { env: { ...process.env, DISPLAY: display }, stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] },
    );
    const [input, output] = browser.stdio.slice(3) as [Writable, Readable];
    input.on("error", () => {}); // The browser has ended.
    browser.on("exit", () => connection.end());
    connection.on("close", () => browser.kill());
    onMessage(output, (message) => connection.write(`${toWine(message)}\0`));
    return (message: string) => void input.write(`${toHere(message)}\0`);
  };

  const server = createServer((connection) => {
    let tellBrowser: ((message: string) => void) | undefined;
    connection.on("error", () => {}); // The program was ended.
    onMessage(connection, (message) => {
      if (tellBrowser === undefined) tellBrowser = start(JSON.parse(message), connection);
      else tellBrowser(message);
    });
  });
  await once(server.listen(0, "127.0.0.1"), "listening");

  return {
    /** For the stand-in. */
    port: (server.address() as AddressInfo).port,
    /** The page of the program that was started last, when it shows its chart. */
    async page(): Promise<Page> {
      const browser = await eventually(() => {
        const [port] = readFileSync(`${profile}/DevToolsActivePort`, "utf8").split("\n");
        return puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null });
      }, START_LIMIT_MS);
      return eventually(async () => {
        for (const page of await browser.pages()) if (await page.$("#mainCanvas > .person")) return page;
        throw new Error("No window shows a chart.");
      }, START_LIMIT_MS);
    },
  };
}

/** A zero byte ends each message. */
function onMessage(stream: Readable, take: (message: string) => void): void {
  let rest = "";
  stream.setEncoding("utf8").on("data", (part: string) => {
    const messages = (rest + part).split("\0");
    rest = messages.pop()!;
    messages.forEach(take);
  });
}
