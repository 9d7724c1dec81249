import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import puppeteer, { type Browser, type Page } from "puppeteer-core";
import { errorText } from "#shared/errors";
import { isRecord } from "#shared/fields";
import { findBrowser } from "./browser-places.mjs";

export interface BrowserOptions {
  readonly headless: boolean;
  /** The folder of a lasting profile. None: a new one that goes with the browser. */
  readonly profile?: string;
  readonly args?: readonly string[];
}

/** Starts the browser of this computer without a way to any network. */
export async function launchBrowser({ headless, profile, args = [] }: BrowserOptions): Promise<Browser> {
  const executablePath = findBrowser();
  if (executablePath === undefined) {
    throw new Error("画面を表示するブラウザー（Microsoft Edge、Google Chrome、Chromium のいずれか）が見つかりません。");
  }
  if (profile !== undefined) {
    writePreferences(profile);
    keepNoSession(profile);
  }
  try {
    return await puppeteer.launch({
      executablePath,
      headless,
      pipe: true,
      defaultViewport: null,
      protocolTimeout: 0,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      ignoreDefaultArgs: true,
      args: [
        ...FLAGS,
        ...NO_NETWORK,
        ...(process.getuid?.() === 0 ? AS_ROOT : []),
        ...(headless ? ["--headless=new", "--hide-scrollbars", "--mute-audio"] : []),
        // Without a window of the program the browser would begin with its start page, which lies in the network.
        ...(profile === undefined ? ["about:blank"] : [`--user-data-dir=${profile}`]),
        ...args,
      ],
      // A report of a crash holds parts of the memory. A browser that believes itself unattended sends none.
      env: { ...process.env, LANGUAGE: "ja", CHROME_HEADLESS: "1" },
    });
  } catch (error) {
    throw new Error(`ブラウザーを起動できませんでした。\n${errorText(error)}`);
  }
}

/** Shows an HTML file. Nothing else can be read from there: no other file, no address. */
export async function openOnly(page: Page, htmlFile: string): Promise<void> {
  const session = await page.createCDPSession();
  session.on("Fetch.requestPaused", ({ requestId, request, resourceType }) => {
    // An aborted navigation leaves the page as it is; any other error would show in its place.
    const errorReason = resourceType === "Document" ? "Aborted" : "BlockedByClient";
    const decision = isAddressOf(htmlFile, request.url)
      ? session.send("Fetch.continueRequest", { requestId })
      : session.send("Fetch.failRequest", { requestId, errorReason });
    decision.catch(() => {}); // The page is gone, and its request with it.
  });
  await session.send("Fetch.enable", { patterns: [{ urlPattern: "file:*" }, { urlPattern: "http*" }] });
  await page.goto(pathToFileURL(htmlFile).href, { waitUntil: "domcontentloaded", timeout: 0 });
}

/** The browser writes some letters of an address in another way than Node.js does. */
function isAddressOf(file: string, address: string): boolean {
  try {
    return fileURLToPath(address) === resolve(file);
  } catch {
    return false;
  }
}

const FLAGS = [
  "--lang=ja",
  "--accept-lang=ja",
  "--disable-gpu",
  // A page that stays as fast when another window lies over it.
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  "--disable-renderer-backgrounding",
  // A window that shows nothing but the page.
  "--no-first-run",
  "--no-default-browser-check",
  "--hide-crash-restore-bubble",
  "--disable-search-engine-choice-screen",
  "--disable-extensions",
  "--disable-default-apps",
  "--password-store=basic",
  // Nothing that the browser sends, or writes down to send it.
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  "--disable-quic",
  "--disable-breakpad",
  "--disable-crash-reporter",
  "--metrics-recording-only",
  "--no-pings",
  "--disable-domain-reliability",
  "--disable-features=Translate,MediaRouter,OptimizationHints,NetworkTimeServiceQuerying",
  // Updates and accounts are asked for all the same, at a port to which the browser itself never connects.
  "--component-updater=url-source=http://127.0.0.1:1/",
  "--apps-gallery-update-url=http://127.0.0.1:1/",
  "--gaia-url=http://127.0.0.1:1/",
  // The frame that hears close requests gets a process of its own.
  "--enable-features=IsolateSandboxedIframes",
];

/** A proxy that never answers, also for this computer's own addresses, and no names. */
const NO_NETWORK = [
  "--proxy-server=127.0.0.1:9",
  "--proxy-bypass-list=<-loopback>",
  "--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1",
  "--webrtc-ip-handling-policy=disable_non_proxied_udp",
  "--force-webrtc-ip-handling-policy=disable_non_proxied_udp",
];

/** The browser refuses its sandbox to root, and says so in a bar above the page unless it is told that this is a test. */
const AS_ROOT = ["--no-sandbox", "--test-type"];

/** Names and passwords that are typed into the program must not be kept by the browser. */
const PREFERENCES = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  translate: { enabled: false },
};

function writePreferences(profile: string): void {
  const file = join(profile, "Default", "Preferences");
  let existing: Record<string, unknown> = {};
  try {
    existing = JSON.parse(readFileSync(file, "utf8"));
  } catch {
    mkdirSync(join(profile, "Default"), { recursive: true });
  }
  writeFileSync(file, JSON.stringify(merge(existing, PREFERENCES)));
}

/** To reopen its pages, the browser would write down what the user types. Files in the place of its folders prevent that. */
function keepNoSession(profile: string): void {
  for (const name of ["Sessions", "Sessions_Encrypted"]) {
    const path = join(profile, "Default", name);
    rmSync(path, { recursive: true, force: true });
    writeFileSync(path, "");
  }
}

function merge(target: Readonly<Record<string, unknown>>, source: Readonly<Record<string, unknown>>) {
  const merged: Record<string, unknown> = { ...target };
  for (const [key, value] of Object.entries(source)) {
    merged[key] = isRecord(value) ? merge(isRecord(merged[key]) ? merged[key] : {}, value) : value;
  }
  return merged;
}
