/*
 * Puts the field report on the page: a hidden button, the key sequence that shows it, and the
 * panel in which a tester describes a problem. Installing starts the action log and the key
 * listener; the panel is created when the button is first pressed. Its download button passes the
 * values of the fields to downloadReport and shows the returned text in the status line.
 */
import "./panel.css";
import { button, field } from "../../base/dialog-parts";
import { element, isTypingTarget } from "../../base/elements";
import { isComposing, keepsItsKeys } from "../../base/keys";
import { startActionLogger } from "./action-log";
import { downloadReport } from "./download";
import { afterKey, isComplete, NOTHING_PRESSED } from "./key-sequence";

/** Ten hidden keys show and hide the button レポート, whose panel stands beside the program. What the user does is noted from now on. */
export function installFieldReport(): void {
  // Starts with the installation and not with the panel, so that the log already holds what led to
  // the problem.
  startActionLogger();
  const open = button("レポート", { id: "__ftBtn", class: "small-btn" });
  // The ids beginning with __ft matter: the action log uses them to leave out the report's own
  // controls.
  const wrap = element("div", { id: "__ftBtnWrap", hidden: true }, element("span", {}, "不具合や気づきを記録"), open);
  document.body.append(wrap);

  let panel: HTMLElement | undefined;
  open.addEventListener("click", () => {
    // Created once and then only shown and hidden, so what was typed is still there after closing.
    panel ??= createPanel();
    panel.hidden = false;
  });
  listenToSequence(() => {
    // Each full sequence switches the button. Hiding it takes the panel along; showing it again
    // leaves the panel closed until the button is pressed.
    wrap.hidden = !wrap.hidden;
    if (wrap.hidden && panel !== undefined) panel.hidden = true;
  });
}

/** Hears the keys also while a dialog is open, and takes none of them. */
function listenToSequence(complete: () => void): void {
  let progress = NOTHING_PRESSED;
  // Listens in the capture phase, so a handler on an inner element can't stop the key before it is
  // heard here.
  document.addEventListener(
    "keydown",
    (event) => {
      // A held key, a key of the input method and typing into a field are not meant for the
      // sequence. Any of them throws away the progress, so digits typed in a field can't complete
      // a sequence begun outside.
      const isForOthers = event.repeat || isComposing(event) || keepsItsKeys(event) || isTypingTarget(event.target);
      progress = isForOthers ? NOTHING_PRESSED : afterKey(progress, event.code, event.timeStamp);
      // Runs once per sequence, because afterKey starts counting anew after a complete one.
      if (isComplete(progress)) complete();
    },
    true,
  );
}

/**
 * The keys go into the report as category, the labels are only shown. The empty key stands first
 * and is therefore selected at the start.
 */
const CATEGORIES = {
  "": "（選択してください）",
  drawing: "作図（カード・線・配置・表示）",
  inheritance: "相続ロジック（判定・順位・計算）",
  ledger: "管理台帳（様式・一覧・集計）",
  koseki: "戸籍情報（入力・請求整理）",
  output: "出力（Word・印刷・データ書き出し）",
  other: "その他・全般",
};

/**
 * Works like CATEGORIES: the report holds the key, so rewording a label doesn't change the format.
 */
const SEVERITIES = {
  "": "（選択してください）",
  blocker: "作業が進められない（致命的）",
  major: "困るが回避はできる（重大）",
  minor: "軽微・見た目の問題",
  suggestion: "改善要望・気づき",
  ok: "問題なし・動作確認OK",
};

const NO_NAMES = "※実在の氏名は書かないでください";

function createPanel(): HTMLElement {
  // Without an example there is no placeholder at all, also not the reminder about names; the
  // tester's field is made this way.
  const input = (id: string, example?: string) =>
    element("input", { id, type: "text", autocomplete: "off", placeholder: example && `${example}　${NO_NAMES}` });
  const area = (id: string, rows: number, placeholder: string) => element("textarea", { id, rows, placeholder });
  // The options appear in the order in which the keys of the record are written.
  const select = (id: string, options: Readonly<Record<string, string>>) =>
    element("select", { id }, ...Object.entries(options).map(([value, label]) => element("option", { value }, label)));

  // The keys are those of Findings. The elements are kept here so that their values can be read
  // when the download is pressed.
  const fields = {
    tester: input("__ftTester"),
    category: select("__ftCategory", CATEGORIES),
    summary: input("__ftSummary", "例：相続人の順位がおかしい"),
    steps: area("__ftSteps", 3, `例：1. ○○を開く 2. △△を入力 3. □□ボタンを押した　${NO_NAMES}`),
    expected: area("__ftExpected", 2, `例：第1順位のみが相続人になるはず　${NO_NAMES}`),
    actual: area("__ftActual", 2, `例：既に死亡した人が相続人に含まれていた　${NO_NAMES}`),
    severity: select("__ftSeverity", SEVERITIES),
    freeNote: area("__ftNote", 3, NO_NAMES),
  };
  const close = button("×閉じる", { id: "__ftClose" });
  const download = button("レポートを書き出す（操作ログ取得、個人情報はマスキング）", {
    id: "__ftDownload",
    class: "btn primary",
  });
  const status = element("p", { id: "__ftStatus", role: "status" });

  const panel = element(
    "section",
    { id: "__ftPanel", "aria-label": "レポート", "data-keeps-keys": true },
    element("div", { class: "modal-head" }, element("h2", {}, "レポート"), close),
    element(
      "div",
      { class: "modal-body" },
      createIntroduction(),
      createWarning(),
      field("テスト担当者名（任意）", fields.tester),
      field("どの機能で起きたか", fields.category),
      field("何が起きたか（概要）", fields.summary),
      field("再現手順（どう操作したか）", fields.steps),
      field("期待した結果", fields.expected),
      field("実際の結果", fields.actual),
      field("重大度", fields.severity),
      field("自由記述（その他なんでも）", fields.freeNote),
      createPrivacyNotice(),
      download,
      status,
    ),
  );
  close.addEventListener("click", () => {
    panel.hidden = true;
  });
  // A download may wait long for an answer or for the save dialog. The flag is set before the
  // first await, so further clicks in that time do nothing instead of starting a second report.
  let isBusy = false;
  download.addEventListener("click", async () => {
    if (isBusy) return;
    isBusy = true;
    const { tester, category, summary, steps, expected, actual, severity, freeNote } = fields;
    const text = await downloadReport({
      tester: tester.value,
      category: category.value,
      summary: summary.value,
      steps: steps.value,
      expected: expected.value,
      actual: actual.value,
      severity: severity.value,
      freeNote: freeNote.value,
    });
    // Undefined means no file was written; the line then keeps its earlier text, which may tell of
    // a previous file.
    status.textContent = text ?? status.textContent;
    isBusy = false;
  });
  // Appended to the body beside the program, where it stays; closing only hides it.
  document.body.append(panel);
  return panel;
}

/**
 * Explains when to press the button. The last paragraphs tell what the file holds, so they have to
 * follow when a part is added to the report.
 */
function createIntroduction(): HTMLElement {
  const areas = [
    ["作図", "（カード配置・線のつながり・崩れ・表示）"],
    ["相続ロジック", "（相続人の判定・順位・計算結果）"],
    ["管理台帳", "（様式の表示・各種一覧・集計）"],
    ["戸籍情報", "（入力・請求整理・モーダル）"],
    ["出力", "（Word／印刷／データ書き出しなど）"],
  ] as const;
  return element(
    "div",
    { class: "field-report-note" },
    element("h3", {}, "📋 このボタンはこういうときに押してください"),
    element(
      "p",
      {},
      "アプリを使っていて",
      bold("問題・不具合・気になる動作"),
      "を見つけたら記録してください。対象は全般です：",
    ),
    ...areas.map(([name, detail]) => element("div", {}, "・", bold(name), detail)),
    element("div", {}, "・その他、", bold("「こうなってほしいのにならない」"), "と感じたこと全般"),
    element(
      "p",
      {},
      "記入して「書き出す」を押すと、所見・直近の操作ログ・現在のアプリのデータ・作成済みの相続計算結果がファイルとして保存されます。",
    ),
    element("p", {}, "集まったファイルをもとに改善します。"),
  );
}

/**
 * The names to mask are collected from the cards, so a person who is only mentioned in the
 * findings can't be recognized by that list. This is what the tester is told here.
 */
function createWarning(): HTMLElement {
  return element(
    "div",
    { class: "field-report-note is-warning" },
    element("p", {}, bold("下の入力欄に、実在の氏名・住所を書かないでください。")),
    element(
      "p",
      {},
      "図の中の氏名・本籍は自動で置き換わりますが、",
      bold("この欄に書いた「図に無い人物の氏名」（依頼人・親族など）は置き換えられません。"),
    ),
    element("p", {}, "「長男の欄」「被相続人の妻」のように、続柄や画面上の位置で書いてください。"),
  );
}

/**
 * Says the same to the tester as NOTE in download.ts says in the file, including that dates of
 * birth and death stay. A change in what is masked touches both texts.
 */
function createPrivacyNotice(): HTMLElement {
  const lines = [
    "・氏名（戸主名・筆頭者名を含む）→ 人物A・人物B…",
    "・本籍／住所／請求先 → 架空の地名（番地の数字・全角半角・書式はそのまま）",
    "・メモ／ふりがな／注記の本文 → ●（文字数と行数は保持）",
    "・画像化した図 → 白紙（画像に写った氏名・本籍は文字として消せないため）",
    "・所見欄に書いた氏名・住所も置き換えます",
    "生年月日・死亡日は相続の判定に必要なため残ります。所見欄には実名を書かないでください。",
  ];
  // Stands directly above the download button in the panel, so it is read before the file is
  // written.
  return element(
    "div",
    { class: "field-report-note" },
    element("h3", {}, "個人情報は必ずマスキングして書き出します（解除はできません）"),
    ...lines.map((line) => element("div", {}, line)),
  );
}

function bold(text: string): HTMLElement {
  return element("b", {}, text);
}
