import { command } from "../base/commands";
import { withHeavyOperation } from "../base/heavy-operations";
import { painted, pause } from "../base/painted";
import { changeSelection } from "../document/selection";
import { currentDocument } from "../document/store";
import { relationsOf } from "../persons/relations";
import { relationshipLines } from "./chart-lines";
import { lineScheduler } from "./drawing";
import { drawnLines, showOnlyLines } from "./layer";
import { hideLock, type LightweightMode, showBanner, showLock, showMode, updateLock } from "./lightweight-view";
import type { RelationshipLine } from "./line";
import { revealLines } from "./reveal";

const COOLDOWN_MS = 3000;
const SUCCESS_SHOWN_MS = 3000;
const LONGEST_WAIT_FOR_SAVE_MS = 6000;

/** The saves of the project, whose end the lines wait for before they come back. */
let isAutoSaveRunning = () => false;
let mode: LightweightMode = "off";
let coolsDown = false;
let letLinesGo: ReturnType<typeof lineScheduler.hold> | undefined;

/** Also true while the lines come back. No line can be selected, moved or deleted then. */
export function isLightweightModeActive(): boolean {
  return mode !== "off";
}

/** Gives the button 軽量 its action. */
export function installLightweightMode(isSaveRunning: () => boolean): void {
  isAutoSaveRunning = isSaveRunning;
  command("zkLightweightButton", toggleLightweightMode);
}

/** Takes the lines away, or brings them back. Gives whether it did: right after a switch there is no other one. */
export async function toggleLightweightMode(): Promise<boolean> {
  if (coolsDown || (mode !== "off" && mode !== "on")) return false;
  const isDone = mode === "off" ? enter() : await leave();
  coolsDown = true;
  showMode(mode, coolsDown);
  setTimeout(() => {
    coolsDown = false;
    showMode(mode, coolsDown);
  }, COOLDOWN_MS);
  return isDone;
}

/**
 * The first step of every output of the chart: the lines that it draws. While the mode is on, a save that is running may
 * end first. After a failure, of which the user has been told, nothing comes, and there is no output.
 */
export async function prepareLinesForOutput(): Promise<readonly RelationshipLine[] | undefined> {
  if (mode === "off") return relationshipLines();
  if (mode !== "on") return undefined;
  enterMode("preparing");
  showLock("出力用の関係線を準備しています", "最新の人物関係から関係線を作成しています。", 12);
  await painted();
  await waitForAutoSave();
  try {
    return await withHeavyOperation("relationship-lightweight-output", async () => {
      const lines = relationshipLines();
      updateLock("出力用の関係線を準備しました。", 100);
      await painted();
      return lines;
    });
  } catch (error) {
    console.error("[lightweight-mode] output preparation failed:", error);
    showBanner("出力用の関係線を準備できませんでした。", "is-error");
    return undefined;
  } finally {
    hideLock();
    enterMode("on");
  }
}

function enter(): true {
  letLinesGo = lineScheduler.hold();
  changeSelection((now) => ({ ...now, line: "" }));
  enterMode("on");
  showBanner("軽量中：関係線の表示と更新を停止しています");
  return true;
}

async function leave(): Promise<boolean> {
  enterMode("rebuilding");
  showLock("関係線を再現しています", "自動保存の完了を確認しています。", 2);
  await painted();
  await waitForAutoSave();
  const isDone = await withHeavyOperation("relationship-lightweight-rebuild", bringLinesBack);
  hideLock();
  if (!isDone) {
    letLinesGo = lineScheduler.hold();
    enterMode("on");
    showBanner("関係線の再現を完了できませんでした。軽量モードを継続します。", "is-error");
    return false;
  }
  enterMode("off");
  showBanner("関係線の再現が完了しました。", "is-success");
  setTimeout(() => mode === "off" && showBanner(""), SUCCESS_SHOWN_MS);
  return true;
}

async function bringLinesBack(): Promise<boolean> {
  updateLock("関係を整理しています。", 8);
  await painted();
  try {
    letLinesGo?.("lightweight-full-rebuild");
    if (relationshipLines().length > 0 && drawnLines().length === 0) {
      throw new Error("関係データに対する線を生成できませんでした。");
    }
    updateLock("関係線を再現しています。", 15);
    showOnlyLines(new Set());
    enterMode("revealing");
    await revealLines(relationsOf(currentDocument()).decedent?.id ?? "", (done, total) => {
      updateLock(`関係線を再現中　${done}／${total}`, (done / total) * 100);
    });
    updateLock("接続を確認しています。", 98);
    await painted();
    return true;
  } catch (error) {
    console.error("[lightweight-mode] rebuild failed:", error);
    return false;
  }
}

function enterMode(next: LightweightMode): void {
  mode = next;
  showMode(mode, coolsDown);
}

async function waitForAutoSave(): Promise<void> {
  const start = performance.now();
  while (isAutoSaveRunning() && performance.now() - start < LONGEST_WAIT_FOR_SAVE_MS) await pause(80);
}
