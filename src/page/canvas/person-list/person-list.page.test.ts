/*
 * Drives the person list in a browser page through its real inputs: the document store, the
 * selection, the search field and the shown inheritance. The page is started once, so the list
 * keeps its module state and buttons from test to test, and each test begins by putting the
 * inheritance and a family of three back. Changes made through the stores are checked at once;
 * typed searches are awaited, because the list delays them.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { byId } from "../../base/elements";
import { updateCards } from "../../document/cards";
import { selectCard, selection } from "../../document/selection";
import { changeDocument, replaceDocument } from "../../document/store";
import { familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { noInheritance, showInheritance } from "../inheritance-value";

beforeAll(startPage);
beforeEach(() => {
  showInheritance(noInheritance);
  replaceDocument(
    familyDocument({
      L0001: { name: "山田太郎", decedent: true, children: ["L0002"], data: { kana: "ヤマダタロウ" } },
      L0002: { name: "鈴木一郎", data: { kana: "スズキイチロウ" } },
      L0003: { name: "山田太郎" },
    }),
  );
});

const items = () => [...document.querySelectorAll<HTMLElement>(".card-list-item")];
const shown = () => items().filter((item) => item.checkVisibility());
const idsOf = (list: HTMLElement[]) => list.map((item) => item.dataset.cardLedgerId);
const active = () => idsOf(items().filter(({ classList }) => classList.contains("active")));
/**
 * A hidden element counts as saying nothing, because the list may leave a text in an element that
 * it hides.
 */
const textOf = (id: string) => (byId(id).checkVisibility() ? byId(id).textContent : "");

test("the list follows the chart and touches only what changed", () => {
  // These are kept as elements, not looked up again, so the later checks also show that a changed
  // person keeps its button.
  const [taro, ichiro] = items();
  // The callback stays empty because takeRecords reads the queue directly. It also empties it, so
  // each check sees only what happened since the last one.
  const changes = new MutationObserver(() => {});
  changes.observe(byId("cardListWrap"), { childList: true, attributes: true, subtree: true });
  // A card's position is no part of a list item, so moving a card must not write even one
  // attribute.
  changeDocument((project) => updateCards(project, [{ personId: "L0001", style: { left: "50px" } }]));
  expect(changes.takeRecords()).toEqual([]);
  changeDocument((project) => updateCards(project, [{ personId: "L0002", dataset: { name: "鈴木二郎" } }]));
  expect(changes.takeRecords().some(({ target }) => taro!.contains(target))).toBe(false);
  expect(ichiro!.textContent).toBe("鈴木二郎推定続柄（様式2）：子判定候補（様式2）：未計算法定相続分（様式2）：未計算");
  expect(ichiro!.title).toBe(
    "鈴木二郎 / カナ:スズキイチロウ / 関係値（様式2）:子 / 判定候補（様式2）:未計算 / 法定相続分（様式2）:未計算",
  );
  // Removes and reorders in one change: L0001, L0002, L0003 reversed and without its first leaves
  // L0002, L0001.
  changeDocument((project) => ({ ...project, cards: project.cards.toReversed().slice(1) }));
  expect(idsOf(items())).toEqual(["L0002", "L0001"]);
});

test("one item is marked, also among namesakes; a click selects its person", async () => {
  expect(active()).toEqual(["L0001"]);
  // L0003 bears the same name as L0001, so a mark that went by name would show up twice.
  await userEvent.click(items()[2]!);
  expect([selection().focus, active()]).toEqual(["L0003", ["L0003"]]);
  selectCard("");
  expect(active()).toEqual([]);
});

test("a search hides the others, and an empty list says why it is empty", async () => {
  const search = byId("cardSearchInput", HTMLInputElement);
  // This is in no name, reading or ID, as one sound differs from the reading スズキイチロウ. Only the
  // similarity search can find it.
  await userEvent.fill(search, "すずけいちろう");
  await eventually(() => expect(idsOf(shown())).toEqual(["L0002"]));
  await userEvent.fill(search, "佐藤");
  await eventually(() => expect(textOf("cardListEmpty")).toBe("検索条件に一致する人物はありません。"));
  // Setting the value fires no event. The search event runs the search without the typing delay,
  // so the next line need not wait.
  search.value = "";
  search.dispatchEvent(new Event("search"));
  expect([shown().length, textOf("cardListEmpty")]).toEqual([3, ""]);

  // A stage without candidates empties the list, yet the search for 鈴木 below still finds L0002,
  // since a search covers everybody on the chart.
  const stage = { order: 2, decedentName: "山田太郎", isEstateAtDeath: false, candidateIds: [], isOpen: false };
  showInheritance({ ...noInheritance, stage });
  expect(textOf("cardListEmpty")).toBe("2次相続：山田太郎の相続人候補はありません。");
  await userEvent.fill(search, "鈴木");
  await eventually(() => expect(idsOf(shown())).toEqual(["L0002"]));
  await userEvent.clear(search);
  await eventually(() => expect(shown()).toEqual([]));
  showInheritance(noInheritance);
  replaceDocument(familyDocument({}));
  expect(textOf("cardListEmpty")).toBe("キャンバス上の人物カードがここに表示されます。");
});

test("the banners say what the calculation says now", async () => {
  const jiro = { ledgerId: "L0002", name: "鈴木一郎", death: "昭和40年3月1日" };
  const bulkStatus = { mode: "partial", stepCount: 1, maxOrder: 2, pendingCount: 3, pausedStepOrder: 0 } as const;
  const persons = new Map([["L0002", { relation: "長男", candidate: "候補", legalShare: "1/2" }]]);
  expect([textOf("cardSuccessionHint"), textOf("cardNextSuccessionBanner")]).toEqual(["", ""]);
  showInheritance({ ...noInheritance, persons, bulkStatus: { ...bulkStatus, items: [{ ...jiro, order: 2 }] } });
  expect(items()[1]!.querySelector(".is-candidate-ok")?.textContent).toBe("判定候補（様式2）：候補");
  expect(textOf("cardSuccessionHint")).toBe("一括相続計算途中：2次まで計算済み／続き3件");
  expect(byId("cardSuccessionHint").className).toBe("bulk-partial");
  await userEvent.click(byId("btnNextSuccessionToggle"));
  expect(textOf("cardNextSuccessionDetail")).toBe("【2次・計算済み】鈴木一郎（死亡：昭和40年3月1日）");
  showInheritance(noInheritance);
  expect([textOf("cardSuccessionHint"), textOf("cardNextSuccessionBanner")]).toEqual(["", ""]);
  // Hidden banners read as empty whatever they hold, so the class and the button's label are
  // checked apart from the texts.
  expect([byId("cardSuccessionHint").className, byId("btnNextSuccessionToggle").textContent]).toEqual([
    "",
    "（内訳を表示）",
  ]);
});
