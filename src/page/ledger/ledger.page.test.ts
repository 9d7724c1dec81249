/*
 * Drives the ledger in a real browser with clicks and keys, and checks the page, the document and
 * the undo steps. The page is started once and shared by all tests, so before each one the dialogs
 * are closed, a small family is loaded and the undo steps are cleared. Tests that need shares or
 * form 4 first call showFirst, which calculates the inheritance of L0001. Where the page catches
 * up with a change only later, the expectation is wrapped in eventually.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { shownInheritance } from "../canvas/inheritance-value";
import { collectInheritanceReportSnapshot } from "../diagnostics/report/calculation";
import { findCard, updateCards } from "../document/cards";
import {
  changeDocument,
  clearUndo,
  currentDocument,
  performUndo,
  replaceDocument,
  undoStepCount,
} from "../document/store";
import { calculateInheritance } from "../inheritance/calculate";
import { firstStage } from "../inheritance/chain";
import { familyDocument } from "../persons/testing/family";
import { startPage } from "../testing/start-page";
import { ledgerPerformance } from "./performance-status";

beforeAll(startPage);

beforeEach(() => {
  closeAllDialogs();
  // L0001 has died and leaves two children; L0004 is the child of L0002 and inherits only if L0002
  // drops out.
  replaceDocument(
    familyDocument({
      L0001: { name: "太郎", decedent: true, death: "平成2年1月1日", children: ["L0002", "L0003"] },
      L0002: { name: "一郎", birth: "昭和32年1月1日", children: ["L0004"] },
      L0003: { name: "和子", birth: "昭和35年1月1日" },
      L0004: { name: "健" },
    }),
  );
  // Loading the family must not count as a step, since a test below expects an exact number of
  // them.
  clearUndo();
});

const cellsOf = (personId: string) =>
  [...byId("ledgerContentHost").querySelectorAll(`tr[data-ledger-id="${personId}"] td`)].map(
    (cell) => cell.textContent,
  );
const memoOf = (personId: string) =>
  byId("ledgerContentHost").querySelector<HTMLInputElement>(`tr[data-ledger-id="${personId}"] input`)!;
const showFirst = () => calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });

test("the ledger follows the editor above it, and gives the focus back to the ID from which it was opened", async () => {
  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.dblClick(byId("ledgerContentHost").querySelector('td[data-ledger-id="L0003"]')!);
  await userEvent.fill(byId("nameInput"), "鈴木和子");
  await userEvent.click(byId("saveModalTop"));
  await userEvent.click(byId("closeModal"));
  await eventually(() => expect(cellsOf("L0003")).toContain("鈴木和子"));
  // The editor was opened from the ID cell. The row was built anew after the change of name, so
  // the focus is checked by its text and not by the element.
  expect(document.activeElement?.textContent).toBe("L0003");
  await userEvent.keyboard("{Escape}");
  expect(isDialogOpen()).toBe(false);
});

test("a tick of 廃除, be it a double click, changes the shares at once and can be undone; a memo is typed without losing the field", async () => {
  await showFirst();
  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.click(byId("btnLedgerForm2"));
  // Cell 14 shows the share. Two children halve the estate, so L0002 has 1/2 and his child L0004
  // has none.
  expect([cellsOf("L0002")[14], cellsOf("L0004")[14]]).toEqual(["1/2", "なし"]);
  await userEvent.dblClick(byId("廃除-L0002"));
  // The half of L0002 passes to his child. A double click must not end with the tick taken away
  // again.
  expect([cellsOf("L0002")[14], cellsOf("L0004")[14]]).toEqual(["なし", "1/2"]);

  await userEvent.click(byId("btnLedgerForm4"));
  // The element itself is kept, to prove below that typing did not replace it by a new field with
  // the same content.
  const memo = memoOf("L0004");
  await userEvent.click(memo);
  await userEvent.keyboard("連絡済み");
  expect([document.activeElement, memo.isConnected]).toEqual([memo, true]);
  expect(findCard(currentDocument(), "L0004")?.dataset.form4Memo).toBe("連絡済み");
  await userEvent.keyboard("{Escape}");
  // One step for the tick and one for the whole memo: the changes made while typing are joined,
  // however many keys were pressed.
  expect(undoStepCount()).toBe(2);
  performUndo();
  performUndo();
  await eventually(() => expect(shownInheritance().persons.get("L0002")?.legalShare).toBe("1/2"));

  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.click(byId("btnLedgerForm4"));
  await userEvent.click(memoOf("L0003"));
  await userEvent.keyboard("至急{Escape}");
  // The undo happens outside the field, so the persons are no longer those that the list took
  // over. A view that came back from the cache would still show the typed memo.
  performUndo();
  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.click(byId("btnLedgerForm4"));
  expect(memoOf("L0003").value).toBe("");
});

test.each([
  ["Form3", "btnForm3Xlsx"],
  ["Form4", "btnForm4Csv"],
])("%s says whose heirs it cannot name yet, and asks before they are missing in a file", async (form, save) => {
  await showFirst();
  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.click(byId(`btnLedger${form}`));
  const notice = () => document.querySelector(`#ledger${form}Wrap .ledger-flag-dirty`)?.textContent;
  await eventually(() => expect(byId(save)).toBeInstanceOf(HTMLElement));
  // So far every heir is alive, so nobody is waiting for a calculation of his own.
  expect(notice()).toBeUndefined();
  // The death is entered after the calculation, so the heirs of L0003 are not known to it.
  changeDocument((project) => updateCards(project, [{ personId: "L0003", dataset: { death: "令和2年1月1日" } }]));
  await eventually(() => expect(notice()).toMatch("その相続人はこの一覧では確定していません：和子。様式2の"));

  // Creating an object URL is taken as the sign that a file is written. The calls are cleared
  // because the spy may still hold those of the run for the other form.
  const createFile = vi.spyOn(URL, "createObjectURL").mockClear();
  await userEvent.click(byId(save));
  await eventually(() =>
    expect(byId("zkAppModalConfirmText").textContent).toBe(`${notice()}\n\nこのまま出力しますか？`),
  );
  await userEvent.click(byId("zkAppModalConfirmNo"));
  // Refusing must end the export; the second click asks again, and only the consent leads to one
  // file.
  expect(createFile).not.toHaveBeenCalled();
  await userEvent.click(byId(save));
  await userEvent.click(byId("zkAppModalConfirmYes"));
  await eventually(() => expect(createFile).toHaveBeenCalledOnce());
});

test("another page begins at its top, the same one keeps its place after a change", async () => {
  // Sixty persons, L1001 to L1060, fill more than one page: L1030 is on the first, L1051 on the
  // second.
  const persons = Array.from({ length: 60 }, (_, place) => [`L${1001 + place}`, {}]);
  replaceDocument(familyDocument(Object.fromEntries(persons)));
  await userEvent.click(byId("btnLedgerManage"));
  const host = byId("ledgerContentHost");
  host.scrollTop = 300;
  changeDocument((document) => updateCards(document, [{ personId: "L1030", dataset: { name: "改名" } }]));
  await eventually(() => expect(cellsOf("L1030")).toContain("改名"));
  // The form was built anew for the new name, but its page number is the same, so the host
  // restores the distance from the top.
  expect(host.scrollTop).toBe(300);
  // A plain click runs its listeners before it returns, so the new page can be checked without
  // waiting.
  byId("btnForm1Next").click();
  expect(cellsOf("L1051").length).toBeGreaterThan(0);
  expect(host.scrollTop).toBe(0);
});

test("another inheritance begins on the first page of form 2", async () => {
  const others = Array.from({ length: 60 }, (_, place) => [`L${1001 + place}`, {}]);
  const family = {
    L0001: { decedent: true, death: "平成2年1月1日", children: ["L0002"] },
    L0002: { death: "平成5年1月1日", children: ["L0003"] },
  };
  // With the sixty others the list has 62 persons, enough for a second page on which L0001 does
  // not stand.
  replaceDocument(familyDocument({ ...family, ...Object.fromEntries(others) }));
  await showFirst();
  // The second inheritance in the chain is that of L0002, so the jump in the tree below leads to a
  // different one.
  await calculateInheritance({ fromLedger: true, jump: { ...firstStage("L0002"), order: 2 } });
  await userEvent.click(byId("btnLedgerManage"));
  await userEvent.click(byId("btnLedgerForm2"));
  await userEvent.click(byId("btnForm2Next"));
  // Makes sure that the second page is really shown; otherwise the last expectation would prove
  // nothing.
  expect(cellsOf("L0001")).toEqual([]);
  await userEvent.click(document.querySelector(".ledger-tree-jump")!);
  await eventually(() => expect(cellsOf("L0001").length).toBeGreaterThan(0));
});

test("form 1 scrolls sideways beneath its buttons and beside the names", async () => {
  await userEvent.click(byId("btnLedgerManage"));
  const host = byId("ledgerContentHost");
  // The browser limits this to the greatest possible value, which is the far right end.
  host.scrollLeft = host.scrollWidth;
  expect(host.scrollLeft).toBeGreaterThan(500);
  const name = host.querySelectorAll('tr[data-ledger-id="L0002"] td')[3]!;
  for (const each of [byId("btnForm1Reload"), byId("btnPersonIndexSearch"), byId("form1PageSizeSelect"), name]) {
    const { x, y, width, height } = each.getBoundingClientRect();
    // The topmost element at the centre of each must be that element itself: it has neither
    // scrolled away nor been covered by cells that moved beneath it.
    expect(document.elementFromPoint(x + width / 2, y + height / 2)).toBe(each);
  }
});

test("without a result form 4 gives way to form 1; reports tell of what was shown", async () => {
  expect(collectInheritanceReportSnapshot()).toMatchObject({ status: "not-calculated", lawPeriodLabel: "不明" });
  await showFirst();
  await userEvent.click(byId("btnLedgerManage"));
  expect(collectInheritanceReportSnapshot()).toMatchObject({
    rankSummary: "第1順位",
    heirCount: 2,
    cachedStagesAvailable: false,
    dataChangedSinceCalculation: false,
  });
  // Opening form 4 is what fills the stages: the report before it had none available.
  await userEvent.click(byId("btnLedgerForm4"));
  expect(collectInheritanceReportSnapshot().cachedStages).toHaveLength(1);
  expect(ledgerPerformance.getStatus().metrics["form4-view"]).toMatchObject({ count: expect.any(Number) });

  closeAllDialogs();
  // Loading the very same document again is enough to lose the result. Form 4 was the last one
  // shown, so the ledger has to fall back to form 1.
  replaceDocument(currentDocument());
  await userEvent.click(byId("btnLedgerManage"));
  expect([byId("btnLedgerForm4").hidden, byId("btnLedgerForm1").classList.contains("active")]).toEqual([true, true]);
});
