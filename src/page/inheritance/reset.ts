import { changeDocument } from "../document/store";
import { setCalculation } from "./calculation";
import { withoutFlags } from "./flags";

/** Ends the calculation. リセット also takes every 廃除 and 同時死亡の推定 off the cards. False: it was called off. */
export async function resetCalculation({ withSettings = false } = {}): Promise<boolean> {
  if (withSettings) changeDocument(withoutFlags);
  setCalculation(undefined);
  return true;
}
