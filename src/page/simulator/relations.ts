import type { SimulatorLawKey } from "./laws";

/** Where a relation stands in the family, which most rules go by. */
export type RelationKind =
  "spouse" | "child" | "grandchild" | "parent" | "grandparent" | "sibling" | "nephew" | "houseHead" | "other";

export type RelationGroup = "spouse" | "descendant" | "ascendant" | "sibling" | "other";

export interface RelationInfo {
  readonly label: string;
  readonly kind: RelationKind;
  /** What the relation is called as a ground to inherit. */
  readonly qualification?: string;
  /** The laws under which the relation can be chosen. */
  readonly offered: readonly SimulatorLawKey[];
  /** The laws under which it makes a statutory heir (法定相続人). */
  readonly legalHeir: readonly SimulatorLawKey[];
  /** Whether it makes an heir of an estate under the old law (遺産相続人). */
  readonly estateHeir: boolean;
  /** It is a tie to the natural family, which a special adoption ends. */
  readonly isNatural: boolean;
}

const OLD: readonly SimulatorLawKey[] = ["old"];
const SINCE_1981: readonly SimulatorLawKey[] = ["current", "post1981"];
const SINCE_1948: readonly SimulatorLawKey[] = [...SINCE_1981, "post1962", "pre1962"];
const SINCE_1947: readonly SimulatorLawKey[] = [...SINCE_1948, "emergency"];
const ALWAYS: readonly SimulatorLawKey[] = [...SINCE_1947, "old"];

const usual = { offered: ALWAYS, legalHeir: SINCE_1947, estateHeir: true, isNatural: false };
const natural = { ...usual, isNatural: true };
const collateral = { ...natural, estateHeir: false };
const noHeir = { ...usual, legalHeir: [], estateHeir: false };
const oldLaw = { ...usual, offered: OLD, legalHeir: [] };

/** What a person can be to the decedent, in the order in which every list offers it. */
export const RELATIONS = {
  spouse: { ...usual, label: "配偶者", kind: "spouse", qualification: "配偶者" },
  child: { ...natural, label: "直系卑属・子", kind: "child", qualification: "子" },
  "nonmarital-child": { ...natural, label: "直系卑属・非嫡出子", kind: "child", qualification: "非嫡出子" },
  "adopted-child": { ...usual, label: "直系卑属・普通養子", kind: "child", qualification: "普通養子" },
  "special-adopted-child": {
    label: "直系卑属・特別養子",
    kind: "child",
    qualification: "特別養子",
    offered: SINCE_1981,
    legalHeir: SINCE_1948,
    estateHeir: false,
    isNatural: false,
  },
  "house-attached-stepchild": {
    label: "直系卑属・家附の継子",
    kind: "child",
    qualification: "家附の継子",
    offered: SINCE_1948,
    legalHeir: SINCE_1948,
    estateHeir: false,
    isNatural: false,
  },
  "old-stepchild": { ...oldLaw, label: "直系卑属・継子（旧民法）", kind: "child", qualification: "継子" },
  "old-shoshi": { ...oldLaw, label: "直系卑属・庶子（旧民法）", kind: "child", qualification: "庶子" },
  grandchild: { ...natural, label: "直系卑属・孫", kind: "grandchild" },
  "great-grandchild": { ...natural, label: "直系卑属・曾孫以下", kind: "grandchild" },
  parent: { ...natural, label: "直系尊属・父母", kind: "parent", qualification: "父母" },
  "adoptive-parent": { ...usual, label: "直系尊属・養父養母", kind: "parent", qualification: "養父養母" },
  grandparent: { ...natural, label: "直系尊属・祖父母以上", kind: "grandparent" },
  "sibling-full": {
    ...collateral,
    label: "傍系血族・全血兄弟姉妹",
    kind: "sibling",
    qualification: "全血兄弟姉妹",
  },
  "sibling-half": {
    ...collateral,
    label: "傍系血族・半血兄弟姉妹",
    kind: "sibling",
    qualification: "半血兄弟姉妹",
  },
  "nephew-niece": {
    ...collateral,
    label: "傍系血族・甥姪",
    kind: "nephew",
    qualification: "甥姪（代襲相続人）",
    legalHeir: SINCE_1948,
  },
  "collateral-descendant": {
    ...collateral,
    label: "傍系血族・甥姪の子以下（再代襲）",
    kind: "nephew",
    qualification: "傍系卑属（代襲相続人）",
    legalHeir: ["post1962", "pre1962"],
  },
  "household-head": { ...oldLaw, label: "戸主（旧民法・遺産相続）", kind: "houseHead" },
  "common-law-spouse": { ...noHeir, label: "内縁の配偶者", kind: "other" },
  other: { ...noHeir, label: "その他の親族", kind: "other" },
  unrelated: { ...noHeir, label: "親族でない者", kind: "other" },
} as const satisfies Readonly<Record<string, RelationInfo>>;

export type Relation = keyof typeof RELATIONS;

export function relationInfo(relation: Relation): RelationInfo {
  return RELATIONS[relation];
}

export function kindOf({ relation }: { readonly relation: Relation }): RelationKind {
  return RELATIONS[relation].kind;
}

/** 孫, 甥姪 and everybody below them inherit in the place of somebody whom their row must name. */
export function isRepresentative(row: { readonly relation: Relation }): boolean {
  return ["grandchild", "nephew"].includes(kindOf(row));
}

const GROUPS: Readonly<Record<RelationKind, RelationGroup>> = {
  spouse: "spouse",
  child: "descendant",
  grandchild: "descendant",
  parent: "ascendant",
  grandparent: "ascendant",
  sibling: "sibling",
  nephew: "sibling",
  houseHead: "other",
  other: "other",
};

export function relationGroup(relation: Relation): RelationGroup {
  return GROUPS[RELATIONS[relation].kind];
}

/** 区分: in this order the rows stand in the table. */
export const CATEGORIES = ["配偶者", "直系卑属", "直系尊属", "傍系血族", "その他"] as const;

export type Category = (typeof CATEGORIES)[number];

export function categoryForRelation(relation: Relation): Category {
  const groups: readonly RelationGroup[] = ["spouse", "descendant", "ascendant", "sibling", "other"];
  return CATEGORIES[groups.indexOf(relationGroup(relation))]!;
}
