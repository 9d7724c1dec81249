import { NO_NAME } from "../persons/rows";
import "./questions.css";
import { button, createDialog } from "../base/dialog-parts";
import { openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { levels } from "../base/levels";

/** An inheritance that follows, as the question lists it. */
export interface FollowingInheritance {
  readonly name: string;
  /** "死亡" or how the headship was handed over. */
  readonly cause: string;
  readonly date: string;
}

const MAX_LISTED = 12;

/** Whether all inheritances that follow are to be worked out at once. */
export async function askForWholeChain(following: readonly FollowingInheritance[]): Promise<boolean> {
  const lines = following
    .slice(0, MAX_LISTED)
    .map(({ name, cause, date }) => `・${name || NO_NAME}（${cause}：${date || "不明"}）`);
  if (following.length > MAX_LISTED) lines.push(`・ほか${following.length - MAX_LISTED}件`);
  return await ask(
    "bulkInheritanceConfirm",
    "数次相続が発生しています",
    ["いいえ", "はい"],
    element("p", { class: "calculation-question-main" }, "数次相続が発生しています。一括相続計算を行いますか？"),
    element(
      "p",
      {},
      "「はい」を選ぶと、開始点から終了点までの一連の計算を、一括で実行します。長い連鎖は20次ごとに区切り、続けるか確認します。",
    ),
    element("h3", {}, `1次相続から数次相続へ進む最初の候補者（${following.length}名）`),
    element("div", { class: "calculation-question-list" }, ...lines.map((line) => element("div", {}, line))),
    element(
      "p",
      { class: "hint" },
      "※3次以降の該当者は、「はい」を選んだ後に死亡順と相続関係をたどって追加計算します。",
    ),
  );
}

/** Whether the calculation is to end, and every 廃除 and 同時死亡の推定 with it. */
export async function askForReset(): Promise<boolean> {
  return await ask(
    "inheritanceResetConfirm",
    "相続計算をリセットします",
    ["キャンセル", "リセット"],
    element(
      "p",
      { class: "calculation-question-main" },
      "計算結果と、様式2の設定をすべて初期化します。よろしいですか？",
    ),
    element("p", {}, "全相続段階の廃除・同時死亡の推定も削除されます。"),
  );
}

/** Enter agrees wherever the focus is, Escape declines, and a click beside the box does nothing. */
async function ask(
  id: string,
  title: string,
  [noLabel, yesLabel]: readonly [string, string],
  ...content: readonly HTMLElement[]
): Promise<boolean> {
  const no = button(noLabel);
  const yes = button(yesLabel, { class: "btn primary" });
  const heading = element("h2", { class: "modal-head" }, title);
  const { backdrop, box } = createDialog(
    id,
    heading,
    heading,
    element("div", { class: "modal-body" }, ...content),
    element("div", { class: "modal-foot button-row" }, no, yes),
  );
  box.classList.add("calculation-question");
  const dialog = openDialog<boolean>(backdrop, {
    level: levels.calculationQuestion,
    clickBeside: false,
    focus: yes,
    keys(event) {
      if (event.key !== "Enter") return;
      event.preventDefault();
      event.stopPropagation();
      if (!event.repeat) dialog.close(true);
    },
  });
  no.onclick = () => dialog.close(false);
  yes.onclick = () => dialog.close(true);
  const answer = await dialog.answer;
  backdrop.remove();
  return answer ?? false;
}
