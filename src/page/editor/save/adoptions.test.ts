/*
 * Saves one person's edited rows at a time through `save` and checks what an adoption leaves on
 * both cards: the child's row, the parent's row and an entry in `adoptionEntries` on either side.
 * The cases follow the adoption and dissolution dates between these places and on to a joint
 * adopter, and check which old entries survive, change or go. Longer cases chain saves, handing
 * the `document` of one result to the next, so the order of the saves is part of what they test.
 */
import { describe, expect, test } from "vitest";
import { adoptionBetween } from "../../heirs/descent/adoptions";
import type { AdoptionEntry, Person } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { type Family, familyDocument } from "../../persons/testing/family";
import { release, row, save, typed } from "../testing/save";

/**
 * The first day lies ten years before the second (1975 and 1985); the last test needs that order
 * for its births.
 */
const [day, otherDay] = ["昭和50年1月1日", "昭和60年2月2日"];
const adoption = { status: "養子（普通）", adoptionDate: day };
const entry = { adoptionRole: "adopter", partnerLedgerId: "子", partnerName: "子", memo: "届出" };

/**
 * Entries are given as the JSON string that the card stores, so a test can hold fields and roles
 * that the program itself would not write.
 */
function withEntries(entries: readonly object[]) {
  return { data: { adoptionEntries: JSON.stringify(entries) } };
}

test("an adoption is four rows with its dates; a new entry shares and prints like the row that was entered", () => {
  const flags = { adoptionDateEnabled: true, dateSyncEnabled: false };
  const before: Family = { 父: { sex: "男" }, 子: { sex: "男" } };
  // With `dateSyncEnabled` false the day stays on the father's side. The memo "x" belongs to the
  // row and is not copied into either new entry.
  const { person } = save(before, "父", row("children", "子", { ...adoption, ...flags, memo: "x" }));
  expect(person("父").adoptionEntries).toMatchObject([
    { personId: "子", name: "子", adoptionRole: "adopter", adoptionDate: day, ...flags, memo: "" },
  ]);
  // The child's card got no date, as it is not shared.
  expect(person("子").adoptionEntries).toMatchObject([
    { personId: "父", name: "父", adoptionRole: "adoptee", adoptionDate: "", ...flags, memo: "" },
  ]);
});

test("entries follow the rows beside them and keep everything else", () => {
  const before: Family = {
    父: { sex: "男", children: [["子", adoption]], ...withEntries([{ ...entry, 旧項目: 1 }]) },
    子: { sex: "男" },
  };
  // The save is on the child's card, yet the father's stored entry has to follow.
  const changed = save(before, "子", row("parents", "父", { adoptionDate: otherDay }));
  // The raw JSON is compared in full: the unknown field and the memo survive, and
  // `dissolutionDate` appears as "" because both dates are written as soon as one differs.
  expect(JSON.parse(changed.person("父").data.adoptionEntries!)).toEqual([
    { ...entry, 旧項目: 1, adoptionDate: otherDay, dissolutionDate: "" },
  ]);
  // The child's card had no entry, so this one is new and takes its date from the row beside it.
  expect(changed.person("子").adoptionEntries).toMatchObject([{ personId: "父", adoptionDate: otherDay }]);
});

test("who says that his dates go to the other card need not change them", () => {
  const other = { adoptionRole: "adoptee", partnerLedgerId: "父", adoptionDate: otherDay };
  const before: Family = {
    父: { sex: "男", children: [["子", adoption]], ...withEntries([{ ...entry, adoptionDate: day }]) },
    子: { parents: [["父", { relation: "養父（普通）", adoptionDate: otherDay }]], ...withEntries([other]) },
  };
  // The father's own date is the same as at the opening. The confirmation alone counts as a
  // change, and so `day` replaces the child's `otherDay` in the row and in the entry.
  const { person } = save(before, "父", row("children", "子", { isSharingConfirmed: true }));
  const dates = [...person("子").parents, ...person("子").adoptionEntries].map((of) => of.adoptionDate);
  expect(dates).toEqual([day, day]);
});

describe("dates that an old file has in 縁組情報 alone", () => {
  const rowOf = (fields: object) => JSON.stringify([fields]);
  // Neither row has a date. The father's entry knows only the adoption, the child's entry only the
  // dissolution, so each card holds half of the dates.
  const before: Family = {
    父: {
      sex: "男",
      data: {
        children: rowOf({ ledgerId: "子", name: "子", status: "養子（普通）", relation: "子" }),
        adoptionEntries: rowOf({ ...entry, adoptionDate: day }),
      },
    },
    子: {
      sex: "男",
      data: {
        parents: rowOf({ ledgerId: "父", name: "父", relation: "養父（普通）" }),
        adoptionEntries: rowOf({ adoptionRole: "adoptee", partnerLedgerId: "父", dissolutionDate: otherDay }),
      },
    },
    母: { sex: "女" },
    長女: { sex: "女" },
  };
  // Gives "adoption dissolution" for each row, so `${day} ` with its trailing space means that
  // there is no dissolution date. The filter drops the mother and the daughter, whom some tests
  // add.
  const dates = (person: Person) =>
    [...person.children, ...person.parents, ...person.adoptionEntries]
      .filter(({ personId }) => ["父", "子"].includes(personId))
      .map((row) => `${row.adoptionDate} ${row.dissolutionDate}`);

  test("are shown, and stay when something else is saved", () => {
    // Nothing is saved here: the date from the entry already shows in the row when the card is
    // read.
    expect(typed(familyDocument(before), "父").children).toMatchObject([{ adoptionDate: day }]);
    const { person } = save(before, "父", row("parents", "母"));
    expect(dates(person("父"))).toEqual([`${day} `, `${day} `]);
    // The parent row has taken over the adoption day, but the child's entry keeps just its own
    // date, since no date was changed in this save.
    expect(dates(person("子"))).toEqual([`${day} `, ` ${otherDay}`]);
  });

  test("are still shown after somebody else's save wrote the rows anew", () => {
    // The daughter's save adds a second row to the father's children. The `{}` below stands for
    // her row, whatever it holds.
    const { document } = save(before, "長女", row("parents", "父"));
    expect(typed(document, "父").children).toMatchObject([{ adoptionDate: day }, {}]);
  });

  test("still end the adoption after a save of the card that has none", () => {
    const { document } = save(before, "父", row("parents", "母"));
    // The father's card has no dissolution date, so the answer has to come from the child's card.
    expect(adoptionBetween(relationsOf(document), "父", "子").dissolutionDate).toBe(otherDay);
  });

  test("go when the user empties them, and follow his change", () => {
    // An emptied date must win over the one in the entry, or the old day would show again at the
    // next opening.
    const emptied = save(before, "父", row("children", "子", { adoptionDate: "" }));
    expect(typed(emptied.document, "父").children).toMatchObject([{ adoptionDate: "" }]);
    const changed = save(before, "父", row("children", "子", { adoptionDate: otherDay }));
    // The adoption day is replaced in the child's entry, while the dissolution date that the entry
    // had of its own remains; both happen to be `otherDay`.
    expect(dates(changed.person("子"))).toEqual([`${otherDay} `, `${otherDay} ${otherDay}`]);
  });
});

describe("the days on which a couple adopted a child", () => {
  const couple: Family = { 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" }, 子: { sex: "男" } };
  const joint = { status: "養子（普通）", spouseJointAdoption: "1", jointAdopterId: "妻" } as const;
  // The tests below start from this joint adoption, which has no dates yet.
  const adopted = save(couple, "夫", row("children", "子", joint)).document;
  const dates = { adoptionDate: day, dissolutionDate: otherDay };
  // Collects the dates from the child's two parent rows, the row on each adopter's card and the
  // wife's entry.
  const datesOf = ({ person }: ReturnType<typeof save>) =>
    [...person("子").parents, ...person("夫").children, ...person("妻").children, ...person("妻").adoptionEntries].map(
      (of) => `${of.adoptionDate} ${of.dissolutionDate}`,
    );

  test.each([
    ["the husband's", "夫", row("children", "子", dates)],
    ["the wife's", "妻", row("children", "子", dates)],
    ["the child's", "子", row("parents", "夫", dates)],
  ])("may be typed later, once, on one card: %s", (_, id, input) => {
    // A set of one string proves that all places agree; a single place without the dates would add
    // a second member.
    expect(new Set(datesOf(save(adopted, id, input)))).toEqual(new Set([`${day} ${otherDay}`]));
  });

  test("an adult can leave one of the two: only what is entered with the day of the adoption ends both", () => {
    // Without an adoption day, the dissolution concerns the husband alone and the wife's row stays
    // empty.
    const left = save(adopted, "子", row("parents", "夫", { dissolutionDate: otherDay }));
    expect(left.person("妻").children).toMatchObject([{ adoptionDate: "", dissolutionDate: "" }]);
    // Only the adoption day is new in this save. The husband's dissolution date was recorded by
    // the save before, so it does not pass to the wife.
    const dated = save(left.document, "夫", row("children", "子", { adoptionDate: day }));
    expect(dated.person("妻").children).toMatchObject([{ adoptionDate: day, dissolutionDate: "" }]);
  });

  test("a day that is emptied on one of the two does not come back", () => {
    const dated = save(adopted, "子", row("parents", "夫", dates)).document;
    for (const id of ["夫", "妻"]) {
      // Just one of the two parents loses the dates; the other still has them and could hand them
      // back.
      const emptied = save(dated, "子", row("parents", id, { adoptionDate: "", dissolutionDate: "" })).document;
      // A later save that changes only the memo must not take the partner's unchanged dates for
      // new ones and fill the empty row.
      const { person } = save(emptied, "子", row("parents", id, { memo: "x" }));
      expect(person(id).children).toMatchObject([{ adoptionDate: "", dissolutionDate: "" }]);
    }
  });
});

test.each([
  ["taken out", release("children", "子")],
  ["an ordinary child", row("children", "子", { status: "嫡出子" })],
])("both entries go when the child is %s", (_, input) => {
  // Neither entry has the role "adopter" or "adoptee", so neither counts as part of this adoption,
  // although the first names the same child.
  const others = [
    { adoptionRole: "", partnerLedgerId: "子" },
    { adoptionRole: "養親", memo: "不明" },
  ];
  const before = save(
    { 父: { sex: "男", ...withEntries(others) }, 子: { sex: "男" } },
    "父",
    row("children", "子", adoption),
  );
  // The two old entries and the one that the adoption added.
  expect(before.person("父").adoptionEntries).toHaveLength(3);
  const { person } = save(before.document, "父", input);
  expect(JSON.parse(person("父").data.adoptionEntries!)).toEqual(others);
  expect(person("子").adoptionEntries).toEqual([]);
});

test("an adoption that only an old entry records becomes a whole one when a relation changes", () => {
  const before: Family = {
    父: { sex: "男", ...withEntries([{ ...entry, adoptionDate: day }]) },
    子: { sex: "女" },
    母: { sex: "女" },
  };
  // An unchanged draft does not turn the old entry into a row; it takes a changed relation, as in
  // the next save.
  expect(save(before, "父", (draft) => draft).person("父").children).toEqual([]);
  const { person } = save(before, "父", row("parents", "母"));
  // The child is female, so the status comes out as 養女, and the day comes from the entry.
  expect(person("父").children).toMatchObject([{ personId: "子", status: "養女（普通）", adoptionDate: day }]);
  expect(person("子").parents).toMatchObject([{ personId: "父", relation: "養父（普通）", adoptionDate: day }]);
  // The list still has one element with its memo: the old entry is used again and not doubled.
  expect(person("父").adoptionEntries).toMatchObject([
    { personId: "子", memo: "届出" } satisfies Partial<AdoptionEntry>,
  ]);
  expect(person("子").adoptionEntries).toMatchObject([{ personId: "父", adoptionRole: "adoptee" }]);

  // The adopter is now born in 1985 and the child in 1975. Such an adoption is refused, so no row
  // is made, but the save still goes through and the entry stays.
  const olderChild: Family = { ...before, 父: { ...before.父, birth: otherDay }, 子: { birth: day } };
  const impossible = save(olderChild, "父", row("parents", "母"));
  expect(impossible.person("父").children).toEqual([]);
  expect(impossible.person("父").adoptionEntries).toHaveLength(1);
});
