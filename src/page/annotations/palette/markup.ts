/*
 * Turns a fixed table of titled groups into the elements of the palette and hands them back
 * without any listener and outside the document. The caller puts the window into the page and
 * wires the head and the two head buttons. The other buttons are told apart by their
 * `data-action`, by which the lookup at the end finds them again once the window is in the page.
 */
import { button } from "../../base/dialog-parts";
import { type Attributes, element } from "../../base/elements";

/** The buttons of the palette: what each does is found by its action. */
const GROUPS: readonly (readonly [title: string, buttons: readonly (readonly [string, string, Attributes?])[]])[] = [
  [
    "基本",
    [
      ["タイトル設定", "add-title"],
      ["文字追加", "add-text"],
      ["奥書き", "add-okugaki"],
      ["付箋紙", "add-sticky"],
      ["マスキング", "mask-add"],
    ],
  ],
  [
    "線の定型追加",
    [
      ["二重線", "add-spouse"],
      ["単線", "add-parent-child"],
      ["点線", "add-adoption"],
      ["波線", "add-wave"],
    ],
  ],
  [
    "編集",
    [
      ["表示/非表示", "toggle-visibility"],
      ["複製", "duplicate"],
      ["削除", "delete"],
      ["線削除", "relationship-delete", { title: "選択した関係線に関連する人物間の関係設定を解除します" }],
      [
        "軽量",
        "lightweight",
        {
          id: "zkLightweightButton",
          "aria-pressed": "false",
          title: "関係線を一時停止してカード操作を軽くします",
        },
      ],
      ["画像化", "imageize", { id: "zkImageizeButton" }],
    ],
  ],
  [
    "カード",
    [
      ["↑文字上", "text-up"],
      ["↓文字下", "text-down"],
      ["← 文字左", "text-left"],
      ["→ 文字右", "text-right"],
      ["文字位置リセット", "text-reset"],
      [
        "全選択",
        "select-all-objects",
        {
          title:
            "人物カードと補助パレットの部品（ピクチャー・文字・線など）をすべて選択します。選択中の1つをドラッグすると全体が動きます（Q を押しながら E でも同じ）",
        },
      ],
      ["範囲移動", "range-move"],
      ["📌 ピン止め", "pin-toggle"],
    ],
  ],
  ["外字機能", [["外字", "gaiji-app", { id: "zkGaijiAppButton" }]]],
];

/** The window with all its buttons, folded nowhere yet. */
export function createPalette() {
  const layout = button("↔", {
    id: "paletteLayoutToggleBtn",
    class: "palette-layout-toggle",
    "aria-label": "補助パレットの縦横切替",
  });
  // This sign is only a start: as soon as the palette is installed, its text and title follow the
  // stored folded state.
  const fold = button("−", { id: "paletteToggleBtn", class: "palette-toggle" });
  const head = element(
    "div",
    { class: "palette-head" },
    element("div", { class: "palette-title" }, "補助パレット"),
    element("div", { class: "palette-head-actions" }, layout, fold),
  );
  // An entry's own attributes are spread last, so they add to the class and action or would
  // replace them. "軽量" gets `data-action` "lightweight" and, from its third member, an id, a title
  // and `aria-pressed` "false".
  const groups = GROUPS.map(([title, buttons]) =>
    element(
      "div",
      { class: "palette-group" },
      element("div", { class: "palette-group-title" }, title),
      element(
        "div",
        { class: "palette-buttons" },
        ...buttons.map(([label, action, attributes]) =>
          button(label, { class: "btn palette-btn", "data-action": action, ...attributes }),
        ),
      ),
    ),
  );
  const palette = element(
    "div",
    { class: "palette-window", role: "toolbar", "aria-label": "補助パレット" },
    head,
    element("div", { class: "palette-body" }, ...groups),
  );
  return { palette, head, layout, fold };
}

/**
 * Searches the document, so the palette must already stand in it. The action goes into the
 * selector as it is and has to be one from the table: the `!` checks nothing, and an unknown
 * action would give null.
 */
export function paletteButton(action: string): HTMLButtonElement {
  return document.querySelector<HTMLButtonElement>(`.palette-btn[data-action="${action}"]`)!;
}
