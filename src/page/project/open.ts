import { command } from "../base/commands";
import { isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { isHeavyOperationActive, waitForHeavyWorkToFinish } from "../base/heavy-operations";
import { showConfirm } from "../base/messages";
import { showLoadCompletedNotice } from "../base/notice";
import {
  hideLoadProcessingWindow,
  showLoadProcessingWindow,
  updateLoadProcessingWindow,
  waitForLoadProcessingPaint,
} from "../base/progress-window";
import { checkAppState } from "../document/project-file";
import { startDocument } from "../document/start";
import { scheduleProtectedAutoSave } from "./autosave";
import { OPEN_JSON_BROWSER_FALLBACK, onFileChosen, openJsonTextSmart } from "./files";
import { parseLoadedStateFromText } from "./parse";
import { formatProtectionDate } from "./protection-date";
import { attempt, ifQueueIsFree, inQueue } from "./queue";
import { currentProjectPath, hasUnsavedChanges, type Origin, replaceProject } from "./session";

/** The buttons 新規 and 読込, and the file input that a page without a back end has in place of the system's dialog. */
export function installOpening(): void {
  command("newFileBtn", startNewProject);
  const input = byId("loadFileInput", HTMLInputElement);
  command("loadFileBtn", () => openProject(input));
  onFileChosen(input, openChosenFile);
}

/**
 * Opens a file that comes from outside, such as one that was double-clicked. It waits for its turn, and the chart is
 * replaced without a question. Gives whether it was.
 */
export async function loadProjectFromAssociatedPath(filePath: string): Promise<boolean> {
  let isOpened = false;
  await inQueue(() =>
    attempt("ファイルを開けませんでした。", async () => {
      // Who starts the program again with its open project wants to see it, not an older state of it, and goes on in its
      // open dialog.
      if (isSameFile(filePath, currentProjectPath()) && (hasUnsavedChanges() || isDialogOpen())) return;
      const reply = await window.fileBridge?.readProjectPath?.(filePath);
      if (!reply?.ok) throw new Error(reply?.error || "ファイルを開けませんでした。");
      const value = await parseLoadedStateFromText(reply.text);
      await exchange(value, { kind: "file", ...reply }, [
        "ゼルコーラを開いています。",
        "人物カード、用紙設定、関係線を復元しています。",
      ]);
      isOpened = true;
      await finish();
    }),
  );
  return isOpened;
}

/** Brings a kept copy back. `closeList` is called once it is there: after a failure the user can choose another one. */
export function restoreProtectedRecoveryPoint(id: string, closeList: () => void): Promise<void> {
  const road = async () => {
    showLoadProcessingWindow(
      "復元データを読み込んでいます。",
      "暗号化された自動保存・バックアップを安全に復号しています。",
    );
    await waitForLoadProcessingPaint();
    // The exchange keeps the open chart, perhaps in the place of this very copy: by then it has been read.
    const reply = await window.protectionBridge?.readRecoveryPoint?.(id);
    if (!reply?.ok) throw new Error(reply?.error || "復元データを読み込めませんでした。");
    const value = await parseLoadedStateFromText(reply.text);
    await exchange(value, { kind: "recoveryPoint", savedAt: reply.savedAt }, [
      "復元しています。",
      "人物カード、用紙設定、関係線を復元しています。",
    ]);
    scheduleProtectedAutoSave("recovery-restored");
    closeList();
    await finish(`復元しました。\n復元時点：${formatProtectionDate(reply.savedAt)}`);
  };
  return ifQueueIsFree(() => attempt("復元に失敗しました。", road, "復元"));
}

function startNewProject(): Promise<void> {
  return ifQueueIsFree(async () => {
    const isAgreed = await showConfirm("現在の内容を消して新規状態にします。よろしいですか？");
    if (isAgreed) await replaceProject(startDocument, { kind: "blank" });
  });
}

function openProject(input: HTMLInputElement): Promise<void> {
  return ifQueueIsFree(() =>
    attempt("読込に失敗しました。", async () => {
      const file = await openJsonTextSmart();
      if (file === OPEN_JSON_BROWSER_FALLBACK) input.click();
      else if (file !== null) await openText(file.text, { kind: "file", ...file });
    }),
  );
}

function openChosenFile(file: File): Promise<void> {
  return inQueue(() =>
    attempt("読込に失敗しました。", async () => {
      showLoadProcessingWindow("ファイルを読み込んでいます。", "保存データをメモリへ読み込んでいます。");
      await waitForLoadProcessingPaint();
      const text = await file.text();
      updateLoadProcessingWindow("保存データを解析しています。", "JSONデータの形式を確認しています。");
      await waitForLoadProcessingPaint();
      await openText(text, { kind: "file", filePath: "" });
    }),
  );
}

async function openText(text: string, origin: Origin): Promise<void> {
  const value = await parseLoadedStateFromText(text);
  await exchange(value, origin, [
    "保存データを復元しています。",
    "人物カード、用紙設定、関係線をまとめて復元しています。",
  ]);
  await finish();
}

/** The value becomes the open project, or an error says why not and nothing has changed. */
async function exchange(value: unknown, origin: Origin, messages: readonly [string, string]): Promise<void> {
  if (typeof value !== "object" || value === null) {
    throw new Error(`${origin.kind === "recoveryPoint" ? "復元" : "読込"}データの内容が正しくありません。`);
  }
  if (isHeavyOperationActive()) {
    // It may be asking the user something, and the load window would cover that.
    hideLoadProcessingWindow();
    await waitForHeavyWorkToFinish();
  }
  showLoadProcessingWindow(...messages);
  await waitForLoadProcessingPaint();
  const checked = checkAppState(value);
  if (!checked.ok) throw new Error(checked.message);
  await replaceProject(checked.document, origin);
}

async function finish(notice?: string): Promise<void> {
  updateLoadProcessingWindow("読込の仕上げをしています。", "表示状態と操作ボタンを整えています。");
  await waitForLoadProcessingPaint();
  hideLoadProcessingWindow();
  await waitForLoadProcessingPaint();
  showLoadCompletedNotice(notice);
  void window.windowBridge?.refocusMain?.();
}

/** Windows takes no notice of upper and lower case. */
function isSameFile(a: string, b: string): boolean {
  const comparable = (path: string) => (path.includes("\\") ? path.toLowerCase() : path);
  return comparable(a) === comparable(b);
}
