/*
 * Opens alerts and questions and answers them as a user would, by keys and clicks, through the
 * same key listener that the page uses. Alerts and questions wait in two separate queues that live
 * as long as the module, and each kind uses one box again and again. A message left open would
 * hold up later ones of its kind, so each test ends with its own messages dismissed.
 */
import "./look.css";
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs } from "./dialogs";
import { byId, element } from "./elements";
import { listenToKeys } from "./keys";
import { showAlert, showConfirm } from "./messages";

listenToKeys([], []);

const field = element("input", { id: "field" });
const simulator = element("div", { "data-keeps-keys": true }, element("input", { id: "simulated" }));

beforeEach(() => {
  document.body.append(field, simulator);
  field.focus();
});

// This closes questions but not alerts, which are opened with `stays`.
afterEach(closeAllDialogs);

const isOpen = (kind: "Alert" | "Confirm") =>
  document.getElementById(`zkAppModal${kind}Backdrop`)?.classList.contains("open") ?? false;
const textOf = (id: string) => byId(id).textContent;
/**
 * A message opens in a later microtask even when nothing is ahead of it, so the tests wait for its
 * button to have the focus before they send keys.
 */
const whenFocused = (id: string) => eventually(() => expect(document.activeElement?.id).toBe(id));

test("alerts come one after another, each promise with its own, and the caret returns to its field", async () => {
  const dismissed: number[] = [];
  // The first two alerts pass null as title and get the default; the empty string of the third is
  // kept and hides the line.
  const alerts = ["一", 2, null].map((message, index) =>
    showAlert(message, { title: index === 2 ? "" : null }).then(() => dismissed.push(index)),
  );
  await whenFocused("zkAppModalAlertOk");
  expect([textOf("zkAppModalAlertTitle"), textOf("zkAppModalAlertText")]).toEqual(["お知らせ", "一"]);
  await userEvent.keyboard("{Enter}");
  await alerts[0];
  expect(dismissed).toEqual([0]);

  await whenFocused("zkAppModalAlertOk");
  expect(textOf("zkAppModalAlertText")).toBe("2");
  await userEvent.keyboard(" ");
  await alerts[1];

  await whenFocused("zkAppModalAlertOk");
  expect(textOf("zkAppModalAlertText")).toBe("");
  expect(byId("zkAppModalAlertTitle").checkVisibility()).toBe(false);
  await userEvent.click(byId("zkAppModalAlertOk"));
  await alerts[2];
  expect(document.activeElement).toBe(field);
});

test("an alert raised while a question waits is shown at once and hears the keys", async () => {
  const answer = showConfirm("削除しますか？");
  await whenFocused("zkAppModalConfirmYes");
  const alert = showAlert("保存しました。");
  await whenFocused("zkAppModalAlertOk");
  await userEvent.keyboard("{Enter}");
  await alert;
  expect([isOpen("Alert"), isOpen("Confirm")]).toEqual([false, true]);
  await userEvent.keyboard("{Enter}");
  expect(await answer).toBe(true);
});

// The question starts on はい and Tab switches between the two buttons. Space is not among the keys
// the box handles, so the focused button's own click gives the answer.
test.each([
  ["Enter on はい", "{Enter}", true],
  ["Enter on いいえ", "{Tab}{Enter}", false],
  ["Space on いいえ", "{Tab} ", false],
  ["Tab and back", "{Tab}{Tab}{Enter}", true],
  ["Escape", "{Escape}", false],
])("a question: %s", async (_, keys, expected) => {
  const answer = showConfirm("続けますか？");
  await whenFocused("zkAppModalConfirmYes");
  await userEvent.keyboard(keys);
  expect(await answer).toBe(expected);
});

test("Enter after a click into the text of a question is yes; a click beside the box is no answer", async () => {
  const answer = showConfirm("続けますか？");
  await whenFocused("zkAppModalConfirmYes");
  await userEvent.click(byId("zkAppModalConfirmBackdrop"), { position: { x: 5, y: 5 } });
  await userEvent.click(byId("zkAppModalConfirmText"));
  expect(isOpen("Confirm")).toBe(true);
  // Enter means no only while いいえ has the focus, so it is yes wherever else the click has left it.
  await userEvent.keyboard("{Enter}");
  expect(await answer).toBe(true);
});

test("labels and focus of one question do not reach the next", async () => {
  const first = showConfirm("新民法で計算しますか？", {
    yesLabel: "新民法で計算",
    noLabel: "戻る",
    focusNo: true,
  });
  await whenFocused("zkAppModalConfirmNo");
  expect([textOf("zkAppModalConfirmNo"), textOf("zkAppModalConfirmYes")]).toEqual(["戻る", "新民法で計算"]);
  await userEvent.keyboard("{Enter}");
  expect(await first).toBe(false);

  const second = showConfirm("続けますか？");
  await whenFocused("zkAppModalConfirmYes");
  expect([textOf("zkAppModalConfirmNo"), textOf("zkAppModalConfirmYes")]).toEqual(["いいえ", "はい"]);
  await userEvent.keyboard("{Enter}");
  expect(await second).toBe(true);
});

test("replacing the chart answers open and waiting questions with no and leaves alerts", async () => {
  const questions = [showConfirm("一"), showConfirm("二")];
  const alert = showAlert("残ります。");
  await whenFocused("zkAppModalAlertOk");
  // The first question is open and closes without an answer, which counts as no. The second has
  // not opened yet; it sees that the count of closings has changed since it was asked and gives no
  // without being shown.
  closeAllDialogs();
  expect(await Promise.all(questions)).toEqual([false, false]);
  expect([isOpen("Alert"), isOpen("Confirm")]).toEqual([true, false]);
  await userEvent.keyboard("{Escape}");
  await alert;
});

test("keys typed in the simulator do not answer a message", async () => {
  const alert = showAlert("お待ちください。");
  await whenFocused("zkAppModalAlertOk");
  byId("simulated").focus();
  await userEvent.keyboard("{Enter}{Escape}");
  expect(isOpen("Alert")).toBe(true);
  byId("zkAppModalAlertOk").click();
  await alert;
});
