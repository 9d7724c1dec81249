/*
 * Drives the import in a running page, from the click on the button to the closing alert. The page
 * is started once for all tests, and each begins with a chart of one person. `importFile` gives
 * the back end a file and its choice before it clicks, and returns when the import has ended, so
 * that a test can look at the document at once.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { hasPendingCards } from "../canvas/pending-group";
import { selection } from "../document/selection";
import { currentDocument } from "../document/store";
import { openChart, startPage } from "../testing/start-page";
import { currentProjectPath } from "./session";
import { installBackEnd } from "./testing/back-end";

const FILE = "C:\\案件\\乙.zelkora";
const backEnd = installBackEnd();
const cards = (count: number) => Array.from({ length: count }, (_, index) => ({ dataset: { name: `人${index}` } }));
const names = () => currentDocument().cards.map((card) => card.dataset.name);

beforeAll(startPage);
beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  openChart({ L0001: [0, 0] });
});
// A dialog left open would stand in the way of the next test, and there may be more than one.
afterEach(async () => {
  while (isDialogOpen()) await userEvent.keyboard("{Escape}");
});

/** Gives title and text of the alert at the end. */
async function importFile(text: string): Promise<(string | null)[]> {
  backEnd.files.set(FILE, text);
  backEnd.choices.push(FILE);
  await userEvent.click(byId("importCardsBtn"));
  // The alert has to come first: just after the click the processing window is not open yet, and
  // waiting for that alone could end at once.
  await eventually(() => expect(byId("zkAppModalAlertBackdrop").className).toContain("open"));
  await eventually(() => expect(byId("zelkoraLoadProcessingBackdrop").className).not.toContain("open"));
  return ["Title", "Text"].map((part) => byId(`zkAppModalAlert${part}`).textContent);
}

// Ten is the most that one file may bring. The project path stays empty, as an added file does not
// become the project's file.
test("ten persons come as one block, and one undo takes them away again", async () => {
  const [title, text] = await importFile(JSON.stringify({ cards: cards(10) }));
  expect([title, text]).toEqual(["追加読込", expect.stringContaining("追加読込が完了しました。")]);
  expect([names().length, selection().cards.length, hasPendingCards()]).toEqual([11, 10, true]);
  expect([currentProjectPath(), backEnd.currentProject]).toEqual(["", ""]);
  // Closes the alert, which would otherwise lie over the undo button.
  await userEvent.keyboard("{Enter}");
  await userEvent.click(byId("undoBtn"));
  expect([names(), hasPendingCards()]).toEqual([["L0001"], false]);
});

// `null` entries count towards the limit, so ten cards and two of them make 12. Refusals have the
// default title お知らせ, thrown errors the title of the import.
test.each([
  [
    "too many entries",
    JSON.stringify({ cards: [...cards(10), null, null] }),
    "お知らせ",
    "カード読込は1回につき10枚までです。\n読込ファイルには12枚のカードが含まれています。\n10枚以下に分けて読み込んでください。",
  ],
  ["nobody", '{"cards":[5]}', "お知らせ", "追加読込できる人物カードがありません。"],
  ["no cards", "{}", "追加読込", "追加読込に失敗しました。\n追加読込データの形式が正しくありません。"],
  ["no project", "5", "追加読込", "追加読込に失敗しました。\n追加読込データの内容が正しくありません。"],
  ["no text", "", "追加読込", "追加読込に失敗しました。\n読込ファイルが空、または読み取れませんでした。"],
])("a file with %s changes nothing", async (_, content, title, text) => {
  const before = currentDocument();
  expect(await importFile(content)).toEqual([title, text]);
  // The same object, not just an equal one: nothing was set in the store.
  expect(currentDocument()).toBe(before);
});

test("a page without a back end has a file chooser of its own", async () => {
  // Takes the bridge away from `window`, which makes `openJsonTextSmart` answer with the fallback.
  vi.unstubAllGlobals();
  const chooser = byId("importCardsInput", HTMLInputElement);
  // Keeps the real file chooser from opening; the upload below puts the file into the input
  // directly.
  const open = vi.spyOn(chooser, "click").mockImplementation(() => {});
  await userEvent.click(byId("importCardsBtn"));
  await eventually(() => expect(open).toHaveBeenCalled());
  await userEvent.upload(chooser, new File([JSON.stringify({ cards: cards(1) })], "乙.zelkora"));
  await eventually(() => expect(names()).toEqual(["L0001", "人0"]));
});
