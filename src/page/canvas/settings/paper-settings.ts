/*
 * Connects the fields of the settings dialog with the paper of the document. Opening copies the
 * stored paper into the fields, typing only updates the preview, and 適用 cleans the fields and
 * stores them. The text of describePaper serves as preview, as summary in the top bar and as the
 * test whether anything changed. The dialog is built once and used again for each opening.
 */
import "./paper-settings.css";
import { command } from "../../base/commands";
import { button, createWindow, field } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { byId, element } from "../../base/elements";
import { levels } from "../../base/levels";
import { clamp } from "../../base/numbers";
import { pageCountOf } from "../../base/paper-geometry";
import { sanitizePaperCount } from "../../document/sections";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import type { PaperSettings } from "../../document/types";
import { cardSize } from "../card-elements";
import { fitContentToMargins } from "../fit";

/** What stands in the dialog 設定 beside the paper. These settings act by themselves. */
interface OtherSettings {
  readonly above: readonly HTMLElement[];
  readonly below: readonly HTMLElement[];
}

/** The dialog 設定, its button, and what the top bar says of the paper. */
export function installPaperSettings({ above, below }: OtherSettings): void {
  const dialog = createSettingsDialog(above, below);

  // Takes any text without complaint and turns it into valid settings: a count of "2.9" becomes 2
  // and an empty one 1, a margin of "-3" becomes 0.
  const read = (): PaperSettings => ({
    cols: sanitizePaperCount(dialog.cols.value),
    rows: sanitizePaperCount(dialog.rows.value),
    margins: {
      top: sanitizeMarginMm(dialog.top.value),
      bottom: sanitizeMarginMm(dialog.bottom.value),
      right: sanitizeMarginMm(dialog.right.value),
      left: sanitizeMarginMm(dialog.left.value),
    },
    autoFitToMargins: dialog.autoFit.checked,
  });
  // The preview shows the cleaned values while the fields keep what was typed, so nobody is
  // interrupted in the middle of a number.
  const describe = () => {
    dialog.preview.textContent = describePaper(read());
  };
  const write = ({ cols, rows, margins, autoFitToMargins }: PaperSettings) => {
    dialog.cols.value = String(cols);
    dialog.rows.value = String(rows);
    for (const side of ["top", "bottom", "right", "left"] as const) dialog[side].value = String(margins[side]);
    dialog.autoFit.checked = autoFitToMargins;
    // Values set from script fire no input event, so the preview has to be redrawn by hand.
    describe();
  };
  const apply = () => {
    // The cleaned values go back into the fields first, so that they show what is stored.
    const paper = read();
    write(paper);
    // Paper and fitted cards change in one call, which makes them a single undo step.
    changeDocument((project) => {
      // The text names every setting.
      const isSame = describePaper(paper) === describePaper(project.paper);
      // An unchanged paper keeps its object, and listeners that compare by identity, like the
      // summary below, stay quiet. The fit still runs if it is switched on, so 適用 can move cards
      // under the same paper.
      const changed = isSame ? project : { ...project, paper };
      return paper.autoFitToMargins ? fitContentToMargins(changed, cardSize) : changed;
    });
  };

  // Input events bubble, so one listener on the backdrop serves all paper fields.
  dialog.backdrop.addEventListener("input", describe);
  command("openPaperSettings", () => {
    // Filled anew at each opening, which drops whatever was typed last time but not applied.
    write(currentDocument().paper);
    const { close } = openDialog(dialog.backdrop, { level: levels.smallDialog, focus: dialog.cols });
    // Assigned rather than added as listeners: each opening replaces the handlers of the one
    // before, whose close belongs to a dialog that is gone.
    dialog.close.onclick = () => close();
    dialog.apply.onclick = () => {
      apply();
      close();
    };
  });
  // Works on the stored paper, not on the fields: a margin that was typed but not applied has no
  // effect here.
  dialog.fitNow.addEventListener("click", () => changeDocument((project) => fitContentToMargins(project, cardSize)));
  // Goes through the fields, because apply reads its settings from them. As the fit is switched
  // on, the chart is also brought onto the single page.
  dialog.reset.addEventListener("click", () => {
    write({ cols: 1, rows: 1, margins: { top: 0, bottom: 0, right: 0, left: 0 }, autoFitToMargins: true });
    apply();
  });

  const summarize = ({ paper }: { readonly paper: PaperSettings }) => {
    const summary = byId("paperSummary");
    summary.title = describePaper(paper);
    // It wraps between its parts only.
    const parts = summary.title.split(/(?<=\/) /).map((part) => element("span", {}, part));
    // The split takes away the space after each slash but leaves the slash with its part, so
    // "総1ページ /" is one span. The spaces return between the spans as the places where a line may
    // break.
    summary.replaceChildren(...parts.flatMap((part, place) => (place === 0 ? [part] : [" ", part])));
  };
  summarize(currentDocument());
  onDocumentChange((now, before) => now.paper !== before.paper && summarize(now));
}

/** "A4縦　1枚 × 1枚 / 総1ページ / 余白 上0・下0・右0・左0mm / 自動調節ON" */
function describePaper({ cols, rows, margins, autoFitToMargins }: PaperSettings): string {
  // A new setting has to be named in this text, or a change of it alone would count as no change
  // in apply.
  const { top, bottom, right, left } = margins;
  return [
    `A4縦　${cols}枚 × ${rows}枚`,
    `総${pageCountOf({ cols, rows })}ページ`,
    `余白 上${top}・下${bottom}・右${right}・左${left}mm`,
    `自動調節${autoFitToMargins ? "ON" : "OFF"}`,
  ].join(" / ");
}

/** Whole millimetres, 0 to 100. */
function sanitizeMarginMm(value: string): number {
  // "12.5" gives 13 and "-3" gives 0. Empty text is 0 for Number, and text that is no number falls
  // back to 0, as does an infinite value, which therefore does not end at 100.
  const margin = Number(value);
  return Number.isFinite(margin) ? clamp(Math.round(margin), 0, 100) : 0;
}

/**
 * The margin inputs must keep the names top, bottom, left and right in the result, since write
 * looks them up by side.
 */
function createSettingsDialog(above: readonly HTMLElement[], below: readonly HTMLElement[]) {
  // The limits guide the arrows of the field but do not stop other numbers from being typed; read
  // does the cleaning.
  const number = (id: string, min: number, max: number) => element("input", { type: "number", id, min, max, step: 1 });

  const cols = number("paperCols", 1, 10);
  const rows = number("paperRows", 1, 10);
  const top = number("marginTopMm", 0, 100);
  const bottom = number("marginBottomMm", 0, 100);
  const left = number("marginLeftMm", 0, 100);
  const right = number("marginRightMm", 0, 100);
  const autoFit = element("input", { type: "checkbox", id: "autoFitToMargins" });
  const preview = element("div", { id: "paperPreviewText" });
  const apply = button("適用", { id: "applyPaperSettings", class: "btn primary" });
  const fitNow = button("今の配置で自動調節", { id: "fitNowBtn" });
  const reset = button("1枚 × 1枚に戻す", { id: "resetPaperSettings" });
  const close = button("閉じる", { id: "closePaperSettings" });

  const paper = element(
    "section",
    { class: "paper-settings" },
    field("用紙サイズ", element("input", { id: "paperSize", value: "A4縦", readonly: true })),
    field("横方向の枚数", cols),
    field("縦方向の枚数", rows),
    element("h3", {}, "余白設定"),
    element(
      "div",
      { class: "paper-margins" },
      field("上（mm）", top),
      field("下（mm）", bottom),
      field("左（mm）", left),
      field("右（mm）", right),
    ),
    element("label", { class: "check" }, autoFit, "余白内に全体を自動調節して収める"),
    element("div", { class: "paper-preview" }, element("strong", {}, "現在の設定"), preview),
    element("div", { class: "button-row" }, apply, fitNow, reset),
    element(
      "p",
      { class: "hint" },
      "横方向の枚数 × 縦方向の枚数で、メインキャンバスの大きさを変更します。余白を設定した場合は、全体を余白の枠内に収める自動調節も使えます。",
    ),
  );
  const { backdrop } = createWindow("paperSettingsModal", "設定", {
    subtitle: element("p", { class: "hint" }, "用紙、余白、保存先とデータ保護の状態を設定・確認できます。"),
    body: [...above, paper, ...below],
    closeButton: close,
  });
  return {
    backdrop,
    cols,
    rows,
    top,
    bottom,
    left,
    right,
    autoFit,
    preview,
    apply,
    fitNow,
    reset,
    close,
  };
}
