/*
 * Checks how marriage and divorce are read from the rows that two spouses' cards hold about each
 * other. Most cases build a family, ask one question about a given day and compare the answer.
 * Days are numbers such as 19700101, with Infinity for an unknown one, so an event has happened
 * when its number is finite and not above the day asked about. The later tests build on this to
 * find who was still a spouse when a person died, where a 前 row without a divorce date leaves open
 * whether death or divorce ended the marriage.
 */
import { expect, test } from "vitest";
import {
  currentSpouseRow,
  dayOfDivorce,
  formatSpouseSummary,
  isDivorcedAt,
  lacksDivorceDateBetween,
  marriageStatus,
  remarriageBetween,
  spousesAt,
} from "./marriages";
import type { SpouseEntry } from "./model";
import { newRow } from "./rows";
import { type Family, family } from "./testing/family";

/** 太郎 and 花子 with what each card says. */
function couple(onHis: Partial<SpouseEntry>, onHers: Partial<SpouseEntry> = {}) {
  // Date sharing is off by default on both rows, so that a date given for one card is a statement
  // of that card alone; a case can still override it.
  return family({
    太郎: { spouse: ["花子", { dateSyncEnabled: false, ...onHis }] },
    花子: { spouse: ["太郎", { dateSyncEnabled: false, ...onHers }] },
  });
}

const UNKNOWN = Infinity;

// The day of the divorce counts as divorced: 昭和45年1月1日 is 19700101 and passes, 昭和45年1月2日 is
// 19700102 and does not. A year alone gives no usable date, and 前 without a date proves nothing.
test.each<[string, Partial<SpouseEntry>, Partial<SpouseEntry>, number, boolean]>([
  ["before", { divorceDate: "昭和40年3月1日" }, {}, 19700101, true],
  ["on the day", { divorceDate: "昭和45年1月1日" }, {}, 19700101, true],
  ["later", { divorceDate: "昭和45年1月2日" }, {}, 19700101, false],
  ["on the other card", {}, { divorceDate: "昭和40年3月1日" }, 19700101, true],
  ["the earlier of two dates", { divorceDate: "昭和50年1月1日" }, { divorceDate: "昭和40年1月1日" }, 19700101, true],
  ["on an unknown day", { divorceDate: "昭和40年3月1日" }, {}, UNKNOWN, true],
  ["never, though 前", { status: "former" }, { status: "former" }, 19700101, false],
  ["never, on an unknown day", { status: "former" }, {}, UNKNOWN, false],
  ["no real date", { divorceDate: "昭和40年" }, {}, 19700101, false],
])("divorced %s", (_, onHis, onHers, day, expected) => {
  const relations = couple(onHis, onHers);
  expect(isDivorcedAt(relations, "太郎", "花子", day)).toBe(expected);
  // The answer must not depend on whose ID is passed first.
  expect(isDivorcedAt(relations, "花子", "太郎", day)).toBe(expected);
});

test("a divorce is judged on the day of each estate, not once for all", () => {
  const relations = couple({ divorceDate: "昭和15年1月1日" });
  // The divorce, 19400101, lies between the two days, so the same couple gives both answers.
  const [retired, died] = [19300101, 19500101];
  expect(isDivorcedAt(relations, "太郎", "花子", retired)).toBe(false);
  expect(isDivorcedAt(relations, "太郎", "花子", died)).toBe(true);
});

test("former on one card is former for both; a former spouse without a date may be widowed", () => {
  const relations = couple({ status: "current" }, { status: "former" });
  expect(marriageStatus(relations, "太郎", "花子")).toBe("former");
  expect(dayOfDivorce(relations, "太郎", "花子")).toBe(UNKNOWN);
  expect(lacksDivorceDateBetween(relations, "太郎", "花子")).toBe(true);

  const divorced = couple({ status: "former", divorceDate: "昭和40年3月1日" });
  expect(lacksDivorceDateBetween(divorced, "太郎", "花子")).toBe(false);
  expect(marriageStatus(divorced, "太郎", "他人")).toBe("");
});

// The earliest divorce is set against the latest marriage, whichever card holds them, and the
// marriage must be strictly later: with both on 昭和40年1月1日 there is no remarriage.
test.each<[string, Partial<SpouseEntry>, Partial<SpouseEntry>, object | undefined]>([
  [
    "dates on two cards",
    { marriageDate: "昭和30年1月1日", divorceDate: "昭和40年1月1日" },
    { marriageDate: "昭和45年1月1日" },
    { divorceText: "昭和40年1月1日", marriageText: "昭和45年1月1日" },
  ],
  ["no later marriage", { marriageDate: "昭和40年1月1日", divorceDate: "昭和40年1月1日" }, {}, undefined],
  ["no divorce", { marriageDate: "昭和30年1月1日" }, { marriageDate: "昭和45年1月1日" }, undefined],
])("married again after the divorce: %s", (_, onHis, onHers, expected) => {
  expect(remarriageBetween(couple(onHis, onHers), "太郎", "花子")).toEqual(expected);
});

const former = { status: "former" } as const;

// All cases ask about 19440101. A 現 row shuts out the others if that spouse had not died before
// and the marriage is not dated later. 先妻, dead in 昭和5年, and 後妻, married in 昭和22年, fail this, so
// everybody not divorced stays, in row order.
test.each<[string, Family, readonly string[]]>([
  ["the only one, though 前", { 故人: { spouse: ["妻", former] } }, ["妻"]],
  ["nobody after a divorce", { 故人: { spouse: ["妻", { divorceDate: "昭和10年1月1日" }] } }, []],
  ["the current one alone", { 故人: { spouses: [["先妻", former], "後妻"] } }, ["後妻"]],
  [
    "the second wife, who married again after his death, beside the first",
    { 故人: { spouses: ["先妻", ["後妻", former]] }, 先妻: { death: "昭和5年1月1日" } },
    ["先妻", "後妻"],
  ],
  [
    "the one who is 現 on his own card, whatever hers says",
    { 故人: { spouses: [["先妻", former], "後妻"] }, 後妻: { spouse: ["故人", former] } },
    ["後妻"],
  ],
  [
    "all of them, when the current one came later",
    {
      故人: {
        spouses: [
          ["後妻", { marriageDate: "昭和22年1月1日" }],
          ["先妻", former],
        ],
      },
    },
    ["後妻", "先妻"],
  ],
  ["both, when two are 現", { 故人: { spouses: ["先妻", "後妻"] } }, ["先妻", "後妻"]],
])("the spouses of a person who died: %s", (_, members, expected) => {
  expect(spousesAt(family(members), "故人", 19440101)).toEqual(expected);
});

// 故人 died on 昭和19年1月1日.
test.each([
  ["昭和19年1月1日", ["後妻"]],
  ["昭和20年", ["後妻"]],
  ["昭和19年", ["先妻", "後妻"]],
  ["不明", ["先妻", "後妻"]],
])("the current one keeps out the former one unless she may have died before him: %s", (death, expected) => {
  // Dying on the same day still counts as having outlived him, so 後妻 stands alone; a bare 昭和19年
  // does not settle it, and 先妻 comes back.
  const relations = family({ 故人: { spouses: [["先妻", former], "後妻"] }, 後妻: { death } });
  expect(spousesAt(relations, "故人", 19440101)).toEqual(expected);
});

// The wife is 前, without a divorce date, and married again on 昭和20年4月1日.
test.each([
  ["昭和19年", UNKNOWN, ["妻"]],
  ["昭和20年", UNKNOWN, ["妻"]],
  ["昭和21年", UNKNOWN, []],
  ["", UNKNOWN, []],
  ["昭和20年3月31日", 19450331, ["妻"]],
  ["昭和20年4月1日", 19450401, []],
])(
  "a former wife is another's by the husband's death on %j if she had certainly married him before",
  (death, day, expected) => {
    // The new marriage counts from its own day: at 19450331 妻 is still his, at 19450401 she is
    // not. With an unknown day the earliest day that the death text allows is used, so 昭和20年 may
    // precede the wedding and keeps her, but 昭和21年 cannot.
    const relations = family({
      故人: { death, spouse: ["妻", former] },
      妻: { spouses: [["夫", { marriageDate: "昭和20年4月1日" }]] },
    });
    expect(spousesAt(relations, "故人", day)).toEqual(expected);
  },
);

test("a marriage without a person is neither the current one nor in the summary", () => {
  const unknown = newRow("spouseEntries", { personId: "", memo: "除籍" });
  // The memo does not make this row a spouse: currentSpouseRow needs a person ID, and the summary
  // needs a name.
  expect(currentSpouseRow([unknown])).toBeUndefined();
  const row = (name: string, status: SpouseEntry["status"]) =>
    newRow("spouseEntries", { personId: name, name, status });
  const rows = [row("春子", "former"), unknown, row("花子", "current"), row("夏子", "former")];
  expect(currentSpouseRow(rows)?.personId).toBe("花子");
  expect(formatSpouseSummary(rows)).toBe("現：花子 / 前：春子、夏子");
  expect(formatSpouseSummary([unknown])).toBe("");
});
