/*
 * Checks how the rows that persons keep on their cards become relations seen from both ends. Small
 * families are laid out in canvas order, turned into relations by `relationsOf`, and then asked
 * about spouses, children, parents and links. Many cases put a row on one card only and expect the
 * other person to get a derived row. The last tests cover the remembered result and
 * `relationsWithDraft`, where an unsaved card overrules the saved ones.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { personOf } from "./person";
import { relationsOf, relationsWithDraft } from "./relations";
import { newRow, withRows } from "./rows";
import { type Family, family, familyDocument } from "./testing/family";

test("a marriage on one card is read from both", () => {
  const divorce = { status: "former", divorceDate: "昭和40年3月1日" } as const;
  // `oneSided` leaves 太郎 and 次郎 without a row of their own, so what they see must come from the
  // wife's card. 花子 shares her dates and 春子 does not, hence the divorce date reaches 太郎 while 次郎
  // gets a blank one.
  const relations = family({
    太郎: {},
    花子: { spouse: ["太郎", { ...divorce, oneSided: true }] },
    次郎: {},
    春子: { spouse: ["次郎", { ...divorce, dateSyncEnabled: false, oneSided: true }] },
  });
  expect(relations.spousesOf("太郎")).toMatchObject([
    { personId: "花子", name: "花子", ...divorce, dateSyncEnabled: true, reciprocalLink: true },
  ]);
  expect(relations.spousesOf("次郎")).toMatchObject([{ personId: "春子", divorceDate: "", dateSyncEnabled: false }]);
  // The husbands stand earlier in the family, so they are `a` and the wives' rows land in
  // `rowOnB`.
  expect(relations.marriages).toMatchObject([
    { a: "太郎", b: "花子", rowOnB: divorce },
    { a: "次郎", b: "春子", rowOnB: divorce },
  ]);
  // `toMatchObject` ignores surplus fields, so the missing row of 太郎 needs a check of its own.
  expect(relations.marriages[0]).not.toHaveProperty("rowOnA");
});

test("each spouse keeps his own word for the marriage", () => {
  const relations = family({ 太郎: { spouse: "花子" }, 花子: { spouse: ["太郎", { status: "former" }] } });
  const statusOf = (id: string) => relations.spousesOf(id).map((row) => row.status);
  expect([statusOf("太郎"), statusOf("花子")]).toEqual([["current"], ["former"]]);
  // The row of the person named first comes first, whoever is `a`: here `a` is 太郎, yet the row of
  // 花子 leads.
  expect(relations.marriageRows("花子", "太郎").map((row) => row.status)).toEqual(["former", "current"]);
});

test("persons are told apart by ID, not by name", () => {
  const name = "氏名未入力";
  const relations = family({
    花子: { spouse: ["夫1", { status: "former" }] },
    夫1: { name },
    夫2: { name, spouse: ["花子", { status: "former", oneSided: true }] },
  });
  // 夫1 comes from her own row, 夫2 is added after it from his card. Matching by the shared name
  // would lose one of them.
  expect(relations.spousesOf("花子").map((row) => row.personId)).toEqual(["夫1", "夫2"]);
});

// Each case gives the family, then the row the parent sees and the row the child sees. With shared
// dates the other card's date wins on either side: the parent wrote 昭和1年 and sees 昭和2年, the child
// the reverse. The child left the dissolution date blank, so 昭和9年 survives for both.
test.each<[string, Family, object, object]>([
  [
    "the child's card alone names the adoptive mother",
    { 親: { sex: "女" }, 子: { sex: "男", parents: [["親", { relation: "養母（普通）", oneSided: true }]] } },
    { relation: "子", status: "養子（普通）", reciprocalLink: true },
    { relation: "養母（普通）", reciprocalLink: false },
  ],
  [
    "the father's card alone names the child",
    { 親: { sex: "男", children: [["子", { relation: "長男", status: "非嫡出子（認知なし）", oneSided: true }]] } },
    { relation: "長男", reciprocalLink: false },
    { relation: "父（認知なし）", reciprocalLink: true },
  ],
  [
    "a parent of unknown sex",
    { 親: { children: [["子", { oneSided: true }]] } },
    { status: "嫡出子" },
    { relation: "親" },
  ],
  [
    "own words stay, the date that the other card shares wins, a blank one does not",
    {
      親: { children: [["子", { relation: "長男", adoptionDate: "昭和1年1月1日", dissolutionDate: "昭和9年1月1日" }]] },
      子: { parents: [["親", { relation: "父", adoptionDate: "昭和2年2月2日" }]] },
    },
    { relation: "長男", status: "嫡出子", adoptionDate: "昭和2年2月2日", dissolutionDate: "昭和9年1月1日" },
    { relation: "父", adoptionDate: "昭和1年1月1日", dissolutionDate: "昭和9年1月1日" },
  ],
  [
    "a date that is not shared stays on its card",
    {
      親: { children: [["子", { adoptionDate: "昭和1年1月1日" }]] },
      子: { parents: [["親", { adoptionDate: "昭和2年2月2日", dateSyncEnabled: false }]] },
    },
    { adoptionDate: "昭和1年1月1日", dateSyncEnabled: true },
    { adoptionDate: "昭和1年1月1日", dateSyncEnabled: false },
  ],
])("parent and child: %s", (_, members, childRow, parentRow) => {
  const relations = family(members);
  // The arrays must also agree in length, so a link written on both cards has to come out as one
  // merged row, and below as one parent link.
  expect(relations.childrenOf("親")).toMatchObject([{ personId: "子", name: "子", ...childRow }]);
  expect(relations.parentsOf("子")).toMatchObject([{ personId: "親", name: "親", ...parentRow }]);
  expect(relations.parentLinks).toMatchObject([{ parentId: "親", childId: "子" }]);
});

test("a row that names nobody on the chart links nobody, and register data without a spouse stays in its place", () => {
  const { cards, ...document } = familyDocument({ 太郎: { spouses: ["花子", "春子"] } });
  const rows = [
    newRow("spouseEntries", { personId: "L9999", name: "不在" }),
    newRow("spouseEntries", { personId: "", prevHonseki: "東京都" }),
    ...personOf(cards[0]!).spouseEntries,
  ];
  const relations = relationsOf({
    ...document,
    cards: [withRows(cards[0]!, "spouseEntries", rows), cards[1]!, cards[2]!],
  });
  // The person's own rows are listed unfiltered and in their order; only the linking skips L9999
  // and the blank ID.
  expect(relations.spousesOf("太郎").map((row) => row.personId)).toEqual(["L9999", "", "花子", "春子"]);
  expect(relations.marriages.map(({ a, b }) => [a, b])).toEqual([
    ["太郎", "花子"],
    ["太郎", "春子"],
  ]);
});

test("of several persons marked as decedent the first with the word 被相続人 counts", () => {
  const marked = { data: { isDecedent: "1" } };
  expect(family({ 甲: marked, 乙: marked }).decedent?.id).toBe("甲");
  // 甲 comes first but carries only the mark, so 乙, the first with the word, is preferred to him.
  expect(family({ 甲: marked, 乙: { decedent: true }, 丙: { decedent: true } }).decedent?.id).toBe("乙");
});

test("the relations stay the same object until a person's data changes, and leave the document as it is", () => {
  const document = familyDocument({ 太郎: { spouse: "花子", children: [["一郎", { oneSided: true }]] } });
  const relations = relationsOf(document);
  // Merged rows are made on first request, so without these calls no merging would have run before
  // the checks below.
  relations.persons.map(({ id }) => [relations.spousesOf(id), relations.childrenOf(id), relations.parentsOf(id)]);

  const moved = updateCards(document, [{ personId: "太郎", style: { left: "500px" } }]);
  // Proves that the move did make a new document; otherwise the next check would say nothing.
  expect(moved).not.toBe(document);
  expect(relationsOf(moved)).toBe(relations);

  const renamed = updateCards(moved, [{ personId: "花子", dataset: { name: "華子" } }]);
  // The row of 太郎 still stores 花子; the present name is looked up by ID when the rows are read.
  expect(relationsOf(renamed).spousesOf("太郎")[0]?.name).toBe("華子");
});

test("an open dialog decides to whom its person is linked", () => {
  const document = familyDocument({
    父: { sex: "男", children: [["太郎", { relation: "長男" }]] },
    太郎: { sex: "男", spouse: "花子", children: ["一郎"] },
    養父: { sex: "男" },
  });
  const saved = document.cards.find((card) => card.dataset.ledgerId === "太郎")!;
  const [spouse, parent] = [personOf(saved).spouseEntries[0]!, personOf(saved).parents[0]!];
  // Each step builds on the draft before it, while the document keeps the saved card of 太郎
  // unchanged.
  let draft = withRows(saved, "spouseEntries", [{ ...spouse, status: "former" }]);
  draft = withRows(draft, "children", []);
  draft = withRows(draft, "parents", [
    { ...parent, relation: "養父（普通）" },
    newRow("parents", { personId: "養父", relation: "養父（特別）" }),
  ]);

  const relations = relationsWithDraft(document, draft);
  expect(relations.spousesOf("花子")).toMatchObject([{ personId: "太郎", status: "former" }]);
  // Emptying the children in the draft must clear the link from the side of 一郎 too, though his
  // card was not edited.
  expect(relations.parentsOf("一郎")).toEqual([]);
  // The word 長男 is known only to the father's card and stays, while the status follows the
  // relation 養父（普通） in the draft. 養父 has no row of his own, so his gets the general word 子.
  expect(relations.childrenOf("父")).toMatchObject([{ relation: "長男", status: "養子（普通）" }]);
  expect(relations.childrenOf("養父")).toMatchObject([{ relation: "子", status: "養子（特別）" }]);
});
