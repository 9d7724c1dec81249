import { rememberFor } from "#shared/remember";
import { addUp, type Part } from "../../heirs/law/division";
import { reducedShare } from "../../heirs/law/fractions";
import type { SimulatorLawKey } from "../laws";
import { kindOf } from "../relations";
import type { Message, SimulatorCase, SimulatorRow } from "../types";
import { isBetweenReforms, lifeAtStart, requiredRight } from "./qualification";
import { legalParts } from "./shares";

/**
 * The law until 1962: who renounced counts as an heir at first, and his share then goes to all others in proportion to theirs,
 * the spouse included. Undefined under a later law, and when nobody renounced beside others; then the ordinary rule holds.
 */
export function partsAfterRenunciation(
  simulation: SimulatorCase,
): { readonly parts: readonly Part[]; readonly note: Message } | undefined {
  const provision = PROVISIONS[simulation.settings.law];
  if (provision === undefined) return undefined;
  const shares = [...addUp(legalParts(withRenouncersAsHeirs(simulation)))];
  const rows = new Map(simulation.rows.map((row) => [row.id, row]));
  const hasRenounced = ([id]: Part) => rows.get(id)!.loss === "renounced";
  const renouncers = shares.filter(hasRenounced).map(([id]) => rows.get(id)!);
  if (renouncers.length === 0) return undefined;

  const survivors = shares.filter((part) => !hasRenounced(part));
  const total = addUp(survivors.map(([, share]) => ["left", share])).get("left")!;
  const parts = survivors.map(([id, { n, d }]) => [id, reducedShare(n * total.d, d * total.n)] as const);
  return {
    parts,
    note: {
      text: noteOn(
        provision,
        renouncers,
        survivors.map(([id]) => rows.get(id)!),
      ),
    },
  };
}

/**
 * The table as it counts at first under the law until 1962: those who renounced beside other heirs are heirs too, whether or
 * not the user gave them the right. Where a whole rank renounced, the next one inherits as if that rank had never been.
 */
export const withRenouncersAsHeirs = rememberFor((simulation: SimulatorCase): SimulatorCase => {
  if (!isBetweenReforms(simulation.settings)) return simulation;
  const hasRenounced = (row: SimulatorRow) => row.loss === "renounced" && lifeAtStart(simulation, row) === "alive";
  const asHeir = (row: SimulatorRow): SimulatorRow => ({
    ...row,
    loss: "",
    inheritanceRight: row.inheritanceRight || requiredRight(simulation),
  });
  const renouncers = new Set(simulation.rows.filter(hasRenounced).map(({ id }) => id));
  while (renouncers.size > 0) {
    const rows = simulation.rows.map((row) => (renouncers.has(row.id) ? asHeir(row) : row));
    const heirs = legalParts({ ...simulation, rows }).map(([id]) => id);
    if (heirs.length === 0 || heirs.some((id) => !renouncers.has(id))) return { ...simulation, rows };
    for (const id of heirs) renouncers.delete(id);
  }
  return simulation;
});

/** The provisions by which a renouncer's share went to his co-heirs, by the law that had them. */
const PROVISIONS: { readonly [Law in SimulatorLawKey]?: string } = {
  pre1962: "昭和37年改正前民法939条第2項",
  emergency: "応急措置法7条2項・旧民法1039条2項",
};

function noteOn(provision: string, renouncers: readonly SimulatorRow[], survivors: readonly SimulatorRow[]): string {
  const [spouse] = survivors;
  const children = ["child", "nonmarital-child", "adopted-child", "house-attached-stepchild"];
  const isSpouseAlone = survivors.length === 1 && kindOf(spouse!) === "spouse";
  if (!isSpouseAlone || !renouncers.every(({ relation }) => children.includes(relation))) {
    return `確認：${provision}により、相続放棄した者の相続分を、配偶者を含む他の共同相続人へ従前の相続分に応じて配分しました。`;
  }
  const term = ["妻", "夫"].includes(spouse!.label) ? spouse!.label : "配偶者";
  return `確認：${provision}により、相続放棄した子の相続分は${term}に帰属します。孫への代襲はありません。`;
}
