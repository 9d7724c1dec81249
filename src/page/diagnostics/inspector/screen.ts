/*
 * Puts the inspection window on the page and keeps one current result, which the panels and the
 * copied text both come from. The launcher inspects the current document, shows the result and
 * then opens the window. The other buttons lay new timings or the status of a comparison over that
 * result and draw all panels again. A comparison shows a running state, lets the browser paint,
 * does its work in one go and shows either the outcome or the exception as a status.
 */
import { errorText } from "#shared/errors";
import { button, createWindow } from "../../base/dialog-parts";
import { type DialogHandle, openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { painted, pause } from "../../base/painted";
import { whileDisabled } from "../../base/while-disabled";
import { currentDocument } from "../../document/store";
import { ensureDetailedAudit, inheritance } from "../audit/open-project";
import { type AuditStatus, NOTHING_COMPARED, UNCHANGED } from "../audit/status";
import styles from "./inspector.css?inline";
import { resultPanels } from "./panels";
import { clearTimings, type InspectorResult, inspect, timings } from "./run";
import { resultToText } from "./text-report";

const BACKDROP = "relationshipInspectorBackdrop";

/** Gives a page with the button `relationshipInspectorBtn` the screen ID・人物関係検査, once. Without the button nothing is made. */
export function installBrowserUi(page?: Document): void {
  const launcher = page?.getElementById("relationshipInspectorBtn");
  // The backdrop in the document is the mark of an earlier installation. Without this check a
  // second call would add a second window and bind the launcher twice.
  if (!launcher || document.getElementById(BACKDROP) !== null) return;
  document.head.append(element("style", { id: "relationshipInspectorStyle" }, styles));

  const { backdrop, body, buttons, closeButtons } = createScreen();
  let dialog: DialogHandle<never> | undefined;
  let result: InspectorResult | undefined;

  // Falls back to a new inspection, so that refreshing or comparing works even before a result has
  // been shown.
  const known = () => result ?? inspect(currentDocument(), timeText());
  // The only place that sets the result. Going through it keeps the copied text equal to what the
  // panels show.
  const show = (next: InspectorResult) => {
    result = next;
    body.replaceChildren(...resultPanels(next));
  };
  const open = () => {
    // A rerun comes here with the window already open. Opening it again would replace the handle
    // that the close buttons use.
    if (!backdrop.classList.contains("open")) dialog = openDialog(backdrop, { level: levels.inspector, escape: false });
  };
  const run = () => {
    // Filled before it is opened: if the inspection throws, a closed window stays closed.
    show(inspect(currentDocument(), timeText()));
    open();
  };
  // Reads the timings again without inspecting again. They are spread last, so they replace the
  // older ones in the result.
  const refresh = () => show({ ...known(), ...timings() });

  /** Shows that a long comparison runs, and then its outcome in whatever result is on display. */
  const compare = async (pressed: HTMLButtonElement, { busyLabel, running, failed, work }: Comparison) => {
    // Both comparisons write to this one status, so the later one replaces the earlier. The result
    // is read at each call, so an inspection rerun during the wait is not overwritten by an old
    // one.
    const showStatus = (status: AuditStatus) => show({ ...known(), inheritanceComparisonStatus: status });
    const runAndShow = async () => {
      showStatus(placeholder({ mode: "production-running", commonModelUsable: true, ...running }));
      open();
      // The work is synchronous and blocks the page. Without this wait the running state might not
      // be seen until it is over.
      await painted();
      try {
        showStatus(work());
      } catch (error) {
        const reason = `${failed.reason}：${errorText(error)}`;
        // The reason stands last to win over the one within `failed`. With the error 記録できません the
        // audit's reason ends in "例外が発生しました：記録できません".
        showStatus(placeholder({ mode: "production-unavailable", commonModelUsable: false, ...failed, reason }));
      }
    };
    await whileDisabled(pressed, runAndShow, busyLabel);
  };

  const copy = async () => {
    if (result === undefined) return;
    // Started before the copying, so its time runs from the click. The label returns once both the
    // copying and the pause are over.
    const isRead = pause(1200);
    buttons.copy.textContent = (await copyText(resultToText(result))) ? "コピーしました" : "コピーできませんでした";
    await isRead;
    buttons.copy.textContent = COPY;
  };

  launcher.addEventListener("click", run);
  buttons.rerun.addEventListener("click", run);
  buttons.fastTest.addEventListener("click", () => void compare(buttons.fastTest, FAST_TEST));
  buttons.audit.addEventListener("click", () => void compare(buttons.audit, DETAILED_AUDIT));
  buttons.refresh.addEventListener("click", refresh);
  buttons.clear.addEventListener("click", () => {
    // Cleared first, because refreshing reads the timings that it shows.
    clearTimings();
    refresh();
  });
  buttons.copy.addEventListener("click", () => void copy());
  // The handle is looked up at the click, since these listeners are bound before the window is
  // first opened.
  for (const close of closeButtons) close.addEventListener("click", () => dialog?.close());
}

const COPY = "結果をコピー";

const DESCRIPTION = [
  "現在の人物カードを読み取り、IDと関係の不整合を検出するとともに、ledgerId基準の共通人物関係データを読み取り専用で構築します。",
  "関係線・自動整列・続柄表示は、従来方式との結果が一致した場合だけ共通データを参照します。",
  "実親子・養親子／縁組・配偶者関係は各共通更新APIの適用結果も表示します。",
  "相続人判定・順位・代襲関係・法定相続分は共通人物関係データを本番参照します。",
  "100人以上では通常相続を共通データ高速参照とし、従来方式との全件比較は詳細監査として分離します。",
  "共通データ生成に失敗した場合は従来方式へ安全退避します。",
  "各工程の処理時間に加え、関係線描画要求の統合回数、人物関係データの利用状態、人物保存トランザクション内の確認対象枚数と実変更枚数を表示します。",
  "通常相続と詳細監査の性能統計は別区分で集計します。",
  "読込直後は人物関係の意味正規化スナップショットだけを作成し、JSON項目順や空欄項目の差を関係変更と誤判定しません。",
  "管理台帳の様式1は保存状態ストアの全人物を正本として基本列50件を先に表示し、配偶者・子・親・縁組・推定続柄などの詳細列をアイドル時間に後から補完します。",
  "全画面進捗を使わず、処理中も閉じる操作とタブ切替を維持します。",
  "様式2・3は集約とDOM反映を分離計測し、人物変更または再読込時だけキャッシュを破棄します。",
  "保存形式は変更しません。",
].join("");

/**
 * Builds the window with an empty body, which the first result fills. The foot shows the buttons
 * in the order of their keys here, followed by the second close button.
 */
function createScreen() {
  const buttons = {
    fastTest: button("通常相続経路を計測（高速参照）", { id: "relationshipInspectorRunInheritanceFastTest" }),
    audit: button("詳細監査（全件比較・時間を要します）", { id: "relationshipInspectorRunInheritanceComparison" }),
    refresh: button("通常操作・台帳計測を更新", { id: "relationshipInspectorRefreshOperationPerf" }),
    clear: button("通常操作・台帳計測をクリア", { id: "relationshipInspectorClearOperationPerf" }),
    copy: button(COPY, { id: "relationshipInspectorCopy" }),
    rerun: button("再検査", { id: "relationshipInspectorRerun" }),
  };
  const closeButtons = [
    button("閉じる", { id: "relationshipInspectorCloseTop", class: "btn relationship-inspector-close" }),
    button("閉じる", { id: "relationshipInspectorCloseBottom", class: "btn primary" }),
  ] as const;
  const title = element("h2", { id: "relationshipInspectorTitle" }, "ID・人物関係検査");
  const { backdrop, box, head, body } = createWindow(BACKDROP, title, {
    subtitle: element("p", { class: "hint" }, DESCRIPTION),
    body: [],
    foot: [...Object.values(buttons), closeButtons[1]],
    closeButton: closeButtons[0],
  });
  backdrop.classList.add("relationship-inspector-backdrop");
  box.classList.add("relationship-inspector-modal");
  head.classList.add("relationship-inspector-head");
  body.classList.add("relationship-inspector-body");
  body.id = "relationshipInspectorBody";
  // The foot is reached by its place, as the last child of the box.
  box.lastElementChild?.classList.add("relationship-inspector-foot");
  return { backdrop, body, buttons, closeButtons };
}

/**
 * What sets one comparison apart. The work reports failure by throwing.
 */
interface Comparison {
  /** What its button says meanwhile. */
  readonly busyLabel: string;
  readonly running: AuditStatus;
  /**
   * Its reason ends without 。 because "：" and the text of the error are added to it.
   */
  readonly failed: AuditStatus;
  readonly work: () => AuditStatus;
}

/**
 * The work is the function itself, taken when this module loads and called without `inheritance`
 * as its `this`.
 */
const FAST_TEST: Comparison = {
  busyLabel: "通常相続経路を計測中…",
  running: {
    label: "通常相続経路を計測中",
    commonDataUsed: false,
    fallbackUsed: false,
    reason: "100人以上の共通データ高速参照経路を計測しています。",
  },
  failed: {
    label: "通常相続経路の計測中止",
    commonDataUsed: false,
    fallbackUsed: true,
    reason: "通常相続経路の計測中に例外が発生しました",
  },
  work: inheritance.runFastProductionTest,
};

const DETAILED_AUDIT: Comparison = {
  busyLabel: "詳細監査を実行中…",
  running: {
    label: "本番参照を検証中",
    reason: "共通データ本番参照と従来方式の全件比較を詳細監査として実行しています。",
  },
  failed: { label: "検証中止", reason: "相続本番参照の検証中に例外が発生しました" },
  work: () => ensureDetailedAudit(true),
};

function placeholder(status: AuditStatus): AuditStatus {
  // Later spreads win: the neutral values only fill what the given status leaves out.
  return { checkedAt: timeText(), ...NOTHING_COMPARED, ...UNCHANGED, ...status };
}

function timeText(): string {
  return new Date().toISOString();
}

async function copyText(text: string): Promise<boolean> {
  try {
    // Where the browser offers no clipboard object, this line throws, and the catch covers that as
    // well as a refusal.
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyFromField(text);
  }
}

/** The way of browsers that refuse the other one. */
function copyFromField(text: string): boolean {
  // Moved out of sight rather than hidden, since text must be rendered to be selected. A textarea
  // keeps the line breaks of the report.
  const field = element("textarea", { style: "position: fixed; left: -10000px" });
  field.value = text;
  document.body.append(field);
  // The copy command takes the current selection, so the field has to be in the document and
  // selected first.
  field.select();
  const isCopied = document.execCommand("copy");
  field.remove();
  return isCopied;
}
