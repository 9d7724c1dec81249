/*
 * Tests who inherits an estate under the old law and in what parts, from descendants and
 * representation through spouse and ascendants to house heads. The table and the hand-built
 * families go through buildForm2Rows, and `heirsIn` turns the rows into shares by name. The last
 * two tests ask the underlying questions directly: whether a person leaves such an estate at all,
 * and who counts as his recorded successor.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { buildForm2Rows } from "../rows";
import { heirsIn, inheritance, inheritanceCase } from "../testing/family";
import { specialRelationData } from "../testing/special-relation";
import { isRecordedHeirOf, leavesOldLawEstate } from "./estate";

/**
 * A child born in marriage weighs twice one born outside it: the half of 亡子 splits 2 to 1, giving
 * 孫1 1/2 × 2/3 = 1/3 and 孫2 1/6. Ascendants divide by heads, not by sides, hence three times 1/3.
 * A child born the day before an adoption does not represent the adoptee, one born on the day
 * does; but 孫 of 婿 and 娘 represents 婿 even when born before, being a descendant of 故 through 娘 as
 * well.
 */
const CASES = `
// Every line divides what came to its head; who died on the same day has none.
1940-1-1 | 故 > 子, 亡子†; 亡子 > 亡孫†; 亡孫 > 曾孫               | 子 1/2, 曾孫 1/2
1940-1-1 | 故 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2           | 子 1/2, 孫1 1/3, 孫2 1/6
1940-1-1 | 故 > 子, 亡子†                                          | 子 1
1940-1-1 | 故 > 子, 亡子†同[推]; 亡子 > 孫                         | 子 1
1940-1-1 | 故+妻 > 亡子†同[推]                                     | 妻 1

// Adoptions: in force, later, ended. Who was born before one does not represent the adoptee.
1940-1-1 | 故 > 養子(養1940-1-1), 後(養1940-1-2), 前(養1920-1-1 離1940-1-1) | 養子 1
1940-1-1 | 故 > 養子†(養1920-1-1); 養子 > 前*1919-12-31, 後*1920-1-1  | 後 1
1940-1-1 | 父 > 故; 故 > 養子†(養); 養子 > 孫*1920-1-1              | 父 ?, 孫 ?
1940-1-1 | 故 > 子, 養子†(養1920-1-1); 養子 > 孫                    | 子 ?, 孫 ?
1940-1-1 | 故 > 娘, 婿†(養1920-1-1); 婿+娘 > 孫*1919-12-31           | 娘 1/2, 孫 1/2
1940-1-1 | 故 > 娘, 婿†(養); 婿+娘 > 孫*1920-1-1                    | 娘 1/2, 孫 1/2
1940-1-1 | 養父+養母 > 故(養1920-1-1 離1930-1-1); 祖父 > 養父; 父†+母 > 故 | 母 1

// Ascendants: the nearest generation in which anybody can inherit, however tangled the family.
1940-1-1 | 父†+母† > 故; 祖父+祖母 > 父; 外祖父†+外祖母 > 母       | 祖父 1/3, 祖母 1/3, 外祖母 1/3
1940-1-1 | 父[廃]+母† > 故; 祖父 > 父                               | 祖父 1
1940-1-1 | 祖父 > 父; 父 > 祖父, 故                                 | 父 1
1940-1-1 | 父†+母† > 故; 祖父 > 父; 父+継母; 継母≈継 故(父)         | 継母 1
1940-1-1 | 父†+母† > 故; 父+継母†; 継祖父 > 継母; 継母≈継 故(父)    | –

// House heads. A brother is disinherited in vain, a stranger is not.
1940-1-1 | 故; 甲[戸]; 乙[戸]                                       | 甲 ?, 乙 ?
1940-1-1 | 故; 甲[戸]; 乙[戸][隠1930-1-1]                           | 甲 1
1940-1-1 | 父†+母† > 故, 兄[戸][廃]; 甲[戸][廃]                     | 兄 1

// Nobody inherits who was born years later.
1940-1-1 | 父+母 > 故; 故 > 子[廃]; 子 > 孫*1945-1-1                | 父 1/2, 母 1/2

// 継子 and 庶子.
1940-1-1 | 故・女 > 子; 故+後妻; 後妻 > 連子; 故≈継 連子(後妻)      | 子 1/3, 連子 2/3
1940-1-1 | 故+後妻 > 連子; 故≈継 連子(後妻)                         | 連子 1
1940-1-1 | 故+後妻; 後妻 > 連子; 故≈継 連子(後妻); 故 > 連子(養1920-1-1 離1930-1-1) | 後妻 1
1940-1-1 | 故+後妻; 後妻 > 連子; 故≈継 連子(後妻); 故 > 連子(養1940-1-2) | 連子 1
1940-1-1 | 故+後妻; 後妻 > 連子†; 連子 > 孫; 故≈継 連子(後妻)       | 後妻 1
`;

// The bar tells cases from headings and blank lines, so a heading must not contain one.
test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const { relations, decedentId, options, heirs } = inheritanceCase(line);
  expect(heirsIn(buildForm2Rows(relations, decedentId, 1, options))).toEqual(heirs);
});

test("descendants of a 継子 represent him as far as the user has said so, down to the great-grandchildren", () => {
  const [death, before] = ["昭和15年1月1日", "昭和10年1月1日"];
  const apply = (parentId: string, childId: string) => ({ parentId, childId, state: "apply" });
  const relations = family({
    故: { decedent: true, death },
    妻: { sex: "女", children: ["継子"] },
    継子: {
      death: before,
      children: ["孫1", "孫2", "孫3"],
      data: specialRelationData({
        specialParentId: "故",
        connectingParentId: "妻",
        grandchildren: [
          apply("", "孫1"),
          apply("", "孫2"),
          { childId: "孫3", state: "exclude" },
          apply("孫2", "曾孫1"),
          apply("孫2", "曾孫2"),
          apply("曾孫2", "玄孫"),
        ],
      }),
    },
    孫1: { sex: "男" },
    孫2: { death: before, children: ["曾孫1", "曾孫2", "曾孫3"] },
    曾孫2: { death: before, children: ["玄孫"] },
  });
  // 孫1 and the line of 孫2 get half each. 孫3 is excluded and 曾孫3 is not named, while 曾孫2 is dead
  // and 玄孫 lies one generation beyond the limit. That leaves the whole half of 孫2 to 曾孫1.
  expect(heirsIn(buildForm2Rows(relations, "故", 1))).toEqual({ 孫1: "1/2", 曾孫1: "1/2" });
});

test("without 廃除 the disinherited inherit an estate under the old law too", () => {
  const { relations, decedentId } = inheritance("1940-1-1", "故 > 子1[廃], 子2; 子1 > 孫");
  const rows = buildForm2Rows(relations, decedentId, 1, { respectDisinheritance: false });
  // 子1 takes his half himself. Were his 廃除 respected, 孫 would represent him and take it instead.
  expect(heirsIn(rows)).toEqual({ 子1: "1/2", 子2: "1/2" });
});

test("descendants of an adoptee who stayed in the house represent him after the end of his adoption", () => {
  const adopted = { status: "養子（普通）", adoptionDate: "大正9年1月1日", dissolutionDate: "昭和5年1月1日" };
  const heirsOf = (death: string) => {
    const relations = family({
      故: { decedent: true, death, children: [["養子", adopted]] },
      養子: { children: ["前", "後", "離縁後"], data: { oldLawDissolvedAdoptionRep: "1" } },
      前: { birth: "大正8年1月1日" },
      後: { birth: "大正10年1月1日" },
      離縁後: { birth: "昭和6年1月1日" },
    });
    return heirsIn(buildForm2Rows(relations, "故", 1));
  };
  // The adoption ran from 1920 to 1930. 前 was born in 1919 and 離縁後 in 1931, so 後, born in 1921, is
  // left. The day is the last one of the old law; one day later this representation is gone.
  expect(heirsOf("昭和22年5月2日")).toEqual({ 後: "1" });
  expect(heirsOf("昭和22年5月3日")).toEqual({});
});

// A house head who dies in office leaves no such estate, and one who retires on the day of his
// death is treated alike. After an earlier retirement with a named successor the basis decides:
// unasked, the inheritance is that of the headship, and with "death" it is the estate he left when
// he died.
test.each([
  ["1940-1-1", "故", "isan isan"],
  ["1947-5-3", "故", "– –"],
  ["1940-1-1 新法", "故", "– –"],
  ["1940-1-1", "故[戸]", "– –"],
  ["1940-1-1", "故[戸][隠1940-1-1]", "– –"],
  ["1940-1-1", "故[戸][隠1930-1-1]", "isan isan"],
  ["1940-1-1", "故[戸][隠1930-1-1] > 子; 家督 子", "– isan"],
])("on %s the estate of %s, asked without and with the basis of his death: %s", (when, line, expected) => {
  const { relations, decedentId, options } = inheritance(when, line);
  const newLawFor = options.newLawFor!;
  // The first answer leaves the basis open, the second fixes it to the death; `newLawFor` carries
  // the 新法 mark of the second case into both.
  const answers = [{ newLawFor }, { newLawFor, estateBasis: "death" } as const].map((stage) =>
    leavesOldLawEstate(relations, decedentId, stage) ? "isan" : "–",
  );
  expect(answers.join(" ")).toBe(expected);
});

test.each([
  ["故[戸] > 長男, 二男; 家督 長男", ["長男"]],
  ["故[戸] > 長男, 二男; 家督 長男; 家督 二男", []],
  ["故[戸] > 長男; 家督 長男←父", []],
])("in %s the decedent's successors are %j", (line, expected) => {
  const { relations, decedentId } = inheritance("1940-1-1", line);
  // Everybody is asked, 故 included, so the list would also show a wrong extra successor. Two
  // recorded successors cancel each other out, and a record that names 長男 as successor of 父 says
  // nothing about 故.
  const successors = relations.persons.filter(({ id }) =>
    isRecordedHeirOf(relations, id, decedentId, { newLawFor: new Set() }),
  );
  expect(successors.map((person) => person.name)).toEqual(expected);
});
