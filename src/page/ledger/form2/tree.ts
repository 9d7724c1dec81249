/*
 * Lists the inheritances of a chain and lets the user go from one to another. `successionTree`
 * takes the lines in the order of `treeLines`, and `lineOf` draws each as plain text for the
 * current stage or as a button for another one. What a jump calculates is left to the caller's
 * `calculate`.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { estateLabel } from "../../canvas/person-list/succession-texts";
import { selectCardByLedgerId } from "../../canvas/show-card";
import type { ProjectDocument } from "../../document/types";
import type { Calculation, ChainStage } from "../../inheritance/calculation";
import { type TreeLine, treeLines } from "../../inheritance/tree-lines";

/** 数次相続の順: every inheritance calculated so far, each leading there by `calculate`. Nothing for a single one. */
export function successionTree(
  document: ProjectDocument,
  calculation: Calculation,
  calculate: (stage: ChainStage) => unknown,
): HTMLElement | undefined {
  const lines = treeLines(document, calculation);
  if (lines.length < 2) return undefined;
  return element(
    "section",
    { class: "ledger-summary ledger-tree" },
    element("h3", {}, "数次相続の順"),
    ...lines.map((line) => lineOf(line, calculate)),
    element("p", { class: "hint" }, "氏名をクリックすると、その人を被相続人とする相続の計算へ切り替わります。"),
  );
}

function lineOf(line: TreeLine, calculate: (stage: ChainStage) => unknown): HTMLElement {
  // A current stage with settings ends in 現在・設定あり; without either mark the separating blank is
  // left out as well.
  const marks = [line.current && "現在", line.configured && "設定あり"].filter(Boolean).join("・");
  const text = `${line.label}　${line.name}${estateLabel(line.isEstateAtDeath)}${marks === "" ? "" : `　${marks}`}`;
  const stage = line.current
    ? element("strong", {}, text)
    : button(text, { class: "ledger-tree-jump", title: "この相続の計算に切り替えます" });
  const jump = () => {
    // The person's card is selected first. If that fails, no calculation starts and the one on
    // display stays.
    if (selectCardByLedgerId(line.stage.ledgerId)) calculate(line.stage);
    else void showAlert("この段階の人物カードが見つかりません。");
  };
  stage.onclick = line.current ? null : jump;
  return element("div", {}, element("span", { class: "ledger-tree-indent" }, line.indent), stage);
}
