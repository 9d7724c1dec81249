/*
 * Plays the autosave through on a fake clock, against a back end that notes what it is sent and
 * can be made slow or failing. A test usually renames the first card, lets time pass and compares
 * the reason and name of the saves that arrived. The switch, the timer and the time of the last
 * save live in the module and outlast a test, so whoever switches saving off or begins heavy work
 * has to undo it at the end.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { isDialogOpen, openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { beginHeavyOperation, endHeavyOperation } from "../base/heavy-operations";
import { addCards, updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, performUndo, replaceDocument } from "../document/store";
import {
  countAsStored,
  installAutosave,
  isAutoSaveRunning,
  isChartStored,
  performProtectedAutoSave,
  scheduleProtectedAutoSave,
  setProtectedAutoSaveEnabled,
  startIntervalCheck,
} from "./autosave";
import { installBackEnd } from "./testing/back-end";

const backEnd = installBackEnd();

// Installed once for all tests: a second call would add its listeners again.
beforeAll(() => {
  vi.useFakeTimers();
  installAutosave();
});
// The change made by replacing the chart may start the delay, but when that runs out the chart
// counts as stored and nothing is sent.
beforeEach(() => {
  backEnd.autosaveError = "";
  backEnd.autosaveMs = 0;
  countAsStored(startDocument);
  replaceDocument(startDocument);
  backEnd.autosaves.length = 0;
});

const rename = (name: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { name } }]));
/**
 * The async form also lets promises settle between timers; a save needs that to get on after its
 * timer.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/** Reason and name of each save so far. */
const saves = () =>
  backEnd.autosaves.map(({ reason, text }) => `${reason} ${JSON.parse(text).cards[0].dataset.name ?? ""}`);

test("a save follows six seconds after the last change, whatever made it", async () => {
  rename("甲");
  await wait(4000);
  // This starts the delay anew at 4000, so the save comes at 10,000 and not at 6000.
  rename("乙");
  await wait(5999);
  expect([saves(), isChartStored()]).toEqual([[], false]);
  await wait(1);
  expect([saves(), isChartStored()]).toEqual([["autosave 乙"], true]);
  performUndo();
  await wait(6000);
  expect(saves()).toEqual(["autosave 乙", "autosave 甲"]);
  expect(backEnd.autosaves[0]?.forceSnapshot).toBe(false);
});

test("neither the zoom nor a dialog is a change", async () => {
  changeDocument((document) => ({ ...document, display: { ...document.display, zoomScale: 2 } }));
  const dialog = openDialog(element("div"));
  dialog.close();
  await wait(60_000);
  expect([saves(), isChartStored(), isDialogOpen()]).toEqual([[], true, false]);
});

// The first save runs from 6000 to 6300. Its end finds another chart than the one it sent and sets
// 1500 ms in place of the usual delay, so the next starts at 7800 and is through at 8100.
test("what changes while a save runs is kept soon after it", async () => {
  backEnd.autosaveMs = 300;
  rename("甲");
  await wait(6100);
  expect(isAutoSaveRunning()).toBe(true);
  rename("乙");
  await wait(200);
  expect([isAutoSaveRunning(), isChartStored()]).toEqual([false, false]);
  await wait(1499);
  expect(saves()).toEqual(["autosave 甲"]);
  await wait(301);
  expect(saves()).toEqual(["autosave 甲", "pending-change 乙"]);
});

test("a forced save waits for a running one, and for nothing else", async () => {
  setProtectedAutoSaveEnabled(false);
  beginHeavyOperation("calculation");
  backEnd.autosaveMs = 300;
  rename("甲");
  const first = performProtectedAutoSave("manual-save", true);
  // The first save has already taken its text, since a forced one runs without a pause up to the
  // sending. It therefore still holds 甲.
  rename("乙");
  const others = [performProtectedAutoSave("close", true), performProtectedAutoSave("close", true)];
  // Three saves of 300 ms, one after the other: both later calls wake when the first ends, but one
  // starts at once and the other finds it running and waits again.
  await wait(900);
  expect(await Promise.all([first, ...others])).toMatchObject([{ ok: true }, { ok: true }, { ok: true }]);
  expect([saves(), isChartStored()]).toEqual([["manual-save 甲", "close 乙", "close 乙"], true]);
  expect(backEnd.autosaves.every((request) => request.forceSnapshot)).toBe(true);
  endHeavyOperation("calculation");
  setProtectedAutoSaveEnabled(true);
});

test("heavy work holds saves up until three seconds after its end", async () => {
  beginHeavyOperation("calculation");
  rename("甲");
  // The delay runs out at 6000 and sets no new timer; only the end of the work does.
  await wait(20_000);
  endHeavyOperation("calculation");
  await wait(2999);
  expect(saves()).toEqual([]);
  await wait(1);
  expect(saves()).toEqual(["after-heavy-operation 甲"]);
});

test("switched off, changes wait until it is on again", async () => {
  setProtectedAutoSaveEnabled(false);
  rename("甲");
  await wait(45_000);
  expect([saves(), localStorage.getItem("zelkora.autosave.enabled.v1")]).toEqual([[], "0"]);
  setProtectedAutoSaveEnabled(true);
  await wait(6000);
  expect([saves(), localStorage.getItem("zelkora.autosave.enabled.v1")]).toEqual([["autosave-enabled 甲"], "1"]);
});

// One card and 99 more make 100, the first size with a spacing. The delay ends 9 s after the
// forced save, 6 s too early, so the save is set again for 15 s under the same reason. It then
// still asks for an idle moment, hence the check a little later.
test("a large chart is kept more rarely, and a save that is put off keeps its reason", async () => {
  const [card] = startDocument.cards;
  changeDocument((document) =>
    addCards(
      document,
      Array.from({ length: 99 }, () => card!),
    ),
  );
  await performProtectedAutoSave("manual-save", true);
  rename("甲");
  scheduleProtectedAutoSave("recovery-restored");
  await wait(14_900);
  expect(saves()).toEqual(["manual-save "]);
  await wait(200);
  expect(saves()).toEqual(["manual-save ", "recovery-restored 甲"]);
});

test("a project that comes in while the last one is being kept counts as stored", async () => {
  backEnd.autosaveMs = 300;
  rename("甲");
  await wait(6100);
  // It has to be a new object. The running save began with startDocument as the stored chart, and
  // would take the very same one for a sign that no other project had come in.
  const other = { ...startDocument };
  countAsStored(other);
  replaceDocument(other);
  await wait(30_000);
  expect([saves(), currentDocument(), isChartStored()]).toEqual([["autosave 甲"], other, true]);
});

// The save at 6000 fails and sets no timer of its own, so the next unforced try is that of the
// interval at 45,000. The interval cannot be stopped again and would run on into any test placed
// after this one.
test("a failed save leaves the chart unstored, and the check every 45 seconds tries again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  startIntervalCheck();
  backEnd.autosaveError = "ディスクがいっぱいです。";
  rename("甲");
  await wait(44_999);
  expect(isChartStored()).toBe(false);
  expect(await performProtectedAutoSave("close", true)).toEqual({ ok: false, error: "ディスクがいっぱいです。" });
  backEnd.autosaveError = "";
  await wait(1);
  expect([saves(), isChartStored()]).toEqual([["interval 甲"], true]);
});
