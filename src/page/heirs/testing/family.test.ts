/*
 * Checks the notation that the inheritance tests rely on: slips must throw rather than quietly
 * describe another family, and one dense line must yield the expected cards.
 */
import { expect, test } from "vitest";
import { inheritance, inheritanceCase } from "./family";

// In the last case 妻 stands right in one couple and left in the other, which would make her both
// woman and man.
test.each([
  ["an unknown sign", "2020-1-1", "故[謎] > 子"],
  ["an unknown status", "2020-1-1", "故 > 子(実)"],
  ["an unknown tie", "2020-1-1", "故=妻"],
  ["a comma between families", "2020-1-1", "故+妻, 子 > 孫"],
  ["no decedent", "2020-1-1", "父 > 子"],
  ["no day", "死", "故 > 子"],
  ["an unknown mark after the day", "2020-1-1 生", "故 > 子"],
  ["somebody who is man and woman", "2020-1-1", "故+妻; 妻+夫"],
])("%s is an error", (_, when, family) => expect(() => inheritance(when, family)).toThrow());

// In turn: no heirs column, an heir without a share, a share that is no number, a reason without
// its colon.
test.each([
  "2020-1-1 | 故 > 子",
  "2020-1-1 | 故 > 子 | 子",
  "2020-1-1 | 故 > 子 | 子 半分",
  "2020-1-1 | 故 > 子 | – | 子 heir.child",
])("%s is an error", (line) => expect(() => inheritanceCase(line)).toThrow());

test("a line gives the cards that the editor would have saved", () => {
  // 故 stands right of the tie and is therefore a woman. She is mentioned second, hence L0002.
  const { relations, decedentId, id, options } = inheritance(
    "1940-1-1 死 新法",
    "夫†後×故[戸][隠1930-4-1] > 子[廃]*1910-2-3, 娘†同[推](養1920-1-1 離1921-1-1); 夫・女 > 庶子; 家督 子",
  );
  expect(options).toEqual({ estateBasis: "death", newLawFor: new Set([decedentId]) });
  expect([...relations.persons].map((person) => person.name)).toEqual(["夫", "故", "子", "娘", "女", "庶子"]);
  // The divorce has no date in the line, so it is set thirty years before the day: 1940 becomes
  // 1910, 明治43年.
  expect(relations.person(decedentId)).toMatchObject({
    id: "L0002",
    sex: "女",
    isDecedent: true,
    data: { death: "昭和15年1月1日", oldLawKoshu: "1", retirement: "昭和5年4月1日", retirementEnabled: "1" },
    spouseEntries: [{ personId: id("夫"), status: "former", divorceDate: "明治43年1月1日" }],
  });
  // 死 after the day puts "death" into the key of the 廃除.
  expect(relations.person(id("子"))?.data).toMatchObject({
    birth: "明治43年2月3日",
    disinheritanceScoped: '{"L0002|death":"1"}',
    oldLawFromLedgerId: "L0002",
  });
  expect(relations.person(id("娘"))).toMatchObject({
    data: { death: "昭和15年1月1日", sameDeathScoped: '{"19400101":"1"}' },
    parents: [
      { relation: "養父（普通）", adoptionDate: "大正9年1月1日", dissolutionDate: "大正10年1月1日" },
      { relation: "養母（普通）" },
    ],
  });
  expect(relations.person(id("庶子"))?.parents.map((row) => row.relation)).toEqual(["父（認知あり）", "母（非嫡出）"]);
});
