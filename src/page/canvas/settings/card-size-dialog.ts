/*
 * Builds the window for the size of person cards once and connects its fields to the document.
 * Each change goes to the cards that are selected at that moment, or to all of them when none is,
 * and the fields then show the size within its limits. Opening the window fills it from the first
 * selected card and writes into title and hint whom a change will concern. Automatic fitting is
 * the exception, as it needs a selection.
 */
import "./card-size-dialog.css";
import { command } from "../../base/commands";
import { button, createWindow, field } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { showAlert } from "../../base/messages";
import { ownMinHeight } from "../../document/card-state";
import { findCard, personIdOf } from "../../document/cards";
import { selection } from "../../document/selection";
import { type ChangeOptions, changeDocument, currentDocument } from "../../document/store";
import { cardSize, endPulledHeights } from "../card-elements";
import {
  applyPersonCardHeight,
  applyPersonCardWidth,
  fitCardsToText,
  limitCardHeight,
  limitCardWidth,
  measurePersonCardNaturalWidths,
  PERSON_CARD_HEIGHT_MAX,
  PERSON_CARD_HEIGHT_MIN,
  PERSON_CARD_WIDTH_MAX,
  PERSON_CARD_WIDTH_MIN,
  resetPersonCardSize,
  STANDARD_HEIGHT,
  STANDARD_WIDTH,
  standardCardSize,
} from "../card-size";

/** The dialog カード幅 and its button. What is set there acts at once. */
export function installCardSizeDialog(): void {
  const dialog = createSizeDialog();
  const { width, height } = dialog;

  follow(width, STANDARD_WIDTH, (value, options) => {
    // The targets are looked up at each change, not when the window opens, so they follow the
    // selection.
    changeDocument((project) => applyPersonCardWidth(project, getWidthTargetCards(), value), options);
    // An entry beyond the limits is replaced here by the nearest allowed one, in the slider and
    // the number alike.
    show(width, limitCardWidth(value));
  });
  follow(height, STANDARD_HEIGHT, (value, options) => {
    changeDocument((project) => applyPersonCardHeight(project, getWidthTargetCards(), value), options);
    endTargetHeights();
    show(height, limitCardHeight(value));
  });
  const showStandard = () => {
    const standard = standardCardSize(currentDocument());
    show(width, limitCardWidth(standard.width));
    show(height, limitCardHeight(standard.height));
  };

  dialog.reset.addEventListener("click", () => {
    changeDocument((project) => resetPersonCardSize(project, getWidthTargetCards()));
    endTargetHeights();
    showStandard();
  });
  dialog.autoAdjust.addEventListener("click", () => {
    // Elsewhere an empty list means all cards, but fitting stops here with a message.
    const [first] = getWidthTargetCards();
    if (first === undefined) {
      void showAlert("自動調整する人物カードを選択してください。");
      return;
    }
    autoAdjustSelectedCardSizes();
    // Read after the fitting, so the fields show the new size. With several cards the first one
    // stands for all.
    const size = cardSize(first);
    show(width, limitCardWidth(size.width));
    show(height, limitCardHeight(size.height));
  });

  command("openCardWidthModal", () => {
    const targets = getWidthTargetCards();
    // The standard goes in first and a card's own size over it. A card without its own width
    // parses to NaN, which is not above 0, so the standard width stays. Width and height are
    // decided separately.
    showStandard();
    const first = findCard(currentDocument(), targets[0] ?? "");
    if (first !== undefined) {
      const ownWidth = Number.parseFloat(first.style.width);
      const ownHeight = Number.parseFloat(ownMinHeight(first));
      if (ownWidth > 0) show(width, limitCardWidth(ownWidth));
      if (ownHeight > 0) show(height, limitCardHeight(ownHeight));
    }
    const isForAll = targets.length === 0;
    dialog.title.textContent = `人物カード大きさの設定（${isForAll ? "全カード" : `選択中 ${targets.length} 枚`}）`;
    dialog.hint.textContent = isForAll
      ? "カードを未選択のため、手動設定は全カードの標準サイズへ反映されます。「自動調整」はカードを選択してから使用してください。"
      : "選択中のカードに対してのみ幅と縦幅を調整します。「自動調整」では、文字が見切れない大きさへ安全に調整します。";

    const { close } = openDialog(dialog.backdrop, { level: levels.smallDialog, focus: width.number });
    // Assigning onclick replaces the handler of the last opening, whose `close` belonged to that
    // opening. With addEventListener the old ones would pile up.
    for (const button of [dialog.apply, dialog.close]) button.onclick = () => close();
    // After a load or a message the window may not have the keyboard.
    for (const delay of [0, 30]) setTimeout(() => void window.windowBridge?.refocusMain?.(), delay);
  });
}

/** The cards that a new size is for. Without any it is for everybody. */
function getWidthTargetCards(): readonly string[] {
  // A group goes before the focus, which may be just one of its members.
  const { focus, cards } = selection();
  if (cards.length > 0) return cards;
  return focus === "" ? [] : [focus];
}

function autoAdjustSelectedCardSizes(): void {
  const targets = getWidthTargetCards();
  // The natural widths are measured before the change. They may lie above the maximum, and those
  // that do are counted for the message below.
  const widths = measurePersonCardNaturalWidths(currentDocument(), targets);
  changeDocument((project) => fitCardsToText(project, widths));
  endPulledHeights(targets);
  const tooWide = [...widths.values()].filter((width) => width > PERSON_CARD_WIDTH_MAX).length;
  if (tooWide > 0) {
    void showAlert(
      `自動調整しました。\n${tooWide}枚は非常に長い1行があるため、最大幅${PERSON_CARD_WIDTH_MAX}pxまで広げています。必要に応じて文字を改行してください。`,
    );
  }
}

function endTargetHeights(): void {
  const targets = getWidthTargetCards();
  // endPulledHeights wants the cards by name, so "everybody" has to be spelled out as all IDs.
  endPulledHeights(targets.length > 0 ? targets : currentDocument().cards.map(personIdOf));
}

/** A size as a slider and as a number. */
interface SizeFields {
  readonly range: HTMLInputElement;
  readonly number: HTMLInputElement;
}

function follow(
  { range, number }: SizeFields,
  whenEmpty: number,
  apply: (value: number, options?: ChangeOptions) => void,
): void {
  // A slider fires `input` again and again while it is pulled, and all these changes carry its ID
  // in `joins`. The number field acts once, when the entry is committed.
  range.addEventListener("input", () => apply(Number(range.value), { joins: range.id }));
  // An empty field stands for the standard size. A typed 0 is the text "0", which is not empty, so
  // it is passed on as 0.
  number.addEventListener("change", () => {
    // An entry that was not finished goes with the dialog.
    if (number.checkVisibility()) apply(Number(number.value || whenEmpty));
  });
}

function show({ range, number }: SizeFields, value: number): void {
  // Setting a value from code fires neither `input` nor `change`, so this cannot set off another
  // change. The slider rounds to its steps of 2, so it may stand one px beside the number.
  range.value = String(value);
  number.value = String(value);
}

function createSizeDialog() {
  // For typed numbers these attributes are no barrier, as the browser still hands over a value
  // outside them. That is why the callbacks limit what they show.
  const widthLimits = { min: PERSON_CARD_WIDTH_MIN, max: PERSON_CARD_WIDTH_MAX };
  const heightLimits = { min: PERSON_CARD_HEIGHT_MIN, max: PERSON_CARD_HEIGHT_MAX };
  const width = {
    range: element("input", { type: "range", id: "personCardWidthRange", step: 2, ...widthLimits }),
    number: element("input", { type: "number", id: "personCardWidthNumber", ...widthLimits }),
  };
  const height = {
    range: element("input", { type: "range", id: "personCardHeightRange", step: 2, ...heightLimits }),
    number: element("input", { type: "number", id: "personCardHeightNumber", ...heightLimits }),
  };

  const apply = button("確定して閉じる", { id: "applyCardWidthBtn", class: "btn primary" });
  const reset = button("標準に戻す", { id: "resetCardWidthBtn" });
  const autoAdjust = button("自動調整", {
    id: "autoAdjustCardSizeBtn",
    title: "選択中の人物カードを、文字が見切れない大きさへ自動調整します",
  });
  const close = button("閉じる", { id: "closeCardWidthModal" });

  const title = element("h2");
  const hint = element("p", { class: "hint" });
  const fields = element(
    "div",
    { class: "card-size-fields" },
    field("カード幅", width.range),
    field("幅の数値（px）", width.number),
    field("カード縦幅", height.range),
    field("縦幅の数値（px）", height.number),
  );
  const buttons = element("div", { class: "button-row" }, autoAdjust, reset, apply);
  const { backdrop } = createWindow("cardWidthModal", title, { body: [hint, fields, buttons], closeButton: close });
  return {
    backdrop,
    title,
    hint,
    width,
    height,
    apply,
    reset,
    autoAdjust,
    close,
  };
}
