import { rememberFor } from "#shared/remember";
import type { SelectOption } from "../base/select-options";
import { categoryForRelation, isRepresentative, kindOf, RELATIONS, type Relation, relationInfo } from "./relations";
import { displayName } from "./rows";
import type { InheritanceRight, Loss, Qualification, SecondRelation, Settings, SimulatorRow } from "./types";

/** What a list offers. */
export type Options<Value extends string = string> = readonly Option<Value>[];

type Option<Value extends string> = SelectOption & { readonly value: Value };

export function option<Value extends string>(value: Value, label: string): Option<Value> {
  return { value, label };
}

/** Whether the user can say now that somebody is this to the decedent. */
export function isRelationOffered(settings: Settings, relation: Relation): boolean {
  return relationInfo(relation).offered.includes(settings.law) && existsAtStart(settings, relation);
}

/** Special adoptions exist since 1988, whatever law was chosen. */
export function existsAtStart({ start }: Settings, relation: Relation): boolean {
  return relation !== "special-adopted-child" || start >= "1988-01-01";
}

export const relationOptions = rememberFor((settings: Settings): Options<Relation> => {
  const relations = Object.keys(RELATIONS) as Relation[];
  return relations
    .filter((relation) => isRelationOffered(settings, relation))
    .map((relation) => option(relation, RELATIONS[relation].label));
});

/** They depend on the form alone. Whether a right counts is for the calculation to say. */
export function rightOptions({ form }: Pick<Settings, "form">): Options<InheritanceRight> {
  return RIGHTS[form];
}

const RIGHTS: Readonly<Record<Settings["form"], Options<InheritanceRight>>> = {
  house: [option("", "なし"), option("house-heir", "家督相続人")],
  estate: [option("", "なし"), option("estate-heir", "遺産相続人"), option("estate-heir-fetus", "遺産相続人（胎児）")],
  legal: [option("", "なし"), option("legal-heir", "法定相続人"), option("legal-heir-fetus", "法定相続人（胎児）")],
};

type Law = Pick<Settings, "law">;

/** Whether a row can have a second ground to inherit at all. */
export function isSecondAllowed({ law }: Law, row: Pick<SimulatorRow, "relation">): boolean {
  const kind = kindOf(row);
  return ["child", "nephew", "spouse"].includes(kind) || (kind === "sibling" && law !== "emergency");
}

/** An empty value stands for none. */
export function secondOptions(settings: Law, row: Pick<SimulatorRow, "relation">): Options<SecondRelation> {
  if (!isSecondAllowed(settings, row)) return NO_SECOND;
  const kind = kindOf(row);
  const options = [...NO_SECOND];
  if (kind === "child" || kind === "sibling") options.push(option("substitute", "代襲相続人"));
  if (kind !== "sibling" && settings.law !== "old") {
    options.push(option("sibling-full", "全血兄弟姉妹（後順位）"), option("sibling-half", "半血兄弟姉妹（後順位）"));
  }
  return options;
}

const NO_SECOND: Options<SecondRelation> = [option("", "")];

type SecondFields = Pick<SimulatorRow, "relation" | "secondRelation">;

/** Whether the person also inherits in the place of the one whom his row names. */
export function isAlsoRepresentative(settings: Law, row: SecondFields): boolean {
  return row.secondRelation === "substitute" && isSecondAllowed(settings, row);
}

export function isAlsoSibling(settings: Law, row: SecondFields): boolean {
  return ["sibling-full", "sibling-half"].includes(row.secondRelation) && isSecondAllowed(settings, row);
}

export function hasSecondQualification(settings: Law, row: SecondFields): boolean {
  return row.secondRelation !== "" && isSecondAllowed(settings, row);
}

export function primaryQualificationLabel({ relation }: Pick<SimulatorRow, "relation">): string {
  return relationInfo(relation).qualification ?? "主たる資格";
}

export function secondaryQualificationLabel(settings: Law, row: SecondFields): string {
  if (isAlsoRepresentative(settings, row)) return "代襲相続人";
  if (row.secondRelation === "sibling-full") return "全血兄弟姉妹";
  return row.secondRelation === "sibling-half" ? "半血兄弟姉妹" : "二つ目の資格";
}

/** Whether only one of two qualifications is renounced. */
export function isScopedRenunciation(loss: Loss): boolean {
  return loss === "renounced-primary" || loss === "renounced-secondary";
}

export function lossOptions(settings: Law, row: SecondFields): Options<Loss> {
  const kind = kindOf(row);
  if (kind === "other") return NO_LOSS;
  const canBeExcluded = !["sibling", "nephew", "houseHead"].includes(kind);
  const renunciations = hasSecondQualification(settings, row)
    ? [
        option("renounced", "相続放棄（両資格）"),
        option("renounced-primary", `相続放棄（${primaryQualificationLabel(row)}資格のみ）`),
        option("renounced-secondary", `相続放棄（${secondaryQualificationLabel(settings, row)}資格のみ）`),
      ]
    : [option("renounced", "相続放棄")];
  return [
    ...NO_LOSS,
    option("disqualified", "相続欠格"),
    ...(canBeExcluded ? [option("excluded", "相続人廃除")] : []),
    ...renunciations,
  ];
}

const NO_LOSS: Options<Loss> = [option("", ""), option("none", "該当なし")];

/** Whether the row can name somebody whom the person represents. */
export function canHaveSubject(settings: Law, row: SecondFields): boolean {
  return isRepresentative(row) || isAlsoRepresentative(settings, row);
}

/** Before the ID of whom a child represents although it was born before his adoption. */
const EXCEPTION_PREFIX = "ex:";

export function subjectValue({ subject, substitutionException }: Subject): string {
  return (substitutionException && subject !== "" ? EXCEPTION_PREFIX : "") + subject;
}

export function subjectOf(value: string): Subject {
  const substitutionException = value.startsWith(EXCEPTION_PREFIX);
  return { subject: substitutionException ? value.slice(EXCEPTION_PREFIX.length) : value, substitutionException };
}

type Subject = Pick<SimulatorRow, "subject" | "substitutionException">;

const NO_SUBJECT: Options = [option("", "代襲なし")];

/** Everybody whom the person might represent. Where he cannot represent anybody, the list is closed. */
export function subjectOptions(settings: Law, rows: readonly SimulatorRow[], row: SimulatorRow): Options {
  if (!canHaveSubject(settings, row)) return NO_SUBJECT;
  const options = [...NO_SUBJECT];
  for (const other of rows) {
    if (!canBeSubject(settings, row, other)) continue;
    options.push(option(other.id, `${displayName(other)}を代襲`));
    if (needsException(row, other)) {
      const value = subjectValue({ subject: other.id, substitutionException: true });
      options.push(option(value, `${displayName(other)}を代襲（縁組前の子／${precedentFor(other).short}）`));
    }
  }
  return options;
}

/** Who waits for another law is still offered under the relation that he will have again. */
function canBeSubject(settings: Law, row: SimulatorRow, other: SimulatorRow): boolean {
  const kind = kindOf({ relation: other.saved.relation ?? other.relation });
  if (other.id === row.id) return false;
  if (!isAlsoRepresentative(settings, row)) return ["child", "grandchild", "sibling", "nephew"].includes(kind);
  return kindOf(row) === "sibling" ? kind === "sibling" : kind === "child" || kind === "grandchild";
}

/** Whether a person was born before the adoption of whom he would represent. */
export function needsException({ birth }: SimulatorRow, { adoptionDate, dissolutionDate }: SimulatorRow): boolean {
  return birth !== "" && birth < adoptionDate && !(dissolutionDate !== "" && birth >= dissolutionDate);
}

/** The authorities on children born before the adoption of their parent. */
export function precedentFor(represented: Pick<SimulatorRow, "relation"> | undefined) {
  const isCollateral = represented !== undefined && ["sibling", "nephew"].includes(kindOf(represented));
  return isCollateral ? COLLATERAL_PRECEDENT : DESCENDANT_PRECEDENT;
}

const DESCENDANT_PRECEDENT = {
  short: "大阪高判平元.8.10",
  kind: "直系卑属",
  principle: "民法887条2項ただし書、昭和27年2月2日民甲89民事局長回答・先例集下1776頁",
  exception: "大阪高判平成元年8月10日判タ708号222頁、登記実例・登研446号123頁",
};
const COLLATERAL_PRECEDENT = {
  short: "昭和36年民甲3140",
  kind: "傍系卑属",
  principle: "民法889条2項・887条2項ただし書、昭和26年12月15日民甲2347民事局長回答・先例集下1751頁",
  exception: "昭和36年12月25日民甲3140民事局長回答・民月17巻2号49頁",
};

/** The row without what its lists do not offer any more. */
export function withOfferedChoices(settings: Law, row: SimulatorRow): SimulatorRow {
  const secondRelation = isOffered(secondOptions(settings, row), row.secondRelation) ? row.secondRelation : "";
  const second = { ...row, secondRelation };
  return {
    ...second,
    loss: isOffered(lossOptions(settings, second), row.loss)
      ? row.loss
      : isScopedRenunciation(row.loss)
        ? "renounced"
        : "",
    subject: canHaveSubject(settings, second) ? row.subject : "",
  };
}

/**
 * The rows without representations that are not possible any more, because the other person is gone or is something else
 * now. An exception that a corrected date makes needless leaves the plain representation.
 */
export function withPossibleSubjects(settings: Law, rows: readonly SimulatorRow[]): readonly SimulatorRow[] {
  const byId = new Map(rows.map((row) => [row.id, row]));
  return rows.map((row) => {
    if (row.subject === "") return row;
    const other = byId.get(row.subject);
    if (other === undefined || !canBeSubject(settings, row, other)) {
      return { ...row, subject: "", substitutionException: false };
    }
    return row.substitutionException && !needsException(row, other) ? { ...row, substitutionException: false } : row;
  });
}

/** The rows under another form. A right that it does not have waits, and one that has waited for it comes back. */
export function withOfferedRights(settings: Settings, rows: readonly SimulatorRow[]): readonly SimulatorRow[] {
  const offered = rightOptions(settings);
  return rows.map((row) => {
    const rights = [row.inheritanceRight, ...row.otherRights].filter((right) => right !== "");
    const inheritanceRight = rights.find((right) => isOffered(offered, right)) ?? "";
    if (inheritanceRight === row.inheritanceRight) return row;
    return { ...row, inheritanceRight, otherRights: rights.filter((right) => right !== inheritanceRight) };
  });
}

/**
 * The rows under another law. Who is something that it does not offer waits as その他の親族, and comes back with all that
 * he had when a law offers it again; so does a second qualification alone.
 */
export function rowsUnderLaw(settings: Settings, rows: readonly SimulatorRow[]): readonly SimulatorRow[] {
  return rows.map((row) => withOfferedSecond(settings, withOfferedRelation(settings, row)));
}

function withOfferedRelation(settings: Settings, row: SimulatorRow): SimulatorRow {
  const { saved } = row;
  if (saved.relation !== undefined && isRelationOffered(settings, saved.relation))
    return { ...row, ...saved, saved: {} };
  if (isRelationOffered(settings, row.relation)) return row;
  const { relation, secondRelation, subject, loss } = row;
  const parked: Qualification = { relation: "other", secondRelation: "", subject: "", loss: "" };
  return { ...row, ...parked, saved: saved.relation ? saved : { relation, secondRelation, subject, loss, ...saved } };
}

function withOfferedSecond(settings: Settings, row: SimulatorRow): SimulatorRow {
  const { relation, ...saved } = row.saved;
  if (relation !== undefined) return withOfferedChoices(settings, row);
  const offered = secondOptions(settings, row);
  if (saved.secondRelation && isOffered(offered, saved.secondRelation)) {
    return withOfferedChoices(settings, { ...row, ...saved, saved: {} });
  }
  if (isOffered(offered, row.secondRelation)) return withOfferedChoices(settings, row);
  const { secondRelation, subject, loss } = row;
  const kept = {
    secondRelation,
    ...(secondRelation === "substitute" && { subject }),
    ...(isScopedRenunciation(loss) && { loss }),
  };
  return withOfferedChoices(settings, { ...row, secondRelation: "", saved: { ...kept, ...saved } });
}

/** The relation that the user chose, with its category. What waited for another law is forgotten. */
export function withRelation(settings: Law, row: SimulatorRow, relation: Relation): SimulatorRow {
  const chosen = {
    ...row,
    relation,
    category: categoryForRelation(relation),
    recordedRelation: "",
    saved: {},
  } as const;
  return withOfferedChoices(settings, chosen);
}

function isOffered(options: Options, value: string): boolean {
  return options.some((offered) => offered.value === value);
}
