import { spousesAt } from "./marriages";
import type { Day, Person, Relations } from "./model";

/** Whatever can say who belongs to whom: the recorded relations, or only the links that count under some law. */
interface KinshipLinks extends Pick<Relations, "marriageRows" | "spousesOf" | "person"> {
  readonly persons: readonly Pick<Person, "id" | "sex">[];
  childrenOf(id: string): readonly NamesPerson[];
  parentsOf(id: string): readonly NamesPerson[];
}

interface NamesPerson {
  readonly personId: string;
}

/**
 * What every person is to the decedent, by person ID. A spouse who was none any more on `day` keeps the word for a blood relation, if
 * there is one. Links between parents and children count whatever the dates of an adoption.
 */
export function relationsToDecedent(links: KinshipLinks, decedentId: string, day: Day): ReadonlyMap<string, string> {
  const [everySpouse, spouses] = [idsOf(links.spousesOf(decedentId)), new Set(spousesAt(links, decedentId, day))];
  const descendants = generationsFrom(decedentId, (id) => links.childrenOf(id));
  const ascendants = generationsFrom(decedentId, (id) => links.parentsOf(id));
  const sharedParents = new Map<string, number>();
  for (const parent of idsOf(links.parentsOf(decedentId))) {
    for (const id of idsOf(links.childrenOf(parent))) sharedParents.set(id, (sharedParents.get(id) ?? 0) + 1);
  }
  const nephews = idsOf([...sharedParents.keys()].flatMap((sibling) => links.childrenOf(sibling)));

  const wordFor = ({ id, sex }: Pick<Person, "id" | "sex">): string => {
    if (id === decedentId) return "被相続人";
    if (spouses.has(id)) return "配偶者";
    const below = descendants.get(id);
    if (below !== undefined) return DESCENDANTS[below - 1] ?? `第${below}世代卑属`;
    const above = ascendants.get(id);
    if (above !== undefined) return ASCENDANTS[above - 1]?.[sex] ?? `第${above}世代尊属`;
    const shared = sharedParents.get(id);
    if (shared !== undefined) return shared === 1 && areParentsKnown(id) ? "半血兄弟姉妹" : "兄弟姉妹";
    if (nephews.has(id)) return "甥姪";
    return everySpouse.has(id) ? "前配偶者" : "その他";
  };

  /** A parent who was not entered may be a common one. */
  const areParentsKnown = (id: string) => [id, decedentId].every((child) => idsOf(links.parentsOf(child)).size > 1);

  const isKnown = links.persons.some((person) => person.id === decedentId);
  return new Map(links.persons.map((person) => [person.id, isKnown ? wordFor(person) : "不明"]));
}

/** The words of all persons by ID; null unless exactly one person is the decedent. */
export function recordedRelationWords(relations: Relations, day: Day): Readonly<Record<string, string>> | null {
  const [decedent, another] = relations.persons.filter((person) => person.isDecedent);
  if (decedent === undefined || another !== undefined) return null;
  return Object.fromEntries(relationsToDecedent(relations, decedent.id, day));
}

/** 親族区分 of a relation word, with or without the mark of an heir under the old law. */
export function kinshipClassOf(relation: string): string {
  const word = relation.replace(/・(家督|遺産)相続人$/, "").trim();
  if (word === "被相続人" || word === "配偶者") return word;
  if (isDescendantWord(word) || isAscendantWord(word)) return "直系血族";
  if (COLLATERALS.includes(word)) return "傍系血族";
  if (["義父", "義母", "子の配偶者"].includes(word)) return "直系姻族";
  if (["義兄", "義姉", "義弟", "義妹"].includes(word)) return "傍系姻族";
  return "その他";
}

export function isDescendantWord(word: string): boolean {
  return DESCENDANTS.includes(word) || /^第[0-9]+世代卑属$/.test(word);
}

export function isAscendantWord(word: string): boolean {
  const isNear = ASCENDANTS.some((words) => Object.values(words).includes(word));
  return isNear || word === "養父" || word === "養母" || /^第[0-9]+世代尊属$/.test(word);
}

/** Everybody reached over `next`, with the smallest number of steps; the start itself has none. */
export function generationsFrom(
  start: string,
  next: (id: string) => readonly NamesPerson[],
): ReadonlyMap<string, number> {
  const generations = new Map([[start, 0]]);
  // A map also hands out what is added to it during the loop, nearest first.
  for (const [id, generation] of generations) {
    for (const { personId } of next(id)) {
      if (!generations.has(personId)) generations.set(personId, generation + 1);
    }
  }
  return generations;
}

const DESCENDANTS = ["子", "孫", "曾孫", "玄孫"];
const ASCENDANTS = [
  { 男: "父", 女: "母", 不明: "親" },
  { 男: "祖父", 女: "祖母", 不明: "祖父母" },
  { 男: "曾祖父", 女: "曾祖母", 不明: "曾祖父母" },
];
const COLLATERALS = ["兄", "姉", "弟", "妹", "兄弟姉妹", "半血兄弟姉妹", "甥", "姪", "甥姪"];

function idsOf(rows: readonly NamesPerson[]): ReadonlySet<string> {
  return new Set(rows.map((row) => row.personId));
}
