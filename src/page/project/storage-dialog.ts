/*
 * Fills and opens the dialog that tells where the project and its kept copies lie. The dialog is
 * built on the first call and kept; each call puts new rows into the same grid before opening it.
 * The rows join the status that the caller hands over with the session's path and the autosave
 * switch as they stand at that moment.
 */
import "./storage-dialog.css";
import type { ReplyTo } from "#shared/bridge";
import { element } from "../base/elements";
import { isProtectedAutoSaveEnabled } from "./autosave";
import { formatProtectionDate } from "./protection-date";
import { createProtectionDialog } from "./protection-dialog";
import { currentProjectPath } from "./session";

export type ProtectionStatus = ReplyTo<"protectionBridge.getStatus">;

/** Shows where the project and its kept copies lie. Without a status there are no copies. */
export function showStorageDetails(status: ProtectionStatus | undefined): void {
  dialog ??= createDialog();
  dialog.grid.replaceChildren(
    ...(status === undefined
      ? [element("dd", {}, "インストール版でのみ利用できます。")]
      : detailsOf(status).flatMap(([label, value]) => [element("dt", {}, label), element("dd", {}, value)])),
  );
  dialog.open();
}

/**
 * The fallbacks use || because an empty path or extension has to count as none; ?? would let the
 * empty text through.
 */
function detailsOf(status: ProtectionStatus): readonly (readonly [label: string, value: string])[] {
  return [
    ["案件ファイル", currentProjectPath() || "未保存"],
    ["専用ファイル形式", status.customExtension || ".zelkora"],
    ["操作中の自動保存", isProtectedAutoSaveEnabled() ? "ON" : "OFF（手動保存・終了時の安全バックアップは有効）"],
    ["最終自動保存", formatProtectionDate(status.lastAutosaveAt)],
    ["最終世代バックアップ", formatProtectionDate(status.lastBackupAt)],
    ["自動保存ファイル", status.autosavePath],
    ["バックアップフォルダー", status.backupDirectory],
    ["暗号化方式", status.protectionMode],
  ];
}

/**
 * Undefined until showStorageDetails first runs. Building it twice would give two elements the
 * same ids.
 */
let dialog: ReturnType<typeof createDialog> | undefined;

function createDialog() {
  const grid = element("dl", { id: "zkStorageGrid" });
  const open = createProtectionDialog({
    id: "zkStorageBackdrop",
    title: "保存先とデータ保護",
    subtitle: element(
      "p",
      { class: "hint" },
      "現在の案件ファイル、自動保存、暗号化バックアップの保存場所を確認できます。",
    ),
    content: [grid],
    folder: { kind: "root", label: "保護フォルダーを開く", failure: "保護フォルダーを開けませんでした。" },
    closeLabel: "閉じる",
    escape: false,
  });
  return { grid, open };
}
