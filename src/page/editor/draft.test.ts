import { expect, test } from "vitest";
import { findCard } from "../document/cards";
import { familyDocument } from "../persons/testing/family";
import { draftCard, openDraft } from "./draft";

test("an untouched draft gives the card as it is", () => {
  const document = familyDocument({
    A: { sex: "男", birth: "昭和50年", spouse: ["B", { marriageDate: "昭和60年" }], children: ["C"] },
    B: { sex: "女" },
  });
  expect(draftCard(document, openDraft(document, "A")!)).toBe(findCard(document, "A"));
});
