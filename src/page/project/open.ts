import { errorText } from "../../shared/errors";
import { byId } from "../base/elements";
import { showAppModalAlert, showAppModalConfirm } from "../base/messages";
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
import { OPEN_JSON_BROWSER_FALLBACK, openJsonTextSmart } from "./files";
import { parseLoadedStateFromText } from "./parse";
import { formatProtectionDate } from "./protection-date";
import { ifQueueIsFree, inQueue } from "./queue";
import { currentProjectPath, hasUnsavedChanges, type Origin, replaceProject } from "./session";

const OPENING = ["保存データを復元しています。", "人物カード、用紙設定、関係線をまとめて復元しています。"] as const;
const OPENING_FAILED = { headline: "読込に失敗しました。" };

/** 読込: the user chooses a project file, and it takes the place of the open chart. */
export function openProject(): Promise<void> {
  return ifQueueIsFree(() =>
    attempt(OPENING_FAILED, async () => {
      const file = await openJsonTextSmart();
      if (file === null) return;
      if (file === OPEN_JSON_BROWSER_FALLBACK) byId("loadFileInput").click();
      else await bringIn(await parseLoadedStateFromText(file.text), { kind: "file", ...file }, OPENING);
    }),
  );
}

/** The way of a page without a back end: its own file input has a file. */
export function openChosenFile(input: HTMLInputElement): Promise<void> {
  return inQueue(() =>
    attempt(OPENING_FAILED, async () => {
      const [file] = input.files ?? [];
      if (file === undefined) return;
      showLoadProcessingWindow("ファイルを読み込んでいます。", "保存データをメモリへ読み込んでいます。");
      await waitForLoadProcessingPaint();
      const text = await file.text();
      // The same file can be chosen again.
      input.value = "";
      updateLoadProcessingWindow("保存データを解析しています。", "JSONデータの形式を確認しています。");
      await waitForLoadProcessingPaint();
      await bringIn(await parseLoadedStateFromText(text), { kind: "file", filePath: "", folderPath: "" }, OPENING);
    }),
  );
}

/**
 * Opens a file that comes from outside: a double-click, the command line. It waits for its turn, and replaces the chart
 * without a question. Gives whether it did.
 */
export async function loadProjectFromAssociatedPath(filePath: string): Promise<boolean> {
  let isOpened = false;
  await inQueue(() =>
    attempt({ headline: "ファイルを開けませんでした。" }, async () => {
      // Users start the program again to bring it forward: what they see then is newer than the file.
      if (isSameFile(filePath, currentProjectPath()) && hasUnsavedChanges()) return;
      const reply = await window.fileBridge?.readProjectPath?.(filePath);
      if (reply === undefined) return;
      if (!reply.ok) throw new Error(reply.error);
      await bringIn(await parseLoadedStateFromText(reply.text), { kind: "file", ...reply }, [
        "ゼルコーラを開いています。",
        "人物カード、用紙設定、関係線を復元しています。",
      ]);
      isOpened = true;
    }),
  );
  return isOpened;
}

/** この時点へ復元. `closeScreen` closes the list of copies once the chart is there; after a failure the list stays. */
export function restoreProtectedRecoveryPoint(id: string, closeScreen: () => void): Promise<void> {
  return ifQueueIsFree(() =>
    attempt({ headline: "復元に失敗しました。", title: "復元" }, async () => {
      showLoadProcessingWindow(
        "復元データを読み込んでいます。",
        "暗号化された自動保存・バックアップを安全に復号しています。",
      );
      await waitForLoadProcessingPaint();
      // Before the open chart is kept: that can overwrite this very copy.
      const reply = await window.protectionBridge?.readRecoveryPoint?.(id);
      if (!reply?.ok) throw new Error(reply?.error || "復元データを読み込めませんでした。");
      const value = await parseLoadedStateFromText(reply.text);
      ...
    }),
  );
}
