import { groupBy } from "../../base/group-by";
import type { Relations } from "../../persons/model";
import { linkWeight } from "../descent/link-weight";
import { relationWords } from "../descent/relation-words";
import { addUp, divideDownLines, type Part, partOf, sum } from "../law/division";
import { formatForm2Fraction, unifyShareMapDenominators, WHOLE } from "../law/fractions";
import { getForm2ShareRuleForPeriod, isForm2NonMaritalChildHalfShareDate } from "../law/law-periods";
import type { LegalShareText, Places, ShareFraction, Stage } from "../law/types";

interface ShareOptions {
  /** Non-marital children take as much as the others, whatever the day. */
  readonly nonMaritalEqual?: boolean;
}

/** What each heir takes, over one denominator. Where the data cannot tell, it says 要確認 and never guesses equal parts. */
export function computeForm2LegalShareMap(
  relations: Relations,
  stage: Stage,
  places: Places,
  heirs: readonly string[],
  options: ShareOptions = {},
): ReadonlyMap<string, LegalShareText> {
  const textOf = (share: ShareFraction | undefined) => (share === undefined ? "要確認" : formatForm2Fraction(share));
  switch (stage.road) {
    case "katoku":
      return new Map(heirs.map((id) => [id, textOf(heirs.length === 1 ? WHOLE : undefined)]));
    case "isan":
      return unifyShareMapDenominators(new Map(heirs.map((id) => [id, textOf(places.estate.get(id)?.share)])));
    case "undesignated":
      return new Map(heirs.map((id) => [id, textOf(undefined)]));
    case "modern": {
      const shares = modernShares(relations, stage, places, heirs, options);
      return unifyShareMapDenominators(new Map([...shares].map(([id, share]) => [id, textOf(share)])));
    }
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
  const relatives = heirs.filter((id) => !spouses.includes(id));
  const rank = relatives.length === 0 ? 0 : places.rank;
  const rule = getForm2ShareRuleForPeriod(stage.period, rank as 0 | 1 | 2 | 3);
  const blood = spouses.length === 0 ? WHOLE : rule.blood;
  const isHalved = !nonMaritalEqual && isForm2NonMaritalChildHalfShareDate(stage.day);
  const weigh = (parentId: string, childId: string) => (isHalved ? linkWeight(relations, parentId, childId) : 1n);
  const lines = relatives.flatMap((id) => places.descendants.get(id)?.lines ?? []);
  return addUp([
    ...spouses.map((id): Part => [id, rule.spouse]),
    ...(rank === 1 ? divideDownLines(lines, blood, stage.decedentId, weigh) : []),
    ...(rank === 2 ? relatives.map((id): Part => [id, partOf(blood, 1n, BigInt(relatives.length))]) : []),
    ...(rank === 3 ? siblingsParts(places, relatives, blood) : []),
  ]);
}

/** The siblings' lines divide by blood, those who stand in one line equally, whatever their generation. */
function siblingsParts(places: Places, heirs: readonly string[], estate: ShareFraction): readonly Part[] {
  const claims = heirs.flatMap((id) => places.siblings.get(id)?.branches.map((branch) => ({ id, ...branch })) ?? []);
  const lines = [...groupBy(claims, (claim) => claim.branchKey).values()];
  const weights = lines.map(([first]) => BigInt(first!.weight));
  return lines.flatMap((line, place) => {
    const part = partOf(estate, weights[place]!, sum(weights) * BigInt(line.length));
    return line.map(({ id }): Part => [id, part]);
  });
}
