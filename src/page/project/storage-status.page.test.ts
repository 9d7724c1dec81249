/*
 * Drives the storage summary, the autosave switch and the details dialog in a real page against a
 * fake back end. The page starts once and all tests share it, so the switch, the outcome of the
 * last save and the fake's settings carry over from one test to the next. Before each test the
 * project path is set again and the status is asked anew. The last test takes the bridges away.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { startPage } from "../testing/start-page";
import { performProtectedAutoSave } from "./autosave";
import { setProjectPath } from "./session";
import { createStorageSettings, refreshStorageStatus } from "./storage-status";
import { installBackEnd } from "./testing/back-end";

const PATH = "C:\\案件\\甲.zelkora";
const backEnd = installBackEnd();
const summary = () => byId("storageSummaryText").textContent;

beforeAll(async () => {
  await startPage();
  await userEvent.click(byId("openPaperSettings"));
});
beforeEach(async () => {
  // The refused status further down is logged through console.error, which would clutter the
  // output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  await setProjectPath(PATH);
  await refreshStorageStatus();
});

test("the summary names the page's own file, whatever the back end has noted", async () => {
  // The fake now names 乙 while the session still holds 甲, so the two sources can be told apart.
  backEnd.currentProject = "C:\\案件\\乙.zelkora";
  await refreshStorageStatus();
  expect(summary()).toBe("保存先：甲.zelkora\u3000自動保存：有効");
  expect(byId("storageSummary").title).toBe(
    `現在の保存先：${PATH}\n自動保存：ON\n自動保存先：C:\\保護\\autosave-current.zkbackup\nバックアップ先：C:\\保護\\Backups\n暗号化：Windowsユーザー保護`,
  );
  // Nothing follows the last slash, so there is no file name to cut out and the path is shown
  // whole.
  await setProjectPath("/案件/");
  expect(summary()).toBe("保存先：/案件/\u3000自動保存：有効");
  await setProjectPath("");
  expect(summary()).toBe("保存先：未保存（.zelkora）\u3000自動保存：有効");
});

test("a failed save shows until one succeeds, and a store that gives no status shows with the first save", async () => {
  backEnd.autosaveError = "ディスクがいっぱいです。";
  await performProtectedAutoSave("manual-save", true);
  // The store answers this time, yet the summary stays at 利用不可, because the failed save is
  // remembered apart from the store.
  await refreshStorageStatus();
  expect([summary(), byId("storageSummary").className]).toEqual(["保存先：甲.zelkora\u3000自動保存：利用不可", ""]);

  backEnd.autosaveError = "";
  // Only the next call is refused. The refusal is caught and leaves no store, which the save below
  // then fills in from the paths of its own reply.
  vi.spyOn(window.protectionBridge!, "getStatus").mockRejectedValueOnce(new Error("フォルダーがありません。"));
  expect(await refreshStorageStatus()).toBeUndefined();
  expect(summary()).toContain("利用不可");
  await performProtectedAutoSave("manual-save", true);
  expect([summary(), byId("storageSummary").className]).toEqual([
    "保存先：甲.zelkora\u3000自動保存：有効",
    "is-protected",
  ]);
});

test("the switch shows at once what it does", async () => {
  const toggle = byId("autoSaveEnabledToggle", HTMLInputElement);
  await userEvent.click(toggle);
  expect([summary(), byId("storageSummary").className, byId("autoSaveEnabledLabel").textContent]).toEqual([
    "保存先：甲.zelkora\u3000自動保存：停止中",
    "is-protected is-autosave-off",
    "OFF",
  ]);
  // Leaves the switch on again, as the test of the details expects ON there.
  await userEvent.click(toggle);
  expect([toggle.checked, summary()]).toEqual([true, "保存先：甲.zelkora\u3000自動保存：有効"]);
});

test("the summary opens the details, which no key closes and which say when a folder does not open", async () => {
  byId("storageSummary").focus();
  await userEvent.keyboard(" ");
  const backdrop = byId("zkStorageBackdrop");
  // The click handler waits for a fresh status before it opens the dialog, so the class does not
  // come at once.
  await eventually(() => expect(backdrop.className).toContain("open"));
  expect([...byId("zkStorageGrid").children].map((each) => each.textContent)).toEqual([
    "案件ファイル",
    PATH,
    "専用ファイル形式",
    ".zelkora",
    "操作中の自動保存",
    "ON",
    "最終自動保存",
    "未実施",
    "最終世代バックアップ",
    "未実施",
    "自動保存ファイル",
    "C:\\保護\\autosave-current.zkbackup",
    "バックアップフォルダー",
    "C:\\保護\\Backups",
    "暗号化方式",
    "Windowsユーザー保護",
  ]);
  // Checked together with the second Escape below: after both, the details must still be open.
  await userEvent.keyboard("{Escape}");
  backEnd.revealError = "見つかりません。";
  await userEvent.click(backdrop.querySelector(".button-row > button")!);
  expect(byId("zkAppModalAlertText").textContent).toBe("保護フォルダーを開けませんでした。\n見つかりません。");
  await userEvent.keyboard("{Escape}");
  expect(backdrop.className).toContain("open");
  await userEvent.click(backdrop.querySelector(".button-row > .primary")!);
  expect(backdrop.className).not.toContain("open");
});

test("a page without a back end says so", async () => {
  // From here on window.protectionBridge is undefined, which holds for whatever runs later too.
  // The settings are built afterwards because the switch reads the bridge only when it is created.
  vi.unstubAllGlobals();
  const settings = createStorageSettings();
  await refreshStorageStatus();
  const texts = ["#storageSummaryText", "#autoSaveEnabledLabel", "#autoSaveSettingDescription"];
  // The new section is not attached to the page, where the first one still holds the same ids, so
  // the texts are looked up inside it.
  expect(texts.map((selector) => settings.querySelector(selector)!.textContent)).toEqual([
    "保存先：甲.zelkora\u3000自動保存：利用不可",
    "－",
    "自動保存はインストール版で利用できます。",
  ]);
  await userEvent.click(byId("storageSummary"));
  expect(byId("zkStorageGrid").textContent).toBe("インストール版でのみ利用できます。");
});
