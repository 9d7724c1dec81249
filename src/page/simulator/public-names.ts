import { simulatorWindow } from "./install";
import { loadZelkora, setDecedent } from "./session";

/** Nothing here writes to the chart or hands anything out. */
export const simulatorNames = {
  inheritanceSimulator: { loadZelkora, setDecedent, ...simulatorWindow },
};
