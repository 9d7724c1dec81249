/*
 * Pins the exact points of the lines in small charts, from couples and single parents to lines
 * that have to pass other cards or the gap between two sheets. Each case gives a family, the
 * places of its cards and what is stored as moved; `drawn` opens that as the current document and
 * reads back the course of each line by its key. Cards are 210 × 82 px, so one at (100, 100) ends
 * at x 310 and y 182 with its middle at (205, 141), and the expected numbers follow from such
 * edges. Cases compared with toMatchObject check only the keys they list.
 */
import { describe, expect, test } from "vitest";
import type { RelationshipLayout } from "../document/types";
import type { Family } from "../persons/testing/family";
import { courses, openFamily, type Places } from "./testing/lines";

/**
 * `trunks` is keyed by couple, as in bundle:A+B, and holds a distance from the trunk's usual
 * place. `lines` is keyed by marriage, by line part or by a single parent's bracket, and a case
 * names only the fields that it moves.
 */
interface Shifts {
  readonly trunks?: Readonly<Record<string, number>>;
  readonly lines?: Readonly<Record<string, Partial<RelationshipLayout["relationshipLineOffsets"][string]>>>;
}

/** What each line says about itself, in a chart where all of it is stored in whole numbers. */
function drawn(members: Family, places: Places, { trunks = {}, lines = {} }: Shifts = {}) {
  // A stored record has all five fields, so those that a case leaves out are filled with 0, which
  // shiftFrom reads as not moved.
  const none = { dx: 0, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 };
  const records = Object.entries(lines).map(([key, record]) => [key, { ...none, ...record }] as const);
  // The layout given here replaces that of the family's document as a whole, so nothing moved in
  // an earlier case carries over. Opening has to come before `courses`, which reads the lines of
  // the document that is open.
  openFamily(members, places, {
    relationshipLayout: {
      bundleHorizontalOffsets: trunks,
      relationshipLineOffsets: Object.fromEntries(records),
    },
  });
  return courses();
}

describe("a couple at (100, 100) and (100, 300)", () => {
  // The cards leave the space from y 182 to 300 between them. Its middle, 241, is where the stem
  // leaves the marriage.
  const couple: Places = { A: [100, 100], B: [100, 300] };
  // The marriage stands with A only, but both parents list the children; that is what makes them
  // children of the couple.
  const withChildren = (...children: readonly string[]): Family => ({ A: { spouse: "B", children }, B: { children } });

  // The primary line runs through the middle of the cards, 205, with the secondary at 210, or at
  // 212 for a former marriage. The trunk stands 20 px before the children, 500 - 20 = 480, and a
  // leaf stops 4 px short of its card, at 496. A leaf moved by 100 gets only half the card's
  // height, 41, so 341 becomes 382. Its gap may take 16 of the 20 px between trunk and card, since
  // LEAST_SEGMENT keeps 4, and so it ends at 484.
  test.each<readonly [string, Family, Places, Shifts, Readonly<Record<string, string>>]>([
    [
      "two lines from card to card",
      withChildren(),
      {},
      {},
      { "marriage:A↔B:primary": "205 182 → 205 300", "marriage:A↔B:secondary": "210 182 → 210 300" },
    ],
    [
      "a former marriage is wider",
      { A: { spouse: ["B", { status: "former" }] } },
      {},
      {},
      { "marriage:A↔B:secondary": "212 182 → 212 300" },
    ],
    [
      "side by side the line runs upward between them",
      withChildren(),
      { B: [400, 100] },
      {},
      { "marriage:A↔B:primary": "355 182 → 355 100" },
    ],
    [
      "stem, trunk and leaves",
      withChildren("C", "D"),
      { C: [500, 150], D: [500, 300] },
      {},
      {
        "bundle:A+B:stem": "210 241 → 480 241",
        "bundle:A+B:trunk": "480 191 → 480 341",
        "bundle:A+B:child:C": "480 191 → 496 191",
        "bundle:A+B:child:D": "480 341 → 496 341",
      },
    ],
    [
      "a trunk below the stem reaches up to it",
      withChildren("C", "D"),
      { C: [500, 400], D: [500, 550] },
      {},
      { "bundle:A+B:trunk": "480 241 → 480 591" },
    ],
    [
      "a moved marriage takes its stem along, and the stem ends at a moved trunk",
      withChildren("C", "D"),
      { C: [500, 150], D: [500, 300] },
      { trunks: { "bundle:A+B": -30 }, lines: { "marriage:A↔B": { dx: 40 } } },
      { "marriage:A↔B:primary": "245 182 → 245 300", "bundle:A+B:stem": "250 241 → 450 241" },
    ],
    [
      "a leaf stays at its card and the trunk reaches it, and however wide the gap is, some of it is left",
      withChildren("C", "D"),
      { C: [500, 150], D: [500, 300] },
      { lines: { "bundle:A+B:child:D": { dy: 100, gapEnd: 100 } } },
      { "bundle:A+B:child:D": "480 382 → 484 382", "bundle:A+B:trunk": "480 191 → 480 382" },
    ],
    [
      "an only child hangs on one straight line",
      withChildren("C"),
      { C: [500, 200] },
      {},
      {
        "bundle:A+B:single-stem": "210 241 → 480 241",
        "bundle:A+B:single-trunk": "480 241 → 480 241",
        "bundle:A+B:child:C": "480 241 → 496 241",
      },
    ],
    [
      "an only child's stem moves along the marriage, and the leaf with it while it meets the card",
      withChildren("C"),
      { C: [500, 200] },
      { lines: { "bundle:A+B:single-stem": { dy: -40 } } },
      { "bundle:A+B:single-stem": "210 201 → 480 201", "bundle:A+B:child:C": "480 201 → 496 201" },
    ],
    [
      "but not to the ends of the marriage",
      withChildren("C"),
      { C: [500, 200] },
      { lines: { "bundle:A+B:single-stem": { dy: -70 } } },
      {
        "bundle:A+B:single-stem": "210 188 → 480 188",
        "bundle:A+B:single-trunk": "480 188 → 480 241",
        "bundle:A+B:child:C": "480 241 → 496 241",
      },
    ],
    [
      "nor does the stem of several children, and a moved trunk stops beside the parents",
      withChildren("C", "D"),
      { C: [500, 150], D: [500, 300] },
      { trunks: { "bundle:A+B": -200 }, lines: { "bundle:A+B:stem": { dy: 90 } } },
      { "bundle:A+B:stem": "210 294 → 320 294", "bundle:A+B:trunk": "320 191 → 320 341" },
    ],
  ])("%s", (_, members, places, shifts, expected) => {
    // The places of a case come last, so that it can also put B elsewhere. The stem keeps 6 px
    // from the parents' cards: moved by -70 it stops at 188, not 171, and moved by 90 at 294, not
    // 331. As 188 misses the card of C, which begins at 200, the leaf stays at 241 and the trunk
    // bridges the difference. A trunk moved by -200 stops at 320, 10 px beside the parents.
    expect(drawn(members, { ...couple, ...places }, shifts)).toMatchObject(expected);
  });

  test("an only child's leaf that starts near the edge of the card cannot leave it", () => {
    // The stem takes the leaf to 201, just inside the card that begins at 200. Another -30 would
    // give 171, so the leaf stops at the card's top edge.
    const lines = { "bundle:A+B:single-stem": { dy: -40 }, "bundle:A+B:child:C": { dy: -30 } };
    expect(drawn(withChildren("C"), { ...couple, C: [500, 200] }, { lines })["bundle:A+B:child:C"]).toBe(
      "480 200 → 496 200",
    );
  });
});

describe("a single parent at (100, 100)", () => {
  // A bend moves by `elbowDx`, stored either under this key for the children of P together or
  // under the key of one parent-child line.
  const bracket = "single-parent-bracket:P";
  // Where the parent's middle, 141, meets the child's card, the line is straight, even off the
  // child's own middle. Otherwise it bends halfway between the cards, (310 + 500) / 2 = 405, and a
  // moved bend stops 24 px before a card, at 476 instead of 505. Cards 30 px apart lack that room,
  // so their bend stays at 325. With such near cards the child's gap is settled first, 4 + 10 =
  // 14; of the 64 wanted at the parent 30 - 14 - 4 = 12 remain, and the line runs from 322 to 326.
  test.each<readonly [string, Places, Shifts["lines"], readonly string[]]>([
    ["a child beside the parent", { C: [500, 120] }, {}, ["314 141 → 496 141"]],
    ["a child further down", { C: [500, 300] }, {}, ["314 141 → 405 141 → 405 341 → 496 341"]],
    [
      "two children share a bend, which keeps 24 px from the cards",
      { C: [500, 50], D: [500, 250] },
      { [bracket]: { elbowDx: 100 } },
      ["314 141 → 476 141 → 476 91 → 496 91", "314 141 → 476 141 → 476 291 → 496 291"],
    ],
    [
      "a child beside the parent stays on a straight line, whatever is moved",
      { C: [500, 130], D: [500, 300] },
      { [bracket]: { elbowDx: 20 }, "parent-child:P→C": { dy: 9 } },
      ["314 141 → 496 141", "314 141 → 425 141 → 425 341 → 496 341"],
    ],
    [
      "a large gap ends before the bend",
      { C: [500, 300] },
      { [bracket]: { elbowDx: -70 }, "parent-child:P→C": { gapStart: 60, gapEnd: -4 } },
      ["331 141 → 335 141 → 335 341 → 500 341"],
    ],
    [
      "a bend without room does not move",
      { C: [340, 300] },
      { [bracket]: { elbowDx: 5 } },
      ["314 141 → 325 141 → 325 341 → 336 341"],
    ],
    [
      "gaps between near cards give way, that at the child last",
      { C: [340, 120] },
      { "parent-child:P→C": { gapStart: 60, gapEnd: 10 } },
      ["322 141 → 326 141"],
    ],
    [
      "also to the left",
      { P: [340, 100], C: [100, 100] },
      { "parent-child:P→C": { gapStart: 60, gapEnd: 10 } },
      ["328 141 → 324 141"],
    ],
    ["and down", { C: [100, 212] }, { "parent-child:P→C": { gapEnd: 60 } }, ["205 186 → 205 190"]],
    ["a child below", { C: [200, 300] }, {}, ["205 186 → 205 241 → 305 241 → 305 296"]],
    [
      "a child straight above is reached from the left",
      { C: [100, 0] },
      { "parent-child:P→C": { elbowDx: -8 } },
      ["205 96 → 205 91 → 72 91 → 72 41 → 96 41"],
    ],
    [
      "a child on the left",
      { P: [500, 100], C: [100, 300] },
      { "parent-child:P→C": { elbowDx: 10 } },
      ["496 141 → 415 141 → 415 341 → 314 341"],
    ],
    ["cards on top of each other", { C: [110, 110] }, {}, ["205 141 → 210 141 → 210 151 → 215 151"]],
  ])("%s", (_, places, lines, expected) => {
    // A case may place P too, to have the child on its left, so P has to be kept out of its own
    // children.
    const children = Object.keys(places).filter((id) => id !== "P");
    // Comparing the whole list also catches a line too many, and it fixes the order in which the
    // lines are given.
    expect(Object.values(drawn({ P: { children } }, { P: [100, 100], ...places }, { lines }))).toEqual(expected);
  });
});

// Both trunks belong at 300 - 20 = 280, but they overlap between y 141 and 341, so one has to
// stand 12 px further left, at 268. With nothing stored that is the former couple's. A trunk
// offset counts as the user's choice even when it is 0, unlike a 0 in a line record, which is why
// the second case swaps the two.
test.each<readonly [string, Shifts["trunks"], formerX: number, presentX: number]>([
  ["stand side by side, the present couple's in its usual place", {}, 268, 280],
  ["make room for one that the user put somewhere, also in its usual place", { "bundle:前妻+太郎": 0 }, 280, 268],
  ["stand where they belong when there is room", { "bundle:太郎+後妻": -12 }, 280, 268],
])("trunks of two couples %s", (_, trunks, formerX, presentX) => {
  // 太郎 lists all three children and each wife only her own, so the lists decide which couple a
  // child belongs to.
  const members: Family = {
    太郎: { spouses: [["前妻", { status: "former" }], "後妻"], children: ["一", "二", "三"] },
    前妻: { children: ["一"] },
    後妻: { children: ["二", "三"] },
  };
  const places: Places = {
    前妻: [0, 0],
    太郎: [0, 200],
    後妻: [0, 400],
    二: [300, 0],
    三: [300, 200],
    一: [300, 400],
  };
  const lines = drawn(members, places, { trunks });
  // The stem of this couple leaves at 141, halfway between 82 and 200, and its only child has its
  // middle at 441.
  expect(lines["bundle:前妻+太郎:single-trunk"]).toBe(`${formerX} 141 → ${formerX} 441`);
  // Here the stem, at 341, lies below both children, so the trunk runs from the middle of 二 at 41
  // down to it.
  expect(lines["bundle:太郎+後妻:trunk"]).toBe(`${presentX} 41 → ${presentX} 341`);
});

// Parents without a marriage get a line each, and the one from above takes the upper place: 121
// and 162 on a card from 100 to 182. The line to 孫 passes 6 px above the card of 父, at 94, and
// comes down at 580, 20 px before the child. The marriage runs 16 px left of 次妻, whose card begins
// at 32, and its stem leaves at 141, halfway between 先妻 and 次妻, not at 241, halfway between the
// partners.
test.each<readonly [string, Family, Places, Readonly<Record<string, string>>]>([
  [
    "share the edge of a child of both, from the top in the order in which they arrive",
    { 父: { children: ["子"] }, 母: { children: ["子"] } },
    { 母: [0, 0], 父: [0, 200], 子: [400, 100] },
    {
      "parent-child:母→子": "214 41 → 305 41 → 305 121 → 396 121",
      "parent-child:父→子": "214 241 → 305 241 → 305 162 → 396 162",
    },
  ],
  [
    "pass a card that stands between them and a child, and reach the child on an upright of their own",
    { 祖父: { children: ["父", ["孫", { status: "養子（普通）" }]] } },
    { 祖父: [0, 100], 父: [300, 100], 孫: [600, 100] },
    { "adoption:祖父→孫": "214 141 → 255 141 → 255 94 → 580 94 → 580 141 → 596 141" },
  ],
  [
    "run straight past another partner, and leave beside the one who has no other marriage",
    { 夫: { spouses: ["先妻", "次妻"], children: ["子"] }, 先妻: { children: ["子"] } },
    { 先妻: [0, 0], 次妻: [32, 200], 夫: [0, 400], 子: [400, 100] },
    { "marriage:先妻↔夫:primary": "16 82 → 16 400", "bundle:先妻+夫:single-stem": "21 141 → 380 141" },
  ],
])("lines %s", (_, members, places, expected) => {
  expect(drawn(members, places)).toMatchObject(expected);
});

describe("between two sheets, where nobody would see it on paper,", () => {
  // In this group `couple` is the family; the places come from the cases, which have to give them
  // in full.
  const couple: Family = { A: { spouse: "B", children: ["C", "D"] }, B: { children: ["C", "D"] } };
  // The trunk would usually stand at 848 - 20 = 828, which no sheet shows.
  const besideGap: Places = { A: [500, 100], B: [500, 300], C: [848, 100], D: [848, 300] };
  // The stem would usually run at 1136, halfway between 1082 and 1190, and the leaf of C at 1135,
  // both in the gap between an upper and a lower sheet.
  const aroundGap: Places = { A: [100, 1000], B: [100, 1190], C: [500, 1094], D: [500, 1300] };
  const parent: Family = { P: { children: ["C"] } };

  // Uprights move to x 778 on one sheet or 834 on the next. With D at 842 the trunk belongs at 822
  // and goes to 778; where the parents end at 770, that would be only 8 px beside them, and it
  // stays at 822. A trunk moved by -22 belongs at 806, equally far from both places, and goes to
  // 834. A marriage at 800 and 805 moves by -27 as a pair, so that its double line is not split
  // between two sheets.
  test.each<readonly [string, Family, Places, Shifts, Readonly<Record<string, string>>]>([
    ["a trunk goes to the nearer sheet", couple, besideGap, {}, { "bundle:A+B:trunk": "834 141 → 834 341" }],
    [
      "or to the other, if there is no room",
      couple,
      { ...besideGap, D: [842, 300] },
      {},
      { "bundle:A+B:trunk": "778 141 → 778 341" },
    ],
    [
      "and nearer to the edge than printers print where neither has room, but no other trunk with it",
      { ...couple, E: { spouse: "F", children: ["G"] }, F: { children: ["G"] } },
      { A: [560, 100], B: [560, 300], C: [842, 100], D: [842, 300], E: [500, 600], F: [500, 740], G: [848, 700] },
      {},
      { "bundle:A+B:trunk": "822 141 → 822 341", "bundle:E+F:single-trunk": "834 711 → 834 711" },
    ],
    [
      "a trunk that the user put there makes way too",
      couple,
      besideGap,
      { trunks: { "bundle:A+B": -22 } },
      { "bundle:A+B:trunk": "834 141 → 834 341" },
    ],
    [
      "two trunks stand on different sheets",
      { ...couple, E: { spouse: "F", children: ["G"] }, F: { children: ["G"] } },
      { ...besideGap, E: [500, 500], F: [500, 640], G: [848, 200] },
      {},
      { "bundle:A+B:trunk": "778 141 → 778 341", "bundle:E+F:single-trunk": "834 611 → 834 233" },
    ],
    [
      "both lines of a marriage go to one sheet",
      couple,
      { A: [695, 100], B: [695, 300] },
      {},
      { "marriage:A↔B:primary": "773 182 → 773 300", "marriage:A↔B:secondary": "778 182 → 778 300" },
    ],
    [
      "unless the user moved them",
      couple,
      { A: [695, 100], B: [695, 300] },
      { lines: { "marriage:A↔B": { dx: 3 } } },
      { "marriage:A↔B:primary": "803 182 → 803 300" },
    ],
    [
      "stem and leaves run on one of the sheets",
      couple,
      aroundGap,
      {},
      { "bundle:A+B:stem": "210 1163 → 480 1163", "bundle:A+B:child:C": "480 1163 → 496 1163" },
    ],
    [
      "unless the user moved them, from their usual places",
      couple,
      aroundGap,
      { lines: { "bundle:A+B:stem": { dy: -4 }, "bundle:A+B:child:C": { dy: 5 } } },
      { "bundle:A+B:stem": "210 1132 → 480 1132", "bundle:A+B:child:C": "480 1140 → 496 1140" },
    ],
    [
      "a straight line leaves the parent's card where a sheet shows it",
      parent,
      { P: [100, 1094], C: [500, 1094] },
      {},
      { "parent-child:P→C": "314 1163 → 496 1163" },
    ],
    [
      "unless the user moved it, from the card's middle",
      parent,
      { P: [100, 1093], C: [500, 1125] },
      { lines: { "parent-child:P→C": { dy: 3 } } },
      { "parent-child:P→C": "314 1137 → 496 1137" },
    ],
  ])("%s", (_, members, places, shifts, expected) => {
    // A stored shift counts from the usual place, not from where the line would have made way to:
    // 1136 - 4 = 1132 for the stem, 1135 + 5 = 1140 for the leaf, and 1134 + 3 = 1137 for the
    // straight line from P.
    expect(drawn(members, places, shifts)).toMatchObject(expected);
  });
});
