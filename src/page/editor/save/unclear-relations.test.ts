/*
 * Feeds drafts of one person to `unclearRelations` and checks the kind and wording of what it
 * finds, without saving anything.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { type Input, row, typed } from "../testing/save";
import { unclearRelations } from "./unclear-relations";

/**
 * 本人 has a current and a former spouse and an adopted child, so one changed row is enough for each
 * conflict. 友人 is on the chart but related to nobody.
 */
const document = familyDocument({
  本人: { spouses: ["妻", ["前妻", { status: "former" }]], children: [["子", { status: "養子（普通）" }]] },
  友人: {},
});
/**
 * Points every row of the list at the same person. For the spouses that turns two marriages, one
 * current and one former, into two rows of one person.
 */
const rename = (list: "spouseEntries" | "children", id: string): Input => {
  return (draft) => ({ ...draft, [list]: draft[list].map((entry) => ({ ...entry, personId: id })) });
};

test.each<[string, Input, string, string]>([
  ["a child who is not on the chart", rename("children", "L9999"), "parentChild", "親または子の編集行に"],
  [
    "a child who also adopts",
    row("parents", "子", { relation: "養父（普通）" }),
    "adoption",
    "同じ相手が養親側・養子側の両方に指定されています：子",
  ],
  ["a spouse who is not on the chart", rename("spouseEntries", "L9999"), "spouse", "L9999"],
  ["two current spouses", row("spouseEntries", "友人"), "spouse", "現配偶者は1人までです。"],
  [
    "one person in two rows",
    rename("spouseEntries", "妻"),
    "spouse",
    "同じ人物を「現」と「前」の両方に設定しています：妻",
  ],
  [
    "the person himself",
    row("spouseEntries", "本人", { status: "former" }),
    "spouse",
    "本人自身を配偶者に設定できません。",
  ],
])("%s", (_, input, kind, reason) => {
  const found = unclearRelations(document, typed(document, "本人", input));
  // For the missing spouse, L9999 appears in the reason because both renamed rows carry it and so
  // conflict; the general text names no id.
  expect(found?.unclear).toMatchObject({ kind, reason: expect.stringContaining(reason) });
});

test("who enters a second marriage to the same person is told how", () => {
  const message = (input: Input) => unclearRelations(document, typed(document, "本人", input))?.message;
  expect(message(rename("spouseEntries", "妻"))).toContain("最後の婚姻だけを入力し");
  // The pattern is tied to the end of the message, which proves that no hint about remarriage
  // follows.
  expect(message(row("spouseEntries", "友人"))).toMatch(/設定してください。$/);
});

test("nothing is unclear about relations as they are, marriages without a person included", () => {
  // The copied row is current like the first one. If it were counted, there would be two current
  // spouses.
  const withMemo: Input = (draft) => ({
    ...draft,
    spouseEntries: [...draft.spouseEntries, { ...draft.spouseEntries[0]!, personId: "", name: "", memo: "外国人" }],
  });
  expect(unclearRelations(document, typed(document, "本人", withMemo))).toBeUndefined();
});
