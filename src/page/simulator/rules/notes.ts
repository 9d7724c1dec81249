/*
 * Builds the messages that accompany a calculated division: what was assumed, which right did not
 * count, and what the user still has to settle. Helpers first yield plain sentences or ready
 * messages, and one function joins them in a fixed order; a message may name the column of the
 * table that it is about. The shares are passed in and only consulted for who holds one.
 * Judgements about life, standing and admission come from the qualification rules. Two of the
 * notes test the table as the chart would fill it, without changing the user's own rows.
 */
import type { ShareFraction } from "../../heirs/law/types";
import type { ColumnKey } from "../columns";
import { formatWareki } from "../dates";
import {
  hasSecondQualification,
  isAlsoRepresentative,
  isSecondAllowed,
  needsException,
  primaryQualificationLabel,
  secondaryQualificationLabel,
} from "../options";
import { kindOf, type RelationKind } from "../relations";
import { dayOfDeath, displayName, rowById } from "../rows";
import type { Message, SimulatorCase, SimulatorRow } from "../types";
import { representativeCandidates } from "./candidates";
import { heirsWithoutRight } from "./guides";
import {
  hasRequiredRight,
  isBetweenReforms,
  isByAdoption,
  isFetusRight,
  isRelationAdmitted,
  lifeAtStart,
  mayRepresent,
  plainRight,
  requiredRight,
  specialAdoptionStateFor,
  standingOf,
} from "./qualification";
import { withRecordedRelations, withRecordedSubjects } from "./recorded";
import { descendantBranches } from "./shares";
import { secondSubjectRequest } from "./validation";

/**
 * Keyed by row id. The notes ask only who has a share and whether there are any, not how large a
 * share is.
 */
type Shares = ReadonlyMap<string, ShareFraction>;

/** What a calculation assumed, left out or left open, in the order in which it is told. */
export function notesOn(simulation: SimulatorCase, shares: Shares): readonly Message[] {
  const texts = [
    ...specialAdoptionNotes(simulation),
    ...qualificationNotes(simulation),
    ...earlierChildNotes(simulation),
    ...simulation.rows.flatMap((row) => dualQualificationNote(simulation, row)),
  ];
  // Requests about second shares come first and the hint on own-right succession last. Nobody is
  // reported as lacking a right while there are no shares at all.
  return [
    ...secondShareNotes(simulation, shares),
    ...(shares.size > 0 ? missingRightNotes(simulation) : []),
    ...texts.map((text) => ({ text })),
    ...dateWarnings(simulation),
    ...heirsWhoDiedLater(simulation, shares).map(laterSuccessionNote),
    ...ownRightSuccessionNotes(simulation),
  ];
}

/** The heirs who died after the start, so that a further inheritance follows. */
export function heirsWhoDiedLater(simulation: SimulatorCase, shares: Shares): readonly SimulatorRow[] {
  const { start } = simulation.settings;
  // A death on the day of the start counts too if the times put it after the decedent's: at
  // 10:00:01 against 10:00 the row is "alive" and is kept. An empty death sorts before every date,
  // so the living drop out.
  return simulation.rows.filter(
    (row) => shares.has(row.id) && row.death >= start && lifeAtStart(simulation, row) === "alive",
  );
}

function laterSuccessionNote(row: SimulatorRow): Message {
  const name = displayName(row);
  const text = `確認：${name}は、今回の相続開始後に死亡しています。表示している判定結果と相続分は、現在設定している被相続人についてのものです。${name}を被相続人とする後の相続は、この計算結果には含まれていません。`;
  return { text };
}

/**
 * Who inherits as a child may inherit in the place of a dead parent besides, as a grandchild does whom the decedent adopted;
 * so may a sibling. Only the user can say so.
 */
function secondShareNotes(simulation: SimulatorCase, shares: Shares): readonly Message[] {
  const { rows, settings } = simulation;
  if (settings.form === "house") return [];
  const known = withRecordedRelations(simulation);
  // The row keeps the kind the user gave it, while the people above it are looked up in the table
  // filled from the chart. Without that table, a dead parent whom only the chart relates to the
  // decedent would not be recognised as represented.
  const hasOpenSecond = (row: SimulatorRow) =>
    (kindOf(row) === "child" || kindOf(row) === "sibling") &&
    isSecondAllowed(settings, row) &&
    !hasSecondQualification(settings, row) &&
    standsBelowRepresented(known, row, kindOf(row));
  return rows
    .filter((row) => shares.has(row.id) && hasOpenSecond(row))
    .map((row) => ({ text: secondSubjectRequest(row), column: "second" }));
}

/** Whether the chart leads from somebody up to a child or sibling of the decedent, and everybody on the way is represented. */
function standsBelowRepresented(
  simulation: SimulatorCase,
  row: SimulatorRow,
  first: RelationKind,
  below: readonly string[] = [],
): boolean {
  // One unbroken way up is enough, through the named subject or a recorded parent. The climb ends
  // at a person of the first kind and goes on only through grandchildren.
  return [row.subject, ...row.recordedParents].some((id) => {
    const parent = rowById(simulation.rows, id);
    // The ids already passed are kept in the list, so two people recorded as each other's parent
    // end the climb instead of repeating it without end.
    if (parent === undefined || below.includes(id) || standingOf(simulation, parent) !== "represented") return false;
    if (!mayRepresent(simulation, parent, row)) return false;
    return (
      kindOf(parent) === first ||
      (kindOf(parent) === "grandchild" && standsBelowRepresented(simulation, parent, first, [...below, id]))
    );
  });
}

/**
 * Standard wording for each state, used when the row brings no message of its own.
 */
const SPECIAL_ADOPTION_TEXTS = {
  preserved:
    "特別養子縁組の例外（民法817条の9ただし書）により、特別養親の配偶者である実親およびその血族との親族関係を存続として計算しています。",
  severed: "特別養子縁組により、この実親およびその血族との相続関係は終了として計算しています。",
  review:
    "特別養子縁組の例外を判定できないため、特別養親・実親・特別養子の人物IDと、縁組時の婚姻関係をご確認ください。",
};

function specialAdoptionNotes(simulation: SimulatorCase): readonly string[] {
  const notes = simulation.rows.flatMap((row) => {
    const { specialAdoptionState: state, specialAdoptionMessage: message, endedAdoption } = row;
    // A state matters only if the tie it touched carries one of the qualifications. For someone
    // who inherits by adoption alone the primary check gives an empty state, so nothing is said
    // about the severed natural tie.
    const isOnRoute =
      specialAdoptionStateFor(simulation, row, "primary") !== "" ||
      (hasSecondQualification(simulation.settings, row) &&
        specialAdoptionStateFor(simulation, row, "secondary") !== "");
    if (row.inheritanceRight === "") return [];
    const texts = [
      isByAdoption(row) ? endedAdoption : "",
      state !== "" && isOnRoute ? message.trim() || SPECIAL_ADOPTION_TEXTS[state] : "",
    ];
    // Both sources may already start with the prefix. It is removed here so that it does not
    // appear twice around the name.
    return texts.filter(Boolean).map((text) => `確認：${displayName(row)}について、${text.replace(/^確認：/, "")}`);
  });
  // Rows with the same displayed name and text would otherwise repeat the same sentence.
  return [...new Set(notes)];
}

/** Rights that were set but do not count. */
function qualificationNotes(simulation: SimulatorCase): readonly string[] {
  // Only a right of the chosen form is reported, with or without its fetus suffix. A right that
  // belongs to another form passes silently.
  return simulation.rows
    .filter((row) => plainRight(row) === requiredRight(simulation) && !isRelationAdmitted(simulation, row))
    .map((row) => `確認：${displayName(row)}の相続については、${reasonNotAdmitted(simulation, row)}`);
}

/**
 * The house form admits every relation, so it does not get this far. The particular reasons must
 * precede the general sentence, which fits any remaining case.
 */
function reasonNotAdmitted({ settings: { form, law } }: SimulatorCase, row: SimulatorRow): string {
  if (form === "estate") return "選択した親族関係による遺産相続人の資格が、旧民法上認められていません。";
  if (law === "emergency" && kindOf(row) === "nephew") return "応急措置法期に兄弟姉妹の代襲相続が認められていません。";
  if ((law === "current" || law === "post1981") && row.relation === "collateral-descendant") {
    return "昭和56年1月1日以後は、兄弟姉妹の再代襲相続（甥姪の子以下）が認められていません。";
  }
  return "選択した親族関係による法定相続人の資格が、適用法令上認められていません。";
}

/** A child born before the adoption of whom it would represent. */
function earlierChildNotes(simulation: SimulatorCase): readonly string[] {
  const { rows, settings } = simulation;
  if (settings.form === "house") return [];
  return rows
    .filter((row) => hasRequiredRight(simulation, row) && isEarlierChild(simulation, row))
    .map(
      (row) => `確認：${displayName(row)}について、養子縁組前に出生した養子の子のため、代襲相続人に算入していません。`,
    );
}

function isEarlierChild(simulation: SimulatorCase, row: SimulatorRow): boolean {
  const represented = rowById(simulation.rows, row.subject);
  // The person above must really be represented. Otherwise the place is not open at all, and the
  // birth before the adoption would be the wrong reason to give. A recorded exception lifts the
  // bar, as it does in mayRepresent.
  return (
    represented !== undefined &&
    !row.substitutionException &&
    needsException(row, represented) &&
    standingOf(simulation, represented) === "represented"
  );
}

const AUTHORITIES = {
  adoptedSubstitute: "昭和26年9月18日民事甲第1881号民事局長回答",
  siblingSubstitute: "民法889条2項・901条2項",
  spouseSiblingOld: "昭和23年8月9日民事甲第2371号民事局長回答・先例集上850頁",
  spouseSiblingRenunciation: "平成27年9月2日民二第363号民事局民事第二課長通知・民月71巻3号72頁",
};

function dualQualificationNote(simulation: SimulatorCase, row: SimulatorRow): readonly string[] {
  const { settings } = simulation;
  if (!hasSecondQualification(settings, row)) return [];
  const kind = kindOf(row);
  const first = primaryQualificationLabel(row);
  const second = secondaryQualificationLabel(settings, row);
  const isSubstitute = isAlsoRepresentative(settings, row);
  const { adoptedSubstitute, siblingSubstitute, spouseSiblingOld, spouseSiblingRenunciation } = AUTHORITIES;

  // The circular on renouncing one of two qualifications is cited only for a spouse who is also a
  // sibling, not for a spouse whose second ground is representation.
  const oneRenounced = (renounced: string, kept: string) => {
    const authority = kind === "spouse" && !isSubstitute ? `（${spouseSiblingRenunciation}）` : "";
    return `${renounced}資格のみを相続放棄し、${kept}資格を残して計算しました${authority}。`;
  };
  // Losses are tested first, because the sentences further down speak of both qualifications as
  // kept. An empty result means that there is nothing to tell.
  const text = () => {
    if (row.loss === "renounced") {
      return `${first}資格と${second}資格の両方を相続放棄したものとして計算しました。`;
    }
    if (row.loss === "renounced-primary") return oneRenounced(first, second);
    if (row.loss === "renounced-secondary") return oneRenounced(second, first);
    if (isSubstitute) {
      // No sum is claimed for somebody whose own line is closed, or who was born too early to
      // represent.
      if (standingOf(simulation, row) === "out" || isEarlierChild(simulation, row)) return "";
      const authority = kind === "sibling" ? siblingSubstitute : adoptedSubstitute;
      return `${first}資格と代襲相続人資格を併有するため、両資格による相続分を合算しました（${authority}）。`;
    }
    // Here the second share is not added: a wife who is also a sister, beside another sister, gets
    // 3/4 and the other sister 1/4.
    if (kind === "spouse") {
      return `配偶者資格と${second}資格を併有しています。この試算では配偶者としての相続分のみを計上しました（${spouseSiblingOld}）。なお、資格別の相続放棄については、配偶者資格のみを放棄して兄弟姉妹資格を残す取扱いが認められています（${spouseSiblingRenunciation}）。`;
    }
    if (kind === "nephew") {
      return `${first}資格と${second}資格を併有するため、両資格による相続分を合算しました（${siblingSubstitute}）。`;
    }
    // What remains are grounds of different rank, where the earlier rank alone counts.
    return `${first}資格と${second}資格を併有していますが、先順位の${first}資格で計算し、後順位の${second}資格は加算していません（民法887条・889条）。`;
  };
  const told = text();
  return told === "" ? [] : [`確認：${displayName(row)}は${told}`];
}

function dateWarnings(simulation: SimulatorCase): readonly Message[] {
  const { rows, settings } = simulation;
  const death = dayOfDeath(simulation);
  const isOnDayOfDeath = settings.start === death;
  const warnings: Message[] = [];
  if (settings.cause === "death" && !isOnDayOfDeath) {
    warnings.push({ text: `相続発生年月日が被相続人の死亡年月日（${formatWareki(death)}）と一致していません。` });
  }
  // Everyone concerned is joined into one message, by id where the name is empty. Rows without a
  // right are passed over, and no message arises when nobody fits.
  const warnAbout = (isMeant: (row: SimulatorRow) => boolean, text: string, column?: ColumnKey) => {
    const names = rows.filter((row) => row.inheritanceRight !== "" && isMeant(row)).map((row) => row.name || row.id);
    if (names.length > 0) warnings.push({ text: names.join("・") + text, column });
  };
  warnAbout(
    (row) => !isFetusRight(row) && lifeAtStart(simulation, row) === "unborn",
    "は相続開始日より後の出生のため相続人から除外しました（胎児は民法886条により個別に検討してください）。",
  );
  // With both times known and equal, dying together is a fact and not a presumption, so the
  // warning is left out.
  warnAbout(
    (row) => !(row.deathTime !== "" && settings.decedentTime !== "") && lifeAtStart(simulation, row) === "simultaneous",
    "は被相続人と死亡年月日が同じで、死亡時刻が確認できないため、同時死亡と推定して計算しました。",
  );
  // This state arises where the law presumes nothing about deaths on one day, or where the
  // inheritance did not start by death.
  warnAbout(
    (row) => lifeAtStart(simulation, row) === "unknown",
    "は同日死亡の前後を判定できません。死亡時刻を設定するか、戸籍・資料で死亡の前後を確認してください。",
    "deathTime",
  );
  return warnings;
}

/** Until 1962 it decides the shares of all others whether somebody without a right has renounced. */
function missingRightNotes(simulation: SimulatorCase): readonly Message[] {
  // A renouncer is counted at first and his share is then spread. Take a wife and two children,
  // one of whom renounced: 1/3 each becomes 1/2 for the wife and 1/2 for the other child. Were he
  // simply left out, it would be 1/3 and 2/3.
  const rows = isBetweenReforms(simulation.settings) ? heirsWithoutRight(simulation) : [];
  if (rows.length === 0) return [];
  const text = `確認：${rows.map(displayName).join("、")}に相続権が設定されていません。相続放棄による場合は、「相続権の喪失」で「相続放棄」を選択して計算し直してください。`;
  return [{ text, column: "loss" }];
}

/** Until 1962 grandchildren could inherit in their own right when all children had renounced. The user has to say so. */
function ownRightSuccessionNotes(simulation: SimulatorCase): readonly Message[] {
  const { law, form } = simulation.settings;
  const hasRenouncer = simulation.rows.some((row) => kindOf(row) === "child" && row.loss === "renounced");
  if (law !== "pre1962" || form !== "legal" || !hasRenouncer) return [];
  // The relations must be filled in first, since whom somebody can represent depends on the
  // standing of the people above him in that table.
  const known = withRecordedSubjects(withRecordedRelations(simulation));
  const canInherit = (kind: RelationKind) =>
    known.rows.some((row) => kindOf(row) === kind && standingOf(known, row) === "heir");
  const isRepresented = descendantBranches(known).length > 0 || representativeCandidates(known).length > 0;
  // A renouncer's standing is "out", so no child counts here once all have renounced. A spouse, a
  // remaining child or anyone who represents still takes the share, and then the question of the
  // grandchildren's own right does not arise.
  if (canInherit("spouse") || canInherit("child") || isRepresented || !canInherit("grandchild")) return [];
  const text =
    "確認：子全員が相続放棄し、相続分の帰属先となる他の共同相続人がいません。昭和25年6月2日民甲1486号民事局長回答により、この場合の孫は代襲相続人ではなく直系卑属としての固有の資格で相続できるとされていました。該当する場合は、孫の「被相続人との関係」を「直系卑属・子」に変更して計算し直してください。";
  return [{ text, column: "relation" }];
}
