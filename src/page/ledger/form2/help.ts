/*
 * Holds the help texts of form 2 and builds the two places that show them. The reference window is
 * created when first asked for and used again at later openings, with its close buttons connected
 * anew each time. The panel behind 補足 is made afresh by each call of `flagHelp` and starts closed.
 * A caller that rebuilds the form therefore closes the panel as well.
 */
import { button, createWindow } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";

/**
 * A line that begins with ・ is a point under the line before it and is indented on display, so
 * that mark has to be its very first character.
 */
const SECTIONS: readonly (readonly [title: string, lines: readonly string[]])[] = [
  [
    "〇法定相続の移り変わり",
    [
      "１．昭和56年1月1日～現在",
      "２．昭和23年1月1日～昭和55年12月31日",
      "・新民法制定（昭和55年改正前）",
      "３．昭和22年5月3日～昭和22年12月31日",
      "・応急措置法期の相続",
      "４．旧民法 明治31年7月16日～昭和22年5月2日",
      "・家督相続（戸主の死亡・隠居・入夫婚姻等により発生）",
      "・遺産相続（戸主以外の家族の死亡により発生）",
    ],
  ],
  [
    "〇兄弟姉妹の代襲相続",
    [
      "昭和56年1月1日以降は、兄弟姉妹の子、つまり甥姪まで",
      "昭和23年1月1日～昭和55年12月31日までは、下の世代まで制限なし",
      "昭和22年5月3日～昭和22年12月31日（応急措置法期）は、兄弟姉妹の代襲相続なし",
    ],
  ],
  [
    "〇非嫡出子の扱い",
    [
      "父側では、非嫡出子を「認知あり」と「認知なし・要確認」に分けて確認",
      "平成25年9月4日以前の相続では、認知ありの非嫡出子を嫡出子の半分として計算",
      "平成25年9月5日以降は認知ありの非嫡出子を同等として計算",
      "認知なし・要確認は、父との相続関係に自動算入しません",
    ],
  ],
];

/**
 * Empty until the first opening; afterwards the same elements serve again.
 */
let reference: ReturnType<typeof createReference> | undefined;

/** 参考: which law holds when. */
export function showForm2ReferenceInfo(): void {
  reference ??= createReference();
  const { close } = openDialog(reference.backdrop, { focus: reference.closeAtFoot });
  // Assigned to `onclick` rather than added as a listener: the buttons live on between openings,
  // and an assignment replaces the `close` of the last opening where listeners would pile up.
  for (const each of [reference.closeButton, reference.closeAtFoot]) each.onclick = () => close();
}

function createReference() {
  const closeAtFoot = button("閉じる", { class: "btn primary" });
  const sections = SECTIONS.map(([title, lines]) =>
    element(
      "section",
      {},
      element("h3", {}, title),
      ...lines.map((line) => element("p", {}, line.startsWith("・") ? `　　${line}` : line)),
    ),
  );
  const { backdrop, closeButton } = createWindow("form2Reference", "参考", {
    body: sections,
    foot: [closeAtFoot],
    closeButton: button("×", { class: "close-mark", "aria-label": "閉じる" }),
    moves: false,
  });
  return { backdrop, closeButton, closeAtFoot };
}

/**
 * The texts quote labels of buttons and check boxes, such as 遡り判定 and 廃除. A label changed in form
 * 2 has to be changed here too.
 */
const FLAG_HELP = [
  "相続判定を押したあとに設定できます。",
  "数次相続がある場合は、相続判定を押すと一括相続計算を行うか確認されます。「はい」を選ぶと連鎖全体が計算され、「数次相続の順」に並びます。",
  "「廃除」は、数次相続における各被相続人についての設定です。被相続人を切り替えると、チェックの表示も切り替わります。",
  "「同時死亡の推定」は死亡年月日ごとの指定です。同じ死亡年月日の人物すべてに、まとめて適用されます。",
  "「同時死亡の推定」は昭和37年（1962年）の民法改正で新設された制度です。",
  "「リセット」は、計算結果と全相続段階の廃除・同時死亡の推定をすべて初期化します。作業画面の「計算解除」は設定を残します。",
  "様式2の「数次相続の順」に並ぶ被相続人について、該当する人がいればチェックを設定してください。",
  "設定を終えたら「遡り判定」を押してください。1次相続まで遡って計算し直し、「数次相続の順」のリストが更新されます。",
  "被相続人は上から順に選んでください。上の段階の設定が、下の段階に影響します。",
];

/** The button 補足 and the text that it opens. */
export function flagHelp(): { readonly toggle: HTMLElement; readonly panel: HTMLElement } {
  const toggle = button("補足", { id: "btnForm2FlagHelp", class: "small-btn", "aria-expanded": "false" });
  const panel = element(
    "div",
    { class: "ledger-summary ledger-help", hidden: true },
    element("h3", {}, "廃除・同時死亡の推定の各チェックボックスについて"),
    element("p", {}, "該当するチェックを設定したうえで計算すると、その内容を反映した相続計算ができます。"),
    element("ul", {}, ...FLAG_HELP.map((line) => element("li", {}, line))),
  );
  toggle.addEventListener("click", () => {
    // The panel's `hidden` is the one state; the attribute and the label are derived from it after
    // the flip, so the order of these lines matters.
    panel.hidden = !panel.hidden;
    toggle.ariaExpanded = String(!panel.hidden);
    toggle.textContent = panel.hidden ? "補足" : "補足を閉じる";
  });
  return { toggle, panel };
}
