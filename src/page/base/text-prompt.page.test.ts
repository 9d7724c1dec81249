/*
 * Runs the text prompt in a browser: each test opens it with askTextInput, acts on it by keyboard
 * and mouse, and then awaits the promise. A button outside the prompt gets the focus before each
 * test, which lets a test tell a focus given back from one left free. Some tests end with a prompt
 * still open, so all dialogs are closed after each.
 */
import "./look.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { closeAllDialogs } from "./dialogs";
import { byId, element } from "./elements";
import { listenToKeys } from "./keys";
import { askTextInput } from "./text-prompt";

listenToKeys([], []);
const opener = element("button", {}, "開く");
document.body.append(opener);

beforeEach(() => opener.focus());
afterEach(closeAllDialogs);

/**
 * These look the elements up at each call, because the window is built only by the first
 * askTextInput.
 */
const input = () => byId("textInputDialogInput", HTMLInputElement);
const error = () => byId("textInputDialogError").textContent;
const backdrop = () => byId("textInputDialogBackdrop");
const press = (role: string) => userEvent.click(backdrop().querySelector(`[data-role=${role}]`)!);

test("the whole text is selected, and comes back as it was typed; the focus stays free", async () => {
  const answer = askTextInput({ title: "名称", value: "山田", message: "一行目\n二行目" });
  expect(backdrop().querySelector("h2")?.textContent).toBe("名称");
  // The prompt has selected 山田, so the first key replaces it. The blanks at both ends must
  // survive, as the value is handed over untrimmed.
  await userEvent.keyboard(" 佐藤 ");
  await userEvent.keyboard("{Enter}");
  expect(await answer).toBe(" 佐藤 ");
  expect([backdrop().ariaHidden, document.activeElement]).toEqual(["true", document.body]);
});

test.each([
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["キャンセル", () => press("cancel")],
  ["閉じる", () => press("close")],
  ["a click beside the box", () => userEvent.click(backdrop(), { position: { x: 5, y: 5 } })],
])("%s cancels and gives the focus back", async (_, cancel) => {
  const answer = askTextInput({ value: "山田" });
  await cancel();
  expect(await answer).toBeNull();
  // A cancel returns null before the line that blurs the active element, so the opener keeps the
  // focus it got back.
  expect(document.activeElement).toBe(opener);
});

test.each([
  ["", "入力内容を確認してください。"],
  [false, "入力内容を確認してください。"],
  ["短すぎます。", "短すぎます。"],
])("an answer of %o refuses the text", async (verdict, message) => {
  // An empty string and false are both falsy and bring the standard message; a text that is not
  // empty is itself the message.
  const answer = askTextInput({ validate: (text) => text === "長い名前" || verdict });
  await press("ok");
  expect([error(), backdrop().ariaHidden]).toEqual([message, "false"]);
  // The refusal has moved the focus from the OK button back to the input, so the typing lands
  // there without another click.
  await userEvent.keyboard("長い名前{Enter}");
  expect(await answer).toBe("長い名前");
});

test("Enter of an input method is no answer", async () => {
  const answer = vi.fn();
  void askTextInput({ value: "山田" }).then(answer);
  input().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true }));
  // A real click takes a round trip through the browser, which gives a wrongly accepted answer
  // time to arrive before the check.
  await userEvent.click(input());
  expect(answer).not.toHaveBeenCalled();
});

test("each password prompt starts masked, and the second follows without the page between them", async () => {
  const frames: boolean[] = [];
  let frame = 0;
  const watch = () => {
    frames.push(backdrop().checkVisibility());
    frame = requestAnimationFrame(watch);
  };
  const ask = () => askTextInput({ password: true });
  // The second prompt is asked for in the continuation of the first answer, as a caller would do
  // who opens it at once.
  const both = ask().then(async (first) => [first, await ask()]);
  // The first prompt is already open here: an async function runs up to its first await within the
  // call.
  watch();
  expect(input().type).toBe("password");
  await userEvent.keyboard("秘密");
  await userEvent.click(byId("textInputDialogShowPassword"));
  // Ticking the box moves the focus back with the caret at the end, so the 1 typed next gives 秘密1.
  expect([input().type, document.activeElement]).toEqual(["text", input()]);
  await userEvent.keyboard("1{Enter}");

  const isTicked = byId("textInputDialogShowPassword", HTMLInputElement).checked;
  // Both prompts share the same elements, so type, text and tick must be set anew by the second
  // call.
  expect([input().type, input().value, isTicked]).toEqual(["password", "", false]);
  expect(frames).not.toContain(false);
  cancelAnimationFrame(frame);
  await userEvent.keyboard("2{Enter}");
  expect(await both).toEqual(["秘密1", "2"]);
  expect(input().value).toBe("");

  // A plain prompt after a masked one must undo the mask and hide the checkbox.
  void askTextInput();
  expect([input().type, byId("textInputDialogShowPasswordWrap").hidden]).toEqual(["text", true]);
});
