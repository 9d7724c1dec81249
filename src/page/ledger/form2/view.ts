/*
 * Builds form 2: the buttons, the help, a few lines on the inheritance on display and the table in
 * which two flags can be set per person. Rows and calculation are read from the current document
 * at each build; without a calculation the table still appears, with its boxes disabled. Buttons
 * and boxes change the state elsewhere, and the form is then shown again as a whole. The page is
 * the state kept here, and it returns to the first one after a finished run.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import type { BulkInheritanceDisplayStatus } from "../../canvas/inheritance-value";
import { estateLabel } from "../../canvas/person-list/succession-texts";
import { personData } from "../../document/cards";
import { selectCard } from "../../document/selection";
import { currentDocument } from "../../document/store";
import { overOneDenominator } from "../../heirs/law/fractions";
import type { Form2Row, NextSuccessionInfo } from "../../heirs/law/types";
import { isEstateAtDeath } from "../../heirs/old-law/estate";
import { calculateInheritance } from "../../inheritance/calculate";
import { followWholeChain } from "../../inheritance/calculate-chain";
import { type Calculation, shownCalculation } from "../../inheritance/calculation";
import { setDisinheritance, setSameDeath } from "../../inheritance/flags";
import { withProgress } from "../../inheritance/progress";
import { resetCalculation } from "../../inheritance/reset";
import type { RunResult } from "../../inheritance/run";
import { shownRows } from "../../inheritance/stage-rows";
import { isStale, staleNotice } from "../../inheritance/stale-notice";
import { relationsOf } from "../../persons/relations";
import { showForm } from "../dialog";
import type { LedgerForm } from "../forms";
import { timeLedger } from "../performance-status";
import { badge, type Column, emptyRow, headRow, type Paging, pageOf, pager, personRow } from "../table";
import { flagHelp, showForm2ReferenceInfo } from "./help";
import { successionTree } from "./tree";

let paging: Paging = { page: 0, size: 50 };

/** 様式2（判定用集約）: how the inheritance on display was judged, and what the user can say about it. */
export const form2: LedgerForm = {
  // The calculation is listed because the stage lines, the look of the buttons and the state of
  // the boxes come from it directly, beside the rows.
  inputs: () => [personData(currentDocument()), shownCalculation(), paging],
  page: () => paging.page,
  build: () =>
    timeLedger("form2-view", () => {
      // Rows and elements are timed separately inside the time of the whole view.
      const rows = timeLedger("form2-rows", () => shownRows(currentDocument()));
      return timeLedger("form2-dom", () => buildForm2(rows));
    }),
};

/** A new calculation and another project begin on the first page. */
export function resetForm2(): void {
  // Starts again at page 0 with the page size unchanged.
  paging = { ...paging, page: 0 };
}

function buildForm2(rows: readonly Form2Row[]): HTMLElement {
  const calculation = shownCalculation();
  // All rows go in, not just those of the page, so that shares on different pages stay comparable.
  const shares = overOneDenominator(new Map(rows.map((row) => [row.ledgerId, row.legalShare])));
  const page = pageOf(rows, paging);
  const columns = columnsOf(shares, calculation !== undefined);
  const help = flagHelp();
  const body =
    rows.length === 0
      ? [emptyRow(columns.length, "人物カードがありません。")]
      : page.rows.map((row) => personRow(columns, row, row.ledgerId));
  // The order on display is head, help panel, stage, table and pager. Before a calculation a hint
  // stands where the stage lines would be.
  return element(
    "div",
    { id: "ledgerForm2Wrap" },
    element(
      "div",
      { class: "ledger-head" },
      element(
        "div",
        {},
        element("h3", {}, "様式2（判定用集約）"),
        element(
          "p",
          { class: "hint" },
          "様式1の情報をもとに、相続判定に必要な内容を集約して表示します。",
          element("br"),
          "判定候補・判定理由・法定相続分・確認事項は、相続ボタンまたはこの画面の相続判定ボタンを押した時に作成します。",
        ),
      ),
      ...buttons(calculation),
      help.toggle,
    ),
    help.panel,
    ...(calculation === undefined
      ? [
          element(
            "p",
            { class: "hint ledger-stage" },
            "「廃除」「同時死亡の推定」は、相続判定を押したあとに指定できます。",
          ),
        ]
      : aboutStage(calculation)),
    element(
      "table",
      { class: "table ledger-table ledger-form2" },
      element("thead", {}, headRow(columns)),
      element("tbody", {}, ...body),
    ),
    pager("form2", rows.length, { ...paging, page: page.page }, (next) => {
      paging = next;
      showForm("form2");
    }),
  );
}

function buttons(calculation: Calculation | undefined): readonly HTMLElement[] {
  const hasResult = calculation !== undefined;
  // Asked only when there is a calculation. If it no longer matches the document, 遡り判定 is drawn as
  // a primary button.
  const isChanged = hasResult && isStale(currentDocument(), calculation);
  const action = (
    label: string,
    id: string,
    run: () => unknown,
    more: { readonly kind?: string; title?: string } = {},
  ) => {
    // `title` stays undefined for buttons that need no explanation.
    const each = button(label, { id, class: `btn ${more.kind ?? ""}`.trim(), title: more.title });
    each.addEventListener("click", () => void run());
    return each;
  };
  // 相続判定 and リセット start their work in the click and hand the promise to `fromFirstPage`. 遡り判定 has
  // to change the selection beforehand and so goes through `calculateFromStart`.
  return [
    action("参考", "btnForm2Reference", showForm2ReferenceInfo),
    action("再集約", "btnRebuildForm2", collectAgain),
    action("相続判定", "btnRunInheritance", () => fromFirstPage(calculateInheritance({ fromLedger: true })), {
      kind: "primary",
    }),
    action("遡り判定", "btnRetroInheritance", calculateFromStart, {
      kind: isChanged ? "primary" : "",
      title: hasResult ? "1次相続の被相続人まで遡って、一括で計算し直します" : "相続判定を押すと使えます",
    }),
    action("リセット", "btnClearInheritanceFromLedger", () => fromFirstPage(resetCalculation({ withSettings: true })), {
      kind: "primary",
      title: hasResult ? "" : "相続判定を押すとリセットできます",
    }),
  ];
}

function collectAgain(): Promise<void> {
  return timeLedger("form2-notice", () =>
    withProgress({ title: "台帳整理中です" }, async (say) => {
      const sub = "様式2の情報を集約しています。人数が多い場合は時間を要することがあります。";
      await say("様式2を再集約しています…", 12, sub);
      // Nothing is calculated here: the page is set back and the build reads the rows again, so
      // the judgment on display remains.
      resetForm2();
      showForm("form2");
    }),
  );
}

/** From the first decedent, whoever was selected to look at a later inheritance. */
async function calculateFromStart(): Promise<void> {
  // Has to come before the next line, because `followWholeChain` is called there as soon as the
  // argument is evaluated.
  selectCard("");
  await fromFirstPage(followWholeChain());
}

async function fromFirstPage(work: Promise<RunResult>): Promise<void> {
  // The work is already under way when it gets here. With a result other than `done` the user
  // keeps his page and the form is not shown again.
  if ((await work) !== "done") return;
  resetForm2();
  showForm("form2");
}

/** Which inheritance the rows are about, and how it stands among the others. */
function aboutStage(calculation: Calculation): readonly HTMLElement[] {
  // Inside this function `document` is the project, not the browser's page.
  const document = currentDocument();
  const { order, ledgerId, estateBasis } = calculation.shown;
  const relations = relationsOf(document);
  const basis = estateLabel(isEstateAtDeath(relations, ledgerId, estateBasis));
  // Stays empty when the person of this stage is not among the relations.
  const name = relations.person(ledgerId)?.name ?? "";
  // Parts with nothing to show are `undefined` and drop out at the end, as `successionTree` is
  // with fewer than two lines. The jump passes the chosen stage on to the calculation and then
  // follows the same path as the buttons.
  return [
    element(
      "p",
      { class: "ledger-stage" },
      element("strong", {}, `${order}次相続${basis} / 被相続人：${name}`),
      ...(calculation.bulk ? [bulkStatus(calculation.bulk.status)] : []),
    ),
    staleNotice(document, calculation, { inForm2: true }),
    successionTree(document, calculation, (jump) => fromFirstPage(calculateInheritance({ fromLedger: true, jump }))),
  ].filter((part) => part !== undefined);
}

/**
 * For a `partial` run that got to order 2 with 3 inheritances pending the badge reads
 * 2次まで計算済み／続き3件. Only `complete` gets the colour of success.
 */
function bulkStatus({ mode, stepCount, maxOrder, pendingCount }: BulkInheritanceDisplayStatus): HTMLElement {
  const texts = {
    complete:
      stepCount > 0
        ? `一括相続計算済み：数次相続${stepCount}件を${maxOrder}次まで計算しました。`
        : "一括相続計算済み：数次相続は発生していません（1次相続のみ）。",
    safety: `一括相続計算未完了：${maxOrder}次まで計算しました。入力関係の確認が必要です。`,
    partial: `一括相続計算途中：${maxOrder}次まで計算済み／続き${pendingCount}件`,
  };
  const isDone = mode === "complete";
  // The paused mode has no text of its own and borrows that of `partial`. A mode added to the type
  // needs an entry in `texts` or a detour like this one.
  const text = texts[mode === "supplement25-paused" ? "partial" : mode];
  return badge(text, isDone ? "ok" : "warn");
}

/** The columns of a table in which the user can set something or not. */
function columnsOf(shares: ReadonlyMap<string, string>, canBeSet: boolean): readonly Column<Form2Row>[] {
  // Makes the check box for one flag of one person. The label takes part in the element's ID,
  // since two boxes in a row belong to the same person.
  const flag = (
    { ledgerId, name }: Form2Row,
    label: string,
    checked: boolean,
    set: (personId: string, on: boolean) => void,
  ) => {
    const box = element("input", {
      type: "checkbox",
      id: `${label}-${ledgerId}`,
      checked,
      disabled: !canBeSet,
      title: canBeSet ? "" : "相続判定を押すと指定できます",
      "aria-label": `${label} ${name}`,
    });
    // After the first click of a double click another person's box can be under the pointer.
    box.addEventListener("click", (event) => {
      // `detail` counts the clicks in quick succession, so the second click of a double click has
      // 2. Preventing its default leaves the box as it was, and no `change` follows.
      if (event.detail > 1) event.preventDefault();
    });
    box.addEventListener("change", () => {
      // The flag is stored first, because the form shown next is built from the stored state and
      // replaces this box.
      set(ledgerId, box.checked);
      showForm("form2");
    });
    return box;
  };
  // Before a calculation everybody gets the box, though disabled. Afterwards it appears where it
  // can be chosen or is already set; without the last condition a set flag could lose the box
  // needed to clear it.
  const offersSameDeath = (row: Form2Row) => !canBeSet || row.sameDeathSelectable || row.sameDeathPresumption;
  // A life status other than 死亡 is shown as 存命. Shares are looked up by person ID, and a person
  // without one gets an empty cell.
  return [
    ["No.", (row) => String(row.no)],
    ["対象", (row) => (row.target ? badge("対象", "target") : "")],
    ["氏名", (row) => row.name],
    ["性別", (row) => row.sex],
    ["生年月日", (row) => row.birth],
    ["死亡年月日", (row) => row.death],
    ["生死", (row) => (row.lifeStatus === "死亡" ? badge("死亡", "alert") : badge("存命", "ok"))],
    ["被相続人", (row) => (row.decedent ? "☑" : "")],
    ["関係値", (row) => row.relationToDecedent, "ledger-narrow"],
    ["親族区分", (row) => row.kinshipClass],
    ["廃除", (row) => flag(row, "廃除", row.disinheritance, setDisinheritance)],
    [
      "同時死亡の推定",
      (row) => (offersSameDeath(row) ? flag(row, "同時死亡の推定", row.sameDeathPresumption, setSameDeath) : ""),
      "ledger-narrow",
    ],
    ["判定候補", (row) => badge(row.candidate, CANDIDATES[row.candidate])],
    ["判定理由", (row) => row.reasonText, "ledger-reason"],
    ["法定相続分", (row) => shares.get(row.ledgerId) ?? ""],
    ["確認事項", notes, "ledger-points"],
  ];
}

/**
 * Picks the colour of the badge. A new candidate word in the rows needs an entry here.
 */
const CANDIDATES = { 候補: "ok", 要確認: "warn", 未計算: "warn", 対象外: "out" } as const;

/**
 * Warnings come first, then the inheritance that follows from this person's death: order 2 gives
 * 2次相続発生 and a line with its heirs. With neither, the cell holds a dash.
 */
function notes({ warnings, nextSuccessionInfo }: Form2Row): string | HTMLElement {
  const next =
    nextSuccessionInfo === undefined
      ? []
      : [
          badge(`${nextSuccessionInfo.order}次相続発生`, "alert"),
          element("div", {}, `次の相続人候補：${nextHeirs(nextSuccessionInfo)}`),
        ];
  const all = [...warnings.map((text) => badge(text, "warn")), ...next];
  return all.length === 0 ? "－" : element("div", { class: "ledger-warning-list" }, ...all);
}

function nextHeirs({ heirNames, isOpen }: NextSuccessionInfo): string {
  // An open succession reads 要確認 even if names are known. Otherwise two names are joined as 太郎、花子,
  // and an empty list becomes なし.
  return isOpen ? "要確認" : heirNames.join("、") || "なし";
}
