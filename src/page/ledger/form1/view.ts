/*
 * Builds form 1 of the ledger: a head with buttons, the results of the check if it is on, the
 * table and the pager. `createForm1` describes the form to the ledger, and `buildForm1` makes the
 * elements from `form1Rows` and `consistencyIssues`. The page and the check switch are module
 * variables that outlive a single build. Handlers therefore set them first and call `showForm`
 * afterwards, since the build takes no arguments for them.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { personData } from "../../document/cards";
import { currentDocument } from "../../document/store";
import { shownCalculation } from "../../inheritance/calculation";
import { withProgress } from "../../inheritance/progress";
import { shownRows } from "../../inheritance/stage-rows";
import { relationsOf } from "../../persons/relations";
import { hasName } from "../../persons/rows";
import { showForm } from "../dialog";
import type { LedgerForm } from "../forms";
import { timeLedger } from "../performance-status";
import {
  badge,
  type Column,
  emptyRow,
  groupHead,
  headRow,
  idCell,
  type Paging,
  pageOf,
  pager,
  personRow,
} from "../table";
import { type ConsistencyIssue, consistencyIssues } from "./checks";
import { showLedgerIdConsistencyReport } from "./id-check";
import { type Form1Row, form1Rows } from "./rows";

/** What the ledger is handed from the person index; a button without an action is disabled. */
export interface PersonIndexActions {
  readonly register?: () => unknown;
  readonly listCases?: () => unknown;
}

/**
 * `page` counts from 0. A change puts a new object here instead of altering the old one, so the
 * entry in `inputs` changes with it.
 */
let paging: Paging = { page: 0, size: 50 };
/** 整合チェック stays on until 再読込 or another project. */
let isChecked = false;

/** 様式1（カード情報）: everybody, with all that the cards say. */
export function createForm1(index: PersonIndexActions): LedgerForm {
  return {
    // The values on which the built form rests. State that `buildForm1` newly comes to read
    // belongs in this list as well.
    inputs: () => [personData(currentDocument()), judgedRows(), paging, isChecked],
    page: () => paging.page,
    build: () => timeLedger("form1-view", () => buildForm1(index)),
  };
}

/** Another project begins on the first page, unchecked. */
export function resetForm1(): void {
  // The page size is kept. 再読込 goes through here too, which is how it switches the check off.
  paging = { ...paging, page: 0 };
  isChecked = false;
}

/**
 * One constant, because `form1Rows` remembers its result by the identity of this array; a fresh
 * `[]` at each call would defeat that.
 */
const NOBODY_JUDGED = [] as const;

/** The words of a calculation count as long as it is about the first decedent. */
function judgedRows() {
  const calculation = shownCalculation();
  // In a later inheritance the judged relations refer to another decedent, while form 1 relates
  // everybody to the first.
  const isFirst = calculation !== undefined && calculation.shown.order === 1;
  return isFirst ? shownRows(currentDocument()) : NOBODY_JUDGED;
}

function buildForm1(index: PersonIndexActions): HTMLElement {
  const relations = relationsOf(currentDocument());
  const rows = timeLedger("form1-rows", () => form1Rows(relations, judgedRows()));
  // `undefined` means that the check has not been run, which the table must tell apart from a
  // check that found nothing.
  const issues = isChecked ? consistencyIssues(relations) : undefined;
  const page = pageOf(rows, paging);
  // Measured over all rows, not the page on display, so the columns stay the same while the user
  // turns pages. At least one child and one parent are given room, even when nobody has any.
  const slots = {
    children: Math.max(1, ...rows.map(({ children }) => children.length)),
    parents: Math.max(1, ...rows.map(({ parents }) => parents.length)),
  };
  const columns = columnsOf(slots, issues);
  const body =
    rows.length === 0
      ? [emptyRow(columns.length, "人物カードがありません。")]
      : page.rows.map((row) => personRow(columns, row, row.id));
  // The spans of the group head have to add up to the number of columns from `columnsOf`. With
  // room for 2 children and 2 parents that is 16 + 1 + 6 + 4 + 1 + 2 = 30; a column added there
  // needs a wider span here.
  return element(
    "div",
    { id: "ledgerForm1Wrap" },
    head(index),
    ...(issues === undefined ? [] : [summary(rows, issues)]),
    element(
      "table",
      { id: "ledgerForm1Table", class: "table ledger-table" },
      element(
        "thead",
        {},
        groupHead([
          { span: 16, label: "基本情報" },
          { span: 1, label: "配偶者情報" },
          { span: 3 * slots.children, label: "子情報" },
          { span: 2 * slots.parents, label: "親情報" },
          { span: 1, label: "縁組・離縁関係" },
          { span: 2, label: "補足" },
        ]),
        headRow(columns),
      ),
      element("tbody", {}, ...body),
    ),
    pager("form1", rows.length, { ...paging, page: page.page }, (next) => {
      // Stored before the form is shown again, as the build reads the variable.
      paging = next;
      showForm("form1");
    }),
  );
}

function head({ register, listCases }: PersonIndexActions): HTMLElement {
  const action = (label: string, id: string, run: (() => unknown) | undefined, kind = "") => {
    // An empty kind would leave a blank behind `btn`, which `trim` removes.
    const each = button(label, { id, class: `btn ${kind}`.trim(), disabled: run === undefined });
    each.addEventListener("click", () => void run?.());
    return each;
  };
  return element(
    "div",
    { class: "ledger-head" },
    element("h3", {}, "様式1（カード情報）"),
    action("再読込", "btnForm1Reload", reload),
    action("整合チェック", "btnForm1ConsistencyCheck", check),
    action("ID整合性", "btnLedgerIdConsistencyCheck", () =>
      showLedgerIdConsistencyReport(relationsOf(currentDocument())),
    ),
    action("様式2へ集約", "btnBuildForm2", () => showForm("form2"), "primary"),
    action("案件情報登録", "btnPersonIndexRegister", register),
    action("案件情報", "btnPersonIndexSearch", listCases),
  );
}

/**
 * The steps on the progress display are waited for one by one. The form is shown again only after
 * the reset, so it comes up on the first page with the check column back at 未実行.
 */
function reload(): Promise<void> {
  return withProgress({ title: "様式1を再読込しています", atLeastMs: 500 }, async (say) => {
    await say("処理中です。様式1の再読込を開始しています…", 15, "人物カードと関係情報を確認します。");
    resetForm1();
    await say("様式1（カード情報）を再集約しています…", 55, "人数が多い場合は完了まで時間を要することがあります。");
    showForm("form1");
    await say("様式1の再読込が完了しました。", 100, "最新のカード情報を表示しています。");
  });
}

function check(): Promise<void> {
  return withProgress({ title: "様式1の整合チェック中です", atLeastMs: 500 }, async (say) => {
    await say("処理中です。様式1の人物関係を確認しています…", 20, "配偶者・親子・養子関係を人物IDで照合します。");
    // Leaves before any state changes: without cards the form on display stays as it was, and the
    // alert takes the place of a result.
    if (currentDocument().cards.length === 0) return void showAlert(NOBODY_TO_CHECK);
    await say("人物関係の意味を照合しています…", 60, "養子関係は続柄と身分を合わせて判定します。");
    // Both variables have to be set before `showForm`, or the build would still show the old page
    // without issues.
    paging = { ...paging, page: 0 };
    isChecked = true;
    showForm("form1");
    await say("整合チェックが完了しました。", 100, "確認結果を様式1に表示しています。");
  });
}

const NOBODY_TO_CHECK =
  "整合チェックの対象となる様式1のデータを作成できませんでした。「再読込」を押してから、もう一度お試しください。";

interface Slots {
  readonly children: number;
  readonly parents: number;
}

const CENTRED = "ledger-centred";

/**
 * Each column is a heading, a function from the row to the cell and, for some, a class. Their
 * order must match the group head in `buildForm1`.
 */
function columnsOf(slots: Slots, issues: Issues | undefined): readonly Column<Form1Row>[] {
  // `places(3)` gives 0, 1 and 2, while the headings count from 1. A person with fewer children
  // than there is room for gets empty cells in the rest.
  const places = (count: number) => Array.from({ length: count }, (_, place) => place);
  return [
    ["No.", (row) => String(row.no), CENTRED],
    ["被相続人", (row) => (row.decedent ? "☑" : ""), CENTRED],
    ["ID", (row) => idCell(row.id)],
    ["氏名", (row) => row.name],
    ["カナ", (row) => row.kana],
    ["性別", (row) => row.sex],
    ["続柄表記", (row) => row.displayRelation],
    ["推定続柄", (row) => row.estimatedRelation],
    ["生年月日", (row) => row.birth],
    ["死亡年月日", (row) => row.death],
    ["旧民法適用", (row) => row.oldLawApplicable, CENTRED],
    ["旧民法区分", (row) => row.oldLawClassification, CENTRED],
    ["本籍", (row) => row.honseki],
    ["住所", (row) => row.address],
    ["登記簿上の住所", (row) => row.regAddress],
    ["戸籍取得", (row) => (row.kosekiObtained ? "済" : ""), CENTRED],
    ["配偶者", (row) => row.spouseSummary || row.spouse],
    ...places(slots.children).flatMap((place): readonly Column<Form1Row>[] => [
      [`子${place + 1}_氏名`, ({ children }) => children[place]?.name ?? ""],
      [`子${place + 1}_続柄`, ({ children }) => children[place]?.relation ?? ""],
      [`子${place + 1}_身分`, ({ children }) => children[place]?.status ?? ""],
    ]),
    ...places(slots.parents).flatMap((place): readonly Column<Form1Row>[] => [
      [`親${place + 1}_氏名`, ({ parents }) => parents[place]?.name ?? ""],
      [`親${place + 1}_区分`, ({ parents }) => parents[place]?.relation ?? ""],
    ]),
    ["縁組・離縁関係", (row) => row.adoptionRelations],
    ["メモ", (row) => row.memo],
    issues === undefined
      ? ["整合チェック", () => "未実行", "ledger-warning-empty"]
      : ["整合チェック", (row) => issueList(issues.get(row.id) ?? []), "ledger-warning"],
  ];
}

/**
 * Keyed by person ID. An ID without an entry is treated like one without issues.
 */
type Issues = ReadonlyMap<string, readonly ConsistencyIssue[]>;

/**
 * Shows three texts at most: of five issues three are written out and the rest becomes 他2件. The
 * badge looks at all of them, so an alert among the hidden ones still turns it to 警告.
 */
function issueList(issues: readonly ConsistencyIssue[]): HTMLElement {
  if (issues.length === 0) return badge("OK", "ok");
  const rest = issues.length - 3;
  return element(
    "div",
    { class: "ledger-warning-list" },
    hasAlert(issues) ? badge("警告", "alert") : badge("要確認", "warn"),
    ...issues.slice(0, 3).map(({ text }) => element("div", { class: "ledger-warning-next" }, text)),
    ...(rest > 0 ? [element("div", {}, `他${rest}件`)] : []),
  );
}

function summary(rows: readonly Form1Row[], issues: Issues): HTMLElement {
  // Covers every person, not just the page on display, in the order of the table. Somebody without
  // a name is called by his number, which can be found in the first column.
  const all = rows.flatMap((row) =>
    (issues.get(row.id) ?? []).map(({ level, text }) => ({
      level,
      text: `${hasName(row) ? row.name : `No.${row.no}`}：${text}`,
    })),
  );
  const done = "整合チェック完了";
  if (all.length === 0) {
    const text = "左側の表から矛盾点は見つかりませんでした。";
    return element("div", { class: "ledger-summary" }, badge(done, "ok"), element("span", {}, text));
  }
  // Whatever is not an alert counts as 要確認: five issues with two alerts read 警告2件・要確認3件.
  const alerts = all.filter(({ level }) => level === "alert").length;
  return element(
    "div",
    { class: "ledger-summary" },
    badge(done, hasAlert(all) ? "alert" : "warn"),
    element("div", {}, `検出件数：${all.length}件（警告${alerts}件・要確認${all.length - alerts}件）`),
    ...all.map(({ text }) => element("div", {}, text)),
  );
}

function hasAlert(issues: readonly ConsistencyIssue[]): boolean {
  return issues.some(({ level }) => level === "alert");
}
