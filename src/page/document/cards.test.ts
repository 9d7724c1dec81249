/*
 * Checks how documents with changed, added and removed cards are made, and how class lists and
 * minimum heights are read. The functions return a new document and leave the given one alone, so
 * all tests can share `three`. Many checks use `toBe`, because what is derived from a document is
 * remembered by object: an equal copy in place of the same object would make it compute again.
 */
import { describe, expect, test } from "vitest";
import { normalizePersistentCardClassName, ownMinHeight } from "./card-state";
import { addCards, findCard, personData, removeCards, updateCards } from "./cards";
import { derived } from "./derived";
import { startDocument } from "./start";
import type { Card } from "./types";

/**
 * The start document brings the first card. The two new ones have empty state IDs and are numbered
 * on from it, as cardstate-0002 and cardstate-0003.
 */
const three = addCards(startDocument, [card("L0002", { memo: "x" }), card("L0003")]);

describe("updateCards", () => {
  // L0002 starts with the memo "x". The cardstate-0099 of the last row is lost, because the card's
  // own state ID is written over the changes.
  test.each([
    ["text", { name: "花子" }, { name: "花子", memo: "x" }],
    ["null", { memo: null }, { memo: "" }],
    ["undefined", { memo: undefined }, {}],
    ["what is never stored", { cardStateId: "cardstate-0099", kana: "" }, { memo: "x", kana: "" }],
  ])("data: %s", (_, dataset, expected) => {
    const changed = updateCards(three, [{ personId: "L0002", dataset }]);
    expect(findCard(changed, "L0002")?.dataset).toEqual({
      ledgerId: "L0002",
      cardStateId: "cardstate-0002",
      ...expected,
    });
    expect(changed.cards[0]).toBe(three.cards[0]);
  });

  test("what changes nothing gives the same document", () => {
    const { style, className, dataset } = three.cards[1]!;
    // Style and data are copies here, so they have to be compared by content and not by object.
    expect(updateCards(three, [{ personId: "L0002", style: { ...style }, className, dataset: { ...dataset } }])).toBe(
      three,
    );
    // Both added classes are marks of the moment. Once they are dropped, the class list equals the
    // old one.
    expect(updateCards(three, [{ personId: "L0002", className: `${className} selected dragging` }])).toBe(three);
    expect(updateCards(three, [{ personId: "L0099", dataset: { name: "誰か" } }])).toBe(three);
  });

  // Whole cards are found by state ID, and places are looked up in the document as it was given,
  // so the first exchange cannot mislead the second. The memo "x" goes, since whole data replace
  // the old ones.
  test("whole cards keep their places, also when they exchange their person IDs", () => {
    const [first, second, third] = three.cards as [Card, Card, Card];
    const changed = updateCards(three, [
      { ...second, dataset: { ledgerId: "L0003" } },
      { ...third, dataset: { ledgerId: "L0002", name: "三郎" } },
    ]);
    expect(changed.cards.map((item) => item.dataset)).toEqual([
      first.dataset,
      { ledgerId: "L0003", cardStateId: "cardstate-0002" },
      { ledgerId: "L0002", cardStateId: "cardstate-0003", name: "三郎" },
    ]);
  });
});

test("what is derived from the persons outlives moves, and is found again with an earlier document", () => {
  const names = derived(personData, (data) => data.map((person) => person.name));
  const before = names(three);
  // A move hands the old data array on to the new cards, so the names need no new computing.
  const moved = updateCards(three, [{ personId: "L0002", style: { left: "9px" }, className: "person zk-card-pinned" }]);
  const renamed = updateCards(moved, [{ personId: "L0002", dataset: { name: "花子" } }]);
  expect(names(renamed)).toEqual([undefined, "花子", undefined]);
  // Asked after `renamed` on purpose: a memory of just the last result would fail here.
  expect(names(moved)).toBe(before);
});

test("added cards get state IDs of their own, removed ones leave the others alone", () => {
  // The highest number among old and new cards is 41. L0004 asks for the taken cardstate-0002 and
  // gets 42, L0005 keeps 41, and L0006 has none and gets 43.
  const added = addCards(three, [
    { ...card("L0004"), stateId: "cardstate-0002" },
    { ...card("L0005"), stateId: "cardstate-0041", className: "zk-card-pinned group-selected" },
    card("L0006"),
  ]);
  expect(added.cards.slice(3).map((item) => [item.stateId, item.dataset.cardStateId, item.className])).toEqual([
    ["cardstate-0042", "cardstate-0042", "person open-editor"],
    ["cardstate-0041", "cardstate-0041", "person zk-card-pinned open-editor"],
    ["cardstate-0043", "cardstate-0043", "person open-editor"],
  ]);
  expect(removeCards(added, new Set(["L0004", "L0005", "L0006"])).cards).toEqual(three.cards);
  expect(removeCards(added, new Set(["L0099"]))).toBe(added);
});

test.each([
  ["", "person open-editor"],
  ["person selected open-editor", "person open-editor"],
  ["zk-card-pinned", "person zk-card-pinned open-editor"],
  ["open-editor person dragging", "open-editor person"],
  ["person  card-hidden card-hidden inheritance-candidate-highlight", "person card-hidden open-editor"],
])("classes %j are kept as %j", (className, kept) => {
  expect(normalizePersistentCardClassName(className)).toBe(kept);
});

test.each([
  ["119.6", "120px"],
  ["0", ""],
  ["高い", ""],
  [undefined, ""],
])("minimum height %j", (cardMinHeight, text) => {
  const { dataset, ...rest } = card("L0001");
  // The attribute is left out altogether, not set to undefined.
  const tall = cardMinHeight === undefined ? dataset : { ...dataset, cardMinHeight };
  expect(ownMinHeight({ ...rest, dataset: tall })).toBe(text);
});

/**
 * `three` calls this before its place in the text is reached, which works for a function
 * declaration but not for a const.
 */
function card(ledgerId: string, data: Readonly<Record<string, string>> = {}): Card {
  return {
    stateId: "",
    className: "person open-editor",
    style: { left: "0px", top: "0px", width: "210px", height: "" },
    dataset: { ledgerId, ...data },
  };
}
