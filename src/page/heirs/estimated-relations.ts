import { rememberFor } from "#shared/remember";
import { recordedRelationWords } from "../persons/kinship";
import type { Day, Relations } from "../persons/model";
import { linkedOnDay } from "./descent/descent";
import { relationWords } from "./descent/relation-words";
import { dayOfDeathOf } from "./law/life";
import type { Form2Row } from "./law/types";
import { headshipSuccession } from "./old-law/successor";
import { commonParents, siblingBlood } from "./ranks/siblings";

/**
 * The word that lists and forms show for a person before any calculation: his relation to the project's decedent on the day of
 * the death, when adoptions may be over, and half blood shows as soon as it is certain. Empty without a decedent.
 */
export function expectedRelation(relations: Relations, id: string): string {
  return shownRelations(relations).get(id) ?? "";
}

/** The same, unless the first inheritance was calculated: then its row has the last word. */
export function knownRelation(relations: Relations, id: string, rows: Rows): string {
  return wordsInRows(rows).get(id) || expectedRelation(relations, id);
}

/**
 * The words of all persons from the recorded relations alone, which no law corrects: quick enough for a list that follows
 * every change. Null unless exactly one person is the decedent.
 */
export function commonRelationWords(relations: Relations): Readonly<Record<string, string>> | null {
  const day = dayOfDeathOf(relations, relations.decedent?.id ?? "");
  const words = recordedRelationWords(relations, day);
  return words && Object.fromEntries(markSuccessor(relations, Object.entries(words)));
}

type Rows = readonly Pick<Form2Row, "ledgerId" | "relationToDecedent">[];

const wordsInRows = rememberFor((rows: Rows) => new Map(rows.map((row) => [row.ledgerId, row.relationToDecedent])));

const shownRelations = rememberFor((relations: Relations): ReadonlyMap<string, string> => {
  const decedentId = relations.decedent?.id;
  if (decedentId === undefined) return new Map();
  const day = dayOfDeathOf(relations, decedentId);
  const words = [...relationWords(relations, decedentId, day)].map(([id, word]) => {
    const shown = word === "兄弟姉妹" ? siblingWord(relations, decedentId, day, id) : word;
    return [id, shown] as const;
  });
  return markSuccessor(relations, words);
});

/** The words by person ID, with a mark on whoever succeeded the project's decedent as house head. */
function markSuccessor(relations: Relations, words: Iterable<readonly [string, string]>): ReadonlyMap<string, string> {
  const { status, candidateAssessments } = headshipSuccession(relations, relations.decedent?.id ?? "");
  const successorId = status === "valid" ? candidateAssessments[0]?.personId : undefined;
  return new Map([...words].map(([id, word]) => [id, id === successorId ? `${word}・家督相続人` : word]));
}

/** Who was a sibling only by an adoption that is not in force may still be one's child. */
function siblingWord(relations: Relations, decedentId: string, day: Day, id: string): string {
  const start = { decedentId, day };
  const isSibling = (personId: string) => commonParents(relations, start, personId).length > 0;
  if (isSibling(id)) {
    const { weight, doubt } = siblingBlood(relations, start, id);
    return weight === 1 && doubt === "" ? "半血兄弟姉妹" : "兄弟姉妹";
  }
  return linkedOnDay(relations, start, id, "up").some(isSibling) ? "甥姪" : "その他";
}
