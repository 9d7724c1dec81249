/*
 * Runs the real page and checks that the lines on the canvas follow the document: after edits,
 * undo, selection, hiding, a card drag and opening a file. Each test starts from the same chart of
 * two couples, one with a child. Drawing after a change is not immediate, so most expectations
 * wait with `eventually`; the tests on timing check exactly when the drawing happens.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { cardElement } from "../canvas/card-elements";
import { type CardPatch, updateCards } from "../document/cards";
import { collectAppState, restoreAppState } from "../document/project-file";
import { changeSelection, selection } from "../document/selection";
import { changeDocument, currentDocument, performUndo } from "../document/store";
import { operationTimes, timed } from "../document/timed";
import { startPage } from "../testing/start-page";
import { relationshipLines } from "./chart-lines";
import { isRelationshipHiddenByKey, setRelationshipHiddenByKey } from "./hidden";
import { drawLines, drawnLines } from "./layer";
import { courses, openFamily } from "./testing/lines";

beforeAll(startPage);

beforeEach(() => {
  // Seven lines: two for each marriage, and stem, trunk and child line for C. The counts in the
  // tests start from this seven.
  openFamily(
    { A: { spouse: "B", children: ["C"] }, B: { children: ["C"] }, D: { spouse: "E" } },
    { A: [0, 0], B: [0, 200], C: [400, 100], D: [0, 400], E: [0, 600] },
  );
});

/** The lines on the canvas that match, by key. */
function shown(selector = ".relationship-visible"): readonly (string | null)[] {
  const lines = byId("relationshipLayer", SVGElement).querySelectorAll(selector);
  return [...lines].map((line) => line.getAttribute("data-relationship-key"));
}

/**
 * Empties one list on one card. The other card still names the person, so the tests call it for
 * both sides to end a relation.
 */
function remove(personId: string, list: string): void {
  changeDocument((document) => updateCards(document, [{ personId, dataset: { [list]: "[]" } }]));
}

test("drawing an unchanged chart again touches no element", async () => {
  await eventually(() => expect(shown()).toHaveLength(7));
  // The callback stays empty because the records are fetched directly with `takeRecords`, before
  // they would be delivered.
  const observer = new MutationObserver(() => {});
  observer.observe(byId("relationshipLayer", SVGElement), { subtree: true, childList: true, attributes: true });
  // The spread makes a new layout object with the same values, so the lines are worked out anew
  // and must still leave the elements untouched.
  drawLines(relationshipLines({ ...currentDocument().relationshipLayout }));
  expect(observer.takeRecords()).toEqual([]);
});

test("relations that end one right after the other lose their lines", async () => {
  // Four changes in a row, with no waiting between them. Without the marriage A and B are no
  // longer a couple, and C hangs from each parent by a direct line.
  for (const personId of ["D", "E", "A", "B"]) remove(personId, "spouseEntries");
  await eventually(() => expect(shown()).toEqual(["parent-child:A→C", "parent-child:B→C"]));
});

test("a selected line is red with its group, stays selected while it is there, and then no longer", async () => {
  await eventually(() => expect(shown()).toHaveLength(7));
  changeSelection((now) => ({ ...now, line: "marriage:A↔B:secondary" }));
  const marriage = ["marriage:A↔B:primary", "marriage:A↔B:secondary"];
  expect(shown(".relationship-selected")).toEqual(marriage);
  // Ending C's parentage takes away three of the seven lines. The selected marriage is not among
  // them and must keep its selection through the new drawing.
  remove("C", "parents");
  remove("A", "children");
  remove("B", "children");
  await eventually(() => expect(shown()).toHaveLength(4));
  expect(shown(".relationship-selected")).toEqual(marriage);
  remove("A", "spouseEntries");
  remove("B", "spouseEntries");
  // The selection itself is cleared, not just the red colour, once its line no longer exists.
  await eventually(() => expect(selection().line).toBe(""));
  expect(shown(".relationship-selected")).toEqual([]);
});

test("a line is hidden and shown with its group, in one undo step each", async () => {
  // One key of each group is enough: the marriage has two lines and the bundle three, which makes
  // the five hidden ones below.
  setRelationshipHiddenByKey("marriage:A↔B:secondary", true);
  setRelationshipHiddenByKey("bundle:A+B:single-trunk", true);
  const marriage = ["marriage:A↔B:primary", "marriage:A↔B:secondary"];
  const bundle = ["bundle:A+B:single-stem", "bundle:A+B:single-trunk", "bundle:A+B:child:C"];
  await eventually(() => expect(shown(".relationship-visible.rel-hidden")).toEqual([...marriage, ...bundle]));
  expect(relationshipLines().filter((line) => line.hidden)).toHaveLength(5);
  // Takes back the hiding of the bundle alone. The marriage is still hidden and is shown again
  // through its other line.
  performUndo();
  setRelationshipHiddenByKey("marriage:A↔B:primary", false);
  await eventually(() => expect(shown(".rel-hidden")).toEqual([]));
  expect(isRelationshipHiddenByKey("marriage:A↔B:secondary")).toBe(false);
});

test("a main operation ends with one drawing, within the time that is measured", async () => {
  await eventually(() => expect(shown()).toHaveLength(7));
  timed("person-save", () => {
    remove("D", "spouseEntries");
    remove("E", "spouseEntries");
    // Inside the operation the old seven lines are still there, although both rows are gone.
    expect(shown()).toHaveLength(7);
  });
  // No `eventually` here: the drawing must be done by the time `timed` returns.
  expect(shown()).toHaveLength(5);
  // The drawing ends inside the save and is therefore recorded before it. The save's time covers
  // it, so it can't be the shorter one.
  const [drawing, save] = operationTimes.records().slice(-2);
  expect(drawing).toMatchObject({ type: "relationship-lines", details: { reason: "person-save-end" } });
  expect(save).toMatchObject({ type: "person-save", label: "人物情報保存", details: { renderCount: 1 } });
  expect(save!.durationMs).toBeGreaterThanOrEqual(drawing!.durationMs);
});

test("on a large chart the lines follow a card when it is released", async () => {
  // With A and B these make 100 cards. P0 has a place of its own, as the card is dropped on it.
  const others = Object.fromEntries(Array.from({ length: 98 }, (_, number) => [`P${number}`, {}]));
  openFamily({ A: { spouse: "B" }, ...others }, { A: [0, 0], B: [0, 300], P0: [300, 600] });
  await eventually(() => expect(shown()).toHaveLength(2));
  const [before] = drawnLines();
  let whilePressed: unknown;
  // Keeps the line as it was drawn at the last move. It must be the same object as before the
  // press, which shows that nothing was drawn during the drag.
  cardElement("B")!.addEventListener("pointermove", () => {
    whilePressed = drawnLines()[0];
  });
  await userEvent.dragAndDrop(cardElement("B")!, cardElement("P0")!);
  expect(whilePressed).toBe(before);
  expect(drawnLines()).toEqual(relationshipLines());
  // Guards against a drag that moved nothing, for which the comparison above would hold as well.
  expect(drawnLines()[0]).not.toEqual(before);
  expect(operationTimes.records().at(-1)).toMatchObject({
    type: "card-drag",
    details: { ledgerId: "B", renderCount: 1 },
  });
});

// A length of 1e400 is beyond what a number can hold and is read as infinite; the other two are
// finite but far out of proportion.
test.each<readonly [string, Omit<CardPatch, "personId">]>([
  ["endlessly far away", { style: { left: "1e400px" } }],
  ["further down than any paper", { style: { top: "1e12px" } }],
  ["immensely large", { dataset: { cardFitScale: "1000000" } }],
])("a file in which one card is %s opens with the lines of all others", async (_, damage) => {
  // The courses from before the damage, without the marriage of D and E, whose lines may run
  // differently afterwards.
  const family = Object.entries(courses()).filter(([key]) => !key.includes("E"));
  changeDocument((document) => updateCards(document, [{ personId: "E", ...damage }]));
  const file = JSON.stringify(collectAppState());
  // An empty chart in between, so that the lines found later can come only from the file.
  openFamily({}, {});
  expect(restoreAppState(JSON.parse(file)).ok).toBe(true);
  await eventually(() => expect(shown()).toHaveLength(7));
  expect(courses(drawnLines())).toMatchObject(Object.fromEntries(family));
});

test("what is stored for each kind of line is still there after a project was opened and saved", () => {
  // One key for each form that a stored line can have here, including the adoption forms that the
  // present chart does not draw.
  const keys = [
    ["marriage:A↔B", "marriage:A↔B:primary", "bundle:A+B:stem", "bundle:A+B:trunk", "bundle:A+B:single-stem"],
    ["bundle:A+B:single-trunk", "bundle:A+B:child:C", "bundle:A+B:adoption:C", "parent-child:A→C", "adoption:A→C"],
    ["single-parent-bracket:A"],
  ].flat();
  const stored = {
    relationshipLayout: {
      bundleHorizontalOffsets: { "bundle:A+B": -30, "bundle:D+E": 0 },
      relationshipLineOffsets: Object.fromEntries(
        keys.map((key, dx) => [key, { dx, dy: -1, elbowDx: 2, gapStart: -4, gapEnd: 60 }]),
      ),
    },
    hiddenRelationshipKeys: keys,
  };
  expect(restoreAppState({ ...collectAppState(), ...stored }).ok).toBe(true);
  expect(collectAppState()).toMatchObject(stored);
});
