/*
 * Builds families by label from a few patterns, several of them varied by the number of children,
 * the order of birth or the decedent. Each family is a record by person id, and relations are
 * stated as ids: a marriage stands with one of the two partners, while a child is listed by each
 * of its parents. So the children of a couple are those that both partners list, and a child can
 * have birth parents and adoptive parents at once. Each id named in a relation needs an entry of
 * its own in the same family.
 */
import type { ChildEntry, SpouseEntry } from "../../persons/model";
import type { Family, FamilyMember, Link } from "../../persons/testing/family";

/** Families whose charts are easily misread, by what is special about them. */
export function difficultFamilies(): Readonly<Record<string, Family>> {
  // The spread lists run through combinations; the first gives 4 × 2 = 8 families. Labels have to
  // stay distinct, because Object.fromEntries keeps only the last family under a label.
  return Object.fromEntries([
    ...[
      [1, 1],
      [2, 2],
      [4, 1],
      [1, 4],
    ].flatMap(([first, second]) =>
      [false, true].map((mixed) => [
        `two marriages with ${first} and ${second} children${mixed ? " of mixed ages" : ""}`,
        twoMarriages(first!, second!, mixed),
      ]),
    ),
    ...[1, 2, 3].flatMap((birth) =>
      [0, 1, 2].map((adoptive) => [
        `an adopted child with ${birth} birth and ${adoptive} adoptive siblings`,
        adoptedChild(birth, adoptive),
      ]),
    ),
    ...["older husband", "younger husband"].flatMap((who) =>
      (["夫", "妻"] as const).flatMap((decedent) =>
        [0, 1, 2].map((common) => [
          `a wife's child adopted by the ${who}, ${common} common children, decedent ${decedent}`,
          stepchild(who === "older husband" ? 1 : 15, decedent, common),
        ]),
      ),
    ),
    ...[0, 1, 2, 3].flatMap((own) =>
      [1, 2].map((acknowledged) => [
        `${own} children of the wife and ${acknowledged} acknowledged`,
        acknowledgedChildren(own, acknowledged),
      ]),
    ),
    ["two unmarried mothers", twoUnmarriedMothers],
    ["three marriages", threeMarriages],
    ...[0, 1].flatMap((siblings) =>
      [false, true].map((hasUncle) => [
        `an adopted grandchild with ${siblings} siblings and ${hasUncle ? "an" : "no"} uncle`,
        adoptedGrandchild(siblings, hasUncle),
      ]),
    ),
    ["a son-in-law adopted by his wife's parents", adoptedSonInLaw],
    ["the parents of both spouses", bothParents],
    ["grandparents", withGrandparents(true)],
    ["a single grandparent", withGrandparents(false)],
    ["four generations", fourGenerations],
  ]);
}

const former: Partial<SpouseEntry> = { status: "former" };
const adopted: Partial<ChildEntry> = { status: "養子（普通）" };
/**
 * The mark belongs to the link from one parent, so the same child can stand unmarked in the lists
 * of its birth parents.
 */
const adoptedAs = (id: string): Link<ChildEntry> => [id, adopted];
/**
 * Years count within the era 昭和, so a higher number is a younger person: born(30) is 1955.
 */
const born = (year: number) => ({ birth: `昭和${year}年1月1日` });
const man = { sex: "男" } as const;
const woman = { sex: "女" } as const;

function numbered(name: string, count: number): readonly string[] {
  // Names count from 1, as in 子1 and 子2. A count of 0 gives an empty list, which the builders use
  // for a family without such children.
  return Array.from({ length: count }, (_, place) => `${name}${place + 1}`);
}

/** Persons born one or more years apart. */
function bornFrom(ids: readonly string[], year: number, step = 1): Readonly<Record<string, FamilyMember>> {
  // A step of 2 leaves the years between free for another group, such as 30, 32, 34 beside 31, 33.
  return Object.fromEntries(ids.map((id, place) => [id, born(year + place * step)]));
}

/**
 * Mixed ages alternate between the marriages, 30 and 32 against 31 and 33; otherwise the groups
 * start at 30 and 40 and, with at most four children, do not overlap. 太郎 lists the first
 * marriage's children first either way, so with mixed ages his list need not follow the order of
 * birth.
 */
function twoMarriages(first: number, second: number, isMixed: boolean): Family {
  const [elder, younger] = [numbered("前子", first), numbered("後子", second)];
  return {
    太郎: { ...man, ...born(1), decedent: true, spouses: [["前妻", former], "後妻"], children: [...elder, ...younger] },
    前妻: { ...woman, ...born(2), children: elder },
    後妻: { ...woman, ...born(5), children: younger },
    ...bornFrom(elder, 30, isMixed ? 2 : 1),
    ...bornFrom(younger, isMixed ? 31 : 40, isMixed ? 2 : 1),
  };
}

/**
 * 太郎 has two couples as parents, and only the adoptive one marks the link. Born in 31, he stands
 * between his siblings once there are two on a side: 30 and 32 by birth, 29 and 33 by adoption.
 */
function adoptedChild(birthSiblings: number, adoptiveSiblings: number): Family {
  const [birth, adoptive] = [numbered("実子", birthSiblings), numbered("義子", adoptiveSiblings)];
  return {
    太郎: { ...man, ...born(31), decedent: true },
    実父: { ...man, ...born(1), spouse: "実母", children: ["太郎", ...birth] },
    実母: { ...woman, ...born(2), children: ["太郎", ...birth] },
    養父: { ...man, ...born(3), spouse: "養母", children: [adoptedAs("太郎"), ...adoptive] },
    養母: { ...woman, ...born(4), children: [adoptedAs("太郎"), ...adoptive] },
    ...bornFrom(birth, 30, 2),
    ...bornFrom(adoptive, 29, 4),
  };
}

/**
 * 連れ子 is listed by three persons: by 前夫 and 妻 unmarked, by 夫 as adopted. The wife is born in 10,
 * so a husband born in 1 is the older and one born in 15 the younger. Common children follow from
 * 40 on.
 */
function stepchild(husbandBorn: number, decedent: "夫" | "妻", common: number): Family {
  const children = numbered("共子", common);
  // Spreading false adds nothing, so just one of the two partners gets the `decedent` field.
  return {
    夫: {
      ...man,
      ...born(husbandBorn),
      ...(decedent === "夫" && { decedent: true }),
      spouse: "妻",
      children: [adoptedAs("連れ子"), ...children],
    },
    妻: {
      ...woman,
      ...born(10),
      ...(decedent === "妻" && { decedent: true }),
      spouses: [["前夫", former]],
      children: ["連れ子", ...children],
    },
    前夫: { ...man, ...born(8), children: ["連れ子"] },
    連れ子: born(30),
    ...bornFrom(children, 40),
  };
}

/**
 * No marriage ties 女性 to 太郎, only the children whom both list. The two groups alternate in age,
 * 30, 32, 34 against 31, 33, and with `own` at 0 the wife stays in the family with an empty list.
 */
function acknowledgedChildren(own: number, acknowledged: number): Family {
  const [ofWife, ofOther] = [numbered("子", own), numbered("認知子", acknowledged)];
  return {
    太郎: { ...man, ...born(1), decedent: true, spouse: "妻", children: [...ofWife, ...ofOther] },
    妻: { ...woman, ...born(3), children: ofWife },
    女性: { ...woman, ...born(4), children: ofOther },
    ...bornFrom(ofWife, 30, 2),
    ...bornFrom(ofOther, 31, 2),
  };
}

/**
 * Nobody is married here; each child is tied to 太郎 and to one mother by their lists alone.
 */
const twoUnmarriedMothers: Family = {
  太郎: { ...man, ...born(1), decedent: true, children: ["一郎", "二郎"] },
  母一: { ...woman, ...born(2), children: ["一郎"] },
  母二: { ...woman, ...born(3), children: ["二郎"] },
  一郎: born(30),
  二郎: born(32),
};

/**
 * Each wife lists one of the three children, so each marriage has an only child, born in 30, 35
 * and 40 in the order of the marriages.
 */
const threeMarriages: Family = {
  太郎: {
    ...man,
    ...born(1),
    decedent: true,
    spouses: [["先妻", former], ["次妻", former], "現妻"],
    children: ["一郎", "二郎", "三郎"],
  },
  先妻: { ...woman, ...born(2), children: ["一郎"] },
  次妻: { ...woman, ...born(3), children: ["二郎"] },
  現妻: { ...woman, ...born(4), children: ["三郎"] },
  ...bornFrom(["一郎", "二郎", "三郎"], 30, 5),
};

/**
 * 孫 is listed by four persons: by 長男 and his wife unmarked, by 太郎 and 花子 as adopted. That makes it
 * a child of 長男 and, through the adoption, also his sibling.
 */
function adoptedGrandchild(siblings: number, hasUncle: boolean): Family {
  // The flag decides both about 叔父 in this list and about his entry below. One without the other
  // would leave a link to nobody or a person without parents.
  const sons = hasUncle ? ["長男", "叔父"] : ["長男"];
  const grandchildren = ["孫", ...numbered("孫弟", siblings)];
  return {
    太郎: { ...man, ...born(1), decedent: true, spouse: "花子", children: [...sons, adoptedAs("孫")] },
    花子: { ...woman, ...born(2), children: [...sons, adoptedAs("孫")] },
    長男: { ...man, ...born(25), spouse: "長男の妻", children: grandchildren },
    長男の妻: { ...woman, ...born(26), children: grandchildren },
    ...(hasUncle && { 叔父: { ...man, ...born(28) } }),
    ...bornFrom(grandchildren, 50),
  };
}

/**
 * 婿 is the husband of 長女 and, by adoption, a child of the same couple as she is, while his birth
 * parents list him unmarked. The partners thus share one pair of parents.
 */
const adoptedSonInLaw: Family = {
  父: { ...man, ...born(1), decedent: true, spouse: "母", children: ["長女", "二女", adoptedAs("婿")] },
  母: { ...woman, ...born(2), children: ["長女", "二女", adoptedAs("婿")] },
  長女: { ...woman, ...born(25), spouse: "婿", children: ["孫"] },
  二女: { ...woman, ...born(27) },
  婿: { ...man, ...born(23), children: ["孫"] },
  婿の父: { ...man, ...born(3), spouse: "婿の母", children: ["婿"] },
  婿の母: { ...woman, ...born(4), children: ["婿"] },
  孫: born(50),
};

/**
 * Two families of the same shape meet in one marriage: each partner has both parents and one
 * younger sibling, born in 28 and 29.
 */
const bothParents: Family = {
  太郎: { ...man, ...born(25), decedent: true, spouse: "花子", children: ["一郎", "二郎"] },
  花子: { ...woman, ...born(26), children: ["一郎", "二郎"] },
  父: { ...man, ...born(1), spouse: "母", children: ["太郎", "妹"] },
  母: { ...woman, ...born(2), children: ["太郎", "妹"] },
  義父: { ...man, ...born(3), spouse: "義母", children: ["花子", "義弟"] },
  義母: { ...woman, ...born(4), children: ["花子", "義弟"] },
  ...bornFrom(["妹", "義弟"], 28),
  ...bornFrom(["一郎", "二郎"], 50),
};

/**
 * 祖母 and the marriage that names her hang on the same flag, so that a single 祖父 is not married to
 * someone without an entry.
 */
function withGrandparents(areBoth: boolean): Family {
  const grandmother: Family = { 祖母: { ...woman, ...born(2), children: ["父"] } };
  return {
    太郎: { ...man, ...born(50), decedent: true },
    父: { ...man, ...born(25), spouse: "母", children: ["太郎"] },
    母: { ...woman, ...born(26), children: ["太郎"] },
    祖父: { ...man, ...born(1), ...(areBoth && { spouse: "祖母" }), children: ["父"] },
    ...(areBoth && grandmother),
  };
}

/**
 * The upper generations are couples, but 孫 has no spouse, so 曾孫 hangs on a single parent.
 */
const fourGenerations: Family = {
  太郎: { ...man, ...born(1), decedent: true, spouse: "花子", children: ["子"] },
  花子: { ...woman, ...born(2), children: ["子"] },
  子: { ...man, ...born(25), spouse: "子の妻", children: ["孫"] },
  子の妻: { ...woman, ...born(26), children: ["孫"] },
  孫: { ...man, ...born(50), children: ["曾孫"] },
  曾孫: born(60),
};
