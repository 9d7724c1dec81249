/*
 * Connects the person index to the bridge. Every handler works on the one store made here: reading
 * requests load the index and answer from it, while changes go through `changePersonIndex`, which
 * hands an operation the index and a `save`. Group files and CSV are served by `serveIndexFiles`
 * on the same store. Requests that open something in the system turn its error text into a reply.
 */
import { access } from "node:fs/promises";
import { basename, resolve } from "node:path";
import type { Request, RequestName } from "#shared/bridge";
import type { BackEnd } from "../bridge";
import type { Question } from "../platform/platform";
import type { ProtectedFiles } from "../protection/envelope";
import { ensureProtectionDirectories, getPersonIndexDirectory } from "../protection/folders";
import type { ProtectionKeys } from "../protection/key";
import { collectPersonIndexCases } from "./cases";
import type { PersonIndexData } from "./document";
import { serveIndexFiles } from "./index-files";
import { listCases, listGroups, listProgress, search } from "./lists";
import {
  deleteCase,
  deleteGroup,
  deleteRecord,
  type Outcome,
  registerCase,
  type Save,
  updateCaseMemo,
  updateGlobalMemo,
} from "./operations";
import { createPersonIndexStore } from "./store";

/** Keeps the persons of all registered projects, so that the user finds them across projects. */
export function servePersonIndex(backEnd: BackEnd, keys: ProtectionKeys, files: ProtectedFiles): void {
  const { platform, projects, mainWindow, handle } = backEnd;
  // The window is awaited only when the question is needed, so the handlers can be set up before
  // there is one.
  const store = createPersonIndexStore(platform, files, async (indexPath) =>
    (await mainWindow).confirm({
      title: "案件情報を読み取れません",
      message: [
        "案件情報は以前の保護鍵で暗号化されているため、今は読み取れません。",
        "新しい案件情報を始めますか？ 以前の案件情報は、別の名前で同じ場所に残します。",
        `以前の案件情報：${indexPath}`,
        `以前の保護鍵：${keys.replacedKeyPath()}`,
      ].join("\n"),
      confirm: "はい",
      cancel: "いいえ",
    }),
  );
  const { filePath, loadPersonIndex, changePersonIndex } = store;
  const directory = getPersonIndexDirectory(platform);

  handle("personIndexBridge.getStatus", async () => {
    const index = await loadPersonIndex();
    return {
      ok: true,
      count: index.records.size,
      caseCount: collectPersonIndexCases(index).length,
      updatedAt: index.updatedAt,
      filePath,
      directory,
      currentProjectPath: projects.currentProjectPath(),
    };
  });
  handle("personIndexBridge.search", async (request) => ({ ok: true, ...search(await loadPersonIndex(), request) }));
  handle("personIndexBridge.listCases", async (request) => ({
    ok: true,
    ...listCases(await loadPersonIndex(), request),
  }));
  handle("personIndexBridge.listGroups", async () => ({ ok: true, ...listGroups(await loadPersonIndex()) }));
  handle("personIndexBridge.listProgress", async () => ({ ok: true, ...listProgress(await loadPersonIndex()) }));

  // The name fixes the types of the request and of the outcome, so an operation that belongs to
  // another request does not compile.
  const handleChange = <Name extends RequestName>(
    name: Name,
    reason: string,
    operation: (index: PersonIndexData, request: Request<Name>, save: Save) => Outcome<Name>,
  ) => handle(name, (request) => changePersonIndex(reason, (index, save) => operation(index, request, save)));
  handleChange("personIndexBridge.registerCase", "person-index-register", (index, request, save) => {
    // `||` also replaces an empty path, which `??` would keep. The name is taken from the path
    // that results; with no path at all both stay empty.
    const sourceFilePath = request.sourceFilePath || projects.currentProjectPath();
    const sourceFileName = request.sourceFileName || basename(sourceFilePath);
    return registerCase(index, { ...request, sourceFilePath, sourceFileName }, save);
  });
  handleChange("personIndexBridge.deleteRecord", "person-index-delete-record", deleteRecord);
  handleChange("personIndexBridge.deleteCase", "person-index-delete-case", deleteCase);
  handleChange("personIndexBridge.deleteGroup", "person-index-delete-group", deleteGroup);
  handleChange("personIndexBridge.updateCaseMemo", "person-index-case-memo", updateCaseMemo);
  handleChange("personIndexBridge.updateGlobalMemo", "person-index-global-memo", updateGlobalMemo);

  serveIndexFiles(backEnd, store);

  handle("personIndexBridge.revealStorage", async () => {
    // The folder may not be there before the first save, and it has to exist to be opened.
    await ensureProtectionDirectories(platform);
    const error = await platform.openPath(directory);
    return error === "" ? { ok: true, error, path: directory } : { ok: false, error, path: directory };
  });
  handle("personIndexBridge.revealSource", async ({ filePath: sourcePath }) => {
    const computer = otherComputerOf(sourcePath);
    // This has to come before `existingPath`, which already touches the path. A refusal is no
    // failure, so its error is empty.
    if (computer !== "" && !(await (await mainWindow).confirm(connectionQuestion(computer)))) {
      return { ok: false, error: "" };
    }
    const path = await existingPath(sourcePath);
    // The thrown text reaches the user as the `error` of a failed reply.
    if (path === "") throw new Error(SOURCE_NOT_FOUND);
    const error = await platform.showInFolder(path);
    return error === "" ? { ok: true, filePath: path } : { ok: false, error };
  });
}

const SOURCE_NOT_FOUND = [
  "元の案件ファイルが見つかりません。",
  "移動または削除された可能性があります。",
  "案件を開いて「案件情報登録」をやり直すと、保存場所が更新されます。",
].join("\n");

/**
 * The computer that a path leads to; empty for this one. Already a look at such a path makes Windows log in there, and an
 * imported record can name any. Drives that are connected have letters.
 */
function otherComputerOf(filePath: string): string {
  // Two slashes of either kind at the start lead to another computer, unless a device prefix and a
  // drive letter follow, as in `\\?\C:\`.
  if (!/^[\\/]{2}/.test(filePath) || /^[\\/]{2}[?.][\\/][a-z]:/i.test(filePath)) return "";
  // From `\\?\UNC\server\share\a` the first step leaves `server\share\a`, and the second `server`.
  // If nothing is left, the whole path stands for the name: an empty result would mean this
  // computer, and the question would be skipped.
  return filePath.replace(/^[\\/]{2}([?.][\\/](UNC[\\/])?)?/i, "").replace(/[\\/].*/s, "") || filePath;
}

function connectionQuestion(computer: string): Question {
  return {
    title: "別のコンピューターに接続しますか？",
    message: [
      `元の案件ファイルは、別のコンピューター「${computer}」にあります。`,
      "表示すると、このコンピューターの利用者として接続します。",
      "心当たりのない名前のときは「いいえ」を選んでください。",
    ].join("\n"),
    confirm: "はい",
    cancel: "いいえ",
  };
}

/** The absolute path of a file that is there, otherwise the empty text. */
async function existingPath(filePath: string): Promise<string> {
  // `resolve` turns an empty path into the working folder, which exists and would be shown.
  if (!filePath) return "";
  const path = resolve(filePath);
  // Any failure counts as not there, also a file that may not be accessed.
  return access(path).then(
    () => path,
    () => "",
  );
}
