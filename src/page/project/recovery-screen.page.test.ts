/*
 * Drives the recovery screen in a real page: the installed back end supplies the kept copies, and
 * the screen is opened either by its button or by a direct call in startup mode. The tests then
 * read the rows, the warning and the focus, and restore a copy to see it reach the current
 * document. The back end's points are set anew before each test, and the screen is closed after
 * it.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { currentDocument } from "../document/store";
import { startPage } from "../testing/start-page";
import { showRecoveryScreen } from "./recovery-screen";
import { installBackEnd } from "./testing/back-end";

const backEnd = installBackEnd();
const project = JSON.stringify({ cards: [{ dataset: { name: "太郎" } }] });
const point = { type: "backup", savedAt: "2026-01-31T09:30:05", reason: "", size: 1, text: project } as const;

const list = () => byId("zkRecoveryList");
const isOpen = () => byId("zkRecoveryBackdrop").classList.contains("open");

beforeAll(startPage);
beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The screen keeps this order, so the first entry is the recommended one although its text "{"
  // is no complete JSON. The reason "constructor" would find an inherited member in a plain
  // object; it must be labelled as an autosave.
  backEnd.points = [
    { ...point, id: "damaged", text: "{" },
    { ...point, id: "good", type: "autosave", reason: "close" },
    { ...point, id: "odd", savedAt: "<b>きのう</b>", reason: "constructor" },
    { ...point, id: "old", savedAt: "", reason: "interval" },
  ];
});
afterEach(async () => {
  // An alert on top may take an Escape first, so one key press need not reach the screen.
  while (isOpen()) await userEvent.keyboard("{Escape}");
});

test("the newest copy is recommended, whatever it is; what comes from outside stays text", async () => {
  await userEvent.click(byId("recoveryBtn"));
  await eventually(() => expect(list().children).toHaveLength(4));
  // Each tag becomes "|", so `</strong><p class="hint">` leaves "||". The escaped `&lt;b&gt;`
  // proves that the date went in as text.
  expect([...list().children].map((row) => row.firstElementChild?.innerHTML.replace(/<[^>]*>/g, "|"))).toEqual([
    "|世代バックアップ（推奨）||保存日時：2026/01/31 09:30:05||保存契機：自動保存|",
    "|最新の自動保存||保存日時：2026/01/31 09:30:05||保存契機：終了時|",
    "|世代バックアップ||保存日時：&lt;b&gt;きのう&lt;/b&gt;||保存契機：自動保存|",
    "|世代バックアップ||保存日時：未実施||保存契機：自動保存|",
  ]);
  expect(list().querySelectorAll(".primary")).toHaveLength(1);
  expect(byId("zkRecoveryWarning").textContent).toBe("");
  await eventually(() => expect(document.activeElement?.textContent).toBe("閉じる"));
});

test("a copy that cannot be restored leaves the list open for the next one", async () => {
  await showRecoveryScreen(true);
  expect(byId("zkRecoveryWarning").textContent).toContain("正常に終了しなかった可能性");
  const [damaged, good] = list().querySelectorAll("button");
  await eventually(() => expect(document.activeElement).toBe(damaged));
  await userEvent.click(damaged!);
  await eventually(() => expect(byId("zkAppModalAlertTitle").textContent).toBe("復元"));
  expect(isOpen()).toBe(true);
  // The alert has to go before the next row can be clicked.
  await userEvent.keyboard("{Enter}");
  await userEvent.click(good!);
  await eventually(() => expect(isOpen()).toBe(false));
  expect(currentDocument().cards[0]?.dataset.name).toBe("太郎");
});

test.each([
  [
    "without copies",
    { ok: true, points: [], previousSessionUnclean: false },
    "復元できる自動保存・バックアップはまだありません。",
  ],
  ["after a failure", { ok: false, points: [], error: "<拒否>" }, "復元データを確認できませんでした。\n<拒否>"],
] as const)("the list says why it is empty: %s", async (_, reply, text) => {
  vi.spyOn(window.protectionBridge!, "listRecoveryPoints").mockResolvedValueOnce(reply);
  await showRecoveryScreen(false);
  expect(list().textContent).toBe(text);
});
