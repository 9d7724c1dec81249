/*
 * Runs the ledger window: one frame is built at installation and reused at each opening, and its
 * tabs switch between four forms in one host. Whatever changes the view ends in the frame's
 * `show`, which settles the form that can be shown, updates the tabs and fills the host. Listeners
 * for document, calculation and person editor call it again with the current form, but only while
 * the dialog is open. Until `installLedgerDialog` has run, opening the ledger or showing a form
 * does nothing.
 */
import "./ledger.css";
import { button, createWindow } from "../base/dialog-parts";
import { type DialogHandle, openDialog } from "../base/dialogs";
import { byId, element } from "../base/elements";
import { levels } from "../base/levels";
import { painted } from "../base/painted";
import { onDocumentChange } from "../document/store";
import { editedPerson, onEditorChange } from "../editor/session";
import { syncActionButtons } from "../inheritance/action";
import { onCalculationChange, shownCalculation } from "../inheritance/calculation";
import { withProgress } from "../inheritance/progress";
import { createFormHost, type FormName, type LedgerForm } from "./forms";
import { timeLedger } from "./performance-status";

const LABELS: Readonly<Record<FormName, string>> = {
  form1: "様式1（カード情報）",
  form2: "様式2（判定用集約）",
  form3: "様式3（相続人情報）",
  form4: "様式4（相続人一覧）",
};
const DESCRIPTION =
  "台帳管理では、必要な情報を効率的に管理し、相続に関する判断を行うことができます。最新の内容へ更新する場合は、様式1の「再読込」と、各様式の「様式2へ集約」「再集約」を適宜押してください。";

let frame: ReturnType<typeof createFrame> | undefined;
/**
 * Undefined while the ledger is closed, which is how the listeners know that they have nothing to
 * redraw.
 */
let dialog: DialogHandle<never> | undefined;
let current: FormName = "form1";

/** The dialog 管理台帳 with its forms. While it is open it follows persons and calculation. */
export function installLedgerDialog(forms: Readonly<Record<FormName, LedgerForm>>): void {
  const created = createFrame(forms);
  frame = created;

  // True from the first change until the next painting, so that further changes in between start
  // no second redraw.
  let isWaiting = false;
  const follow = async () => {
    if (dialog === undefined || isWaiting) return;
    // Several changes in a row are followed once, and after what the user sees of them on the chart.
    isWaiting = true;
    await painted();
    // The dialog may have been closed or the editor opened during the wait, so both are looked at
    // only now.
    isWaiting = false;
    // The person editor stands above the ledger, which looks at everything when that closes.
    if (dialog !== undefined && editedPerson() === undefined) created.show(current);
  };
  onDocumentChange((_now, _before, why) => {
    // Runs even with the ledger closed, and before the redraw, so that no form kept from before
    // the restore is put back.
    if (why === "restore") created.forget();
    void follow();
  });
  // Redraws at once, without waiting for a painting. If the result is gone while form 4 is shown,
  // `show` falls back to form 1.
  onCalculationChange(() => {
    if (dialog !== undefined) created.show(current);
  });

  // The ID of the cell from which the editor was opened, or empty if the focus was elsewhere. The
  // ID is kept rather than the cell, because the redraw at closing may put other elements in its
  // place; the first cell with that ID gets the focus.
  let editedFrom = "";
  onEditorChange((news) => {
    if (dialog === undefined) return;
    if (news === "open") editedFrom = idCellOf(document.activeElement)?.dataset.ledgerId ?? "";
    if (news !== "close") return;
    created.show(current);
    const cells = byId("ledgerContentHost").querySelectorAll<HTMLElement>(".ledger-open-id");
    if (editedFrom !== "") [...cells].find((cell) => cell.dataset.ledgerId === editedFrom)?.focus();
  });
}

/** 台帳管理: begins with form 1. */
export function openLedger(): void {
  if (frame === undefined) return;
  const opened = openDialog<never>(frame.backdrop, { level: levels.ledger, focus: byId("btnLedgerForm1") });
  dialog = opened;
  void opened.answer.then(() => {
    // The answer arrives later than the closing, when the ledger may be open again; the comparison
    // keeps the newer handle.
    if (dialog === opened) dialog = undefined;
  });
  const { show } = frame;
  timeLedger("ledger-open", () => show("form1"));
}

export function closeLedger(): void {
  dialog?.close();
}

/** Shows a form of the open ledger. "form4" without a calculation is "form1". */
export function showForm(name: FormName): void {
  frame?.show(name);
}

function createFrame(forms: Readonly<Record<FormName, LedgerForm>>) {
  const tabs = (Object.keys(LABELS) as FormName[]).map((name) => {
    // The ID is made from the form's name: "form1" gives "btnLedgerForm1", which `openLedger`
    // looks up for the focus.
    const tab = button(LABELS[name], {
      id: `btnLedger${name[0]?.toUpperCase()}${name.slice(1)}`,
      class: "btn ledger-switch",
    });
    tab.addEventListener("click", () => void switchTo(name));
    return { name, tab };
  });
  const closeAtTabs = button("閉じる", { id: "btnLedgerClose", class: "btn ledger-close" });
  const host = element("div", { id: "ledgerContentHost" });
  const { backdrop, box, head, body, closeButton } = createWindow(
    "ledgerModalBackdrop",
    element("h2", { id: "ledgerTitle" }, "管理台帳"),
    {
      subtitle: element("p", { id: "ledgerDescription", class: "hint" }, DESCRIPTION),
      closeButton: button("閉じる", { id: "btnLedgerCloseInline" }),
      body: [element("div", { id: "ledgerTopButtons" }, ...tabs.map(({ tab }) => tab), closeAtTabs), host],
      moves: false,
    },
  );
  backdrop.classList.add("ledger-backdrop");
  box.id = "ledgerModal";
  head.id = "ledgerModalHead";
  body.id = "ledgerModalBody";
  for (const each of [closeButton, closeAtTabs]) each.addEventListener("click", closeLedger);

  const { show: showIn, forget } = createFormHost(host);
  const show = (wanted: FormName) => {
    // Asked anew at each call, because form 4 and its tab exist only as long as there is a result.
    const hasResult = shownCalculation() !== undefined;
    current = wanted === "form4" && !hasResult ? "form1" : wanted;
    for (const { name, tab } of tabs) {
      tab.classList.toggle("active", name === current);
      tab.ariaPressed = String(name === current);
      tab.hidden = name === "form4" && !hasResult;
    }
    // A form that was put back has the buttons as they were when it was left.
    if (timeLedger("view-switch", () => showIn(forms[current]))) syncActionButtons();
  };
  /** Forms 3 and 4 count every inheritance of a chain, which can take a while. */
  const switchTo = async (name: FormName) => {
    if (name === "form1" || name === "form2") return show(name);
    const form = name === "form3" ? "様式3" : "様式4";
    const sub =
      name === "form3" ? "被相続人ごとに、相続人候補を一覧表示します。" : "最終的な生存相続人一覧を作成します。";
    // The form is built only after both messages were awaited. `show` then checks the calculation
    // again, so one lost meanwhile leads to form 1. `showForm` goes without this progress display.
    await withProgress({}, async (say) => {
      await say(`${form}を作成しています…`, 12, sub);
      await say(`${form}を集約しています…`, 55);
      show(name);
    });
  };
  return { backdrop, show, forget };
}

function idCellOf(target: Element | null): HTMLElement | null {
  return target?.closest<HTMLElement>(".ledger-open-id") ?? null;
}
