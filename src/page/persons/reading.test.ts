/*
 * Checks how files of older versions are brought to the present form and what survives the
 * clean-up after it. Most tests build cards from bare attributes, run one or both steps, and then
 * look at the stored rows or at the relations read from them. Names, old marriage fields,
 * misplaced records and the marks of the decedent each have their own tests. What cannot be
 * settled has to stay as it was stored.
 */
import { describe, expect, test } from "vitest";
import { findCard } from "../document/cards";
import type { ProjectDocument } from "../document/types";
import { putPersonsInOrder } from "./reading";
import { withoutReferencesTo } from "./reference-cleanup";
import { relationsOf } from "./relations";
import { newRow, withRows } from "./rows";
import { type Family, familyDocument } from "./testing/family";

/** What a file without the present attributes holds: these texts and no others. */
function oldFile(cards: readonly Record<string, string>[]): ProjectDocument {
  // The family only supplies cards with state IDs. Its data are replaced below, so a card has no
  // ledgerId unless the test gives one.
  const document = familyDocument(Object.fromEntries(cards.map((_, index) => [`L${index + 1}`, {}])));
  return {
    ...document,
    cards: document.cards.map((card, index) => ({
      ...card,
      dataset: { ...cards[index], cardStateId: card.stateId },
    })),
  };
}
/**
 * The order matters: first names and old fields become rows with IDs, then rows whose ID belongs
 * to no card are taken away.
 */
const readPersons = (document: ProjectDocument) =>
  withoutReferencesTo(putPersonsInOrder(document), { pruneMissing: true }).document;
/**
 * Gives null for a list that the card does not have, which differs from a stored empty list.
 */
const rows = (document: ProjectDocument, place: number, list: string) =>
  JSON.parse(document.cards[place]!.dataset[list] ?? "null");

test("what is in order stays the same document", () => {
  // The family holds what might tempt a repair: an unknown field, register text that is not JSON,
  // and a name that nobody bears.
  const members: Family = {
    L0001: { decedent: true, spouse: "L0002", children: ["L0003"], data: { 独自: "a", kosekiEntries: "壊れ" } },
    L0002: { data: { adoptionEntries: '[{"partnerName":"誰か"}]' } },
  };
  const document = familyDocument(members);
  // The same object is demanded, not equal content: each step must hand back what it did not
  // change.
  expect(readPersons(document)).toBe(document);
});

test("every person gets one ID of his own; of two the earlier keeps it", () => {
  const after = putPersonsInOrder(
    oldFile([{ ledgerId: " L0004 " }, {}, { ledgerId: "L0004" }, { children: '[{"ledgerId":"L0007"}]' }]),
  );
  // A card without an ID is treated like a repeated one. The highest number in use is the 7 in the
  // last card's row, so the three new IDs begin at L0008.
  expect(after.cards.map((card) => card.dataset.ledgerId)).toEqual(["L0004", "L0008", "L0009", "L0010"]);
});

describe("names become IDs", () => {
  const child = { name: "山田太郎", memo: "除籍" };

  test("where exactly one other person bears them", () => {
    const after = putPersonsInOrder(
      oldFile([
        { ledgerId: "L0001", name: "花子", spouseEntries: '[{"name":"太郎","id":""}]', oldLawFromName: "太郎" },
        { ledgerId: "L0002", name: "太郎", marriageEntries: '[{"partnerName":"花子"}]', children: '[{"name":"太郎"}]' },
      ]),
    );
    // A spouse row gets the ID in all three of these fields, while its own empty `id` is left
    // alone.
    const ids = { spouseId: "L0002", ledgerId: "L0002", partnerLedgerId: "L0002" };
    expect(rows(after, 0, "spouseEntries")).toEqual([{ name: "太郎", id: "", ...ids }]);
    expect(after.cards[0]!.dataset.oldLawFromLedgerId).toBe("L0002");
    expect(rows(after, 1, "marriageEntries")).toEqual([{ partnerName: "花子", partnerLedgerId: "L0001" }]);
    // The only 太郎 is the owner of this card, and nobody becomes his own child through a name.
    expect(rows(after, 1, "children")).toEqual([{ name: "太郎" }]);
  });

  // In each case the name leads to no single person: two bear it, it is the placeholder for a
  // missing name, or no card has it.
  test.each([
    ["two persons of one name", [{ name: "山田太郎" }, { name: "山田太郎" }], child],
    ["a person without a name", [{ name: "氏名未入力" }], { ...child, name: "氏名未入力" }],
    ["a name that nobody bears", [{ name: "一郎" }], child],
  ])("not for %s; the row stays, also when others are added", (_, others, row) => {
    const after = readPersons(oldFile([{ name: "父", children: JSON.stringify([row]) }, ...others]));
    expect(rows(after, 0, "children")).toEqual([row]);
    // The row is kept as text but makes no link between persons.
    const { parentLinks } = relationsOf(after);
    expect(parentLinks).toEqual([]);
    // Saving other children must not drop the row that the relations cannot show; it follows the
    // new one.
    const saved = withRows(after.cards[0]!, "children", [newRow("children", { personId: "L0002", name: "一郎" })]);
    expect(JSON.parse(saved.dataset.children!)).toMatchObject([{ ledgerId: "L0002" }, row]);
  });
});

test.each([
  ["one name", { spouse: "花子" }],
  ["rows under the old name", { spouse: "誰か", spouses: '[{"name":"花子","status":"現"}]' }],
])("a marriage of a very old file is kept: %s", (_, old) => {
  // The cards get L0001 and L0002 first, so that 花子 can be found by her name. In the second case
  // the rows under `spouses` win over the name 誰か.
  const after = readPersons(oldFile([{ name: "太郎", ...old }, { name: "花子" }]));
  // Asked from the side of 花子, whose own card says nothing of the marriage.
  expect(relationsOf(after).spousesOf("L0002")).toMatchObject([{ personId: "L0001", status: "current" }]);
  expect(after.cards[0]!.dataset).not.toHaveProperty("spouse");
});

test("the old spouse does not come back where there are marriages", () => {
  // An empty list is still a list: it says that there are no marriages, so the old name is only
  // removed.
  const after = readPersons(oldFile([{ name: "太郎", spouse: "花子", spouseEntries: "[]" }, { name: "花子" }]));
  expect(relationsOf(after).marriages).toEqual([]);
});

test("special relation records among the spouses move to the child's card", () => {
  const record = { id: "olsr-a", type: "step", childId: "L0002", specialParentId: "L0001", confirmed: true };
  // The copy among the spouses has lost its `id` and carries it in `spouseId`; the move has to
  // restore it and drop the fields of a spouse row.
  const asSpouse = { ...record, id: "", spouseId: "olsr-a", name: "", status: "current", dateSyncEnabled: true };
  const known = { ...record, id: "olsr-b", type: "legitimate_mother" };
  const before = familyDocument({
    L0001: { spouse: "L0003" },
    L0002: { data: { oldLawSpecialRelations: JSON.stringify([known]) } },
  });
  const spouses = JSON.parse(findCard(before, "L0001")!.dataset.spouseEntries!);
  // Two of these records are not carried over: olsr-c has the type, child and special parent of
  // olsr-b, which the child's card already holds, and olsr-d names no child.
  const leaked = [asSpouse, ...spouses, { ...known, id: "olsr-c" }, { id: "olsr-d" }];
  const [first, ...others] = before.cards;
  const data = { ...first!.dataset, spouseEntries: JSON.stringify(leaked) };
  const after = readPersons({ ...before, cards: [{ ...first!, dataset: data }, ...others] });
  expect(rows(after, 0, "spouseEntries")).toEqual(spouses);
  // The record that was already there stays first and the moved one follows it.
  expect(JSON.parse(findCard(after, "L0002")!.dataset.oldLawSpecialRelations!)).toEqual([known, record]);
});

test.each<[string, Record<string, string>[], (string | undefined)[]]>([
  ["one mark makes the decedent", [{ relation: "被相続人" }, {}], ["1", undefined]],
  ["the other mark too", [{ isDecedent: "1", relation: "父" }, {}], ["1", undefined]],
  ["several stay as they are", [{ relation: "被相続人" }, { isDecedent: "1" }], [undefined, "1"]],
])("%s", (_, cards, flags) => {
  // With two marked cards nothing is completed, since neither can be preferred; the first
  // therefore still has no `isDecedent`.
  const after = putPersonsInOrder(oldFile(cards));
  expect(after.cards.map((card) => card.dataset.isDecedent)).toEqual(flags);
  // In the second case this replaces 父: the flag outweighs another relation.
  expect(after.cards[0]!.dataset.relation).toBe("被相続人");
});
