import "./storage-status.css";
import { element } from "../base/elements";
import { createListeners } from "../document/listeners";
import {
  type AutoSaveOutcome,
  isProtectedAutoSaveEnabled,
  onAutoSaveEnd,
  setProtectedAutoSaveEnabled,
} from "./autosave";
import { currentProjectPath, onProjectPathChange } from "./session";
import { type ProtectionStatus, showStorageDetails } from "./storage-dialog";

type Store = Pick<ProtectionStatus, "autosavePath" | "backupDirectory" | "protectionMode">;

/** What the protected store says of itself; none while it does not answer. */
let store: Store | undefined;
/** Nothing is said of the store before it was asked. */
let wasAsked = false;
/** A failed save counts until one succeeds, whatever the store says. */
let hasFailed = false;
const storeListeners = createListeners<[]>();

/** Asks the back end for its store and shows the answer. A refusal counts as no store. */
export async function refreshStorageStatus(): Promise<ProtectionStatus | undefined> {
  const status = await window.protectionBridge?.getStatus?.().catch((error: unknown) => {
    console.error("[data-protection]", error);
    return undefined;
  });
  store = status;
  wasAsked = true;
  storeListeners.tell();
  return status;
}

/** 保存先・データ保護 in the dialog 設定: where the project lies, and the switch for the autosave. */
export function createStorageSettings(): HTMLElement {
  const toggle = element("input", {
    type: "checkbox",
    id: "autoSaveEnabledToggle",
    "aria-describedby": "autoSaveSettingDescription",
    disabled: window.protectionBridge === undefined,
  });
  const label = element("span", { id: "autoSaveEnabledLabel" });
  const description = element("p", { id: "autoSaveSettingDescription", class: "hint" });
  const summaryText = element("span", { id: "storageSummaryText" }, "保存先：未保存\u3000自動保存：準備中");
  const summary = element(
    "button",
    { type: "button", id: "storageSummary", title: "保存先と自動保存の状態を確認" },
    summaryText,
  );

  const show = () => {
    const isOn = isProtectedAutoSaveEnabled();
    toggle.checked = isOn;
    label.textContent = toggle.disabled ? "－" : isOn ? "ON" : "OFF";
    description.textContent = describeSwitch(isOn, toggle.disabled);
    if (!wasAsked) return;
    const isWorking = store !== undefined && !hasFailed;
    const state = isWorking ? (isOn ? "有効" : "停止中") : "利用不可";
    summaryText.textContent = `保存先：${shortProjectPath(currentProjectPath())}\u3000自動保存：${state}`;
    summary.classList.toggle("is-protected", isWorking);
    summary.classList.toggle("is-autosave-off", isWorking && !isOn);
    if (store !== undefined) summary.title = describeStore(store, isOn);
  };
  show();
  onAutoSaveEnd(rememberOutcome);
  storeListeners.add(show);
  onProjectPathChange(show);
  toggle.addEventListener("change", () => {
    setProtectedAutoSaveEnabled(toggle.checked);
    show();
  });
  summary.addEventListener("click", async () => showStorageDetails(await refreshStorageStatus()));

  return element(
    "section",
    { class: "storage-settings" },
    element("h3", {}, "保存先・データ保護"),
    summary,
    element("label", { class: "check" }, toggle, "操作中の自動保存", label),
    description,
  );
}

function rememberOutcome(outcome: AutoSaveOutcome): void {
  hasFailed = !outcome.ok;
  if (outcome.ok) {
    const { autosavePath, backupDirectory } = outcome;
    store = { protectionMode: "", ...store, autosavePath, backupDirectory };
  }
  storeListeners.tell();
}

function describeSwitch(isOn: boolean, isDisabled: boolean): string {
  if (isDisabled) return "自動保存はインストール版で利用できます。";
  return isOn
    ? "通常操作の終了後に、負荷を避けながら暗号化して自動保存します。"
    : "操作中の自動保存は停止します。手動保存と終了時の安全バックアップは引き続き有効です。";
}

function describeStore({ autosavePath, backupDirectory, protectionMode }: Store, isOn: boolean): string {
  return [
    `現在の保存先：${currentProjectPath() || "未保存"}`,
    `自動保存：${isOn ? "ON" : "OFF"}`,
    `自動保存先：${autosavePath}`,
    `バックアップ先：${backupDirectory}`,
    `暗号化：${protectionMode}`,
  ].join("\n");
}

/** The file's name; a path that ends with a slash stays whole. */
function shortProjectPath(filePath: string): string {
  return /[^\\/]+$/.exec(filePath)?.[0] ?? (filePath || "未保存（.zelkora）");
}
