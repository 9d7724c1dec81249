import { normalizePersonSearchText } from "#shared/search-text";
import type { ProjectDocument } from "../../document/types";
import { commonRelationWords } from "../../heirs/estimated-relations";
import type { Person } from "../../persons/model";
import { type PersonSearchEntry, personSearchIndex } from "../../persons/person-lists";
import { isFuzzyMatch } from "../../persons/person-search";
import { derivePrimaryRelation } from "../../persons/relation-words";
import { relationsOf } from "../../persons/relations";
import { NO_NAME } from "../../persons/rows";
import type { InheritanceValue } from "../inheritance-value";
import { stageLabel } from "./succession-texts";

/** What the list shows of a person. */
export interface CardListItem {
  readonly personId: string;
  readonly name: string;
  readonly kana: string;
  readonly stage: string;
  readonly relation: string;
  readonly candidate: string;
  readonly legalShare: string;
}

/**
 * The persons of the list in canvas order: all, or only the candidates of the stage that a calculation shows. A search is
 * for everybody, or who is no heir would seem not to be on the chart.
 */
export function cardListItems(
  document: ProjectDocument,
  { persons, stage }: InheritanceValue,
  { isSearching = false } = {},
): readonly CardListItem[] {
  const relations = relationsOf(document);
  const words = commonRelationWords(relations);
  const label = stageLabel(stage);
  const candidates = stage && new Set(stage.candidateIds);
  return relations.persons
    .filter(({ id }) => isSearching || (candidates?.has(id) ?? true))
    .map(({ id, name, data }) => {
      const result = persons.get(id);
      return {
        personId: id,
        name: shownName({ id, name }),
        kana: data.kana?.trim() ?? "",
        stage: label,
        relation: result?.relation.trim() || words?.[id] || derivePrimaryRelation(relations, id),
        candidate: result?.candidate.trim() || "未計算",
        legalShare: result?.legalShare.trim() || "未計算",
      };
    });
}

/**
 * The IDs of those listed persons whom the query finds. As soon as it stands in one name, reading or ID as it is, it
 * finds only such persons; otherwise also similar names and readings, but never similar IDs.
 */
export function findListedPersons(
  document: ProjectDocument,
  items: readonly CardListItem[],
  query: string,
): ReadonlySet<string> {
  const wanted = normalizePersonSearchText(query);
  const listed = new Set(items.map(({ personId }) => personId));
  if (wanted === "") return listed;
  const entries = personSearchIndex(document).filter(({ person }) => listed.has(person.id));
  const strict = entries.filter((entry) => strictTexts(entry).some((text) => text.includes(wanted)));
  const found =
    strict.length > 0 ? strict : entries.filter(({ normName, normKana }) => isFuzzyMatch(wanted, [normName, normKana]));
  return new Set(found.map(({ person }) => person.id));
}

function shownName({ id, name }: Pick<Person, "id" | "name">): string {
  return name || NO_NAME + id;
}

function strictTexts({ person, normName, normKana }: PersonSearchEntry): readonly string[] {
  return [normName || normalizePersonSearchText(shownName(person)), normKana, normalizePersonSearchText(person.id)];
}
