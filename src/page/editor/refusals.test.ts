/*
 * Checks which drafts may not be saved, by typing inputs into small invented families and reading
 * the message that comes back. The two big tables go through `refusal`, which builds a document
 * from `people`, has `typed` apply the inputs to 本人 and returns the text, empty when nothing is
 * refused. The later tests call the rules directly, mostly with families of their own, for the
 * order of the reasons, the decedent, dates of death and the warning about sex.
 */
import { expect, test } from "vitest";
import { type Family, familyDocument } from "../persons/testing/family";
import { blankRow } from "./draft-rows";
import { deathRefusal, refusalOf, sameSexWarning } from "./refusals";
import { fields, type Input, release, row, save, TODAY, typed } from "./testing/save";

const day = "昭和50年1月1日";

/**
 * The birthdays lie at the edge: 年上 is born one day before 本人, 年下 one day after and 同い年 on the
 * same day, so a comparison that is off by a day shows. 姉 shares only 父 with 本人.
 */
const people: Family = {
  本人: { sex: "男", birth: day, parents: ["父", "母"] },
  父: { sex: "男" },
  母: { sex: "女" },
  姉: { sex: "女", parents: ["父"] },
  妻: { sex: "女" },
  人妻: { sex: "女", spouse: "別の男" },
  別の男: { sex: "男", children: ["男の子"] },
  同い年: { sex: "女", birth: day },
  年上: { sex: "女", birth: "昭和49年12月31日" },
  年下: { sex: "女", birth: "昭和50年1月2日" },
  不明: {},
};

function refusal(...inputs: readonly Input[]): string {
  const document = familyDocument(people);
  return refusalOf(document, typed(document, "本人", ...inputs))?.message ?? "";
}

/** A row more, whoever the others are for. */
function another(list: "spouseEntries" | "parents" | "children", changed: object): Input {
  // `changed` goes over the blank fields, so a case can make a row that has a memo but no person.
  return (draft) => ({ ...draft, [list]: [...draft[list], { ...blankRow(list, draft[list]), ...changed }] });
}

const adopted = { status: "養子（普通）" };

// Each name reads on from the one before. Neighbouring cases differ in little: 男の子 is refused as a
// real child because 別の男 is his father, while 養子（普通） or an unknown sex of 本人 lets the same person
// pass.
test.each<[string, readonly Input[], string]>([
  ["one real father", [row("parents", "別の男", { relation: "父（認知あり）" })], "実父は1人だけ"],
  ["also when only the sex tells", [row("parents", "別の男", { relation: "" })], "実父は1人だけ"],
  ["and an adoptive one", [row("parents", "別の男", { relation: "養父（普通）" })], ""],
  ["one real mother", [row("parents", "年上")], "実母は1人だけ"],
  [
    "a person once among the children",
    [row("children", "不明"), another("children", { personId: "不明" })],
    "同じ人物を子情報に",
  ],
  ["a person once among the parents", [another("parents", { personId: "父" })], "同じ人物を親情報に"],
  [
    "a child without another father",
    [row("children", "男の子")],
    "相手のカード「男の子」さんには 実父（別の男さん）がすでに",
  ],
  ["but an adopted one", [row("children", "男の子", adopted)], ""],
  ["or when the sex is not known", [fields({ sex: "不明" }), row("children", "男の子")], ""],
  ["no sister as child", [row("children", "姉")], "相手のカード「姉」さんには 実父（父さん）"],
  [
    "nor when the sex is not known",
    [fields({ sex: "不明" }), row("children", "姉")],
    "相手のカード「姉」さんとは実親（父さん）を共有",
  ],
  [
    "no sister as mother",
    [release("parents", "母"), row("parents", "姉")],
    "相手のカード「姉」さんとは実親（父さん）を共有する兄弟姉妹のため、実父",
  ],
  ["a child born on the same day", [row("children", "同い年")], ""],
  ["no older child", [row("children", "年上")], "子「年上」の生年月日が本人より前"],
  ["unless nobody knows", [row("children", "年上"), fields({ birth: "昭和50年月日" })], ""],
  ["no younger mother", [release("parents", "母"), row("parents", "年下")], "親「年下」の生年月日が本人より後"],
  ["nobody as child and parent", [row("children", "父", adopted)], "同じ人物を親と子の両方に"],
  ["not himself as child", [row("children", "本人", adopted)], "自分自身を子には"],
  ["nor as parent", [row("parents", "本人", { relation: "養父（普通）" })], "自分自身を親には"],
])("children and parents: %s", (_, inputs, expected) => {
  // An empty `expected` stays an empty string and must be met exactly; `stringContaining("")`
  // would match every message.
  expect(refusal(...inputs)).toEqual(expected && expect.stringContaining(expected));
});

// A former marriage to 人妻 passes because only a current one collides with her husband, whereas the
// rule about sex refuses a former marriage too. 母 stays refused even when her parent row is
// released in the same draft.
test.each<[string, readonly Input[], string]>([
  ["a wife", [row("spouseEntries", "妻")], ""],
  [
    "of another sex",
    [row("spouseEntries", "別の男", { status: "former" })],
    "同性婚は設定できません。（配偶者「別の男」",
  ],
  ["whatever is saved", [fields({ sex: "女" }), row("spouseEntries", "妻")], "同性婚は"],
  ["not married to somebody else", [row("spouseEntries", "人妻")], "その人物にはすでに別の現配偶者"],
  ["any more", [row("spouseEntries", "人妻", { status: "former" })], ""],
  ["who is no child", [row("spouseEntries", "妻"), row("children", "妻")], "子を配偶者には"],
  ["nor parent", [row("spouseEntries", "母")], "親を配偶者には"],
  ["nor was until now", [release("parents", "母"), row("spouseEntries", "母")], "親子関係にある人物とは"],
  ["nor a sister", [row("spouseEntries", "姉")], "三親等内の傍系血族（兄弟姉妹・おじ・おば・甥・姪など）とは"],
  [
    "beside whom no marriage to nobody is current",
    [row("spouseEntries", "妻"), another("spouseEntries", { memo: "戸籍" })],
    "現配偶者は1名だけ",
  ],
])("a spouse: %s", (_, inputs, expected) => {
  expect(refusal(...inputs)).toEqual(expected && expect.stringContaining(expected));
});

test("the first reason is told, and each of the others when that is put right", () => {
  // The list stands in the order in which the reasons are looked for, so a new rule needs its
  // proper place here. 父 and 母 fill two parent rows, which makes the added one 3行目.
  const inputs: readonly (readonly [Input, string])[] = [
    [another("children", { personId: "消えた人" }), "親または子の関係先を人物IDで特定できない"],
    [
      (draft, document) =>
        row("parents", "不明", { relation: "養父（普通）" })(
          row("children", "不明", adopted)(draft, document),
          document,
        ),
      "養親子・縁組の入力を人物IDで確定できない",
    ],
    [row("spouseEntries", "本人"), "配偶者設定を人物IDで確定できない"],
    [fields({ isDecedent: "1" }), "既に設定中の人物が存在します。"],
    [row("children", "年上"), "子「年上」の生年月日"],
    [another("children", { memo: "戸籍" }), "子情報・縁組情報の2行目：人物が未選択のまま"],
    [another("parents", { prevHonseki: "東京" }), "親情報・縁組情報の3行目：人物が未選択のまま"],
  ];
  // With 不明 as the decedent, ticking the box for 本人 is refused.
  const document = familyDocument({ ...people, 不明: { decedent: true } });
  inputs.forEach(([, expected], index) => {
    // Round 0 types all seven inputs, and each later round drops one more from the front, so the
    // first one left must give the message. Round 4 starts with 年上, followed by the two rows
    // without a person.
    const draft = typed(document, "本人", ...inputs.slice(index).map(([input]) => input));
    expect(refusalOf(document, draft)?.message).toContain(expected);
  });
});

test("a second decedent is refused with the box unticked, the only one is not", () => {
  const document = familyDocument({ 被相続人: { decedent: true }, 子: {} });
  const refused = refusalOf(document, typed(document, "子", fields({ isDecedent: "1", memo: "x" })));
  // Only the box is taken back; the memo typed along with it survives.
  expect(refused?.draft?.fields).toMatchObject({ isDecedent: "", memo: "x" });
  // Ids are compared, so the decedent does not count as another one beside himself.
  expect(refusalOf(document, typed(document, "被相続人"))).toBeUndefined();
});

test("persons without a name are different persons", () => {
  // All three share this name, so a comparison by name would take 子 for 母 or for 本人 and refuse.
  const name = "氏名未入力";
  const document = familyDocument({
    本人: { name, sex: "女", parents: ["母"] },
    母: { name, sex: "女" },
    子: { name },
  });
  expect(refusalOf(document, typed(document, "本人", row("children", "子")))).toBeUndefined();
});

test("a man may marry the daughter of who adopted him", () => {
  // Through the adoption 婿 and 娘 have a parent in common, which must not count as kinship by
  // blood. Both rows are in one draft, so the rules meet the two facts together.
  const before: Family = { 養父: { sex: "男", children: ["娘"] }, 娘: { sex: "女" }, 婿: { sex: "男" } };
  const document = familyDocument(before);
  const draft = typed(document, "婿", row("parents", "養父", { relation: "養父（普通）" }), row("spouseEntries", "娘"));
  expect(refusalOf(document, draft)).toBeUndefined();
});

test("after a mother entered as a man is corrected, the father can be added", () => {
  const before = familyDocument({ 母: { sex: "男", children: ["子"] }, 父: { sex: "男" } });
  const addChild = (document: typeof before) => refusalOf(document, typed(document, "父", row("children", "子")));
  // Stored as a man, 母 takes the place of the real father. Once she is saved as 女, that place is
  // free for 父.
  expect(addChild(before)?.message).toContain("実父（母さん）がすでに");
  expect(addChild(save(before, "母", fields({ sex: "女" })).document)).toBeUndefined();
});

test("an adopted child with a memo can be released", () => {
  // A row that lost its person but kept the memo would be refused by `lostRegisterData`, so a
  // release must not leave one behind.
  const document = familyDocument({ 本人: { children: [["子", { ...adopted, memo: "戸籍" }]] } });
  expect(refusalOf(document, typed(document, "本人", release("children", "子")))).toBeUndefined();
});

// The border lies between 令和8年1月15日, which is accepted as today, and the day after. 令和11年 is 2029,
// where 平成11年 would be 1999. An incomplete date gives nothing to compare, be it the birth or the
// death.
test.each([
  ["before his birth", "昭和33年4月1日", "昭和11年4月1日", "死亡年月日が生年月日より前になっています。"],
  ["tomorrow", "昭和33年4月1日", "令和8年1月16日", "死亡年月日が未来日になっています。"],
  ["with 令和 in the place of 平成", "昭和33年4月1日", "令和11年4月1日", "死亡年月日が未来日になっています。"],
  ["today", "昭和33年4月1日", "令和8年1月15日", undefined],
  ["on the day of his birth", "昭和33年4月1日", "昭和33年4月1日", undefined],
  ["in a year without a day", "昭和33年4月1日", "昭和11年月日", undefined],
  ["whenever he was born", "昭和33年月日", "昭和11年4月1日", undefined],
])("nobody dies in the future or before his birth: %s", (_, birth, death, message) => {
  const draft = typed(familyDocument(people), "父", fields({ birth, death }));
  expect(deathRefusal(draft, TODAY)?.message).toBe(message);
});

test("who has such a date from an old file can be saved, and it is told; a new one is refused", () => {
  const birth = "昭和33年4月1日";
  const document = familyDocument({ 父: { birth, death: "昭和11年4月1日" } });
  const told = "保存しました。ただし、死亡年月日が生年月日より前になっています。年月日をご確認ください。";
  // The death is the same as at the opening and was impossible then, so it is stored and told.
  // Changing only the birth, as in the next case, leaves that so.
  expect(save(document, "父", fields({ memo: "戸籍を確認" })).message).toBe(told);
  expect(save(document, "父", fields({ birth: "昭和32年4月1日" })).message).toBe(told);
  expect(save(document, "父", fields({ death: "平成11年4月1日" })).message).toBe("");
  // Also before the birth, but not the death that stood there at the opening, so the exception
  // does not apply.
  expect(deathRefusal(typed(document, "父", fields({ death: "昭和12年4月1日" })), TODAY)).toBeDefined();
});

test.each<[string, readonly Input[], string]>([
  ["the sex of the current spouse", [fields({ sex: "女" })], "性別を「女」にすると、配偶者「妻」と同性になります。"],
  ["not of a former one", [fields({ sex: "女" }), row("spouseEntries", "妻", { status: "former" })], ""],
  ["not the other sex", [], ""],
  ["not an unknown one", [fields({ sex: "不明" })], ""],
])("warned of at once: %s", (_, inputs, expected) => {
  const document = familyDocument({ 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" } });
  // Only two equal and known sexes bring the warning: 女 beside 妻 does, 不明 does not. With the row
  // set to former there is no current spouse to compare with.
  const warning = sameSexWarning(document, typed(document, "夫", ...inputs));
  expect(warning).toEqual(expected && expect.stringContaining(expected));
});
