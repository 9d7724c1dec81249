import { readFile, stat } from "node:fs/promises";
import { join, resolve } from "node:path";
import type { ReplyTo } from "#shared/bridge";
import type { BackEnd } from "./bridge";
import { extensionOf } from "./files/names";
import type { Platform } from "./platform/platform";

const MAX_EUDC_FONT_BYTES = 32 * 1024 * 1024;

type FontReply = ReplyTo<"eudcBridge.getFont">;

export function serveEudcFont({ platform, handle }: BackEnd): void {
  handle("eudcBridge.getFont", () => readWindowsEudcFontForRenderer(platform));
}

/** The font with the characters that the user has defined on Windows (外字). It is read anew each time and never changed. */
export async function readWindowsEudcFontForRenderer(
  platform: Pick<Platform, "isWindows" | "userRegistryText">,
): Promise<FontReply> {
  for (const filePath of platform.isWindows ? fontPaths(platform) : []) {
    const found = await stat(filePath).catch(() => undefined);
    const isFont = [".tte", ".ttf", ".otf"].includes(extensionOf(filePath));
    if (!isFont || !found?.isFile() || found.size > MAX_EUDC_FONT_BYTES) continue;
    const data = await readFile(filePath).catch(() => undefined);
    if (data === undefined || data.length === 0) continue;
    const dataUrl = `data:font/ttf;base64,${data.toString("base64")}`;
    return { ok: true, available: true, dataUrl, size: data.length, mtimeMs: found.mtimeMs };
  }
  return { ok: false, available: false };
}

/**
 * The rule that makes the font usable as "ZelkoraEUDC"; empty without a font. It names no format, because one that does not
 * fit the file would keep the font out.
 */
export function eudcFontFaceCss(font: FontReply): string {
  if (!font.ok) return "";
  const descriptors = [
    'font-family:"ZelkoraEUDC"',
    `src:url("${font.dataUrl}")`,
    "font-style:normal",
    "font-weight:400",
    "unicode-range:U+E000-F8FF",
    "font-display:block",
  ];
  return `@font-face{${descriptors.join(";")}}`;
}

export function injectEudcFontFaceIntoHtml(html: string, css: string): string {
  if (css === "") return html;
  const place = [/<\/head>/i, /<body/i].map((tag) => html.search(tag)).find((index) => index !== -1) ?? 0;
  return `${html.slice(0, place)}<style id="zelkora-eudc-font">${css}</style>${html.slice(place)}`;
}

/** The text with the values of the variables that stand between percent signs, and without quotes around it. */
function expandWindowsEnvironmentPath(value: string): string {
  const variables = Object.entries(process.env);
  const find = (name: string) => variables.find(([other]) => other.toLowerCase() === name.toLowerCase())?.[1];
  return value
    .trim()
    .replace(/%([^%]+)%/g, (written, name) => find(name) ?? written)
    .replace(/^"(.*)"$/s, "$1")
    .trim();
}

/** The font that the system names first, then where such fonts usually lie. */
function fontPaths({ userRegistryText }: Pick<Platform, "userRegistryText">): string[] {
  const registered = expandWindowsEnvironmentPath(userRegistryText("EUDC\\932", "SystemDefaultEUDCFont"));
  const { WINDIR, SystemRoot, LOCALAPPDATA } = process.env;
  const paths = [join(WINDIR || SystemRoot || "C:\\Windows", "Fonts", "EUDC.TTE")];
  if (registered !== "") paths.unshift(resolve(registered));
  if (LOCALAPPDATA) paths.push(join(LOCALAPPDATA, "Microsoft", "Windows", "Fonts", "EUDC.TTE"));
  return paths;
}
