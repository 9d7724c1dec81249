/*
 * Checks on one small family that a draft merges what both cards record and that the card written
 * from it carries the user's changes. Some links are declared on one side only and the adoption
 * has a different date on each side, so the expectations show which card wins.
 */
import { expect, test } from "vitest";
import { findCard } from "../document/cards";
import { relationsWithDraft } from "../persons/relations";
import { familyDocument } from "../persons/testing/family";
import { draftCard, openDraft } from "./draft";
import { fields, release, row, typed } from "./testing/save";

const day = "昭和50年1月1日";
const document = familyDocument({
  夫: {
    sex: "男",
    birth: "昭和50年",
    spouses: ["妻", ["別の妻", { oneSided: true }]],
    children: [["養子", { status: "養子（普通）", adoptionDate: day, dateSyncEnabled: false }]],
  },
  養子: { sex: "男", parents: [["夫", { relation: "養父（普通）", adoptionDate: "昭和60年1月1日" }]] },
  連れ子: { parents: [["妻", { relation: "母", oneSided: true }]] },
});

test("the dialog opens with the relations of both cards, but with this person's own dates, and one current spouse", () => {
  const { spouseEntries, children, parents } = openDraft(document, "夫")!;
  expect(spouseEntries.map(({ personId, status }) => [personId, status])).toEqual([
    ["妻", "current"],
    ["別の妻", "former"],
  ]);
  expect(children).toMatchObject([{ personId: "養子", adoptionDate: day }]);
  expect(parents.map(({ personId }) => personId)).toEqual(["", ""]);
  // The link is declared under 連れ子 alone, yet 妻 gets a child row for it.
  expect(openDraft(document, "妻")!.children).toMatchObject([{ personId: "連れ子", status: "嫡出子" }]);
});

test("the draft's card says what the dialog says, and nothing new when nobody touched it", () => {
  // `toBe` asks for the very same object: an untouched draft must hand back the stored card, not
  // an equal copy.
  expect(draftCard(document, openDraft(document, "養子")!)).toBe(findCard(document, "養子"));
  const draft = typed(document, "夫", fields({ name: "太郎" }), release("children", "養子"), row("children", "連れ子"));
  const relations = relationsWithDraft(document, draftCard(document, draft));
  expect(relations.parentsOf("養子")).toEqual([]);
  expect(relations.parentsOf("連れ子")).toMatchObject([{ personId: "妻" }, { name: "太郎", relation: "父" }]);
});
