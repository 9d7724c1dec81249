import { addUp, type Part } from "../../heirs/law/division";
import { WHOLE } from "../../heirs/law/fractions";
import { isProvisoCause } from "../laws";
import { kindOf } from "../relations";
import type { Simulation, SimulatorCase } from "../types";
import { currentGuide, guideText, hasLegalCandidate, pendingBloodGuideForSpouse } from "./guides";
import { laterSuccessionHeirs, notesOn } from "./notes";
import { isEligibleSpouse, isHeir } from "./qualification";
import { partsAfterRenunciation } from "./renunciation";
import {
  bloodRelatives,
  descendantBranches,
  distributeBranches,
  legalParts,
  nearestAscendants,
  type SimulatorBranch,
} from "./shares";
import { validationMessage } from "./validation";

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
  const contradiction = validationMessage(simulation);
  if (contradiction !== "") {
    return { ...simulation, guide: guideText(simulation), status: contradiction, badge: "要確認" };
  }

  const { message, parts, note } = CALCULATIONS[simulation.settings.form](simulation);
  const shares = addUp(parts);
  const notes = [...(note === undefined ? [] : [note]), ...notesOn(simulation, shares)];
  const hasHeir = shares.size > 0;
  const guide = hasHeir ? undefined : currentGuide(simulation);
  if (guide !== undefined && !message.includes("相続権を設定してください")) {
    notes.push(`次の相続人候補（${guide.label}）を確認し、相続権を設定してください。`);
  }
  const hasNobody = !hasHeir && simulation.settings.form === "legal" && !hasLegalCandidate(simulation);
  const shown = hasNobody ? "読み込んだ人物情報および設定内容では、相続人候補がありません。" : message;
  const hasLaterSuccession = laterSuccessionHeirs(simulation, shares).length > 0;
  return {
    ...simulation,
    shares,
    guide: guideText(simulation),
    status: [shown, ...notes].join("　"),
    badge: hasHeir
      ? hasLaterSuccession
        ? "要確認（数次相続あり）"
        : "計算済み"
      : hasNobody
        ? "要確認（候補者なし）"
        : "要確認",
  };
}

interface Outcome {
  readonly message: string;
  readonly parts: readonly Part[];
  readonly note?: string;
}

const CALCULATIONS = { legal: calculateLegal, estate: calculateEstate, house: calculateHouse };

function calculateLegal(simulation: SimulatorCase): Outcome {
  const message = "設定内容で試算しました。";
  const afterRenunciation = simulation.settings.law === "pre1962" ? partsAfterRenunciation(simulation) : undefined;
  if (afterRenunciation !== undefined) return { message, ...afterRenunciation };

  const parts = legalParts(simulation);
  if (parts.length === 0) return { message: "相続人を判定できませんでした。", parts };
  const guide = bloodRelatives(simulation).rank === 0 ? pendingBloodGuideForSpouse(simulation) : undefined;
  if (guide === undefined) return { message, parts };
  return {
    message: `配偶者以外の相続順位が未設定です。「${guide.label}」の候補に相続権を設定してください。`,
    parts: [],
  };
}

/** Under the old law each rank inherits alone: descendants, the spouse, ascendants, the house head. */
function calculateEstate(simulation: SimulatorCase): Outcome {
  const alone = (id: string): SimulatorBranch => ({ line: id, weight: 1n });
  const { rows } = simulation;
  const ranks = [
    descendantBranches(simulation),
    rows.filter((row) => isEligibleSpouse(simulation, row)).map(({ id }) => alone(id)),
    nearestAscendants(simulation).map(({ id }) => alone(id)),
  ];
  const heirs = ranks.find((branches) => branches.length > 0);
  if (heirs !== undefined) {
    return { message: "設定した遺産相続人で試算しました。", parts: distributeBranches(heirs, WHOLE) };
  }
  const houseHeads = rows.filter((row) => kindOf(row) === "houseHead" && isHeir(simulation, row));
  const parts = distributeBranches(
    houseHeads.map(({ id }) => alone(id)),
    WHOLE,
  );
  const message = parts.length === 0 ? "遺産相続人を判定できませんでした。" : "戸主を遺産相続人として試算しました。";
  return { message, parts };
}

function calculateHouse(simulation: SimulatorCase): Outcome {
  const [successor, another] = simulation.rows.filter((row) => row.inheritanceRight === "house-heir");
  const nobody = (message: string): Outcome => ({ message, parts: [] });
  if (successor === undefined) {
    return nobody(
      isProvisoCause(simulation.settings.cause)
        ? "家督相続人が未設定です。この開始原因は民法附則第25条第2項ただし書の別処理となり、新民法計算へ切り替えません。"
        : "「相続権」で家督相続人を選択してください。",
    );
  }
  if (another !== undefined) return nobody("家督相続人は1人だけ選択してください。");
  if (!isHeir(simulation, successor)) return nobody("選択した人物は家督相続人として計算できません。");
  return { message: "家督相続として試算しました。", parts: [[successor.id, WHOLE]] };
}
