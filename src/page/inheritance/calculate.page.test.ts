/*
 * Plays the calculation through the page in a browser: buttons are pressed and dialogs answered as
 * a user would, then the list, the cards' colours, the float windows and the calculation in force
 * are compared. The page starts once, and replacing the document before each test ends the
 * calculation of the one before. A press does not wait for its calculation, so results are awaited
 * with `eventually` or by the next dialog.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { isHeavyOperationActive } from "../base/heavy-operations";
import { type InheritanceValue, onInheritanceChange, shownInheritance } from "../canvas/inheritance-value";
import { updateCards } from "../document/cards";
import { selectCard, selection } from "../document/selection";
import { changeDocument, currentDocument, performUndo, replaceDocument } from "../document/store";
import { inheritance } from "../heirs/testing/family";
import { familyDocument } from "../persons/testing/family";
import { startPage } from "../testing/start-page";
import { calculateInheritance } from "./calculate";
import { followWholeChain } from "./calculate-chain";
import { shownCalculation } from "./calculation";
import { setDisinheritance } from "./flags";
import { withProgress } from "./progress";
import { resetCalculation } from "./reset";
import { staleNotice } from "./stale-notice";
import { treeLines } from "./tree-lines";

/**
 * 太郎 dies in 1990, 花子 in 2000 and 一郎 in 2005, so two of his three heirs die after him and leave
 * inheritances of their own.
 */
const family = familyDocument({
  太郎: { sex: "男", decedent: true, death: "平成2年1月1日", spouse: "花子", children: ["一郎", "和子"] },
  花子: { sex: "女", death: "平成12年1月1日", children: ["一郎", "和子"] },
  一郎: { sex: "男", death: "平成17年1月1日", spouse: "良子", children: ["健", "恵"] },
  良子: { sex: "女", children: ["健", "恵"] },
});

beforeAll(startPage);
beforeEach(() => replaceDocument(family));

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const listed = () =>
  [...document.querySelectorAll<HTMLElement>(".card-list-item")].map(
    ({ dataset }) => `${dataset.name} ${dataset.legalShare}`,
  );
const windows = () => [...document.querySelectorAll(".succession-float-win p")].map((hint) => hint.textContent);
const colour = (name: string) =>
  getComputedStyle(document.querySelector(`.person[data-name="${name}"]`)!).backgroundColor;
const change = (personId: string, dataset: Readonly<Record<string, string>>) =>
  changeDocument((project) => updateCards(project, [{ personId, dataset }]));

test("相続計算 offers the whole chain, and until it is answered nothing else is calculated", async () => {
  await press("相続計算");
  const question = page.getByRole("dialog", { name: "数次相続が発生しています" });
  await expect.element(question).toHaveTextContent("・花子（死亡：平成12年1月1日）・一郎（死亡：平成17年1月1日）");
  expect([await calculateInheritance(), isHeavyOperationActive()]).toEqual(["busy", true]);
  expect(byId("btnQuickInheritanceClear", HTMLButtonElement).disabled).toBe(true);

  // Enter accepts the offer even while いいえ has the focus: what follows is the result of the whole
  // chain.
  await question.getByRole("button", { name: "いいえ" }).element().focus();
  await userEvent.keyboard("{Enter}");
  // 一郎 inherits from 太郎 and from 花子, but his inheritance is one stage with the lower order 2. That
  // makes two further stages, none beyond the second order.
  await eventually(() =>
    expect(windows()[0]).toMatch(/^一括相続計算が完了しました。太郎を起点に、2件の数次相続を2次まで/),
  );
  expect(listed()).toEqual(["花子 2/4", "一郎 1/4", "和子 1/4"]);
  // Orange is the decedent and green an heir of the inheritance on display. Yellow is 良子, who
  // comes in by the later one of 一郎.
  const [orange, green, yellow] = ["rgb(253, 186, 116)", "rgb(217, 249, 157)", "rgb(255, 248, 196)"];
  expect(["太郎", "花子", "良子"].map(colour)).toEqual([orange, green, yellow]);
  expect(isHeavyOperationActive()).toBe(false);

  replaceDocument(family);
  expect([shownCalculation(), windows(), listed().length]).toEqual([undefined, [], 7]);
});

test("いいえ shows the first inheritance alone; 計算解除 ends it", async () => {
  await press("相続計算");
  await press("いいえ");
  await eventually(() => expect(windows()).toEqual(["【1次相続】被相続人太郎の数次相続が発生しています。"]));
  expect(colour("良子")).toBe("rgb(255, 255, 255)");
  // With her card selected, the same button goes to the inheritance of 花子. 太郎 died before her, so
  // the two children take a half each.
  selectCard("花子");
  await press("相続計算");
  await eventually(() => expect(listed()).toEqual(["一郎 1/2", "和子 1/2"]));
  expect(byId("btnQuickInheritanceClear").ariaPressed).toBe("true");

  await press("計算解除");
  await eventually(() => expect(byId("btnQuickInheritance", HTMLButtonElement).disabled).toBe(false));
  expect([shownCalculation(), listed()[0], colour("花子")]).toEqual([undefined, "太郎 未計算", "rgb(255, 255, 255)"]);
  // 計算解除 leaves the windows of both runs open, unlike a replaced document.
  expect(windows()).toHaveLength(2);
});

test("附則25条2項 is asked about each house head, whose card is selected for so long", async () => {
  const { document: project, id } = inheritance(
    "1920-1-1",
    "故 > 一郎†1935-1-1[戸], 二郎†1942-1-1[戸]; 一郎 > 健; 二郎 > 恵",
  );
  replaceDocument(project);
  const question = page.getByRole("alertdialog", { name: "新民法による計算の確認" });
  const selected = selection();
  await press("相続計算");
  await press("はい");
  for (const [name, answer] of [["一郎", "新民法で計算"] as const, ["二郎", "戻る"] as const]) {
    await expect
      .element(question)
      .toHaveTextContent(`【2次相続】被相続人${name}は旧民法期の戸主に設定されていますが、`);
    expect(selection().focus).toBe(id(name));
    await press(answer);
  }
  await eventually(() => expect(windows()[0]).toMatch(/^2次相続の二郎について、/));
  // 二郎 was declined before his stage was worked out, so only 故 and 一郎 are done, and the selection
  // is back where it was before the questions.
  expect([selection(), shownCalculation()?.stages.length]).toEqual([selected, 2]);
  // What waits can still be calculated by itself.
  expect(treeLines(project, shownCalculation()!).map(({ name }) => name)).toEqual(["故", "一郎", "二郎"]);
  // This drops what 続きから計算 would go on with, but keeps the stages and the acceptance for 一郎. 二郎 is
  // asked about again below, because his was never given.
  await press("ここで終了");
  selectCard(id("二郎"));
  await press("相続計算");
  await press("新民法で計算");
  await eventually(() => expect(shownCalculation()?.stages.length).toBe(3));
});

test("a result follows the persons, and says when the chain no longer fits them", async () => {
  await followWholeChain();
  const drawn: InheritanceValue[] = [];
  onInheritanceChange((value) => drawn.push(value));
  const notice = () => staleNotice(currentDocument(), shownCalculation()!)?.textContent ?? "";

  // Neither field is an input of the calculation, so the notice below names only the setting.
  change("一郎", { displayRelation: "長男", memo: "確認済" });
  setDisinheritance("一郎", true);
  // 健 and 恵 take the place of their disinherited father: his 2/8 become 1/8 each.
  await eventually(() => expect(listed()).toEqual(["花子 4/8", "和子 2/8", "健 1/8", "恵 1/8"]));
  expect(drawn).toHaveLength(1);
  expect(notice()).toMatch(/^廃除・同時死亡の推定の設定を変更しました。/);
  expect(shownInheritance().bulkStatus).toBeUndefined();

  performUndo();
  await eventually(() => expect(listed()).toEqual(["花子 2/4", "一郎 1/4", "和子 1/4"]));
  expect(notice()).toBe("");
  // 和子 now dies in 1989, before 太郎 and without children, so her quarter goes to 一郎.
  change("和子", { death: "平成元年1月1日" });
  await eventually(() => expect(listed()).toEqual(["花子 1/2", "一郎 1/2"]));
  expect(notice()).toMatch(/^人物の情報を変更しました。/);
  // Without a first decedent there is nothing to start from, and the calculation ends at once,
  // with no need to wait.
  change("太郎", { isDecedent: "", relation: "" });
  expect(shownCalculation()).toBeUndefined();
});

test("続きから計算 begins anew when the persons have changed since", async () => {
  const { document: project, id } = inheritance("1920-1-1", "故 > 一郎†1935-1-1[戸]; 一郎 > 健");
  replaceDocument(project);
  await press("相続計算");
  await press("はい");
  await press("戻る");
  // 健 now receives from 一郎 under the old law, so 附則25条2項 is no longer asked and the new run gets
  // to its end.
  change(id("健"), { oldLawReceiveEnabled: "1", oldLawReceiveType: "katoku", oldLawFromLedgerId: id("一郎") });
  await press("続きから計算（1件）");
  await eventually(() => expect(windows()).toEqual([expect.stringMatching(/^一括相続計算が完了しました。/)]));
  expect(shownCalculation()?.stages.length).toBe(2);
});

test("リセット also takes the settings away, after a question that only its buttons and keys answer", async () => {
  await followWholeChain();
  setDisinheritance("一郎", true);
  // Not awaited here, since it ends only when the dialog is answered.
  const reset = resetCalculation({ withSettings: true });
  const question = page.getByRole("dialog", { name: "相続計算をリセットします" });
  await userEvent.click(document.querySelector("#inheritanceResetConfirm")!, { position: { x: 5, y: 5 } });
  await expect.element(question).toBeVisible();
  await userEvent.keyboard("{Enter}");
  expect(await reset).toBe("done");
  expect(shownCalculation()).toBeUndefined();
  await followWholeChain();
  // 一郎 has his quarter again. With the disinheritance still set, 健 and 恵 would stand here with 1/8
  // each.
  expect(listed()).toEqual(["花子 2/4", "一郎 1/4", "和子 1/4"]);
});

test("中止 tells the work; no key reaches the chart below", async () => {
  const work = withProgress({ canStop: true, atLeastMs: 1 }, async (say) => {
    let isRunning = true;
    // `say` gives false once 中止 was pressed, which is the only way out of this loop.
    while (isRunning) isRunning = await say("計算しています…", 50);
    return document.getElementById("ledgerProcessingSub")?.textContent;
  });
  await expect.element(page.getByRole("dialog", { name: "相続計算中です" })).toHaveTextContent("計算しています…");
  await userEvent.keyboard("{Escape}");
  await press("中止");
  expect(await work).toMatch(/^中止要求を受け付けました。/);
  expect(document.getElementById("ledgerProcessingOverlay")).toBeNull();
});
