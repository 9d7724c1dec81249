import { basename, extname } from "node:path";
import { getSafeTimestamp } from "#shared/timestamp";
import type { FileFilter } from "../platform/platform";

export const PROJECT_EXTENSION = ".zelkora";
export const LEGACY_PROJECT_EXTENSION = ".json";

export const ALL_FILES: FileFilter = { name: "すべてのファイル", extensions: ["*"] };

const ENCRYPTED_MARK = /(_encrypted)+(?=\.zelkora$)/i;

/** For every dialog that opens a saved project. */
export const PROJECT_DATA_FILTERS: readonly FileFilter[] = [
  { name: "ゼルコーラQ4データ", extensions: ["zelkora"] },
  { name: "従来のJSONファイル", extensions: ["json"] },
  ALL_FILES,
];

const HTML_FILTERS: readonly FileFilter[] = [{ name: "HTMLファイル", extensions: ["html", "htm"] }, ALL_FILES];

const SAVE_FILTERS: Readonly<Record<string, readonly FileFilter[]>> = {
  ".doc": [{ name: "Word文書", extensions: ["doc"] }, ALL_FILES],
  ".zelkora": PROJECT_DATA_FILTERS,
  ".json": [{ name: "JSONファイル", extensions: ["json"] }, ALL_FILES],
  ".csv": [{ name: "CSVファイル", extensions: ["csv"] }, ALL_FILES],
  ".html": HTML_FILTERS,
  ".htm": HTML_FILTERS,
};

/** What a save dialog offers for a file with this name. */
export function saveFiltersFor(fileName: string): readonly FileFilter[] {
  return SAVE_FILTERS[extensionOf(fileName)] ?? [ALL_FILES];
}

/** A name without a folder that every file system takes. */
export function sanitizeFileName(name: string | undefined, fallback: string): string {
  const allowed = (name ?? "")
    .replace(/[<>:"/\\|?*]|[^ -\u{10ffff}]/gu, "_")
    .replace(/[. ]+$/, "")
    .trim();
  return allowed === "" ? fallback : allowed;
}

/** The path with the project extension. The extension of older projects is replaced, any other one stays in front. */
export function forceProjectExtension(filePath: string): string {
  const extension = extensionOf(filePath);
  if (extension === PROJECT_EXTENSION) return filePath;
  const stem = extension === LEGACY_PROJECT_EXTENSION ? filePath.slice(0, -extension.length) : filePath;
  return stem + PROJECT_EXTENSION;
}

/**
 * The name under which a project is saved unless the user types another one: that of its file, if it has one. The page's
 * own name says whether the text is encrypted. If it is not, the mark of an encrypted file is left out.
 */
export function proposedProjectName(openPath: string, pageName: string | undefined): string {
  const ownName = forceProjectExtension(sanitizeFileName(pageName, "相続関係図"));
  if (openPath === "") return ownName;
  const openName = basename(forceProjectExtension(openPath));
  if (ENCRYPTED_MARK.test(ownName)) return openName;
  const plainName = openName.replace(ENCRYPTED_MARK, "");
  return plainName.length > PROJECT_EXTENSION.length ? plainName : ownName;
}

/**
 * A path without an extension gets that of the name that was proposed. The end of a date, as in 山田様R6.12.24, is none. Word
 * and Excel open nothing else under the names of their own formats: those give way.
 */
export function ensureExtension(filePath: string, defaultFileName: string): string {
  const extension = extname(defaultFileName);
  const [typed = ""] = /\.[a-z][a-z0-9]{1,4}$/i.exec(filePath) ?? [];
  const isKept = typed !== "" && (!/^\.(doc|xls)x$/i.test(typed) || typed.toLowerCase() === extension);
  return isKept ? filePath : filePath.slice(0, filePath.length - typed.length) + extension;
}

/** Word and spreadsheet programs read Japanese text reliably only behind a byte-order mark. */
export function withBomWhenNeeded(text: string, filePath: string): string {
  const needsMark = [".doc", ".csv"].includes(extensionOf(filePath)) && !text.startsWith("\ufeff");
  return needsMark ? `\ufeff${text}` : text;
}

/** Takes one byte-order mark away. */
export function withoutBom(text: string): string {
  return text.startsWith("\ufeff") ? text.slice(1) : text;
}

/** Local time as YYYYMMDD_HHMMSS_mmm. */
export function safeTimestampForFile(date = new Date()): string {
  return `${getSafeTimestamp(date)}_${String(date.getMilliseconds()).padStart(3, "0")}`;
}

/** In lower case, with its dot; empty for none. */
export function extensionOf(filePath: string): string {
  return extname(filePath).toLowerCase();
}
