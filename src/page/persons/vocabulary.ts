import type { SelectOption } from "../base/select-options";
import type { ChildEntry, ParentEntry, Sex } from "./model";

// A link between parent and child is recorded twice: as 子区分 (`status`) and 続柄 (`relation`) in the parent's child
// row, and as 親区分 (`relation`) in the child's parent row. These are the words of both, and how one gives the other.

/** What a select shows: its options, and the one that is chosen. */
interface WordChoice {
  readonly options: readonly SelectOption[];
  readonly value: string;
}

const FATHER_STATUSES = ["非嫡出子（認知あり）", "非嫡出子（認知なし）"];
const MOTHER_STATUSES = ["非嫡出子"];
const SON_STATUSES = ["養子（普通）", "養子（特別）"];
const DAUGHTER_STATUSES = ["養女（普通）", "養女（特別）"];

/** 子区分. Who is of unknown sex is offered the words for both. */
export function childStatusOptions(childSex: Sex, parentSex: Sex): readonly SelectOption[] {
  return [
    "嫡出子",
    ...(parentSex === "男" ? [] : MOTHER_STATUSES),
    ...(parentSex === "女" ? [] : FATHER_STATUSES),
    ...(childSex === "女" ? [] : SON_STATUSES),
    ...(childSex === "男" ? [] : DAUGHTER_STATUSES),
  ].map(sameLabel);
}

const ORDINALS = ["長", "二", "三", "四", "五", "六", "七", "八", "九", "十"];

/** 続柄. The tenth stands for all later ones too. */
export function childRelationOptions(childSex: Sex): readonly SelectOption[] {
  const ordinals = childSex === "不明" ? [] : ORDINALS.map((ordinal) => ordinal + childSex);
  return [
    sameLabel("子"),
    ...ordinals.map((word) => ({ value: word, label: word.startsWith("十") ? `${word}以上` : word })),
  ];
}

const FATHER_RELATIONS: readonly SelectOption[] = [
  sameLabel("父"),
  { value: "父（認知あり）", label: "非嫡出子：父（認知あり）" },
  { value: "父（認知なし）", label: "非嫡出子：父（認知なし）" },
  sameLabel("養父（普通）"),
  sameLabel("養父（特別）"),
];
const MOTHER_RELATIONS: readonly SelectOption[] = [
  sameLabel("母"),
  { value: "母（非嫡出）", label: "母（非嫡出子）" },
  sameLabel("養母（普通）"),
  sameLabel("養母（特別）"),
];

/** 親区分, after an empty option. */
export function parentRelationOptions(parentSex: Sex): readonly SelectOption[] {
  return [
    sameLabel(""),
    ...(parentSex === "女" ? [] : FATHER_RELATIONS),
    ...(parentSex === "男" ? [] : MOTHER_RELATIONS),
  ];
}

/** The 子区分 select of a child row that holds `status`. An adoptive word of the other sex becomes its counterpart. */
export function childStatusChoice(status: string, childSex: Sex, parentSex: Sex): WordChoice {
  const stored = normalizeChildStatusForStorage(status, childSex, parentSex);
  const [offered, others] = childSex === "男" ? [SON_STATUSES, DAUGHTER_STATUSES] : [DAUGHTER_STATUSES, SON_STATUSES];
  const counterpart = childSex === "不明" ? undefined : offered[others.indexOf(stored)];
  return choose(childStatusOptions(childSex, parentSex), counterpart ?? stored);
}

/** The 親区分 select of a parent row that holds `relation`. It is blank only while the row has no person, and so no sex. */
export function parentRelationChoice(relation: string, parentSex: Sex | undefined): WordChoice {
  const options = parentRelationOptions(parentSex ?? "不明");
  const preset = parentSex === undefined ? "" : options[1]!.value;
  return choose(options, relation || preset);
}

/** What is left of a row's word when the user chooses another person there: "父" does not stay with a woman. */
export function wordForNewPerson(word: string, options: readonly SelectOption[]): string {
  return options.some((option) => option.value === word) ? word : "";
}

/** A word that the list does not offer joins it: opening and saving a person must not change it. */
function choose(options: readonly SelectOption[], word: string): WordChoice {
  if (word === "") return { options, value: options[0]!.value };
  const isOffered = options.some((option) => option.value === word);
  return { options: isOffered ? options : [...options, sameLabel(word)], value: word };
}

function sameLabel(word: string): SelectOption {
  return { value: word, label: word };
}

function isNonMaritalRecognizedChildStatus(status: string): boolean {
  return status === "非嫡出子" || status === "非嫡出子（認知あり）";
}

export function isNonMaritalUnrecognizedChildStatus(status: string): boolean {
  return status === "非嫡出子（認知なし）" || status === "非嫡出子（認知なし・要確認）";
}

/** A father's 非嫡出子 is a recognised one; only a mother's needs no recognition. */
function normalizeNonMaritalChildStatusForParent(status: string, parentSex: Sex): string {
  if (isNonMaritalUnrecognizedChildStatus(status)) return "非嫡出子（認知なし）";
  return status === "非嫡出子" && parentSex === "男" ? "非嫡出子（認知あり）" : status;
}

/** Also brings the older words 養子 and 養女 to today's. */
export function normalizeChildStatusForStorage(status: string, childSex: Sex, parentSex: Sex): string {
  const word = normalizeNonMaritalChildStatusForParent(status, parentSex);
  if (word === "養女" || (word === "養子" && childSex === "女")) return "養女（普通）";
  return word === "養子" ? "養子（普通）" : word;
}

/** 子区分 → 親区分 of this one parent; empty when it gives none. */
export function childStatusToParentRelation(status: string, parentSex: Sex): string {
  const adoption = /^養[子女](（普通）|（特別）)$/.exec(status)?.[1];
  if (adoption !== undefined) return (parentSex === "女" ? "養母" : "養父") + adoption;
  if (parentSex === "不明") return "";
  const isFather = parentSex === "男";
  if (status === "嫡出子") return isFather ? "父" : "母";
  if (isNonMaritalRecognizedChildStatus(status)) return isFather ? "父（認知あり）" : "母（非嫡出）";
  if (isNonMaritalUnrecognizedChildStatus(status)) return isFather ? "父（認知なし）" : "母（非嫡出）";
  return "";
}

/** 親区分 of a parent who turns out to be of this sex: 養父（普通） becomes 養母（普通）. Empty when the word tells nothing. */
export function parentRelationForSex(relation: string, sex: Sex): string {
  return childStatusToParentRelation(parentRelationToChildStatus(relation, "不明"), sex);
}

/** The word that a card may keep: 親 stands for a parent of whom nothing is known, and is no 親区分. */
export function knownParentRelation(relation: string): string {
  return relation === "親" ? "" : relation;
}

/** 親区分 → 子区分 in this parent's row; empty when it gives none. */
export function parentRelationToChildStatus(relation: string, childSex: Sex): string {
  const adopted = childSex === "女" ? "養女" : "養子";
  switch (relation) {
    case "父":
    case "母":
      return "嫡出子";
    case "母（非嫡出）":
      return "非嫡出子";
    case "父（認知あり）":
      return "非嫡出子（認知あり）";
    case "父（認知なし）":
    case "父（認知なし・要確認）":
      return "非嫡出子（認知なし）";
    case "養父（普通）":
    case "養母（普通）":
    case "養父":
    case "養母":
    case "養親":
      return `${adopted}（普通）`;
    case "養父（特別）":
    case "養母（特別）":
      return `${adopted}（特別）`;
    default:
      return "";
  }
}

/** The short word for a parent: 養父 for every kind of adoption; empty when neither word nor sex tells. */
export function deriveParentRelationBySex(relation: string, sex: Sex): string {
  if (relation === "父（認知なし・要確認）") return "父（認知なし）";
  if (["父", "父（認知あり）", "父（認知なし）", "母", "母（非嫡出）"].includes(relation)) return relation;
  const adoptive = /^(養[父母])(（普通）|（特別）)?$/.exec(relation)?.[1];
  if (adoptive !== undefined) return adoptive;
  const parent = sex === "男" ? "父" : sex === "女" ? "母" : "";
  return relation === "養親" ? `養${parent || "親"}` : parent;
}

/** The short word for a child by his 続柄: ordinals stay as they are. */
export function deriveChildRelationBySex(relation: string): string {
  if (relation.includes("養女")) return "養女";
  if (relation.includes("養子")) return "養子";
  return relation || "子";
}

/** The short word for a child by his 子区分: 子, 養子, 養女 or the kind of 非嫡出子. */
export function deriveChildStatusSummaryLabel(status: string, sex: Sex): string {
  const word = normalizeChildStatusForStorage(status, sex, "不明");
  if (word.includes("養女") || (word.includes("養子") && sex === "女")) return "養女";
  if (word.includes("養子")) return "養子";
  return word === "非嫡出子" || FATHER_STATUSES.includes(word) ? word : "子";
}

/** What a person of this sex is to the child of one of his rows. */
export function deriveSelfRoleFromChildEntry(row: Pick<ChildEntry, "status" | "relation">, sex: Sex): string {
  const status = row.status || normalizeChildStatusForStorage(row.relation, "不明", sex);
  return childStatusToParentRelation(status, sex) || (sex === "男" ? "父" : sex === "女" ? "母" : "親");
}

/** What a person of this sex is to the parent of one of his rows. */
export function deriveSelfRoleFromParentEntry(row: Pick<ParentEntry, "relation">, sex: Sex): string {
  return deriveChildStatusSummaryLabel(parentRelationToChildStatus(row.relation, sex), sex);
}

export function deriveSpouseRelationBySex(sex: Sex): string {
  return sex === "男" ? "夫" : sex === "女" ? "妻" : "配偶者";
}

export function descendantWord(depth: number): string {
  return ["子", "孫", "曾孫", "玄孫"][Math.max(depth, 1) - 1] ?? "子孫";
}
