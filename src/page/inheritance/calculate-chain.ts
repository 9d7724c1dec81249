import { calculateInheritance, type RunResult } from "./calculate";

/** 遡り判定: follows all inheritances from the first decedent on. */
export async function followWholeChain(): Promise<RunResult> {
  return await calculateInheritance({ fromLedger: true });
}
