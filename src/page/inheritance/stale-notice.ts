import { element } from "../base/elements";
import type { ProjectDocument } from "../document/types";
import type { Calculation } from "./calculation";
import { haveFlagsChanged, inheritanceInputs } from "./inputs";

/** Whether the shares of the first decedent's estate are those of an earlier state, so that 遡り判定 has to be pressed. */
export function isStale(document: ProjectDocument, calculation: Calculation): boolean {
  return calculation.stages.length > 1 && inheritanceInputs(document) !== inheritanceInputs(calculation.document);
}

/** What the forms say of that. The button stands in form 2. */
export function staleNotice(
  document: ProjectDocument,
  calculation: Calculation,
  { inForm2 = false } = {},
): HTMLElement | undefined {
  if (!isStale(document, calculation)) return undefined;
  return element(
    "p",
    { class: "ledger-flag-dirty" },
    haveFlagsChanged(calculation.document, document)
      ? "廃除・同時死亡の推定の設定を変更しました。"
      : "人物の情報を変更しました。",
    "各段階の相続分は反映済みですが、",
    element("b", {}, "1次被相続人から見た通算の相続分と、連鎖の形は前回の計算のまま"),
    `です。${inForm2 ? "" : "様式2の"}青くなっている`,
    element("b", {}, "「遡り判定」"),
    "を押して、1次相続まで遡って計算し直してください。",
  );
}
