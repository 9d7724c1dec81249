import { describe, expect, test } from "vitest";
import { buildForm2Rows } from "./rows";
import { heirsIn, inheritance, inheritanceCase, readHeirs, reasonsIn } from "./testing/family";

/** Each result holds on the first and on the last day of the law, or on the day with which its line begins. */
const LAWS: Readonly<Record<string, readonly string[]>> = {
  旧民法: ["1900-1-1", "1947-5-2"],
  応急措置法: ["1947-5-3", "1947-12-31"],
  昭和23年: ["1948-1-1", "1980-12-31"],
  昭和56年: ["1981-1-1", "2013-9-4"],
};

const FAMILIES = `
故+妻 > 子1, 子2
  旧民法       子1 1/2, 子2 1/2
  応急措置法   妻 1/3, 子1 1/3, 子2 1/3
  昭和23年     妻 1/3, 子1 1/3, 子2 1/3
  昭和56年     妻 1/2, 子1 1/4, 子2 1/4

父+母 > 故; 故+妻
  旧民法       妻 1
  応急措置法   妻 1/2, 父 1/4, 母 1/4
  昭和23年     妻 1/2, 父 1/4, 母 1/4
  昭和56年     妻 2/3, 父 1/6, 母 1/6

父†+母† > 故, 兄, 妹; 故+妻
  旧民法       妻 1
  応急措置法   妻 2/3, 兄 1/6, 妹 1/6
  昭和23年     妻 2/3, 兄 1/6, 妹 1/6
  昭和56年     妻 3/4, 兄 1/8, 妹 1/8

父+母 > 故, 兄
  旧民法       父 1/2, 母 1/2
  応急措置法   父 1/2, 母 1/2
  昭和23年     父 1/2, 母 1/2
  昭和56年     父 1/2, 母 1/2

父†+母† > 故, 兄
  旧民法       –
  応急措置法   兄 1
  昭和23年     兄 1
  昭和56年     兄 1

// The brother is house head.
父†+母† > 故, 兄[戸]
  旧民法       兄 1
  応急措置法   兄 1
  昭和23年     兄 1
  昭和56年     兄 1

// Half blood.
父†+母† > 故, 兄; 父+後妻 > 弟
  旧民法       –
  応急措置法   兄 1/2, 弟 1/2
  昭和23年     兄 2/3, 弟 1/3
  昭和56年     兄 2/3, 弟 1/3

// Who represents a dead sibling.
父†+母† > 故, 兄†, 姉; 兄 > 甥†, 姪; 甥 > 又甥
  旧民法       –
  応急措置法   姉 1
  昭和23年     姉 1/2, 姪 1/4, 又甥 1/4
  昭和56年     姉 1/2, 姪 1/2

// Who represents a dead child.
故+妻 > 子, 亡子†; 亡子 > 孫1, 孫2
  旧民法       子 1/2, 孫1 1/4, 孫2 1/4
  応急措置法   妻 1/3, 子 1/3, 孫1 1/6, 孫2 1/6
  昭和23年     妻 1/3, 子 1/3, 孫1 1/6, 孫2 1/6
  昭和56年     妻 1/2, 子 1/4, 孫1 1/8, 孫2 1/8

// A non-marital child.
故+妻 > 子; 故・女 > 外
  旧民法       子 2/3, 外 1/3
  応急措置法   妻 1/3, 子 4/9, 外 2/9
  昭和23年     妻 1/3, 子 4/9, 外 2/9
  昭和56年     妻 1/2, 子 1/3, 外 1/6
  2013-9-5     妻 1/2, 子 1/4, 外 1/4

// 廃除.
故 > 子1[廃], 子2; 子1 > 孫
  旧民法       子2 1/2, 孫 1/2
  応急措置法   子2 1/2, 孫 1/2
  昭和23年     子2 1/2, 孫 1/2
  昭和56年     子2 1/2, 孫 1/2

// A grandchild who is the decedent's adopted child too.
故 > 子, 亡子†; 亡子 > 孫; 故 > 孫(養)
  旧民法       子 1/3, 孫 2/3
  応急措置法   子 1/3, 孫 2/3
  昭和23年     子 1/3, 孫 2/3
  昭和56年     子 1/3, 孫 2/3

// A child adopted by somebody else.
故 > 子; 養父 > 子(養)
  旧民法       子 1
  応急措置法   子 1
  昭和23年     子 1
  昭和56年     子 1

// A special adoption by a couple.
故×母 > 子; 養父+養母 > 子(特2000-4-1)
  1995-1-1     子 1
  2010-1-1     –

// The natural family comes back when the adoption ends.
故×母 > 子; 養父+養母 > 子(特2000-4-1 離2005-4-1)
  2005-3-31    –
  2005-4-1     子 1

// A special adoption by the mother's husband: she dies.
父×故(1990-4-1) > 子; 夫+故(1992-4-1); 夫 > 子(特2000-4-1)
  2010-1-1     夫 1/2, 子 1/2

// The same: the natural father dies.
故×母(1990-4-1) > 子; 夫+母(1992-4-1); 夫 > 子(特2000-4-1)
  2010-1-1     –

// A house head with a successor.
故[戸]+妻 > 長男, 二男; 家督 長男
  旧民法       長男 1

// A house head without one. 附則25条2項 gives him the law of 1948.
故[戸]+妻 > 長男, 二男
  旧民法       妻 ?, 長男 ?, 二男 ?
  1940-3-1 新法  妻 1/3, 長男 1/3, 二男 1/3
  応急措置法   妻 1/3, 長男 1/3, 二男 1/3
  昭和23年     妻 1/3, 長男 1/3, 二男 1/3
  昭和56年     妻 1/2, 長男 1/4, 二男 1/4

// A house head who had retired: first the headship, then what he left at death.
故[戸][隠1930-4-1]+妻 > 長男, 二男; 家督 長男
  1940-1-1     長男 1
  1940-1-1 死  長男 1/2, 二男 1/2
  1950-1-1     長男 1
  1950-1-1 死  妻 1/3, 長男 1/3, 二男 1/3

// 入夫婚姻.
夫+故[戸][入1921-4-1]; 家督 夫
  1940-1-1     夫 1

// 継子.
故+後妻 > 子; 後妻 > 連子; 故≈継 連子(後妻)
  旧民法       子 1/2, 連子 1/2
  応急措置法   後妻 1/3, 子 2/3
  昭和23年     後妻 1/3, 子 2/3
  昭和56年     後妻 1/2, 子 1/2

// 家附の継子.
故+後妻 > 子; 後妻 > 連子; 故≈家 連子(後妻)
  旧民法       子 1/2, 連子 1/2
  応急措置法   後妻 1/3, 子 2/3
  昭和23年     後妻 1/3, 子 1/3, 連子 1/3
  昭和56年     後妻 1/2, 子 1/4, 連子 1/4

// 嫡母庶子.
夫+故 > 子; 夫・女 > 庶子; 故≈嫡 庶子(夫)
  旧民法       子 2/3, 庶子 1/3
  応急措置法   夫 1/3, 子 2/3
  昭和23年     夫 1/3, 子 2/3
  昭和56年     夫 1/2, 子 1/2
`;

const CASES = `
// Deaths on one day.
2020-1-1 | 故+妻 > 子1†同, 子2; 子1 > 孫                   | 妻 ?, 子1 ?, 子2 ?, 孫 ?
2020-1-1 | 故+妻 > 子1†同[推], 子2; 子1 > 孫               | 妻 1/2, 子2 1/4, 孫 1/4
2020-1-1 | 故+妻†同 > 子                                   | 妻 ?, 子 ?
2020-1-1 | 父†+母† > 故, 弟†同; 故 > 子                    | 子 1, 弟 ?
2020-1-1 | 父†+母† > 故, 兄†同, 姉; 兄 > 甥                | 兄 ?, 姉 ?, 甥 ?
1975-1-1 | 父†+母† > 故, 兄†, 姉; 兄 > 甥†同; 甥 > 又甥      | 姉 ?, 甥 ?, 又甥 ?
1975-1-1 | 父†+母† > 故, 兄†, 姉; 兄 > 甥†同[推]; 甥 > 又甥  | 姉 1/2, 又甥 1/2
1975-1-1 | 父†+母† > 故, 兄†, 姉; 兄 > 甥†; 甥 > 又甥†同; 又甥 > 玄甥 | 姉 ?, 又甥 ?, 玄甥 ?

// Who was there before an adoption does not follow the adoptee, unless another line leads to the decedent.
2010-1-1 | 故 > 養子†(養1990-1-1); 養子 > 前子*1985-1-1, 後子*1990-1-1 | 後子 1 | 前子: out.bornBeforeAdoption
2010-1-1 | 故 > 子, 娘†, 婿†(養1990-1-1); 婿+娘 > 孫*1985-1-1 | 子 1/3, 孫 2/3
2010-1-1 | 故 > 養子†(養1998-4-1); 養子 > 孫*1985-2-10(養2003-4-1) | 孫 1
2010-1-1 | 故 > 養子†(養1990-1-1 離2000-1-1); 養子 > 孫*1995-1-1 | – | 養子: out.adoptionEnded, 孫: out.fathersAdoptionEnded
2010-1-1 | 父†+母† > 故, 兄†(養1990-1-1); 兄 > 前甥*1985-1-1, 後甥*1995-1-1 | 後甥 1
2010-1-1 | 父†+母† > 故; 父 > 兄†; 母 > 兄(養1990-1-1); 兄 > 甥*1985-1-1 | 甥 1

// As long as a person is undecided who would change the result, nobody's share is certain.
2000-1-1 | 父†+母† > 故, 弟; 故 > 養子†(養1950-1-1); 養子 > 孫 | 孫 ?, 弟 ? | 孫: check.adoptionDates, 弟: check.undecidedInStage
2000-1-1 | 故 > 子, 養子†(養); 養子 > 孫                   | 子 ?, 孫 ?
2000-1-1 | 父†+母† > 故, 兄†(養1950-1-1); 兄 > 甥; 故 > 子 | 子 1, 甥 ?
2010-1-1 | 故×母(1990-4-1) > 子1, 子2; 夫+母(1992-4-1); 夫 > 子1(特) | 子1 ?, 子2 ?

2010-1-1 | 父†+母† > 故, 弟; 故 > 養子†(養1998-4-1); 養子 > 孫*1985-2-10(養) | 弟 ?, 孫 ?
2010-1-1 | 父†+母† > 故, 兄; 故+妻 > 子; 兄 > 子(特2000-4-1) | 兄 ?, 妻 ?, 子 ? | 子: check.specialAdoption
2000-1-1 | 故 > 長男†, 娘†, 婿†(養); 婿+娘 > 孫1, 孫2*1980-1-1; 長男 > 孫1(養1970-1-1 離1975-1-1) | 孫1 ?, 孫2 ?

// Of somebody who inherits all the same nothing is doubtful: 婿養子 often lack a date.
2000-1-1 | 父†+母† > 故, 夫†(養); 夫+故 > 子1, 子2*1960-1-1; 子1 > 孫 | 子1 1/2, 子2 1/2 | 孫: out.notRepresented
2000-1-1 | 故 > 子†, 二男; 子 > 娘†, 婿†(養); 婿+娘 > 孫       | 二男 1/2, 孫 1/2
2000-1-1 | 故 > 子†, 二男; 子 > 婿†(養), 娘†; 婿+娘 > 孫       | 二男 1/2, 孫 1/2

// Who stands below both a daughter and her 婿養子 represents both, whoever of them was entered first.
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養1950-1-1), 弟; 婿+娘 > 孫*1960-1-1 | 弟 1/3, 孫 2/3
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養1950-1-1); 婿+娘 > 孫*1960-1-1; 婿・女 > 別*1962-1-1 | 孫 5/6, 別 1/6
2000-1-1 | 故 > 父†; 父 > 婿†(養1950-1-1), 娘†; 婿+娘 > 孫*1960-1-1; 婿・女 > 別*1962-1-1 | 孫 5/6, 別 1/6
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養); 娘 > 姉*1959-1-1; 婿+娘 > 孫 | 姉 ?, 孫 ?
1960-1-1 | 父†+母† > 故, 妻†(養1930-1-1); 故+妻 > 子*1920-1-1†同 | 子 ?
1940-1-1 | 父†+母† > 故[戸], 夫†(養); 夫+故 > 子1, 子2; 家督 子1 | 子1 1

// An adoption that had ended takes away only what it had given.
2000-1-1 | 故 > 子†; 子 > 孫; 故 > 孫(養1960-1-1 離1970-1-1) | 孫 1
2000-1-1 | 父†+母† > 故, 弟; 故 > 弟(養1960-1-1 離1970-1-1) | 弟 1
2000-1-1 | 父†+母† > 故, 兄, 弟(養1970-1-1 離1990-1-1)     | 兄 1 | 弟: out.siblingAdoptionEnded
2000-1-1 | 父†+母† > 故, 兄†, 弟(養1970-1-1 離1990-1-1); 兄 > 弟 | 弟 1
1950-1-1 | 故[戸][隠1930-4-1] > 長男(養1920-1-1 離1945-1-1); 家督 長男 | 長男 1
1950-1-1 死 | 故[戸][隠1930-4-1]×妻(1940-1-1) > 長男; 家督 長男 | 長男 1

// Adoptions that begin after the death come too late, and so do people who are born years after it.
2000-1-1 | 養父 > 故(養2000-1-2); 父†+母† > 故, 兄; 養父 > 妹(養2001-1-1) | 兄 1 | 養父: out.adoptionLater, 妹: out.siblingAdoptionLater
2000-1-1 | 父+母 > 故; 故 > 子[廃]; 子 > 孫*2005-1-1       | 父 1/2, 母 1/2
2000-1-1 | 父+母 > 故; 故 > 子*2000-10-27                  | 子 1
2000-1-1 | 父+母 > 故; 故 > 子*2000-10-28                  | 父 1/2, 母 1/2

// Ascendants: the nearest generation, however tangled the family.
2000-1-1 | 父†+母† > 故; 祖父+祖母 > 父; 外祖父†+外祖母 > 母 | 祖父 1/3, 祖母 1/3, 外祖母 1/3
2000-1-1 | 父+母† > 故; 外祖父 > 母                        | 父 1
2000-1-1 | 父†+母 > 故; 祖父 > 父; 祖父 > 故(養)           | 母 1/2, 祖父 1/2
2000-1-1 | 祖父 > 父; 父 > 祖父, 故                        | 父 1

// Two capacities: both shares, but a spouse takes only the spouse's.
2000-1-1 | 父†+母† > 故, 兄†, 妹; 兄 > 甥; 父+母 > 甥(養1980-1-1) | 甥 2/3, 妹 1/3
2000-1-1 | 父†+母† > 妻, 妹, 故(養1980-1-1); 故+妻          | 妻 3/4, 妹 1/4

// Every generation weighs its own children.
2013-9-4 | 故+妻 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2 | 妻 1/2, 子 1/4, 孫1 1/6, 孫2 1/12
2013-9-5 | 故+妻 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2 | 妻 1/2, 子 1/4, 孫1 1/8, 孫2 1/8
2000-1-1 | 父†+母† > 故, 兄, 姉†; 父+後妻 > 弟; 故+妻; 姉 > 甥, 姪 | 妻 3/4, 兄 1/10, 弟 1/20, 甥 1/20, 姪 1/20

// Odds and ends.
2020-1-1 | 故[不明] > 子(否)                               | –
2000-1-1 | 父†+母† > 故, 兄[廃]                            | 兄 1
1940-1-1 | 父+母 > 故; 故+妻[廃]                           | 父 1/2, 母 1/2
1944-5-1 | 故~先妻†; 故~妻                                 | 妻 1
`;

test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const { relations, decedentId, options, heirs, reasons } = inheritanceCase(line);
  const rows = buildForm2Rows(relations, decedentId, 1, options);
  expect(heirsIn(rows)).toEqual(heirs);
  expect(reasonsIn(rows, Object.keys(reasons))).toEqual(reasons);
});

describe.each(readFamilies(FAMILIES))("$family", ({ results }) => {
  test.each(results)("%s: %s", (when, heirs, family) => {
    const { relations, decedentId, options } = inheritance(when, family);
    expect(heirsIn(buildForm2Rows(relations, decedentId, 1, options))).toEqual(readHeirs(heirs));
  });
});

function readFamilies(text: string) {
  const blocks = text.trim().split(/\n\n+/);
  return blocks.map((block) => {
    const [family = "", ...lines] = block.split("\n").filter((line) => !line.startsWith("//"));
    const results = lines.flatMap((line) => {
      const [when = "", heirs = ""] = line.trim().split(/ {2,}/);
      return (LAWS[when] ?? [when]).map((day) => [day, heirs, family] as const);
    });
    return { family, results };
  });
}
