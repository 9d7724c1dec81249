/*
 * Checks on which days isHouseHeadOn holds for cards that have only a mark, days of leaving and
 * the person from whom the headship came. The table asks about the same five days for each family,
 * and the last test follows one headship to a husband and back.
 */
import { expect, test } from "vitest";
import { type Family, family } from "../../persons/testing/family";
import { isHouseHeadOn } from "./house-head";

/**
 * The switch, the kind and a giver are needed together, or receivedSelection returns the empty
 * selection.
 */
const from = (giver: string) => ({
  oldLawReceiveEnabled: "1",
  oldLawReceiveType: "katoku",
  oldLawFromLedgerId: giver,
});
const marked = { oldLawKoshu: "1" };
/**
 * Days are numbers made of year, month and day. `day` is the same as `date` below, and its two
 * neighbours show on which side of a change the day itself falls.
 */
const [earlier, dayBefore, day, dayAfter] = [19100101, 19200304, 19200305, 19200306];
const date = "大正9年3月5日";

// The last column lists the days on which the person was house head. Infinity stands for an
// unknown day: whoever was house head at any time passes there, even after he retired.
test.each<[string, Family, number[]]>([
  ["a person without any sign of it", { 人: {} }, []],
  ["a marked house head", { 人: { data: marked } }, [earlier, dayBefore, day, dayAfter, Infinity]],
  ["who retired", { 人: { data: { ...marked, retirement: date } } }, [earlier, dayBefore, Infinity]],
  [
    "whose 隠居 has no date",
    { 人: { data: { ...marked, retirementEnabled: "1" } } },
    [earlier, dayBefore, day, dayAfter, Infinity],
  ],
  [
    "a woman who left it by 入夫婚姻",
    { 人: { sex: "女", data: { ...marked, nyufuMarriage: date } } },
    [earlier, dayBefore, Infinity],
  ],
  [
    "a woman whose husband did not become house head",
    { 人: { sex: "女", data: { ...marked, nyufuMarriage: date, nyufuMarriageKeepHouseHead: "1" } } },
    [earlier, dayBefore, day, dayAfter, Infinity],
  ],
  [
    "a husband, known by his 入夫の離婚, whatever his sex",
    { 人: { sex: "女", data: { ...marked, nyufuMarriage: "明治42年1月1日", nyufuDivorce: date } } },
    [earlier, dayBefore, Infinity],
  ],
  [
    "a son who received it when his father died",
    { 人: { data: from("父") }, 父: { data: marked, death: date } },
    [day, dayAfter, Infinity],
  ],
  [
    "a marked one too is house head only since then",
    { 人: { data: { ...marked, ...from("父") } }, 父: { data: marked, death: date } },
    [day, dayAfter, Infinity],
  ],
  [
    "a son who retired the day after",
    { 人: { data: { ...from("父"), retirement: "大正9年3月6日" } }, 父: { data: marked, death: date } },
    [day, Infinity],
  ],
  [
    "nobody receives it from a father who had retired before he died",
    { 人: { data: from("父") }, 父: { data: { ...marked, retirement: "大正9年3月6日" }, death: "昭和5年1月1日" } },
    [dayAfter, Infinity],
  ],
  ["nobody before his birth", { 人: { birth: date, data: marked } }, [day, dayAfter, Infinity]],
  ["somebody who received it from a person not on the chart", { 人: { data: from("父") } }, [Infinity]],
  ["or from himself", { 人: { data: from("人"), death: date } }, [Infinity]],
  [
    "what the giver did before he was house head himself does not count",
    {
      人: { data: from("父") },
      父: { sex: "女", death: date, data: { ...from("祖父"), retirement: "明治40年1月1日" } },
      祖父: { death: "明治43年1月1日" },
    },
    [day, dayAfter, Infinity],
  ],
])("%s", (_, members, expected) => {
  const relations = family(members);
  const days = [earlier, dayBefore, day, dayAfter, Infinity];
  // The filter keeps the order of `days`, so the expected days have to be ascending too.
  expect(days.filter((reference) => isHouseHeadOn(relations, "人", reference))).toEqual(expected);
});

test("the headship goes to the husband by 入夫婚姻 and comes back by the divorce, for good", () => {
  // Each names the other as giver, so the search for the days of receiving goes round in a circle
  // and ends only because it remembers whom it has met.
  const relations = family({
    妻: { sex: "女", death: "昭和15年1月1日", data: { ...marked, ...from("夫"), nyufuMarriage: "大正9年3月5日" } },
    夫: { sex: "男", data: { ...from("妻"), nyufuMarriage: "大正9年3月5日", nyufuDivorce: "大正14年1月1日" } },
  });
  const heads = [19200304, 19200305, 19241231, 19250101, 19400101].map((reference) =>
    ["妻", "夫"].filter((id) => isHouseHeadOn(relations, id, reference)).join("+"),
  );
  // The day of a change belongs to the one who receives: on 19200305 the husband alone, on
  // 19250101 the wife alone. Two heads at once would show as 妻+夫.
  expect(heads).toEqual(["妻", "夫", "夫", "妻", "妻"]);
});
