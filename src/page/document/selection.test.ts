/*
 * Checks how the selection follows the document in the store both modules share. Each test starts
 * from a fresh chart of three persons, one annotation and one picture, changes the selection or
 * the document, and compares the whole selection with what should be left. Replacing the document
 * selects anew, whereas an edit only drops what no longer exists.
 */
import { beforeEach, expect, test } from "vitest";
import { addCards, removeCards, updateCards } from "./cards";
import {
  changeSelection,
  clearCanvasSelection,
  onSelectionChange,
  selectCard,
  selection,
  setGroupedCards,
} from "./selection";
import { startDocument } from "./start";
import { changeDocument, clearUndo, currentDocument, onDocumentChange, performUndo, replaceDocument } from "./store";
import type { Card, ProjectDocument } from "./types";

/**
 * Expectations spread over this, so anything left selected by mistake fails them, too.
 */
const none = { focus: "", cards: [], annotations: [], linked: false, line: "", image: "" };

// The replacement also resets the selection; clearing the undo steps must come after it, since a
// replacement can itself be undone.
beforeEach(() => {
  replaceDocument(chart());
  clearUndo();
});

// In the first row the flag on L0003 beats the relation on L0002, although L0002 comes earlier.
test.each<[string, Readonly<Record<string, Readonly<Record<string, string>>>>, string]>([
  ["marked by the flag", { L0002: { relation: "被相続人" }, L0003: { isDecedent: "1" } }, "L0003"],
  ["marked by the relation", { L0002: { relation: " 被相続人 " } }, "L0002"],
  ["nobody marked", {}, "L0001"],
])("a restored chart has the decedent selected: %s", (_, marks, expected) => {
  // Both persons exist in the next chart as well, so only selecting anew can end this group.
  setGroupedCards(["L0002", "L0003"]);
  replaceDocument(chart(marks));
  expect(selection()).toEqual({ ...none, focus: expected });
});

test("a card or a group takes the selection from objects and a line; no card leaves them", () => {
  const selectBeside = () =>
    changeSelection((now) => ({ ...now, annotations: ["ann-1"], linked: true, line: "marriage:L0001↔L0002" }));
  selectBeside();
  expect(setGroupedCards(["L0002", "L0099", "L0003"])).toBe(2);
  expect(selection()).toEqual({ ...none, focus: "L0002", cards: ["L0002", "L0003"] });
  selectBeside();
  // The second call starts from what the first left and must change nothing more.
  for (const selectNobody of [() => selectCard(""), () => setGroupedCards([])]) {
    selectNobody();
    expect(selection()).toEqual({ ...none, annotations: ["ann-1"], line: "marriage:L0001↔L0002" });
  }
  selectCard("L0003");
  expect(selection()).toEqual({ ...none, focus: "L0003" });
  // The first call drops L0003; the second finds nothing and keeps the same selection object,
  // hence false.
  expect([clearCanvasSelection(), clearCanvasSelection()]).toEqual([true, false]);
});

test("a picture is selected alone, whoever selects it or something else; what is gone drops out", () => {
  changeSelection((now) => ({ ...now, annotations: ["ann-1", "ann-9"], linked: true, image: "zk-image-1" }));
  expect(selection()).toEqual({ ...none, image: "zk-image-1" });
  selectCard("");
  expect(selection()).toEqual({ ...none, image: "zk-image-1" });
  // The picture was already selected, so adding an annotation now ends it; ann-9 is not on the
  // chart.
  changeSelection((now) => ({ ...now, annotations: ["ann-1", "ann-9"] }));
  expect(selection()).toEqual({ ...none, annotations: ["ann-1"] });
  changeDocument((document) => ({ ...document, annotations: null }));
  expect(selection()).toEqual(none);
});

// Without L0002 the focus falls to the first member left, L0001. The undo restores the person but
// not the group.
test("persons who are gone drop out, and an undo selects anew", () => {
  setGroupedCards(["L0001", "L0002", "L0003"], "L0002");
  changeDocument((document) => removeCards(document, new Set(["L0002"])));
  expect(selection()).toEqual({ ...none, focus: "L0001", cards: ["L0001", "L0003"] });
  performUndo();
  expect(selection()).toEqual({ ...none, focus: "L0001" });
});

test("the selected card stays selected while it is written; the selection is told after the change that caused it", () => {
  const heard: string[] = [];
  const stops = [
    onSelectionChange((now) => heard.push(`selected ${now.focus}`)),
    onDocumentChange(() => heard.push(`changed, selected ${selection().focus}`)),
  ];
  selectCard("L0003");
  selectCard("L0003");
  changeDocument((document) => updateCards(document, [{ personId: "L0003", dataset: { name: "三郎" } }]));
  changeDocument((document) => removeCards(document, new Set(["L0003"])));
  for (const stop of stops) stop();
  expect(currentDocument().cards).toHaveLength(2);
  // The repeated selection and the edit of the name give no selection news. At the removal the
  // document listener already sees the empty focus, before the selection listener is told.
  expect(heard).toEqual(["selected L0003", "changed, selected L0003", "changed, selected ", "selected "]);
});

function chart(marks: Readonly<Record<string, Readonly<Record<string, string>>>> = {}): ProjectDocument {
  const blank = startDocument.cards[0]!;
  const others = ["L0002", "L0003"].map((ledgerId): Card => ({ ...blank, dataset: { ledgerId, ...marks[ledgerId] } }));
  const annotations = { items: [{ id: "ann-1" }] };
  const rasterizedImages = { items: [{ id: "zk-image-1" }], nextId: 2 };
  return addCards({ ...startDocument, annotations, rasterizedImages }, others);
}
