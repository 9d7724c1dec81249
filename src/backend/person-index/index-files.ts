/*
 * Registers three bridge handlers: group export, group import and CSV export. The exports load the
 * index and pick out their data before they ask for a path, and write only once a path is chosen.
 * The import reads the file and, if needed, decrypts it before it enters changePersonIndex, so the
 * callback there needs only the finished bundle. A dialog left without a choice ends each handler
 * with the canceled reply.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { BackEnd } from "../bridge";
import { atomicWriteFile } from "../files/atomic";
import { canceled, chooseSavePath, showOpenDialog } from "../files/dialogs";
import { ALL_FILES, ensureExtension, safeTimestampForFile, sanitizeFileName, withoutBom } from "../files/names";
import type { FileFilter } from "../platform/platform";
import { createExportBundle, markExported, type PersonIndexExportBundle } from "./bundle";
import { decryptExportBundle, encryptExportBundle, isEncryptedExport } from "./bundle-password";
import { personIndexCsv } from "./csv";
import { importBundle } from "./import-bundle";
import { filterPersonIndexRecords } from "./search";
import type { PersonIndexStore } from "./store";

const BUNDLE_FILTERS: readonly FileFilter[] = [{ name: "案件情報ファイル", extensions: ["json"] }, ALL_FILES];
const CSV_FILTERS: readonly FileFilter[] = [{ name: "CSVファイル", extensions: ["csv"] }, ALL_FILES];

/** Carries groups of cases to other users and back, and gives search results to spreadsheet programs. */
export function serveIndexFiles(backEnd: BackEnd, { loadPersonIndex, changePersonIndex }: PersonIndexStore): void {
  const { platform, handle } = backEnd;
  const { clock, folders } = platform;
  // The || also falls back to the home folder when the documents folder is an empty text.
  const documentsFolder = () => folders.documents || folders.home;
  const timeNow = () => new Date(clock.now()).toISOString();

  /** The name gets the time and the extension. */
  const askWhereToSave = async (title: string, name: string, extension: string, filters: readonly FileFilter[]) => {
    // The clock is read here, not when the request came in, so the name carries the moment the
    // dialog opens.
    const fileName = sanitizeFileName(`${name}_${safeTimestampForFile(new Date(clock.now()))}${extension}`, "");
    const dialog = { title, path: join(documentsFolder(), fileName), filters };
    // Undefined when no path was chosen; both callers answer that with canceled.
    return (await chooseSavePath(backEnd, dialog, (chosenPath) => ensureExtension(chosenPath, fileName)))?.filePath;
  };

  handle("personIndexBridge.exportGroup", async (request) => {
    // The bundle is fixed before the dialog opens: what the index gains while the user picks a
    // path is not in the file.
    const bundle = createExportBundle(await loadPersonIndex(), request, timeNow());
    const { caseCount, recordCount } = bundle;
    if (caseCount === 0) throw new Error("保存する案件がありません。");
    const filePath = await askWhereToSave("グループ情報の保存", `案件情報_${labelOf(bundle)}`, ".json", BUNDLE_FILTERS);
    if (filePath === undefined) return canceled;

    // Without a password content stays the very same object as bundle; the reply below tells by
    // that identity whether the file was encrypted.
    const content = request.password ? await encryptExportBundle(bundle, request.password, timeNow()) : bundle;
    await atomicWriteFile(filePath, JSON.stringify(content, null, 2));
    const reply = { ok: true, filePath, caseCount, recordCount, encrypted: content !== bundle } as const;
    // An export of everything leaves the export times of the cases alone, so the index is not
    // changed.
    if (bundle.scope === "all") return reply;
    // Comes after the write: if writing throws, no case is marked as exported.
    return changePersonIndex("person-index-export-group", (index, save) => ({
      index: markExported(index, bundle, save),
      reply,
    }));
  });

  const askWhatToImport = () =>
    showOpenDialog(backEnd, { title: "グループ情報の読込", path: documentsFolder(), filters: BUNDLE_FILTERS });
  handle("personIndexBridge.importGroup", async ({ filePath: knownPath, password = "", confirmReplace }) => {
    // PASSWORD_REQUIRED and WILL_REPLACE send the path back, so the page can repeat the request
    // with it and no second dialog opens.
    const filePath = knownPath || (await askWhatToImport());
    if (filePath === "") return canceled;
    const content = await readJson(filePath);
    const isEncrypted = isEncryptedExport(content);
    if (isEncrypted && password === "") return { ok: false, code: "PASSWORD_REQUIRED", filePath };
    const bundle = isEncrypted ? await decryptExportBundle(content, password) : content;
    return changePersonIndex("person-index-import-group", (index, save) =>
      importBundle(index, bundle, { filePath, confirmReplace }, save),
    );
  });

  handle("personIndexBridge.exportCsv", async ({ query, field }) => {
    // Takes all matches, not the slice of at most 100 that the search list gives.
    const records = filterPersonIndexRecords(await loadPersonIndex(), query, field);
    const filePath = await askWhereToSave("案件情報の検索結果をCSVへ出力", "案件情報", ".csv", CSV_FILTERS);
    if (filePath === undefined) return canceled;
    await atomicWriteFile(filePath, personIndexCsv(records), { isRepeated: true });
    return { ok: true, filePath, count: records.length };
  });
}

function labelOf({ scope, fiscalYear, groupName }: PersonIndexExportBundle): string {
  if (scope === "all") return "全件";
  // Year 2024 without a name gives 2024年度_グループ名なし.
  return `${fiscalYear === "" ? "年度なし" : `${fiscalYear}年度`}_${groupName || "グループ名なし"}`;
}

/** Undefined when the file holds something else. */
async function readJson(filePath: string): Promise<unknown> {
  // Stands outside the try: a file that cannot be read rejects, and only text that is not JSON
  // becomes undefined. JSON.parse would refuse a leading byte order mark.
  const text = withoutBom(await readFile(filePath, "utf8"));
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
