/*
 * Turns the heirs of a stage into fractions, and for display into texts over one denominator. The
 * road of the stage decides how: the shares are read from the estate, left open, or worked out
 * here. On the modern road the spouse's portion is set apart from that of the blood relatives,
 * which is then divided within the rank that inherits.
 */
import type { Relations } from "../../persons/model";
import { linkWeight } from "../descent/link-weight";
import { relationWords } from "../descent/relation-words";
import { addUp, divideDownLines, type Part, partOf } from "../law/division";
import { overOneDenominator, shareText, WHOLE } from "../law/fractions";
import { isHalfShareDay, portionsUnder } from "../law/law-periods";
import type { LegalShareText, Places, ShareFraction, Stage } from "../law/types";
import { weightOfSibling } from "./siblings";

interface ShareOptions {
  /** Non-marital children take as much as the others, whatever the day. */
  readonly nonMaritalEqual?: boolean;
}

/** What each heir takes, over one denominator. Where the data cannot tell, it says 要確認 and never guesses equal parts. */
export function legalShareTexts(
  relations: Relations,
  stage: Stage,
  places: Places,
  heirs: readonly string[],
  options: ShareOptions = {},
): ReadonlyMap<string, LegalShareText> {
  const shares = sharesOf(relations, stage, places, heirs, options);
  const textOf = (share: ShareFraction | undefined) => (share === undefined ? "要確認" : shareText(share));
  return overOneDenominator(new Map([...shares].map(([id, share]) => [id, textOf(share)])));
}

/** The same as fractions; undefined where the data cannot tell. */
export function sharesOf(
  relations: Relations,
  stage: Stage,
  places: Places,
  heirs: readonly string[],
  options: ShareOptions = {},
): ReadonlyMap<string, ShareFraction | undefined> {
  switch (stage.road) {
    case "katoku":
      // A sole heir takes everything; with two or more, each share stays undefined.
      return new Map(heirs.map((id) => [id, heirs.length === 1 ? WHOLE : undefined]));
    case "isan":
      return new Map(heirs.map((id) => [id, places.estate.get(id)?.share]));
    case "undesignated":
      return new Map(heirs.map((id) => [id, undefined]));
    case "modern":
      return modernShares(relations, stage, places, heirs, options);
  }
}

function modernShares(
  relations: Relations,
  stage: Stage,
  places: Places,
  heirs: readonly string[],
  { nonMaritalEqual = false }: ShareOptions,
): ReadonlyMap<string, ShareFraction> {
  const words = relationWords(relations, stage.decedentId, stage.day);
  const spouses = heirs.filter((id) => words.get(id) === "配偶者");
  // A spouse who is also related, such as an adopted sibling, counts only as spouse here and
  // brings no lines.
  const relatives = heirs.filter((id) => !spouses.includes(id));
  // The caller's list decides: when it holds no relative, the portions are those for rank 0,
  // whatever rank the search found.
  const rank = relatives.length === 0 ? 0 : places.rank;
  const rule = portionsUnder(stage.period, rank as 0 | 1 | 2 | 3);
  const blood = spouses.length === 0 ? WHOLE : rule.blood;
  const isHalved = !nonMaritalEqual && isHalfShareDay(stage.day);
  const weigh = (parentId: string, childId: string) => (isHalved ? linkWeight(relations, parentId, childId) : 1n);
  // In siblings' lines the first step down starts at the decedent, not at a shared parent, so it
  // takes the sibling's own weight. The steps below are weighed as for descendants.
  const weighSibling = (parentId: string, childId: string) =>
    parentId === stage.decedentId ? BigInt(weightOfSibling(relations, stage, childId)) : weigh(parentId, childId);
  const linesIn = (map: Places["descendants"] | Places["siblings"]) =>
    relatives.flatMap((id) => map.get(id)?.lines ?? []);
  // An id may occur more than once, as when a grandchild comes in both by adoption and in place of
  // a dead parent; addUp brings the parts together. Ascendants share equally: two of them with a
  // blood portion of 1/3 get 1/6 each.
  return addUp([
    ...spouses.map((id): Part => [id, rule.spouse]),
    ...(rank === 1 ? divideDownLines(linesIn(places.descendants), blood, stage.decedentId, weigh) : []),
    ...(rank === 2 ? relatives.map((id): Part => [id, partOf(blood, 1n, BigInt(relatives.length))]) : []),
    ...(rank === 3 ? divideDownLines(linesIn(places.siblings), blood, stage.decedentId, weighSibling) : []),
  ]);
}
