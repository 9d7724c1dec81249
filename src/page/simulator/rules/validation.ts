/*
 * Searches a simulation for settings that contradict one another and answers with a text for the
 * user and the column to look at. Whom the rows represent is checked first, then renunciations
 * limited to one qualification, then rights given to ranks that cannot inherit together; the first
 * hit ends the search. Among the helpers an empty string means no objection. Where a question
 * needs other assumptions, it is put to a derived simulation that is not handed back.
 */
import { hasSecondQualification, isAlsoRepresentative, isScopedRenunciation, subjectOptions } from "../options";
import { isRepresentative, kindOf, type Relation } from "../relations";
import { displayName, rowById } from "../rows";
import type { Message, SimulatorCase, SimulatorRow } from "../types";
import { hasRequiredRight, isEligibleSpouse, isHeir, isSameDayPresumed } from "./qualification";
import { recordedSubject, withRecordedRelations } from "./recorded";
import { withRenouncersAsHeirs } from "./renunciation";
import { descendantBranches, hasHeirOnLine, nearestAscendants, siblingBranches } from "./shares";

/** The first contradiction in what the user set; undefined when it can be calculated. */
export function contradictionIn(simulation: SimulatorCase): Message | undefined {
  const { rows, settings } = simulation;
  // Comes before the rights, because the branches counted there are built by following each row's
  // subject, and a wrong link would put people on the wrong line.
  const representation = wrongRepresentation(simulation);
  if (representation !== "") return { text: representation, column: "subject" };

  const scoped = rows.find((row) => hasSecondQualification(settings, row) && isScopedRenunciation(row.loss));
  if (scoped !== undefined && !isSameDayPresumed(settings.law)) {
    const text = `${displayName(scoped)}の資格を限定した相続放棄は、昭和37年改正前の自動計算対象外です。放棄の効力と相続分を個別に確認してください。`;
    return { text, column: "loss" };
  }
  const text = wrongRights(simulation);
  return text === "" ? undefined : { text, column: "right" };
}

function wrongRights(simulation: SimulatorCase): string {
  const { rows, settings } = simulation;
  const spouses = rows.filter((row) => isEligibleSpouse(simulation, row));
  if (spouses.length > 1) return "配偶者が複数設定されています。相続権の設定を確認してください。";

  // Each rank is tested on its own here, whereas bloodRelatives stops at the first rank with an
  // heir and would silently pass over the next. A child and a parent who both have the right give
  // [true, true], two hits, and so a message.
  const blood = [descendantBranches(simulation).length > 0, nearestAscendants(simulation).length > 0];
  const isTogether = (ranks: readonly boolean[]) => ranks.filter(Boolean).length > 1;
  if (settings.form === "estate") {
    const hasHouseHead = rows.some((row) => kindOf(row) === "houseHead" && isHeir(simulation, row));
    // The spouse is a rank of its own in this form, so a spouse beside a child is already a
    // conflict: [true, false, true, false].
    return isTogether([...blood, spouses.length > 0, hasHouseHead])
      ? "同時に遺産相続人とならない順位・区分が設定されています。相続権を確認してください。"
      : "";
  }
  // The spouse is left out because legalParts gives him a portion beside the blood relatives.
  // Under the house form no ranks are compared.
  return settings.form === "legal" && isTogether([...blood, siblingBranches(simulation).length > 0])
    ? "同時に法定相続人とならない相続順位が設定されています。相続権を確認してください。"
    : "";
}

function wrongRepresentation(simulation: SimulatorCase): string {
  for (const row of simulation.rows) {
    // A row with a second qualification gets the messages that speak of it, even if
    // isRepresentative holds for it too.
    const message = isAlsoRepresentative(simulation.settings, row)
      ? secondSubstituteMessage(simulation, row)
      : isRepresentative(row)
        ? representativeMessage(simulation, row)
        : "";
    if (message !== "") return message;
  }
  return "";
}

/** Asks whom somebody represents besides inheriting himself. */
export function secondSubjectRequest(row: SimulatorRow): string {
  return `${displayName(row)}の二重資格調整（代襲相続人）の被代襲者を設定してください。`;
}

function secondSubstituteMessage(simulation: SimulatorCase, row: SimulatorRow): string {
  const name = displayName(row);
  if (row.subject === "") {
    return missingSubject(simulation, row, secondSubjectRequest(row));
  }
  const represented = rowById(simulation.rows, row.subject);
  if (represented === undefined) return `${name}の二重資格調整の被代襲者が見つかりません。`;
  // Has to be asked separately: a child's or sibling's own kind is among those accepted below, so
  // naming himself would otherwise pass.
  if (represented.id === row.id) return `${name}は自分自身を被代襲者に指定できません。`;
  const kinds = kindOf(row) === "sibling" ? ["sibling"] : ["child", "grandchild"];
  return kinds.includes(kindOf(represented)) || isWaitingUnseen(simulation, row, represented)
    ? ""
    : `${name}の二重資格調整の被代襲者として${displayName(represented)}は選択できません。`;
}

function representativeMessage(simulation: SimulatorCase, row: SimulatorRow): string {
  const name = displayName(row);
  if (row.subject === "") {
    return missingSubject(simulation, row, `設定内容に応じて、${name}の被代襲者をご確認ください。`);
  }
  if (row.subject === row.id) return `${name}は自分自身を被代襲者に指定できません。`;
  const represented = rowById(simulation.rows, row.subject);
  if (represented === undefined) return `${name}の被代襲者が見つかりません。代襲関係を設定し直してください。`;
  return canRepresent(row.relation, represented) || isWaitingUnseen(simulation, row, represented)
    ? ""
    : `${name}の被代襲者として${displayName(represented)}は選択できません。続柄と代襲関係を確認してください。`;
}

/**
 * Whom somebody represents matters only where he inherits, or others do in his place. Until 1962 a renouncer's part went to his
 * co-heirs, so he counts as an heir too if the chart has somebody to represent. The list offers nobody whose own relation is
 * not set.
 */
function missingSubject(simulation: SimulatorCase, row: SimulatorRow, request: string): string {
  const isRecorded = row.added || recordedSubject(simulation, row) !== "";
  const known = isRecorded ? withRenouncersAsHeirs(simulation) : simulation;
  const person = rowById(known.rows, row.id)!;
  // No subject is needed if he neither has the right nor has an heir below him. Both are asked of
  // the derived rows, where a renouncer can count as an heir.
  if (!hasRequiredRight(known, person) && !hasHeirOnLine(known, person)) return "";
  const [, ...offered] = subjectOptions(simulation.settings, simulation.rows, row);
  const subject = recordedSubject(withRecordedRelations(simulation), row);
  // With no recorded subject, anybody on offer will do; otherwise it must be that very person. If
  // A and B are offered but C is recorded, the request also asks for the parent's relation to be
  // set first.
  const isOffered = offered.some(({ value }) => subject === "" || value === subject);
  return isOffered ? request : `${request}先に、亡くなっている親の「被相続人との関係」を設定してください。`;
}

function canRepresent(relation: Relation, represented: SimulatorRow): boolean {
  // The represented person must stand exactly one step nearer on the same line; the last return
  // serves nephews' descendants, whose subject must be a nephew.
  if (relation === "grandchild") return kindOf(represented) === "child";
  if (relation === "great-grandchild") return kindOf(represented) === "grandchild";
  return kindOf(represented) === (relation === "nephew-niece" ? "sibling" : "nephew");
}

/** Whom another law may bring back disturbs only somebody who is to inherit now. */
function isWaitingUnseen(simulation: SimulatorCase, row: SimulatorRow, represented: SimulatorRow): boolean {
  return represented.saved.relation !== undefined && !hasRequiredRight(simulation, row);
}
