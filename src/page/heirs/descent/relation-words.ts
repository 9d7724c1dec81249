import { getOrCompute, rememberFor } from "#shared/remember";
import { relationsToDecedent } from "../../persons/kinship";
import type { Day, Relations } from "../../persons/model";
import { legalLinks } from "./legal-links";

/**
 * What every person is to the decedent of an inheritance starting on `day`. Adoptions count whatever their dates: who is
 * related by one that was not in force is told apart by the rules. A half sibling is 兄弟姉妹 here.
 */
export function relationWords(relations: Relations, decedentId: string, day: Day): ReadonlyMap<string, string> {
  return getOrCompute(wordsByStage(relations), `${decedentId}|${day}`, () => {
    const words = relationsToDecedent(legalLinks(relations, day), decedentId, day);
    return new Map([...words].map(([id, word]) => [id, word === "半血兄弟姉妹" ? "兄弟姉妹" : word]));
  });
}

export function isSiblingWord(word: string): boolean {
  return ["兄弟姉妹", "半血兄弟姉妹", "甥姪"].includes(word);
}

/** Whether the word of a divorced spouse tells of another relation that the divorce did not end. */
export function outlivesDivorce(word: string): boolean {
  return !["", "前配偶者", "配偶者", "その他"].includes(word.trim());
}

const wordsByStage = rememberFor((_: Relations) => new Map<string, ReadonlyMap<string, string>>());
