/*
 * Looks through a draft for relations that cannot be stored and returns the first kind found:
 * relatives who are not on the chart, then adoptions that run both ways, then trouble among the
 * spouses. Undefined means that all is clear. It changes neither the document nor the draft.
 */
import { findCard } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { isAdoptive } from "../../persons/rows";
import type { Draft } from "../draft";
import { hasPerson } from "../draft-rows";

/** Relations that cannot be stored because it is not clear whom they mean. */
export interface UnclearRelations {
  readonly message: string;
  readonly unclear: Unclear;
}

/** What the diagnostics tell of them. */
export interface Unclear {
  readonly kind: "parentChild" | "adoption" | "spouse";
  /**
   * The conflicts joined by " / ", or a general text when there are none.
   */
  readonly reason: string;
  /** Rows that name somebody who is not on the chart. */
  readonly unresolvedInputCount: number;
  readonly conflictCount: number;
}

export function unclearRelations(document: ProjectDocument, draft: Draft): UnclearRelations | undefined {
  const isMissing = ({ personId }: { readonly personId: string }) => findCard(document, personId) === undefined;
  const children = draft.children.filter(hasPerson);
  const parents = draft.parents.filter(hasPerson);
  const spouses = draft.spouseEntries.filter(hasPerson);

  // Rows are counted, not persons: somebody missing from the chart who stands as child and as
  // parent counts twice.
  const missingRelatives = [...children, ...parents].filter(isMissing).length;
  if (missingRelatives > 0) return unclear("parentChild", missingRelatives, []);

  // Whom the person adopts. Whoever is also among the adoptive parents would be adopter and
  // adopted at once; both rows must be adoptive for that.
  const adopted = new Set(children.filter(isAdoptive).map(({ personId }) => personId));
  const turned = parents.filter((row) => isAdoptive(row) && adopted.has(row.personId));
  if (turned.length > 0) {
    const conflicts = turned.map(({ personId }) => `同じ相手が養親側・養子側の両方に指定されています：${personId}`);
    return unclear("adoption", 0, conflicts);
  }

  // Missing spouses and conflicts are reported together, so two rows of the same unknown id give a
  // count of 2 and one conflict.
  const missingSpouses = spouses.filter(isMissing).length;
  const conflicts = spouseConflicts(draft.personId, spouses);
  if (missingSpouses + conflicts.length === 0) return undefined;
  const found = unclear("spouse", missingSpouses, conflicts);
  // Fewer ids than rows means that somebody is entered more than once, for instance two ids in
  // three rows.
  const isTwice = new Set(spouses.map(({ personId }) => personId)).size < spouses.length;
  return isTwice ? { ...found, message: `${found.message}\n\n${MARRIED_AGAIN}` } : found;
}

const MARRIED_AGAIN =
  "同じ方が配偶者欄の複数の行にあります。同じ方との再婚は1組1行しか持てないため、最後の婚姻だけを入力し、それ以前の婚姻・離婚はメモ欄にご記入ください。";

const MESSAGES: Readonly<Record<Unclear["kind"], string>> = {
  parentChild: "親または子の関係先を人物IDで特定できないため、保存を中止しました。関係先を選び直してください。",
  adoption:
    "養親子・縁組の入力を人物IDで確定できないため、保存を中止しました。関係先と「本人の立場」を確認してください。",
  spouse:
    "配偶者設定を人物IDで確定できないため、保存を中止しました。現配偶者は1人、前配偶者は複数人として設定してください。",
};

const REASONS: Readonly<Record<Unclear["kind"], string>> = {
  parentChild: "親または子の編集行にledgerIdで解決できない入力があります。従来保存処理も実行していません。",
  adoption: "養親子または縁組の関係先をledgerIdで特定できません。",
  spouse: "配偶者の関係先をledgerIdで特定できません。",
};

function unclear(kind: Unclear["kind"], unresolvedInputCount: number, conflicts: readonly string[]): UnclearRelations {
  // Joining no conflicts gives an empty string, which is falsy, so the general reason steps in.
  const reason = conflicts.join(" / ") || REASONS[kind];
  return { message: MESSAGES[kind], unclear: { kind, reason, unresolvedInputCount, conflictCount: conflicts.length } };
}

function spouseConflicts(selfId: string, spouses: Draft["spouseEntries"]): readonly string[] {
  // The status of each spouse's first row. Later rows of the same person are compared with it and
  // do not replace it.
  const seen = new Map<string, string>();
  const conflicts = spouses.flatMap(({ personId, status }) => {
    // Comes before the map is filled, so a row of the person himself is not counted as a current
    // spouse too.
    if (personId === selfId) return "本人自身を配偶者に設定できません。";
    const before = seen.get(personId);
    if (before === undefined) {
      seen.set(personId, status);
      return [];
    }
    return before === status
      ? `同じ配偶者が重複しています：${personId}`
      : `同じ人物を「現」と「前」の両方に設定しています：${personId}`;
  });
  // Counts persons, not rows: the same current spouse entered twice is a duplicate, but not a
  // second current spouse.
  const currentCount = [...seen.values()].filter((status) => status === "current").length;
  return currentCount > 1 ? [...conflicts, "現配偶者は1人までです。"] : conflicts;
}
