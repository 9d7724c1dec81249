import type { Relations } from "../persons/model";
import type { Form2Row, Stage } from "./law/types";
import { findHeirs } from "./ranks/find-heirs";
import { rankOf } from "./ranks/same-day";

/**
 * Who may inherit, by their rows, while it is open who does or how much; undefined when the inheritance is settled. 要確認 in a
 * row is not enough: whoever died on the decedent's day reads so, also when he would not have inherited anyway.
 */
export function openHeirs(
  relations: Relations,
  stage: Stage,
  rows: readonly Form2Row[],
): readonly Form2Row[] | undefined {
  const unclear = rows.filter((row) => row.legalShare === "要確認");
  // A house head has a successor, whether he is on the chart or not.
  if (unclear.length === 0) return stage.road === "undesignated" ? [] : undefined;

  const { hold, heirs, substitutes, lastRank } = findHeirs(relations, stage);
  if (hold?.cause === "failure") return unclear;
  const isOnHold = hold !== undefined;
  const open = unclear.filter(({ ledgerId, candidate, reason, relationToDecedent }) => {
    if (candidate === "候補" || heirs.has(ledgerId) || reason === "check.failure") return true;
    if (substitutes.has(ledgerId)) return true;
    return isOnHold && (relationToDecedent === "配偶者" || rankOf(relations, stage, ledgerId) <= lastRank);
  });
  return !isOnHold && open.length === 0 ? undefined : open;
}
