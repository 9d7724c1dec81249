/*
 * Drives the relation rows of the editor in a browser, from choosing persons to what is saved on
 * the cards. Each test loads a small family, opens one person and then compares the form, the
 * questions asked and the stored document. Helpers read the rows by place and label, so they look
 * up the elements anew after each redraw. The page is started once, and the document is replaced
 * for each case.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { closeAllDialogs } from "../../base/dialogs";
import { byId } from "../../base/elements";
import { currentDocument, replaceDocument } from "../../document/store";
import { type Family, familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { personIn } from "../save/linked-cards";
import { hasUnsavedInput, openEditor, saveEditor } from "../session";

beforeAll(startPage);
// Some tests end with the editor still open, which must not stand in the way of the next one.
beforeEach(closeAllDialogs);

function openChart(family: Family, id: string) {
  // The document has to be in place first, as the editor is opened on a person in it.
  replaceDocument(familyDocument(family));
  openEditor(id);
}

type List = "spouseList" | "parentList" | "childList";
const rowIn = (list: List, place = 0) => byId(list).children[place] as HTMLElement;
/** A field by its label, or a button by its class. */
const part = <Part extends HTMLElement>(row: HTMLElement, name: string) =>
  row.querySelector<Part>(name.startsWith(".") ? name : `[aria-label="${name}"]`)!;
const select = (row: HTMLElement, label: string, value: string) =>
  userEvent.selectOptions(part<HTMLSelectElement>(row, label), value);
const chosen = (row: HTMLElement, label: string) => part<HTMLSelectElement>(row, label).value;
const isAdoption = (row: HTMLElement) => part(row, ".integrated-adoption-fields").checkVisibility();
const person = (id: string) => personIn(currentDocument(), id);
/**
 * Reads the stored card, not the form: a father 夫 gives "夫 父".
 */
const parentsOf = (id: string) => person(id).parents.map(({ personId, relation }) => `${personId} ${relation}`);

const parentsShown = () => [0, 1].map((place) => chosen(rowIn("parentList", place), "親選択"));

async function answer(id: "parentConfirmYes" | "parentConfirmNo", question: string) {
  expect(byId("parentConfirmText").textContent).toContain(question);
  await userEvent.click(byId(id));
  // Waits until the question is gone, so that the next click does not meet its backdrop.
  await eventually(() => expect(byId("parentConfirmBackdrop").checkVisibility()).toBe(false));
}

const isAskedToShare = () => byId("zkAppModalConfirmBackdrop").checkVisibility();

/** Switches on that dates are shared which differ on the other card. */
async function shareDates(toggle: HTMLElement, answer: "Yes" | "No") {
  await userEvent.click(toggle);
  // Before the first question the dialog may not exist, so it is looked up in a way that allows
  // for null.
  await eventually(() => expect(document.getElementById(`zkAppModalConfirm${answer}`)?.checkVisibility()).toBe(true));
  await userEvent.click(byId(`zkAppModalConfirm${answer}`));
  await eventually(() => expect(isAskedToShare()).toBe(false));
}

test("a family is entered from one card, with the questions that come up", async () => {
  openChart({ 夫: { sex: "男" }, 妻: { sex: "女" }, 長男: { sex: "男" }, 養女: { sex: "女" }, 連れ子: {} }, "夫");
  await select(rowIn("spouseList"), "配偶者選択", "妻");
  await select(rowIn("childList"), "子選択", "長男");
  // No marriage is stored yet. The question comes from the spouse just chosen in the draft.
  await answer("parentConfirmYes", "もう一方の親として設定しますか？");

  await userEvent.click(byId("editorModal").querySelector("[data-list=childList]")!);
  const adopted = rowIn("childList", 1);
  expect([chosen(adopted, "子区分"), isAdoption(adopted)]).toEqual(["", false]);
  // Here the kind is chosen before the person, and the check below shows that choosing the person
  // does not reset it.
  await select(adopted, "子区分", "養女（普通）");
  await select(adopted, "子選択", "養女");
  await answer("parentConfirmYes", "（夫婦共同縁組）");
  expect([chosen(adopted, "子区分"), isAdoption(adopted)]).toEqual(["養女（普通）", true]);

  await userEvent.click(byId("editorModal").querySelector("[data-list=childList]")!);
  await select(rowIn("childList", 2), "子選択", "連れ子");
  await answer("parentConfirmNo", "もう一方の親として設定しますか？");
  saveEditor();
  // Saving the one card of 夫 writes the parents onto the cards of the children. はい adds 妻 with the
  // kind that matches his, and いいえ leaves 夫 alone.
  expect(["長男", "養女", "連れ子"].map(parentsOf)).toEqual([
    ["夫 父", "妻 母"],
    ["夫 養父（普通）", "妻 養母（普通）"],
    ["夫 父"],
  ]);
});

test("a parent's spouse is shown while it is asked whether she is the other parent", async () => {
  openChart({ 子: {}, 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" } }, "子");
  const shown = () => [0, 1].map((place) => `${chosen(rowIn("parentList", place), "親選択")} ${kindOf(place)}`);
  const kindOf = (place: number) => chosen(rowIn("parentList", place), "親区分");
  await select(rowIn("parentList"), "親選択", "夫");
  // The second row is filled in before the answer; いいえ empties it again but leaves the row, so its
  // person and kind read as "" and "", joined by a space.
  expect(shown()).toEqual(["夫 父", "妻 母"]);
  await answer("parentConfirmNo", "現配偶者：妻（妻）");
  expect(shown()).toEqual(["夫 父", " "]);
});

test("arrow keys pass over married persons: it is asked when the field is left, or before 保存", async () => {
  openChart({ 子: {}, 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" }, 叔父: { sex: "男" } }, "子");
  const field = part<HTMLSelectElement>(rowIn("parentList"), "親選択");
  const isAsked = () => document.getElementById("parentConfirmBackdrop")?.checkVisibility() === true;
  const passTo = async (id: string, key: string) => {
    // Each key press moves the choice by one option. The key must lead towards `id`, or the loop
    // would not end.
    while (field.value !== id) await userEvent.keyboard(key);
  };
  field.focus();
  await passTo("叔父", "{ArrowDown}");
  await userEvent.keyboard("{Tab}");
  // 叔父 has no spouse, so leaving the field raises no question and the second parent stays empty.
  expect([isAsked(), parentsShown()]).toEqual([false, ["叔父", ""]]);

  field.focus();
  await passTo("夫", "{ArrowUp}");
  expect(isAsked()).toBe(false);
  await userEvent.click(byId("saveModalTop"));
  // The click on 保存 brings up the question first, and nothing is stored until it is answered.
  // After the answer the save goes on without a second click.
  expect(parentsOf("子")).toEqual([]);
  await answer("parentConfirmYes", "現配偶者：妻（妻）");
  await eventually(() => expect(parentsOf("子")).toEqual(["夫 父", "妻 母"]));
});

test("解除 and 削除 change no card before 保存", async () => {
  const adopted = { status: "養子（普通）", adoptionDate: "昭和60年1月1日", memo: "縁組" };
  const spouse = ["妻", { memo: "入籍" }] as const;
  openChart({ 夫: { sex: "男", spouse, children: [["養子", adopted], "長男"] }, 妻: { sex: "女" } }, "夫");
  // Kept to compare by identity: `toBe` below passes only if the document has not been replaced at
  // all.
  const before = currentDocument();
  const takeOut = async () => {
    await userEvent.click(part(rowIn("spouseList"), ".js-spouse-clear"));
    await userEvent.click(part(rowIn("childList"), ".js-link-clear"));
    // Place 1 is still 長男, because 解除 empties the row of 養子 without removing it.
    await userEvent.click(part(rowIn("childList", 1), ".delete-row-btn"));
  };
  await takeOut();
  expect([chosen(rowIn("spouseList"), "配偶者選択"), isAdoption(rowIn("childList"))]).toEqual(["", false]);
  await userEvent.click(byId("closeModal"));
  expect(currentDocument()).toBe(before);

  openEditor("夫");
  // Closing has thrown the draft away, so the stored memo is back when the editor opens again.
  expect(part<HTMLInputElement>(rowIn("spouseList"), "戸籍情報メモ").value).toBe("入籍");
  await takeOut();
  expect(saveEditor()).toMatchObject({ ok: true });
  // After 保存 the links are gone from both sides, also from the cards of the children and the wife.
  expect([person("夫").children, parentsOf("養子"), parentsOf("長男"), person("妻").spouseEntries]).toEqual([
    [],
    [],
    [],
    [],
  ]);
});

test("children who cannot be his by the saved birth date stay chosen", async () => {
  // By the saved dates the father is born in 1985 and the child in 1975. The child must stay in
  // the select all the same, or correcting the father's year to 昭和20年 (1945) would lose the link.
  openChart({ 父: { birth: "昭和60年1月1日", children: ["子"] }, 子: { birth: "昭和50年1月1日" } }, "父");
  expect(chosen(rowIn("childList"), "子選択")).toBe("子");
  await userEvent.fill(byId("birthDateRow").querySelector("input")!, "20");
  saveEditor();
  expect([person("父").data.birth, person("父").children.length]).toEqual(["昭和20年1月1日", 1]);
});

test("dates are shared or not; to share one that differs is asked", async () => {
  const [day, otherDay] = ["昭和50年1月1日", "昭和51年1月1日"];
  const own = { marriageDate: day, dateSyncEnabled: false };
  openChart({ 夫: { spouse: ["妻", own] }, 妻: { spouse: ["夫", { marriageDate: otherDay }] } }, "夫");
  const toggle = part<HTMLButtonElement>(rowIn("spouseList"), ".js-integrated-dsync-btn");
  const year = part<HTMLInputElement>(part(rowIn("spouseList"), "婚姻年月日"), "年");
  expect(toggle.textContent).toBe("⚠ 一致しない");
  // いいえ leaves sharing off, so the second click asks again, and はい then switches it on.
  for (const answer of ["No", "Yes"] as const) await shareDates(toggle, answer);
  // With 51 the row carries the same date as the wife's card.
  await userEvent.fill(year, "51");
  expect(toggle.textContent).toBe("🔗 選択中の相手と日付共有ON");
  await userEvent.click(toggle);
  // Switching off sends nothing to the other card and therefore asks nothing.
  expect([toggle.textContent, isAskedToShare()]).toEqual(["🔓 選択中の相手と日付共有OFF", false]);
  await userEvent.click(part(rowIn("spouseList"), ".js-spouse-clear"));
  // Without a partner there is nobody to share dates with.
  expect(toggle.disabled).toBe(true);
});

test.each([
  ["はい sends a date that nobody changed to the other card", false],
  ["but not when sharing is switched off again", true],
])("%s", async (_, isOffAgain) => {
  const [day, otherDay] = ["昭和50年1月1日", "昭和51年1月1日"];
  const own = { marriageDate: day };
  openChart({ 夫: { spouse: ["妻", own] }, 妻: { spouse: ["夫", { marriageDate: otherDay }] } }, "夫");
  const toggle = part(rowIn("spouseList"), ".js-integrated-dsync-btn");
  // Switches sharing off, so that the click in `shareDates` switches it on again and raises the
  // question.
  await userEvent.click(toggle);
  await shareDates(toggle, "Yes");
  // No date was typed, yet はい alone counts as unsaved input, since saving will change the other
  // card.
  expect(hasUnsavedInput()).toBe(true);
  if (isOffAgain) await userEvent.click(toggle);
  saveEditor();
  expect(person("夫").spouseEntries).toMatchObject([{ ...own, dateSyncEnabled: !isOffAgain }]);
  // With sharing on, the wife's 昭和51年 gives way to his 昭和50年; switched off again before the save,
  // her card keeps 51.
  expect(person("妻").spouseEntries).toMatchObject([{ marriageDate: isOffAgain ? otherDay : day }]);
});
