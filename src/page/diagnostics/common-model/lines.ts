/*
 * Describes the family lines of a project as sorted texts and has them worked out from both models
 * for comparison. Children with a father and a mother who are linked by a marriage are bundled
 * first; the parent links that remain become single-parent lines.
 */
import { currentDocument } from "../../document/store";
import { marriageStatus } from "../../persons/marriages";
import type { ParentEntry, Relations, Sex } from "../../persons/model";
import { isAdoptive, isAdoptiveLink } from "../../persons/rows";
import { compareWithCommonRows } from "../inspection/common-comparison";

/** Whether the common model of the open project would give the same lines. */
export function ensureLineStatus(document = currentDocument(), at = new Date().toISOString()) {
  return { ...compareWithCommonRows(document, "関係線", comparedLines, at), writeBack: false };
}

/** Couples, children of a couple, and children of a single parent. Here a child has one father and one mother. */
function comparedLines(relations: Relations) {
  const bundles: string[] = [];
  // Holds the parent=>child keys already covered by a bundle. It must be complete before the
  // single links are filtered below, or a child would appear in both lists.
  const drawn = new Set<string>();
  for (const { id, parents } of relations.persons) {
    const father = parents.find((row) => isParent(relations, row, "父", "男"));
    // The father's row is left out, since one row can fit both tests: the word 父 on a card whose
    // sex is 女.
    const mother = parents.find((row) => row !== father && isParent(relations, row, "母", "女"));
    if (father === undefined || mother === undefined) continue;
    // Without a marriage status for the two, both links go to the single-parent list. A former
    // marriage is enough for a bundle.
    if (marriageStatus(relations, father.personId, mother.personId) === "") continue;
    // One adoptive row makes the whole bundle adoptive.
    bundles.push(`${coupleKey(father.personId, mother.personId)}=>${id}|${kindOf([father, mother].some(isAdoptive))}`);
    for (const { personId } of [father, mother]) drawn.add(`${personId}=>${id}`);
  }
  return {
    spouse: relations.marriages.map(({ a, b }) => `${coupleKey(a, b)}|${marriageStatus(relations, a, b)}`).sort(),
    bundles: bundles.sort(),
    singleParentChild: relations.parentLinks
      .map((link) => ({ key: `${link.parentId}=>${link.childId}`, kind: kindOf(isAdoptiveLink(link)) }))
      .filter(({ key }) => !drawn.has(key))
      .map(({ key, kind }) => `${key}|${kind}`)
      .sort(),
  };
}

/**
 * Either the word or the sex suffices. The word may be part of a longer one, so 養父 counts as 父. A
 * row whose person is not found is no parent.
 */
function isParent(relations: Relations, row: ParentEntry, word: string, sex: Sex): boolean {
  const parent = relations.person(row.personId);
  return parent !== undefined && (row.relation.includes(word) || parent.sex === sex);
}

/**
 * Sorting gives the same key whichever spouse comes first: 花子 and 太郎 also give 太郎||花子.
 */
function coupleKey(a: string, b: string): string {
  return [a, b].sort().join("||");
}

function kindOf(isAdopted: boolean): string {
  return isAdopted ? "adoptive" : "biological";
}
