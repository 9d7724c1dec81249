/*
 * Asks in a dialog how lines are to be drawn in Word and hands back the chosen mode. The dialog's
 * elements are built at the first question and reused, so each call resets the choice and ties the
 * buttons to the dialog that it has just opened.
 */
import "./choice.css";
import { button, createDialog } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import type { LineMode } from "./lines";

/** Asks how Word is to draw lines; undefined for a cancel. The first way is chosen each time. */
export async function askLineMode(): Promise<LineMode | undefined> {
  choice ??= createChoice();
  const { backdrop, stable, editable, cancel, execute } = choice;
  // Otherwise the choice of last time would still be set. The radios share a name, so checking
  // this one clears the other.
  stable.checked = true;
  const dialog = openDialog<LineMode>(backdrop, { level: levels.wordChoice, focus: stable });
  // Assigning onclick replaces the handler of the previous opening; added listeners would pile up
  // and call close on old dialogs as well.
  cancel.onclick = () => dialog.close();
  execute.onclick = () => dialog.close(editable.checked ? "editable-line" : "stable-shape");
  return dialog.answer;
}

let choice: ReturnType<typeof createChoice> | undefined;

function createChoice() {
  const stable = radio("wordLineModeStable", "stable-shape");
  const editable = radio("wordLineModeEditable", "editable-line");
  const cancel = button("キャンセル", { id: "wordOutputChoiceCancel" });
  const execute = button("Word出力", { id: "wordOutputChoiceExecute", class: "btn primary" });
  const title = element("h2", { id: "wordOutputChoiceTitle" }, "Word線の出力方式");
  const { backdrop, box } = createDialog(
    "wordOutputChoiceBackdrop",
    title,
    title,
    element("p", {}, "Wordでの表示安定性または編集のしやすさを選択してください。"),
    option(stable, "安定表示（図形）", "水平・垂直の実線を細い長方形として出力します。傾きが起きにくい方式です。"),
    option(
      editable,
      "編集しやすい線（直線）",
      "端点をドラッグして長さを調整しやすい方式です。Wordの環境によっては、わずかな傾きや重なりが見える場合があります。",
    ),
    element("div", { class: "button-row" }, cancel, execute),
  );
  box.classList.add("brief");
  return { backdrop, stable, editable, cancel, execute };
}

function radio(id: string, mode: LineMode): HTMLInputElement {
  return element("input", { type: "radio", name: "wordLineOutputMode", id, value: mode });
}

function option(input: HTMLInputElement, label: string, explanation: string): HTMLElement {
  const text = element("span", {}, element("strong", {}, label), element("small", {}, explanation));
  // With the input inside its label, a click on the explanation chooses the option too.
  return element("label", { class: "word-output-option" }, input, text);
}
