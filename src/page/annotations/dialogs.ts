/*
 * Asks the user for the settings of a text or a line and gives them back through a promise, or
 * undefined after a cancel. A window is built at the first request and then used again, so each
 * request first writes its starting values into the fields and shows or hides rows by kind. `ask`
 * opens the window, sets its handlers and waits; the fields are read only after an OK, when the
 * limits are applied once more. The document is not touched here, that is left to the caller.
 */
import "./dialogs.css";
import { button, createWindow, field } from "../base/dialog-parts";
import { openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { levels } from "../base/levels";
import { clamp } from "../base/numbers";
import type { LineType, StampType, TextKind } from "./item";

/** What the user says of a title, text, 奥書き or note. */
export interface TextSettings {
  /**
   * A title comes back trimmed; the other kinds keep blanks and line breaks as typed.
   */
  readonly text: string;
  /** In points. */
  readonly fontSize: number;
  readonly bold: boolean;
  readonly whiteBackground: boolean;
  readonly stampType: StampType;
}

/** What the user says of a line. For a double line `w` is its width and `h` its length, for others `w` is the length. */
export interface LineSettings {
  readonly rotation: number;
  readonly w: number;
  /**
   * Only a double line lets the user set it. A sibling line comes back with 70 and the others with
   * 28, whatever was given.
   */
  readonly h: number;
  readonly whiteBackground: boolean;
}

/** What a text says until the user writes something else. */
export const USUAL_TEXTS: Readonly<Record<TextKind, string>> = {
  title: "被相続人　〇〇〇〇　法定相続情報",
  text: "(申出人)      以下余白       (２/２) ①へ続く",
  // Wide blanks, so that its columns stand in every font size; where a tab leads depends on that.
  okugaki: "作成日：　　令和〇年〇月〇日\n作成者：　　住所　　　　〇県○市○町○番地\n　　　　　　氏名　　　　〇〇　〇〇",
  sticky: "要確認",
};

/** Undefined when the user cancels. */
export async function askTextSettings(kind: TextKind, initial: TextSettings): Promise<TextSettings | undefined> {
  // 奥書き has no window of its own; it takes the one for texts, without the rows for background and
  // stamp.
  const name = kind === "okugaki" ? "text" : kind;
  const dialog = textDialogs[name] ?? createTextDialog(name);
  textDialogs[name] = dialog;
  const { text, size, bold, background, stamps } = dialog;
  text.value = initial.text;
  offerSize(size, limitSize(kind, initial.fontSize));
  bold.checked = initial.bold;
  background.box.checked = initial.whiteBackground;
  background.row.hidden = kind === "sticky" || kind === "okugaki";
  stamps.choose(initial.stampType);
  stamps.row.hidden = kind !== "text";
  // A title has one line, so a plain Enter can be its OK. In the other kinds Enter belongs to the
  // text, and an OK needs Ctrl or Meta with it.
  const isConfirmed = await ask(dialog, text, (event) =>
    kind === "title" ? !event.shiftKey : event.ctrlKey || event.metaKey,
  );
  if (!isConfirmed) return undefined;
  return {
    text: kind === "title" ? text.value.trim() : text.value,
    fontSize: limitSize(kind, Number(size.value)),
    bold: bold.checked,
    whiteBackground: background.box.checked,
    stampType: stamps.chosen(),
  };
}

/** Undefined when the user cancels. */
export async function askLineSettings(
  lineType: LineType | undefined,
  initial: LineSettings,
): Promise<LineSettings | undefined> {
  lineDialog ??= createLineDialog();
  const { rotation, first, second, background } = lineDialog;
  const isDouble = lineType === "spouse";
  rotation.value = initial.rotation === 90 ? "90" : "0";
  // The first field holds `w` for each type, although that is the width of a double line and the
  // length of any other. The labels below are therefore written at every opening.
  first.input.value = String(Math.max(8, initial.w));
  second.input.value = String(Math.max(4, initial.h));
  first.label(isDouble ? "幅(px)" : "長さ(px)");
  second.label(isDouble ? "長さ(px)" : "幅(px)");
  second.row.hidden = !isDouble;
  background.checked = initial.whiteBackground;
  if (!(await ask(lineDialog, first.input, () => true))) return undefined;
  // Lower limits are enforced here, upper ones are not: "3" gives 8, an empty field 140, and 5000
  // stays 5000 in spite of the field's max.
  return {
    rotation: Number(rotation.value),
    w: Math.max(8, wholeNumber(first.input.value) ?? 140),
    h: isDouble ? Math.max(4, wholeNumber(second.input.value) ?? 28) : lineType === "sibling" ? 70 : 28,
    whiteBackground: background.checked,
  };
}

/** Each dialog is built when it is first asked for. Sizes added to its list stay there. */
const textDialogs: Partial<Record<TextDialogName, ReturnType<typeof createTextDialog>>> = {};
let lineDialog: ReturnType<typeof createLineDialog> | undefined;

type TextDialogName = Exclude<TextKind, "okugaki">;

const TEXT_DIALOGS = {
  title: { heading: "タイトルを入力してください", text: "タイトル", bold: "太字にする", largest: 26 },
  text: { heading: "文字を入力してください", text: "文字", bold: "太字", largest: 18 },
  sticky: { heading: "付箋紙を入力してください", text: "内容", bold: "太字", largest: 18 },
};

const FONT_SIZES = [8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 22, 24, 26];

const STAMP_LABELS: readonly (readonly [StampType, string])[] = [
  ["none", "なし"],
  ["x", "×"],
  ["circle", "○"],
];

interface QuestionDialog {
  readonly backdrop: HTMLElement;
  readonly ok: HTMLButtonElement;
  readonly cancels: readonly HTMLButtonElement[];
}

/** Opens a dialog and waits for OK or a cancel. `confirms` tells which Enter is an OK. */
async function ask(
  { backdrop, ok, cancels }: QuestionDialog,
  first: HTMLInputElement | HTMLTextAreaElement,
  confirms: (enter: KeyboardEvent) => boolean,
): Promise<boolean> {
  // Belongs to one opening. Values written by script raise no input event, so the window starts
  // untouched.
  let isTouched = false;
  const dialog = openDialog<true>(backdrop, {
    level: levels.annotationDialog,
    focus: first,
    // Once something was typed, a click beside the window no longer closes it, but Escape still
    // does.
    mayClose: (by) => by === "escape" || !isTouched,
    keys(event) {
      if (event.key !== "Enter" || !confirms(event)) return;
      // Comes before the look at `repeat`: a held Enter must neither write a line nor press a
      // button, yet only a fresh press may close.
      event.preventDefault();
      if (!event.repeat) dialog.close(true);
    },
  });
  // Handlers are set as properties and not added as listeners. The window is used again, and those
  // of the last opening, tied to a dialog that is closed, have to be replaced.
  backdrop.oninput = () => {
    isTouched = true;
  };
  ok.onclick = () => dialog.close(true);
  for (const cancel of cancels) cancel.onclick = () => dialog.close();
  first.focus({ preventScroll: true });
  first.select();
  return (await dialog.answer) === true;
}

function createTextDialog(name: TextDialogName) {
  const { heading, largest, ...labels } = TEXT_DIALOGS[name];
  const id = `${name}Dialog`;
  const text =
    name === "title"
      ? element("input", { id: `${id}Text`, maxlength: 120, autocomplete: "off" })
      : element("textarea", { id: `${id}Text`, rows: 6 });
  const size = element("select", { id: `${id}Size` });
  // `offerSize` also chooses each size that it adds, so the largest is chosen until
  // `askTextSettings` writes the real one.
  for (const pt of FONT_SIZES) if (pt <= largest) offerSize(size, pt);
  const bold = element("input", { type: "checkbox", id: `${id}Bold` });
  const background = checkRow(`${id}WhiteBg`, "背景設定", `${id}BgRow`);
  const stamps = createStampRow(id);
  const parts = createQuestion(
    id,
    heading,
    field(labels.text, text),
    element(
      "div",
      { class: "annotation-dialog-row" },
      field("フォントサイズ（pt）", size),
      element("label", { class: "check" }, bold, labels.bold),
      background.row,
    ),
    stamps.row,
  );
  return { ...parts, text, size, bold, background, stamps };
}

function createLineDialog() {
  const rotation = element(
    "select",
    { id: "lineDialogRotation" },
    element("option", { value: "0" }, "0°"),
    element("option", { value: "90" }, "90°"),
  );
  // The ids fit single lines; for a double line this field is the width and the next one the
  // length.
  const first = numberRow("lineDialogLength", { min: 8, max: 2000 });
  const second = numberRow("lineDialogWidth", { min: 4, max: 400 });
  const background = checkRow("lineDialogWhiteBg", "背景設定（白）");
  const row = element("div", { class: "annotation-dialog-row" }, field("向き", rotation), first.row, second.row);
  return {
    ...createQuestion("lineDialog", "線設定", row, background.row),
    rotation,
    first,
    second,
    background: background.box,
  };
}

function createQuestion(id: string, heading: string, ...body: readonly HTMLElement[]) {
  const cancel = button("キャンセル", { "data-role": "cancel" });
  const ok = button("OK", { class: "btn primary", "data-role": "ok" });
  const closeButton = button("閉じる", { "data-role": "close" });
  const { backdrop, box } = createWindow(id, heading, { body, foot: [cancel, ok], closeButton });
  backdrop.classList.add("title-dialog-overlay");
  box.classList.add("annotation-dialog");
  return { backdrop, ok, cancels: [closeButton, cancel] };
}

function checkRow(id: string, label: string, rowId?: string) {
  const box = element("input", { type: "checkbox", id });
  return { box, row: element("label", { id: rowId, class: "check" }, box, label) };
}

function numberRow(id: string, limits: { readonly min: number; readonly max: number }) {
  const input = element("input", { type: "number", id, step: 1, ...limits });
  // The label is empty at first; `askLineSettings` fills it before the window opens.
  const row = field("", input);
  row.id = `${id}Row`;
  const label = (text: string) => {
    row.querySelector("label")!.textContent = text;
  };
  return { input, row, label };
}

function createStampRow(id: string) {
  let chosen: StampType = "none";
  const buttons = STAMP_LABELS.map(([stampType, label]) =>
    button(label, { class: "small-btn", "data-stamp": stampType, "aria-label": label }),
  );
  const choose = (stampType: StampType) => {
    // The choice lives in this variable and the buttons merely show it, so both have to change
    // together.
    chosen = stampType;
    for (const each of buttons) {
      const isChosen = each.dataset.stamp === stampType;
      each.classList.toggle("active", isChosen);
      each.ariaPressed = String(isChosen);
    }
  };
  for (const [index, [stampType]] of STAMP_LABELS.entries()) buttons[index]!.onclick = () => choose(stampType);
  const row = field("スタンプ", element("div", { id: `${id}StampButtons`, class: "stamp-buttons" }, ...buttons));
  row.id = `${id}StampRow`;
  return { row, choose, chosen: () => chosen };
}

/** Chooses a size, which gets a place in the list if it has none. */
function offerSize(list: HTMLSelectElement, size: number): void {
  const value = String(size);
  const options = [...list.options];
  if (!options.some((option) => option.value === value)) {
    // The first larger size, which keeps the list in rising order: 13 goes before 14. If there is
    // none, as for 24 in the list for texts, null puts the new one at the end.
    const next = options.find((option) => Number(option.value) > size);
    list.insertBefore(element("option", { value }, value), next ?? null);
  }
  // Only after the insertion, because a select shows no choice when it is given a value that it
  // does not offer.
  list.value = value;
}

function limitSize(kind: TextKind, size: number): number {
  // Only a title has limits: 30 becomes 26, while a text keeps its 30.
  return kind === "title" ? clamp(size, 8, 26) : size;
}

function wholeNumber(text: string): number | undefined {
  // Drops a fraction, so "12.7" gives 12. A field without a number gives undefined and not 0, so
  // that the caller's default applies.
  const number = Number.parseInt(text, 10);
  return Number.isNaN(number) ? undefined : number;
}
