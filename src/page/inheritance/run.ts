import { showAlert } from "../base/messages";
import { changeDocument, currentDocument } from "../document/store";
import { relationsOf } from "../persons/relations";
import { asOnlyAction } from "./action";
import { withRecordedFlags } from "./flags";

/** "stopped": by 中止 or 戻る, or nothing could be calculated. "busy": another run is not over. Both change nothing. */
export type RunResult = "done" | "stopped" | "busy";

/**
 * Runs a calculation for the first decedent. It computes first and shows its result at the end, so one that fails leaves what was
 * shown before.
 */
export async function runCalculation(work: (rootId: string) => Promise<RunResult>): Promise<RunResult> {
  return await asOnlyAction(async () => {
    try {
      changeDocument(withRecordedFlags, { undo: false });
      const { decedent } = relationsOf(currentDocument());
      if (decedent !== undefined) return await work(decedent.id);
      await showAlert("被相続人が設定されていません。");
    } catch (error) {
      console.error("相続ボタン処理で予期しないエラーが発生しました。", error);
      await showAlert("相続計算でエラーが発生しました。表示は計算前のままです。");
    }
    return "stopped";
  });
}
