/*
 * Drives the case list in a real browser page, with a fake index in place of the back end: a test
 * reads and replaces its data, sets an error for it, and holds a kind of request until the
 * returned function lets it go. That makes the moments between request and reply testable. The
 * page is started once for all tests, so each of them leaves the list closed at its end. Redraws
 * come late, which is why many expectations are retried by eventually.
 */
import { beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { createExportBundle } from "../../backend/person-index/bundle";
import { updateCaseMemo } from "../../backend/person-index/operations";
import { indexOf, people, saveAt } from "../../backend/person-index/testing/index-of";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { painted } from "../base/painted";
import { currentDocument } from "../document/store";
import { installBackEnd } from "../project/testing/back-end";
import { openChart, startPage } from "../testing/start-page";
import { openPersonIndexCaseListDialog } from "./case-list-dialog";
import { installIndex } from "./testing/fake-index";

const backEnd = installBackEnd();

beforeAll(startPage);

/** 2001 is in the group 2026年度　相続登記, the others in none. */
async function open(count = 2) {
  // With 51 cases the IDs run from 2001 to 2051, so 2051 stands alone on the second page.
  const others = Array.from({ length: count - 1 }, (_, place) => ({
    caseId: String(2002 + place),
    caseName: "鈴木家",
  }));
  // Installed first, since opening the list looks for the index and gives up without one.
  const index = installIndex(indexOf({ fiscalYear: "2026", groupName: "相続登記" }, ...others));
  await openPersonIndexCaseListDialog();
  return index;
}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
/** The button with this text in the window on top. */
const pressWord = async (text: string, within = "body") => {
  const found = await eventually(() => {
    // Windows opened later come later in the document, so the last visible match is the one on
    // top.
    const button = all(`${within} button`).findLast((each) => each.textContent === text && each.checkVisibility());
    expect(button, text).toBeDefined();
    return button!;
  });
  await userEvent.click(found);
};
const shownCases = () => all("[data-case-id]").map((row) => row.dataset.caseId);
const row = (caseId: string) => `[data-case-id="${caseId}"]`;
const memoOf = (caseId: string) => document.querySelector<HTMLTextAreaElement>(`${row(caseId)} textarea`)!;
const noteOf = (caseId: string) => document.querySelector(`${row(caseId)} [role="status"]`)!.textContent;
const searchFor = (text: string) => userEvent.fill(byId("personIndexCaseQuery"), text).then(() => pressWord("検索"));
const answer = async (text: string, id: "zkAppModalConfirmYes" | "zkAppModalConfirmNo" | "zkAppModalAlertOk") => {
  // Waits for the text before the click, so that a message shown earlier is not answered instead.
  await eventually(() => expect(byId(id).parentElement!.previousElementSibling!.textContent).toContain(text));
  await userEvent.click(byId(id));
};
const close = async () => {
  await userEvent.keyboard("{Escape}");
  // The list is still there only when it asks about unsaved texts, so this works with and without
  // them.
  if (document.getElementById("personIndexCaseListBackdrop") !== null)
    await answer("変更を破棄", "zkAppModalConfirmYes");
};

test("what is written about a case outlives a search, and is asked for before it is lost", async () => {
  await open();
  await userEvent.fill(memoOf("2001"), "委任状あり");
  await searchFor("鈴木");
  await eventually(() => expect(shownCases()).toEqual(["2002"]));
  await searchFor("");
  await eventually(() => expect(shownCases()).toEqual(["2001", "2002"]));
  expect([memoOf("2001").value, noteOf("2001")]).toEqual(["委任状あり", "未保存の変更があります"]);

  await userEvent.click(byId("personIndexCaseListBackdrop"), { position: { x: 5, y: 5 } });
  await answer("案件メモ・グループ：1案件\n\n変更を破棄", "zkAppModalConfirmNo");
  expect(memoOf("2001").value).toBe("委任状あり");
  // An empty memo is what is stored, so the draft goes and closing asks nothing.
  await userEvent.clear(memoOf("2001"));
  expect(noteOf("2001")).toBe("");
  await pressWord("閉じる");
  await eventually(() => expect(document.getElementById("personIndexCaseListBackdrop")).toBeNull());
});

test("what is written while a save runs stays, whether the save works or not", async () => {
  const index = await open();
  // First the save works: 一 is stored while 一三 stands in the field. Then it fails: 二三 stays in the
  // field and 一 in the index.
  for (const [error, note, stored] of [
    ["", "未保存の変更があります", "一"],
    ["保存できません。", "", "一"],
  ] as const) {
    index.error = error;
    const release = index.hold("updateCaseMemo");
    await userEvent.fill(memoOf("2001"), "一");
    // In the second round 一 is stored already, so only another text is a change to save.
    if (error !== "") await userEvent.fill(memoOf("2001"), "二");
    await pressWord("メモ・グループを保存", row("2001"));
    await userEvent.type(memoOf("2001"), "三");
    expect(noteOf("2001")).toBe("保存しています…");
    release();
    await eventually(() => expect(noteOf("2001")).toBe(note));
    expect(memoOf("2001").value).toMatch(/^[一二]三$/);
    expect(index.data.cases.get("2001")?.memo).toBe(stored);
  }
  await answer("保存できません。", "zkAppModalAlertOk");
  await close();
});

test("a saved row stays where it is, with what was stored", async () => {
  const index = await open();
  await pressWord("登録グループ");
  // Filters by the group without year and name, which 2002 leaves with the save below; its row
  // must stay all the same.
  await pressWord("未設定");
  await eventually(() => expect(shownCases()).toEqual(["2002"]));
  await userEvent.fill(memoOf("2002"), " 済 ");
  await userEvent.fill(document.querySelector(`${row("2002")} input:not([inputmode])`)!, "登記");
  await pressWord("メモ・グループを保存", row("2002"));
  await eventually(() => expect(noteOf("2002")).toBe("保存しました"));
  expect([memoOf("2002").value, shownCases()]).toEqual(["済", ["2002"]]);
  expect(index.data.cases.get("2002")).toMatchObject({ memo: "済", groupName: "登記", fiscalYear: "" });
  await close();
});

test("the rows are those of the filter picked last, also when it was picked during a fetch", async () => {
  const index = await open();
  await pressWord("登録グループ");
  // Holds the fetch for the group, so the progress is picked while it runs. One more round then
  // asks with both filters, and the rows of the first are not drawn.
  const release = index.hold("listCases");
  await pressWord("2026年度　相続登記");
  await pressWord("進捗");
  await pressWord("未着手0案件");
  release();
  await eventually(() =>
    expect(all(".person-index-notice").map((each) => each.textContent)).toEqual(["登録されている案件はありません。"]),
  );
  expect(all(".person-index-filter")[0]!.textContent).toBe("絞り込み：2026年度　相続登記　／　未着手　解除");
  await pressWord("解除");
  await eventually(() => expect(shownCases()).toEqual(["2001", "2002"]));
  await close();
});

test("a fetch leaves the common memo alone while the user writes it", async () => {
  const index = await open();
  const area = document.querySelector<HTMLTextAreaElement>(".person-index-common-memo textarea")!;
  await userEvent.fill(area, "全員へ");
  await searchFor("山田");
  await eventually(() => expect(shownCases()).toEqual(["2001"]));
  expect(area.value).toBe("全員へ");
  const release = index.hold("updateGlobalMemo");
  await pressWord("保存");
  // Typed after 全員へ was sent: that alone is stored, the field keeps the longer text, and closing
  // still has to ask.
  await userEvent.type(area, "！");
  release();
  await eventually(() => expect(index.data.globalMemo).toBe("全員へ"));
  expect(area.value).toBe("全員へ！");
  await userEvent.keyboard("{Escape}");
  await answer("保存していない変更があります。\nメモ（全案件共通）", "zkAppModalConfirmYes");
});

test("nobody writes the common memo before the stored one is there", async () => {
  const index = installIndex({ ...indexOf({}), globalMemo: "全員へ" });
  const release = index.hold("listCases");
  // Not awaited, as opening ends only with the first fetch, which is held here.
  const opened = openPersonIndexCaseListDialog();
  const area = document.querySelector<HTMLTextAreaElement>(".person-index-common-memo textarea")!;
  expect(area.disabled).toBe(true);
  release();
  await opened;
  expect([area.disabled, area.value]).toEqual([false, "全員へ"]);
  await close();
});

test("after the last case of a page was deleted, the page before is shown", async () => {
  await open(51);
  await pressWord("次 →");
  await eventually(() => expect(shownCases()).toEqual(["2051"]));
  // Leaves 50 cases at offset 50, an empty page. withCases moves the offset to ⌊49 / 50⌋ · 50 = 0,
  // and the loop of the list fetches again.
  await pressWord("この案件を削除", row("2051"));
  await answer("2051　鈴木家\n", "zkAppModalConfirmYes");
  await answer("鈴木家の案件情報を削除しました。", "zkAppModalAlertOk");
  // Not retried: the rows have to be there by the time the last message is answered.
  expect(shownCases()).toHaveLength(50);
  expect(all(".person-index-summary")[0]!.textContent).toBe("全 50案件　1～50案件を表示");
  await close();
});

test("what was written about a case goes with its group, also from another page; then nothing is asked", async () => {
  await open(52);
  await userEvent.fill(memoOf("2001"), "委任状あり");
  await pressWord("次 →");
  await eventually(() => expect(shownCases()).toEqual(["2051", "2052"]));
  await pressWord("登録グループ");
  // The group holds only 2001, whose draft belongs to the page before. The count falls from 52 to
  // 51, so the list looks up each draft and drops this one.
  await pressWord("グループを削除", "#personIndexGroupListBackdrop section:first-child");
  await answer("2026年度　相続登記　1案件", "zkAppModalConfirmYes");
  await answer("2026年度　相続登記の案件情報を削除しました。", "zkAppModalAlertOk");
  await userEvent.keyboard("{Escape}");
  // 51 cases are left, from 2002 to 2052, so the second page keeps just the last.
  await eventually(() => expect(shownCases()).toEqual(["2052"]));
  await userEvent.keyboard("{Escape}");
  await eventually(() => expect(document.getElementById("personIndexCaseListBackdrop")).toBeNull());
});

test("what was written is saved before the program's window closes; an unfinished 年度 leaves the stored one", async () => {
  const index = await open(51);
  await userEvent.fill(memoOf("2001"), "委任状あり");
  // No full year, so saving falls back to the stored 2026 while the memo is still saved.
  await userEvent.fill(document.querySelector(`${row("2001")} [inputmode]`)!, "20");
  await pressWord("次 →");
  await eventually(() => expect(shownCases()).toEqual(["2051"]));
  await userEvent.fill(memoOf("2051"), "印鑑証明書は未着");
  await userEvent.fill(document.querySelector(".person-index-common-memo textarea")!, "全員へ");

  const release = index.hold("updateCaseMemo");
  backEnd.prepareClose();
  // One request for each draft, though 2001 is on the other page; both are sent before either is
  // answered.
  await eventually(() => expect(index.requests("updateCaseMemo")).toHaveLength(2));
  // Gives the page time to report too early that it is ready, which would show in the next line.
  await painted();
  expect(backEnd.isCloseReady).toBe(false);
  release();
  await eventually(() => expect(backEnd.isCloseReady).toBe(true));
  const { cases, globalMemo } = index.data;
  expect(cases.get("2001")).toMatchObject({ memo: "委任状あり", fiscalYear: "2026", groupName: "相続登記" });
  expect([cases.get("2051")?.memo, globalMemo]).toEqual(["印鑑証明書は未着", "全員へ"]);
  // Saving this way leaves the drafts in the list, so close still gets the question and discards
  // them.
  await close();
});

test("a file that would mix two families or replace what is newer is loaded only after a yes", async () => {
  const index = await open(22);
  index.data = { ...index.data, globalMemo: "全員へ" };
  // The same 21 IDs as 鈴木家 in the index, under another name; the message lists 20 and counts the
  // rest.
  const others = Array.from({ length: 21 }, (_, place) => ({ caseId: String(2002 + place), caseName: "乙野家" }));
  index.file = createExportBundle({ ...indexOf(...others), globalMemo: "他所" }, {}, "");
  const before = index.data;
  await pressWord("登録グループ");
  await pressWord("グループ情報の読込");
  await answer(
    [
      "次の案件IDは、別の案件名で登録されています。",
      ...others.slice(0, 20).map(({ caseId }) => `・${caseId}　鈴木家（読み込む案件名：乙野家）`),
      "ほか1案件",
      "読み込むと、人物IDが同じ人物は別人でも置き換えられ、ほかの人物は同じ案件に残ります。案件メモ・グループ・進捗も置き換えられます。",
      "",
      "メモ（全案件共通）は読み込む内容に置き換えられます。",
      "",
      "読み込みますか？",
    ].join("\n"),
    "zkAppModalConfirmNo",
  );
  // The same object, so after a no nothing was written at all.
  expect(index.data).toBe(before);

  // Gives 2001 a memo the file does not have, so loading would replace it.
  index.data = updateCaseMemo(before, { caseId: "2001", memo: "委任状あり" }, saveAt(60)).index;
  index.file = createExportBundle(indexOf({}, { caseId: "2003", caseName: "鈴木家" }), {}, "");
  await pressWord("グループ情報の読込");
  await answer(
    [
      "次の案件には、読み込むファイルより新しい内容が登録されています。",
      "・2003　鈴木家",
      "読み込むと、古い内容に戻ります。",
      "",
      "次の案件の案件メモ・グループ・進捗は読み込む内容に置き換えられます。",
      "・2001　山田家",
      "",
      "読み込みますか？",
    ].join("\n"),
    "zkAppModalConfirmYes",
  );
  await answer("グループ情報を読み込みました。\n新規：0件\n更新：2件", "zkAppModalAlertOk");
  expect(index.requests("importGroup").at(-1)).toEqual({ filePath: "group.json", confirmReplace: true });
  await userEvent.keyboard("{Escape}");
  await close();
});

test("a person is found, taken onto the canvas and deleted from the index; the list behind follows", async () => {
  openChart({ L0001: [0, 0] });
  const index = await open();
  // Changed behind the open list, which learns of it only with its next fetch.
  index.data = indexOf({ people: people("L0001 山田太郎", "L0002 山田花子") });
  await pressWord("人物検索");
  await userEvent.fill(byId("personIndexQuery"), "花子");
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(byId("personIndexSearchSummary").textContent).toBe("該当 1件　1～1件を表示"));
  await pressWord("キャンバスへ取込");
  expect(byId("personIndexResultHost").textContent).toContain("取込済み（新ID: L0002）");
  const taken = currentDocument().cards.at(-1)?.dataset;
  expect([taken?.name, taken?.memo]).toEqual([
    "山田花子",
    expect.stringContaining("元案件ID：2001 ／ 元人物ID：L0002"),
  ]);

  await pressWord("案件情報から削除");
  await answer("山田花子\n案件ID：2001", "zkAppModalConfirmYes");
  await answer("山田花子を案件情報から削除しました。", "zkAppModalAlertOk");
  expect(byId("personIndexResultHost").textContent).toBe("該当する人物情報はありません。");
  await userEvent.keyboard("{Escape}");
  // Two people less the deleted one: the search has the list fetched through the function it was
  // given.
  await eventually(() => expect(document.querySelector(row("2001"))!.textContent).toContain("登録人数：1人"));
  await close();
});

test("a new password is typed twice or not at all; all cases are saved without naming a group", async () => {
  const index = await open();
  await pressWord("登録グループ");
  await pressWord("グループ情報の一括保存");
  const [, repetition] = all("#personIndexPasswordBackdrop input");
  // Filled into the second field alone, so the two differ. The blank in front belongs to the
  // password and is sent with it.
  await userEvent.fill(repetition!, " 秘密");
  await pressWord("OK");
  expect(all("#personIndexPasswordBackdrop .visible")[0]!.textContent).toBe("パスワードが一致しません。");
  await userEvent.fill(all("#personIndexPasswordBackdrop input")[0]!, " 秘密");
  await pressWord("OK");
  await answer("パスワードを設定しました。", "zkAppModalAlertOk");
  await pressWord("グループ情報の一括保存");
  await pressWord("OK");
  await answer("1案件", "zkAppModalAlertOk");
  // Neither request has a field for a group, and the second, confirmed with nothing typed, carries
  // an empty password.
  expect(index.requests("exportGroup")).toEqual([{ password: " 秘密" }, { password: "" }]);
  await userEvent.keyboard("{Escape}");
  await close();
});
