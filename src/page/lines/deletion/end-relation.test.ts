/*
 * Checks that ending a relation clears it from both cards, along with the dates, stored line data
 * and 続柄 that hung on it. Most tests go through `ended`, which builds a family, stores layout
 * records and hidden keys under the given line keys, prints the dates on the cards and then ends
 * the relation of one line. `named` condenses what is left into one string per person, so an
 * expectation shows who still names whom.
 */
import { expect, test } from "vitest";
import { findCard, updateCards } from "../../document/cards";
import { withPrintedDates } from "../../persons/printed-dates";
import { relationsOf } from "../../persons/relations";
import { type Family, familyDocument } from "../../persons/testing/family";
import { withoutRelation } from "./end-relation";
import { relationOfLine } from "./relation-of-line";

/** The project without the relation of a line, and what was stored for these lines. */
function ended(members: Family, line: string, stored: readonly string[] = []) {
  // One record serves for every stored key, because the tests compare which keys survive and not
  // what is stored under them.
  const record = { dx: 1, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 };
  const project = {
    ...familyDocument(members),
    relationshipLayout: {
      bundleHorizontalOffsets: Object.fromEntries(stored.map((key) => [key, 1])),
      relationshipLineOffsets: Object.fromEntries(stored.map((key) => [key, record])),
    },
    hiddenRelationshipKeys: stored,
  };
  // The dates go onto the cards before the relation ends, so that there is a printed line for it
  // to take along.
  const printed = updateCards(project, project.cards.map(withPrintedDates));
  // `relationOfLine` gives undefined for a line that stands for no single relation, so the key
  // passed in must belong to a line of this family.
  return withoutRelation(printed, relationOfLine(relationsOf(printed), line)!);
}

/** For each person whom his lists name. */
function named(project: ReturnType<typeof ended>) {
  return Object.fromEntries(
    relationsOf(project).persons.map(({ id, spouseEntries, marriageEntries, children, parents, adoptionEntries }) => {
      // The order of the lists fixes the order of the letters: a spouse comes before a child, a
      // child before a parent. A row with an empty `personId` adds nothing, and a person in two
      // lists appears twice.
      const rows = [...spouseEntries, ...marriageEntries, ...children, ...parents, ...adoptionEntries];
      return [id, rows.map((row) => row.personId).join("")];
    }),
  );
}

/**
 * The JSON text of a list with a single row, as a card stores it. The first test also uses it for
 * `marriageEntries`, where the partner is what counts.
 */
const about = (id: string) => JSON.stringify([{ partnerLedgerId: id, partnerName: id, adoptionRole: "adoptee" }]);

test("a marriage ends on both cards with the dates that it printed; the children stay children of both", () => {
  // Both marriages have the same date. If lines were dropped by their text alone, D's would go
  // with B's, so exactly one has to remain.
  const marriageDate = "昭和45年1月1日";
  const project = ended(
    {
      A: {
        spouses: [
          ["B", { marriageDate, marriageDateEnabled: true }],
          ["D", { marriageDate, marriageDateEnabled: true }],
        ],
        children: ["C"],
        data: { marriageEntries: about("B") },
      },
      B: { children: ["C"] },
    },
    "marriage:A↔B:primary",
    ["marriage:A↔B", "bundle:A+B", "bundle:A+B:child:C", "marriage:A↔D:primary", "parent-child:A→C"],
  );
  // A named B in `spouseEntries` and again in `marriageEntries`; both rows must go, which leaves D
  // and C. C still names both parents.
  expect(named(project)).toEqual({ A: "DC", B: "C", C: "AB", D: "A" });
  expect(JSON.parse(findCard(project, "A")!.dataset.extraDateLines!)).toHaveLength(1);
  // Gone are the keys that equal or continue `marriage:A↔B` and `bundle:A+B`, child branch
  // included. The marriage with D and the direct line to C begin differently and stay, in their
  // old order.
  const left = ["marriage:A↔D:primary", "parent-child:A→C"];
  expect(project.hiddenRelationshipKeys).toEqual(left);
  expect(Object.keys(project.relationshipLayout.relationshipLineOffsets)).toEqual(left);
  expect(Object.keys(project.relationshipLayout.bundleHorizontalOffsets)).toEqual(left);
});

test("the registers of a marriage stay on their card", () => {
  const register = { nextHeadName: "山田太郎", nextHonseki: "丸の内" };
  const project = ended({ A: { spouse: ["B", register] }, B: {} }, "marriage:A↔B:primary");
  expect(named(project)).toEqual({ A: "", B: "" });
  // The row is emptied of its person but not dropped, since it still carries the registers. That
  // is why `named` shows nothing for A although a spouse row exists.
  expect(relationsOf(project).person("A")!.spouseEntries).toMatchObject([{ ...register, personId: "", name: "" }]);
});

test("a couple's child is taken from both parents with all adoption records; brother, marriage and bracket stay", () => {
  // The child line stands for two pairs, A–C and B–C. The adoption records sit on different cards,
  // A's about C and C's about B, so both directions have to be cleaned.
  const project = ended(
    {
      A: { spouse: "B", children: ["C", "D"], data: { adoptionEntries: about("C") } },
      B: { children: ["C", "D"] },
      C: { data: { adoptionEntries: about("B") } },
    },
    "bundle:A+B:child:C",
    ["bundle:A+B", "bundle:A+B:child:D", "parent-child:A→C", "single-parent-bracket:A", "marriage:A↔B"],
  );
  expect(named(project)).toEqual({ A: "BD", B: "AD", C: "", D: "AB" });
  // The stored data of D's branch goes too, although D stays a child: the bundle runs anew without
  // C, and every key under `bundle:A+B` is dropped with it.
  expect(project.hiddenRelationshipKeys).toEqual(["single-parent-bracket:A", "marriage:A↔B"]);
});

test("what only one card knows is taken from that card", () => {
  // A's card names C, but C's does not name A, so one of the two sides has no row to remove. B
  // shows that A's other child is left alone.
  const members: Family = { A: { children: [["C", { oneSided: true }]] }, B: { parents: ["A"] } };
  expect(named(ended(members, "parent-child:A→C"))).toEqual({ A: "B", B: "A", C: "" });
});

test("who was a relative through the ended relation gets another 続柄, everybody else keeps his card", () => {
  const members: Family = {
    A: {
      decedent: true,
      children: [
        ["B", { relation: "長男" }],
        ["D", { relation: "二男" }],
      ],
    },
    B: { children: ["C"], data: { relation: "長男" } },
    C: { data: { relation: "孫", displayRelation: "孫", displayRelationMode: "auto" } },
    D: { data: { relation: "お子さん" } },
  };
  const project = ended(members, "parent-child:A→B");
  // B and C were son and grandson of the decedent through the ended relation and fall back to 人物.
  // D's own word differs from the 二男 in A's row and must still survive, because nothing changed
  // for D.
  expect(project.cards.map(({ dataset }) => dataset.relation)).toEqual(["被相続人", "人物", "お子さん", "人物"]);
  expect(findCard(project, "C")!.dataset.displayRelation).toBe("人物");
});

test("a card that prints other dates than its rows say goes on doing so", () => {
  const adoptionDate = "平成元年2月3日";
  // `withPrintedDates` is left out here on purpose of the case: C's row has an enabled adoption
  // date that A's card was not made to print.
  const project = familyDocument({
    A: { children: ["B", ["C", { status: "養子（普通）", adoptionDate, adoptionDateEnabled: true }]] },
  });
  // The pair is given directly, without looking up a line. It concerns B alone, so C's date is no
  // reason to touch the printed lines.
  const next = withoutRelation(project, { kind: "parentage", pairs: [["A", "B"]] });
  expect(findCard(next, "A")!.dataset.extraDateLines).toBe(findCard(project, "A")!.dataset.extraDateLines);
});
