import { createListeners } from "../document/listeners";
import { currentDocument } from "../document/store";
import { startSimulation } from "./actions";
import { localDate } from "./dates";
import { chartPayload } from "./from-chart";
import type { DecedentResult, SimulatorLoadResult } from "./load";
import * as loading from "./load";
import type { Simulation } from "./types";

// The one simulation of the page. It lives as long as the page, and nothing of it reaches the project.

let simulation: Simulation | undefined;
const listeners = createListeners<[now: Simulation, before: Simulation]>();

export function currentSimulation(): Simulation {
  simulation ??= startSimulation(today());
  return simulation;
}

export type SimulatorAction = (simulation: Simulation) => Simulation;

/** Every change of the window passes here. */
export function act(action: SimulatorAction): void {
  const before = currentSimulation();
  simulation = action(before);
  if (simulation !== before) listeners.tell(simulation, before);
}

export const onSimulationChange = listeners.add;

export function today(): string {
  return localDate(new Date());
}

export function loadZelkora(records: unknown, decedent?: unknown): SimulatorLoadResult {
  const { simulation: next, result } = loading.loadZelkora(currentSimulation(), today(), records, decedent);
  act(() => next);
  return result;
}

export function setDecedent(decedent: unknown): DecedentResult {
  const { simulation: next, result } = loading.setDecedent(currentSimulation(), today(), decedent);
  act(() => next);
  return result;
}

/** Takes the persons from the open chart as they are now. */
export function loadFromChart(): { readonly error: string; readonly result: SimulatorLoadResult | null } {
  try {
    const answer = chartPayload(currentDocument());
    return answer.ok ? { error: "", result: loadZelkora(answer.payload) } : { error: answer.error, result: null };
  } catch (error) {
    console.error("[詳細設定計算] 呼び込みエラー", error);
    const text = "本体データの呼び込み中にエラーが発生しました。人物IDと関係情報を確認してください。";
    return { error: text, result: null };
  }
}
