/*
 * Takes the calculation off display, with or without the settings on the cards. Question, clearing
 * and progress display run inside one exclusive action, and declining the question leaves before
 * anything has changed.
 */
import { selectCard } from "../document/selection";
import { changeDocument } from "../document/store";
import { asOnlyAction } from "./action";
import { setCalculation, shownCalculation } from "./calculation";
import { withoutFlags } from "./flags";
import { withProgress } from "./progress";
import { askForReset } from "./questions";
import type { RunResult } from "./run";

/** 計算解除. リセット asks first, and then also takes every 廃除 and 同時死亡の推定 off the cards and deselects them. */
export async function resetCalculation({ withSettings = false } = {}): Promise<RunResult> {
  return await asOnlyAction(async () => {
    if (withSettings && !(await askForReset())) return "stopped";
    const reset = () => {
      if (withSettings) {
        selectCard("");
        changeDocument(withoutFlags);
      }
      setCalculation(undefined);
    };
    if (shownCalculation() === undefined) reset();
    else {
      // A minimum time makes the first message open the overlay at once and wait until it is
      // painted, so it is visible before the clearing starts. Without 中止 the answers of `say` need
      // no check.
      await withProgress({ title: "相続計算を解除しています", atLeastMs: 500 }, async (say) => {
        await say("相続計算の解除を開始しています…", 15, "計算結果と人物一覧を通常表示へ戻します。");
        reset();
        await say("相続計算の解除が完了しました。", 100, "通常の人物一覧を表示しています。");
      });
    }
    return "done";
  });
}
