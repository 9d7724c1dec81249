import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { estateLabel } from "../../canvas/person-list/succession-texts";
import { selectCardByLedgerId } from "../../canvas/show-card";
import type { ProjectDocument } from "../../document/types";
import { calculateInheritance } from "../../inheritance/calculate";
import type { Calculation } from "../../inheritance/calculation";
import { type TreeLine, treeLines } from "../../inheritance/tree-lines";

/** 数次相続の順: every inheritance calculated so far, each leading there. Nothing for a single one. */
export function successionTree(document: ProjectDocument, calculation: Calculation): HTMLElement | undefined {
  const lines = treeLines(document, calculation);
  if (lines.length < 2) return undefined;
  return element(
    "section",
    { class: "ledger-summary ledger-tree" },
    element("h3", {}, "数次相続の順"),
    ...lines.map(lineOf),
    element("p", { class: "hint" }, "氏名をクリックすると、その人を被相続人とする相続の計算へ切り替わります。"),
  );
}

function lineOf(line: TreeLine): HTMLElement {
  const marks = [line.current && "現在", line.configured && "設定あり"].filter(Boolean).join("・");
  const text = `${line.label}　${line.name}${estateLabel(line.isEstateAtDeath)}${marks === "" ? "" : `　${marks}`}`;
  const stage = line.current
    ? element("strong", {}, text)
    : button(text, { class: "ledger-tree-jump", title: "この相続の計算に切り替えます" });
  stage.onclick = line.current ? null : () => void jumpTo(line);
  return element("div", {}, element("span", { class: "ledger-tree-indent" }, line.indent), stage);
}

async function jumpTo({ stage }: TreeLine): Promise<void> {
  if (!selectCardByLedgerId(stage.ledgerId)) {
    void showAlert("この段階の人物カードが見つかりません。");
    return;
  }
  await calculateInheritance({ fromLedger: true, jump: stage });
}
