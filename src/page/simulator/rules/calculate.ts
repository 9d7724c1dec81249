/*
 * Turns the simulator's settings into shares, a status text, a badge and the columns to show.
 * calculate first stops at a missing decedent, then at a contradiction; after that either an open
 * guide leads to leftOpen or the function for the chosen form divides the estate. Both ways return
 * an Outcome, whose parts addUp gathers into one share for each person's id. Its messages and the
 * further notes go through telling, and the badge depends on whether anybody has a share.
 */
import { addUp, type Part } from "../../heirs/law/division";
import { shareText, WHOLE } from "../../heirs/law/fractions";
import { isDisputedHalfShareDay } from "../../heirs/law/law-periods";
import type { ShareFraction } from "../../heirs/law/types";
import { COLUMNS, type ColumnKey } from "../columns";
import { dayOf } from "../dates";
import { isProvisoCause } from "../laws";
import type { Relation } from "../relations";
import { displayName, rowById } from "../rows";
import type { Message, Simulation, SimulatorCase, SimulatorRow } from "../types";
import { type Guide, guideText, hasLegalCandidate, openGuide } from "./guides";
import { heirsWhoDiedLater, notesOn } from "./notes";
import { isEligibleSpouse, isHeir } from "./qualification";
import { isRecordedOnly } from "./recorded";
import { partsAfterRenunciation } from "./renunciation";
import { bloodRelatives, distributeBranches, estateHeirs, legalParts } from "./shares";
import { contradictionIn } from "./validation";

/** Who inherits what by the settings as they are. What contradicts itself changes no result. */
export function calculate(simulation: Simulation): Simulation {
  if (simulation.decedent === undefined) {
    return {
      ...simulation,
      shares: undefined,
      guide: guideText(simulation),
      status: "本体側で被相続人を設定し、「呼び込む」を押してください。",
      badge: "未計算",
    };
  }
  const contradiction = contradictionIn(simulation);
  if (contradiction !== undefined) {
    // No shares are named here, so those in simulation survive the spread, while status, columns,
    // guide and badge are renewed.
    return { ...simulation, ...telling(simulation, [contradiction]), guide: guideText(simulation), badge: "要確認" };
  }

  // An open guide comes first: while somebody may still stand before or beside the heirs, leftOpen
  // gives no parts. For house succession openGuide returns undefined, so calculateHouse runs.
  const open = openGuide(simulation);
  const { message, parts, note, request } = open
    ? leftOpen(simulation, open)
    : CALCULATIONS[simulation.settings.form](simulation);
  const shares = addUp(parts);
  const hasHeir = shares.size > 0;
  const hasNobody = !hasHeir && !open && simulation.settings.form === "legal" && !hasLegalCandidate(simulation);
  const hasLaterSuccession = heirsWhoDiedLater(simulation, shares).length > 0;
  // The order counts twice: it is the order of the sentences, and the first message with a column
  // decides what is brought into view. telling drops the undefined ones.
  const messages = [
    hasNobody ? { text: "読み込んだ人物情報および設定内容では、相続人候補がありません。" } : message,
    note,
    hasHeir ? nonMaritalNote(simulation, shares) : undefined,
    ...notesOn(simulation, shares),
    request,
  ];
  return {
    ...simulation,
    ...telling(simulation, messages),
    shares,
    guide: guideText(simulation, open),
    badge: hasHeir
      ? hasLaterSuccession
        ? "要確認（数次相続あり）"
        : "計算済み"
      : hasNobody
        ? "要確認（候補者なし）"
        : "要確認",
  };
}

/** The messages in the status line, and the columns that they are about in the table; the shares if there are none. */
function telling({ columns }: Simulation, given: readonly (Message | undefined)[]) {
  const messages = given.filter((message) => message !== undefined);
  const about = messages.flatMap(({ column }) => column ?? []);
  const isShown = (key: ColumnKey) => columns.includes(key);
  const [first = "share"] = about;
  // If every column named is shown, the same array is returned. Otherwise the list is rebuilt from
  // COLUMNS to keep the table's order: name and relation, with a message about loss and right,
  // become name, relation, right, loss. A hidden shares column is not brought back by default, so
  // columnInView is then undefined.
  return {
    status: messages.map(({ text }) => text).join("　"),
    columns: about.every(isShown)
      ? columns
      : COLUMNS.map(({ key }) => key).filter((key) => isShown(key) || about.includes(key)),
    columnInView: about.includes(first) || isShown(first) ? { key: first } : undefined,
  };
}

/** Names those set as 子 who are non-marital by the chart, where that would change a share. */
function nonMaritalNote(simulation: Simulation, shares: ReadonlyMap<string, ShareFraction>): Message | undefined {
  const { rows, baseRows, settings } = simulation;
  if (isDisputedHalfShareDay(dayOf(settings.start))) return undefined;
  // Divides again with the given children as non-marital and compares the share texts.
  // shares.get(id) is not checked, so the change may alter how much somebody gets, but must not
  // bring in an heir who has no share so far.
  const wouldChangeShares = (children: readonly SimulatorRow[]) => {
    const corrected = rows.map((row) => (children.includes(row) ? { ...row, relation: NON_MARITAL } : row));
    const parts = addUp(CALCULATIONS[settings.form]({ ...simulation, rows: corrected }).parts);
    return [...parts].some(([id, share]) => shareText(share) !== shareText(shares.get(id)!));
  };
  // Each child is tried alone, then all those found together. If both of two children are recorded
  // so, one alone would move the shares from 1/2 each to 1/3 and 2/3, but both together leave 1/2
  // each, so nothing is told. An empty list changes nothing either.
  const children = rows
    .filter(({ id, relation }) => relation === "child" && rowById(baseRows, id)?.recordedRelation === NON_MARITAL)
    .filter((row) => wouldChangeShares([row]));
  if (!wouldChangeShares(children)) return undefined;
  const text = `確認：${children.map(displayName).join("、")}は、人物カードでは非嫡出子です。「被相続人との関係」をご確認ください。`;
  return { text, column: "relation" };
}

const NON_MARITAL: Relation = "nonmarital-child";

/**
 * Empty parts mean that nobody inherits, which keeps calculate from the badge 計算済み.
 */
interface Outcome {
  readonly message: Message;
  readonly parts: readonly Part[];
  readonly note?: Message;
  /** What the user is asked to do; told last. */
  readonly request?: Message;
}

const CALCULATIONS = { legal: calculateLegal, estate: calculateEstate, house: calculateHouse };
const NO_HEIR: Message = { text: "相続人を判定できませんでした。" };
const NO_ESTATE_HEIR: Message = { text: "遺産相続人を判定できませんでした。" };

/** Nobody inherits as long as somebody else may come before him or beside him. */
function leftOpen(simulation: SimulatorCase, { label, candidates }: Guide): Outcome {
  const { form } = simulation.settings;
  const isSpouseAlone =
    form === "legal" &&
    simulation.rows.some((row) => isEligibleSpouse(simulation, row)) &&
    bloodRelatives(simulation).rank === 0;
  if (isSpouseAlone) {
    // The list offers 相続放棄 only to those whose relation is set.
    const relation = candidates.some(isRecordedOnly) ? "「被相続人との関係」を設定し、" : "";
    const text = `配偶者以外の相続順位が未設定です。「${label}」の候補に相続権を設定してください。相続放棄した人は、${relation}「相続権の喪失」で「相続放棄」を選択してください。`;
    // loss is named before right so that it is the one brought into view.
    return { message: { text, column: ["loss", "right"] }, parts: [] };
  }
  const text = `次の相続人候補（${label}）を確認し、相続権を設定してください。`;
  return { message: form === "estate" ? NO_ESTATE_HEIR : NO_HEIR, parts: [], request: { text, column: "right" } };
}

function calculateLegal(simulation: SimulatorCase): Outcome {
  const message = { text: "設定内容で試算しました。" };
  // Undefined leaves the division to legalParts. Otherwise the spread brings the parts and, if
  // there is one, the note.
  const afterRenunciation = partsAfterRenunciation(simulation);
  if (afterRenunciation !== undefined) return { message, ...afterRenunciation };
  const parts = legalParts(simulation);
  return { message: parts.length === 0 ? NO_HEIR : message, parts };
}

function calculateEstate(simulation: SimulatorCase): Outcome {
  // Rank 0 means no heir, 4 the house head, the last of the four estate ranks.
  const { rank, branches } = estateHeirs(simulation);
  const parts = distributeBranches(branches, WHOLE);
  if (rank === 0) return { message: NO_ESTATE_HEIR, parts };
  const text = rank === 4 ? "戸主を遺産相続人として試算しました。" : "設定した遺産相続人で試算しました。";
  return { message: { text }, parts };
}

function calculateHouse(simulation: SimulatorCase): Outcome {
  // Two names are enough to tell none, one and several apart. The checks go in that order, so
  // isHeir sees a single chosen person, who then takes the whole.
  const [successor, another] = simulation.rows.filter((row) => row.inheritanceRight === "house-heir");
  const nobody = (text: string): Outcome => ({ message: { text, column: "right" }, parts: [] });
  if (successor === undefined) {
    return nobody(
      isProvisoCause(simulation.settings.cause)
        ? "家督相続人が未設定です。この開始原因は民法附則第25条第2項ただし書の別処理となり、新民法計算へ切り替えません。"
        : "「相続権」で家督相続人を選択してください。",
    );
  }
  if (another !== undefined) return nobody("家督相続人は1人だけ選択してください。");
  if (!isHeir(simulation, successor)) return nobody("選択した人物は家督相続人として計算できません。");
  return { message: { text: "家督相続として試算しました。" }, parts: [[successor.id, WHOLE]] };
}
