/*
 * Runs the real page in a browser and works the field report as a tester would. A fake file bridge
 * collects what would be written, so name and content can be checked. The tests share the page and
 * build on each other: the second one uses the button shown and the summary typed in the first.
 */
import { beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { closeAllDialogs, isDialogOpen } from "../../base/dialogs";
import { byId } from "../../base/elements";
import { updateCards } from "../../document/cards";
import { changeDocument, replaceDocument } from "../../document/store";
import { openEditor } from "../../editor/session";
import { calculateInheritance } from "../../inheritance/calculate";
import { firstStage } from "../../inheritance/chain";
import { familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { FIELD_TEST_COMMAND } from "./key-sequence";

/** What the user does with the dialog for the file. */
let isCanceled = false;
/**
 * Gets an entry only when the save is not canceled, so its length counts the files written.
 */
const files: { readonly name: string; readonly text: string }[] = [];

beforeAll(async () => {
  await startPage();
  // Stands in for the save dialog and answers at once, as saved or as canceled according to
  // isCanceled.
  const saveTextFile = async ({ defaultFileName = "", text = "" }) => {
    if (!isCanceled) files.push({ name: defaultFileName, text });
    return { ok: !isCanceled, canceled: isCanceled, filePath: "", openError: "", error: "" };
  };
  Object.assign(window, { fileBridge: { saveTextFile, saveProjectFile: saveTextFile } });
  // One decedent with one child: hence two names masked, two cards and one heir in the checks
  // below.
  replaceDocument(
    familyDocument({
      L0001: { name: "山田太郎", sex: "男", decedent: true, death: "平成12年1月1日", children: ["L0002"] },
      L0002: { name: "山田一郎", sex: "男" },
    }),
  );
});

/**
 * Square brackets make user-event press a key by its code, which is what the sequence compares.
 */
const typeSequence = () => userEvent.keyboard(FIELD_TEST_COMMAND.map((code) => `[${code}]`).join(""));
const status = () => byId("__ftStatus").textContent;
const press = (id: string) => userEvent.click(byId(id));

test("hidden keys show the button, and its panel leaves the program and an open dialog alone", async () => {
  expect(byId("__ftBtn").checkVisibility()).toBe(false);
  // With the focus in a text field the digits are typing and must not count; after the blur the
  // same keys work.
  byId("cardSearchInput").focus();
  await typeSequence();
  expect(byId("__ftBtn").checkVisibility()).toBe(false);
  byId("cardSearchInput").blur();
  await typeSequence();
  await press("__ftBtn");

  openEditor("L0002");
  await press("__ftSummary");
  // Typed while the editor is open. Tab still moves on to the steps, and Escape must not close the
  // dialog.
  await userEvent.keyboard("山田の線{Tab}{Escape}{Delete}");
  expect(document.activeElement?.id).toBe("__ftSteps");
  expect(isDialogOpen()).toBe(true);
  closeAllDialogs();
});

test("a report is one masked file; the status line speaks only of a file that was written", async () => {
  // The family name is masked, and blank and slash are dropped for the file name, so only A1 is
  // left there.
  await userEvent.fill(byId("__ftTester"), "山田 A/1");
  isCanceled = true;
  // No question appears here: nothing is calculated yet, and the summary still holds the text of
  // the first test.
  await press("__ftDownload");
  isCanceled = false;
  await calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });
  // A birth date added after the calculation makes the data differ from what was calculated, which
  // brings the question about the changed diagram.
  changeDocument((project) => updateCards(project, [{ personId: "L0002", dataset: { birth: "昭和50年1月1日" } }]));
  // The canceled save left neither a file nor a status text.
  expect([files.length, status()]).toEqual([0, ""]);

  await press("__ftDownload");
  await eventually(() => expect(byId("zkAppModalConfirmText").textContent).toMatch(/^相続計算のあとに図/));
  await press("zkAppModalConfirmYes");
  await eventually(() => expect(status()).not.toBe(""));
  expect(status()).toBe("✓ 書き出しました（氏名2件・地名0件をマスキング）／※相続計算のあとに図が変わっています");
  const [{ name, text } = { name: "", text: "" }] = files;
  expect(name).toMatch(/^field-test-report_A1_\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.json$/);
  const report = JSON.parse(text);
  // Fixes the order of the first keys: marks of masking, then the head of the report.
  expect(Object.keys(report).slice(0, 8).join(" ")).toBe(
    "_masked _maskVersion _maskNote _maskCounts reportType schemaVersion createdAt tester",
  );
  // 山田 alone is no card's full name, yet it is masked, one ● for each character.
  expect([report.summary, report.cardCount, report.inheritanceResult.heirCount]).toEqual(["●●の線", 2, 1]);
  expect(JSON.stringify(report.actionLog)).not.toMatch(/__ft/);

  // With the summary cleared, all three fields that count are empty; the steps filled next don't
  // prevent the question. The data is still changed, so that question comes first and is answered
  // yes.
  await userEvent.fill(byId("__ftSummary"), "");
  await userEvent.fill(byId("__ftSteps"), "手順だけ");
  await press("__ftDownload");
  await press("zkAppModalConfirmYes");
  await eventually(() => expect(byId("zkAppModalConfirmText").textContent).toMatch(/^所見が空のようです/));
  await press("zkAppModalConfirmNo");
  // Still the one file from before, since the second question was answered no.
  expect(files).toHaveLength(1);
});
