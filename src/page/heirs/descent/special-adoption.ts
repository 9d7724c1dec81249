import { rememberFor } from "#shared/remember";
import { parseDay } from "../../base/era-dates";
import { groupBy } from "../../base/group-by";
import type { Day, ParentLink, Relations } from "../../persons/model";
import { isAdoptiveLink } from "../../persons/rows";
import { isNameOnlyRow, storedRowsOf, storedText } from "../../persons/stored-rows";
import type { SpecialAdoptionEffect } from "../law/types";
import { adoptionBetween, hasAdoptionDate } from "./adoptions";
import { storedLink } from "./stored-links";

/** What became of the link between a special adoptee and a natural parent, or somebody who had adopted him before. */
interface SpecialAdoptionAssessment {
  readonly parentId: string;
  readonly childId: string;
  /** "review": the data cannot tell, so the link is not counted on. */
  readonly state: SpecialAdoptionEffect["state"];
  /** Why it is not "preserved". */
  readonly issue: string;
  /** The day of the adoption; 0 when it is unknown. */
  readonly since: Day;
  /** The day on which it ended, towards both adopters if there are two. Earlier adopters do not come back: +Infinity. */
  readonly until: Day;
  readonly isEarlierAdopter?: true;
}

/**
 * What adoptions in force on `day` mean for natural links. Inheritances before an adoption know nothing of it, and 離縁 brings
 * the natural family back (民法817条の11).
 */
export function specialAdoptionsAt(relations: Relations, day: Day): readonly SpecialAdoptionAssessment[] {
  return specialAdoptions(relations).filter(({ since, until }) => since <= day && (day < until || day === Infinity));
}

/**
 * All natural links of special adoptees, and their earlier adoptions. The special one ends them, except to the parent whose
 * spouse adopted his or her legitimate child (民法817条の9ただし書).
 */
export const specialAdoptions = rememberFor((relations: Relations): readonly SpecialAdoptionAssessment[] => {
  const linksOf = groupBy(relations.parentLinks, (link) => link.childId);
  return [...linksOf.values()].flatMap((links) => assessAdoptee(relations, links));
});

export function specialAdoptionText({
  state,
  issue,
  isEarlierAdopter,
}: Pick<SpecialAdoptionAssessment, "state" | "issue" | "isEarlierAdopter">): string {
  switch (state) {
    case "preserved":
      return "特別養子縁組の例外（民法817条の9ただし書）により、特別養親の配偶者である実親およびその血族との親族関係を存続として計算しています";
    case "severed":
      if (isEarlierAdopter) {
        return "特別養子縁組により、それまでの養親およびその血族との相続関係は終了として計算しています";
      }
      return "特別養子縁組により、この実親およびその血族との相続関係は終了として計算しています";
    case "review":
      return `特別養子縁組の例外を判定できません（${issue}）。特別養親と実親が縁組時に婚姻中であったか、婚姻年月日・離婚年月日・縁組年月日・実親側の子区分を確認してください`;
  }
}

type Finding = Pick<SpecialAdoptionAssessment, "state" | "issue">;

const PRESERVED: Finding = { state: "preserved", issue: "" };
const severed = (issue: string): Finding => ({ state: "severed", issue });
const review = (issue: string): Finding => ({ state: "review", issue });
const UNKNOWN_ADOPTER = review("特別養親を人物IDで特定できません");

/** `links` are all links of one child to his parents. */
function assessAdoptee(relations: Relations, links: readonly ParentLink[]): readonly SpecialAdoptionAssessment[] {
  const special = links.filter(isSpecialAdoption);
  const [first, second] = special;
  if (first === undefined) {
    return links
      .filter((link) => hasUnknownSpecialAdopter(relations, link.childId) && isNatural(link))
      .map(({ parentId, childId }) => ({ parentId, childId, ...UNKNOWN_ADOPTER, since: 0, until: Infinity }));
  }
  const natural = links.filter(isNatural);
  const adoptions = special.map((link) => adoptionBetween(relations, link.parentId, link.childId));
  const day = Math.min(...adoptions.map((adoption) => adoption.adoptionSort));
  const until = Math.max(...adoptions.map((adoption) => adoption.dissolutionSort));

  const assess = ({ parentId, childId }: ParentLink): Finding => {
    if (second !== undefined) return severed("特別養親が複数登録されています");
    if (day === Infinity) return review("特別養子縁組年月日が未入力です");
    return assessNaturalParent(relations, parentId, childId, first.parentId, day);
  };
  const findings = natural.map((link) => ({ link, finding: assess(link) }));
  const isOneKept = findings.some(({ finding }) => finding.state === "preserved");
  const naturalLinks = findings.map(({ link: { parentId, childId }, finding }) => ({
    parentId,
    childId,
    // Only one parent can have been the adopter's spouse, whatever is missing for the other.
    ...(isOneKept && finding.state !== "preserved"
      ? severed("特別養親の配偶者である他方の実親のみ親族関係が存続します")
      : finding),
    since: day === Infinity ? 0 : day,
    until,
  }));
  return [...naturalLinks, ...endedAdoptions(relations, links, day)];
}

/** Only dates can tell that an ordinary adoption was there before. */
function endedAdoptions(
  relations: Relations,
  links: readonly ParentLink[],
  day: Day,
): readonly SpecialAdoptionAssessment[] {
  const wasInForce = ({ parentId, childId }: ParentLink) => {
    const { adoptionSort, dissolutionSort } = adoptionBetween(relations, parentId, childId);
    return adoptionSort < day && day < dissolutionSort;
  };
  const ordinary = links.filter((link) => isAdoptiveLink(link) && !isSpecialAdoption(link));
  const earlier = day === Infinity ? [] : ordinary.filter(wasInForce);
  return earlier.map(({ parentId, childId }) => ({
    parentId,
    childId,
    ...severed("それより前の養子縁組です"),
    since: day,
    until: Infinity,
    isEarlierAdopter: true,
  }));
}

function assessNaturalParent(
  relations: Relations,
  parentId: string,
  childId: string,
  adopterId: string,
  day: Day,
): Finding {
  const status = storedLink(relations, parentId, childId)?.rowOnParent?.status ?? "";
  if (status === "") return review("実親側の子区分が未入力です");
  if (status !== "嫡出子") return severed("実親側の子区分が嫡出子ではありません");
  const finding = assessMarriage(relations, parentId, adopterId, day);
  return finding.state === "review" && wasMarriedToAnother(relations, parentId, adopterId, day)
    ? severed("特別養子縁組の時点で特別養親以外の相手と婚姻しています")
    : finding;
}

/** Whether the natural parent was the adopter's spouse on the day of the adoption. */
function assessMarriage(relations: Relations, parentId: string, adopterId: string, day: Day): Finding {
  const rows = relations.marriageRows(parentId, adopterId);
  if (rows.length === 0) return review("特別養親と実親の配偶者関係が未登録です");
  const [marriage, anotherMarriage] = knownDays(rows.map((row) => row.marriageDate));
  const [divorce = Infinity, anotherDivorce] = knownDays(rows.map((row) => row.divorceDate));
  if (marriage === undefined) return review("婚姻年月日が未入力です");
  if (anotherMarriage !== undefined || anotherDivorce !== undefined) {
    return review("本人側と相手方側の婚姻・離婚年月日が一致していません");
  }
  if (marriage > day) return severed("特別養子縁組時には婚姻前です");
  return divorce <= day ? severed("特別養子縁組時には離婚済みです") : PRESERVED;
}

/** Nobody is married to two persons, so a marriage to somebody else settles it. */
function wasMarriedToAnother(relations: Relations, parentId: string, adopterId: string, day: Day): boolean {
  return relations.spousesOf(parentId).some(({ personId, marriageDate, divorceDate }) => {
    const isMarried = parseDay(marriageDate) <= day && parseDay(divorceDate) > day;
    return personId !== adopterId && isMarried;
  });
}

function isNatural(link: ParentLink): boolean {
  return !isAdoptiveLink(link) && !hasAdoptionDate(link);
}

/** Whether an old file names a special adopter who cannot be found on the chart: then no link leads to him. */
function hasUnknownSpecialAdopter(relations: Relations, childId: string): boolean {
  return storedRowsOf(relations.person(childId)?.data ?? {}, "parents").some(
    (row) => /特別/.test(storedText(row.relation)) && isNameOnlyRow("parents", row),
  );
}

function isSpecialAdoption({ rowOnParent, rowOnChild }: ParentLink): boolean {
  return /特別/.test(rowOnParent?.status ?? "") || /特別/.test(rowOnChild?.relation ?? "");
}

function knownDays(dates: readonly string[]): readonly Day[] {
  return [...new Set(dates.map(parseDay))].filter(Number.isFinite);
}
