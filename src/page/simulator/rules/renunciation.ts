import { addUp, type Part } from "../../heirs/law/division";
import { reducedShare } from "../../heirs/law/fractions";
import type { SimulatorLawKey } from "../laws";
import { kindOf } from "../relations";
import type { Message, SimulatorCase, SimulatorRow } from "../types";
import { legalParts } from "./shares";

/**
 * The law until 1962: who renounced counts as an heir at first, and his share then goes to all others in proportion to theirs,
 * the spouse included. Undefined under a later law, and when nobody renounced or nobody is left; then the ordinary rule holds.
 */
export function partsAfterRenunciation(
  simulation: SimulatorCase,
): { readonly parts: readonly Part[]; readonly note: Message } | undefined {
  const provision = PROVISIONS[simulation.settings.law];
  if (provision === undefined || simulation.rows.every(({ loss }) => loss !== "renounced")) return undefined;
  const shares = [...addUp(legalParts(simulation, { countsRenouncers: true }))];
  const rows = new Map(simulation.rows.map((row) => [row.id, row]));
  const hasRenounced = ([id]: Part) => rows.get(id)!.loss === "renounced";
  const renouncers = shares.filter(hasRenounced).map(([id]) => rows.get(id)!);
  const survivors = shares.filter((part) => !hasRenounced(part));
  if (renouncers.length === 0 || survivors.length === 0) return undefined;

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
