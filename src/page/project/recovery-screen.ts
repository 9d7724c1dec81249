/*
 * Shows the kept copies in one window that is built at the first call and reused by later ones. A
 * call sets the texts for its mode, opens the window with a waiting message, then asks the back
 * end and swaps the message for rows or for the reason why there are none. Each row's button
 * passes its copy's id on for restoring, together with the function that closes the window.
 */
import "./recovery-screen.css";
import type { RecoveryPoint } from "#shared/bridge";
import { button } from "../base/dialog-parts";
import { byId, element } from "../base/elements";
import { showAlert } from "../base/messages";
import { restoreProtectedRecoveryPoint } from "./open";
import { formatProtectionDate } from "./protection-date";
import { createProtectionDialog } from "./protection-dialog";

/** Lists the kept copies of all projects, newest first, and brings one back. At the start it says why it is there. */
export async function showRecoveryScreen(startupMode: boolean): Promise<void> {
  // Called further down without its object, so an implementation must not rely on `this`.
  const listRecoveryPoints = window.protectionBridge?.listRecoveryPoints;
  if (listRecoveryPoints === undefined) {
    await showAlert("復元機能はインストール版で利用できます。");
    return;
  }
  screen ??= createScreen();
  const { subtitle, warning, list } = screen;
  subtitle.textContent = startupMode
    ? "異常終了前の作業を復元できます。"
    : "自動保存または暗号化バックアップから復元します。";
  warning.textContent = startupMode
    ? "前回、アプリが正常に終了しなかった可能性があります。最新の自動保存から復元できます。"
    : "";
  list.replaceChildren("復元データを確認しています。");
  // A function, because the first button exists only once the rows are in; until then it gives
  // null.
  const recommended = () => (startupMode ? list.querySelector("button") : null);
  const close = screen.open(recommended);

  const reply = await listRecoveryPoints();
  // A failed reply may also have an empty list, so this test comes before the one for no copies.
  // The error goes in as a string and thus stays text.
  if (!reply.ok) list.replaceChildren(`復元データを確認できませんでした。\n${reply.error}`);
  else if (reply.points.length === 0) list.replaceChildren("復元できる自動保存・バックアップはまだありません。");
  else list.replaceChildren(...reply.points.map((point, index) => createRow(point, index === 0, close)));
  // Unless a message above has the focus.
  if (byId("zkRecoveryBackdrop").contains(document.activeElement)) recommended()?.focus();
}

/** Every other reason, also one that only older versions gave, stands for an autosave. */
const reasonLabels = new Map([
  ["manual-save", "手動保存時"],
  ["close", "終了時"],
  ["recovery-restored", "復元後"],
]);

/**
 * "Newest" is the place in the reply, not a comparison of dates: a backup in the first place is
 * recommended ahead of an autosave in the second.
 */
function createRow({ id, type, savedAt, reason }: RecoveryPoint, isNewest: boolean, close: () => void): HTMLElement {
  const title = type === "autosave" ? "最新の自動保存" : "世代バックアップ";
  const restore = button("この時点へ復元", { class: isNewest ? "btn primary" : "btn" });
  restore.onclick = () => void restoreProtectedRecoveryPoint(id, close);
  return element(
    "div",
    { class: "recovery-point" },
    element(
      "div",
      {},
      element("strong", {}, isNewest ? `${title}（推奨）` : title),
      element("p", { class: "hint" }, `保存日時：${formatProtectionDate(savedAt)}`),
      element("p", { class: "hint" }, `保存契機：${reasonLabels.get(reason) ?? "自動保存"}`),
    ),
    restore,
  );
}

let screen: ReturnType<typeof createScreen> | undefined;

function createScreen() {
  const subtitle = element("p", { id: "zkRecoverySubtitle", class: "hint" });
  const warning = element("p", { id: "zkRecoveryWarning" });
  const list = element("div", { id: "zkRecoveryList" });
  // The backdrop's id is looked up again by showRecoveryScreen to see where the focus is, so both
  // must agree.
  const open = createProtectionDialog({
    id: "zkRecoveryBackdrop",
    title: "復元",
    subtitle,
    content: [warning, list],
    folder: { kind: "backup", label: "バックアップ先を開く", failure: "バックアップ先を開けませんでした。" },
    closeLabel: "復元せず閉じる",
    escape: true,
  });
  return { subtitle, warning, list, open };
}
