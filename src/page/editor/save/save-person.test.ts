/*
 * Runs whole saves and looks at three results: what the saved card stores, what reaches the cards
 * of others, and what the user is told. `save` takes a Family or a finished document, so a test
 * can feed the result of one save into the next. Where the draft has to be older than the
 * document, `typed` and `savePerson` are called one after the other instead. Card data are
 * strings, so lists in them are parsed before their rows are compared.
 */
import { describe, expect, test } from "vitest";
import { updateCards } from "../../document/cards";
import { type Family, familyDocument } from "../../persons/testing/family";
import { changeRow } from "../draft-changes";
import type { BasicFields } from "../fields";
import { fields, release, row, save, TODAY, typed } from "../testing/save";
import { personIn } from "./linked-cards";
import { savePerson } from "./save-person";

const day = "昭和50年1月1日";

/** A card as an old version left it, with words, dates and fields that the dialog does not offer. */
const oldCard = {
  birth: "昭和50年",
  death: "平成40年2月30日",
  nyufuMarriage: "大正1年1月1日",
  address: "東京都 千代田区",
  oldLawReceiveEnabled: "1",
  oldLawReceiveType: "isan",
  oldLawFromLedgerId: "L9999",
  旧項目: "x",
  spouseEntries: JSON.stringify([
    { name: "妻", ledgerId: "妻", status: "離婚", marriageDate: "昭和70年", 旧項目: 1 },
    { name: "甲" },
  ]),
  children: JSON.stringify([{ name: "子", ledgerId: "子", status: "養子", adoptionDate: "昭和50年" }]),
  kosekiEntries: JSON.stringify([{ 旧項目: 1 }, { kosekiDate: "昭和50年" }]),
  marriageEntries: JSON.stringify([{ partnerName: "甲", memo: "x" }]),
  adoptionEntries: JSON.stringify([{ memo: "x" }]),
  extraDateLines: JSON.stringify([{ label: "転籍", value: day }]),
};

describe("what the user did not touch is stored as it was", () => {
  // 甲 gets no card, so that spouse row is known by its name alone.
  const before = familyDocument({ 本人: { sex: "男", data: oldCard }, 妻: { sex: "女" }, 子: {}, 母: { sex: "女" } });
  // The relation word comes with every save.
  const first = save(before, "本人");

  test("a save without a change changes nothing", () => {
    // The first save may add fields, but every old value must stand, even a death on 2月30日.
    expect(first.person("本人").data).toMatchObject(oldCard);
    // `toBe` asks for the very same object: a save without a change must not build an equal copy.
    expect(save(first.document, "本人").document).toBe(first.document);
  });

  test("a new memo changes the memo", () => {
    const { person } = save(first.document, "本人", fields({ memo: "新" }));
    // `toEqual` on the whole data proves that no other key was changed, added or dropped.
    expect(person("本人").data).toEqual({ ...first.person("本人").data, memo: "新" });
  });

  test("a new relation changes no old row, and gives the adoption its entry", () => {
    const { person } = save(first.document, "本人", row("parents", "母"));
    const { spouseEntries, children, adoptionEntries } = person("本人").data;
    // 旧項目 stands for a key the program does not know; it must survive when the list is written
    // again.
    expect(JSON.parse(spouseEntries!)).toMatchObject([
      { ledgerId: "妻", marriageDate: "昭和70年", 旧項目: 1 },
      { name: "甲" },
    ]);
    expect(JSON.parse(children!)).toMatchObject([{ ledgerId: "子", adoptionDate: "昭和50年" }]);
    // The old entry keeps its place, and the one for the adopted 子 goes behind it.
    expect(JSON.parse(adoptionEntries!)).toMatchObject([{ memo: "x" }, { partnerLedgerId: "子" }]);
  });
});

test("what changed beside the open dialog stays, also when it is saved again", () => {
  const before = familyDocument({ 父: { sex: "男" }, 子: {}, 養子: {}, 妻: { sex: "女" } });
  // Typed against `before`, so this draft knows neither the child nor the mark that reach the card
  // of 父 in the next two steps.
  const draft = typed(before, "父", fields({ memo: "新" }), row("spouseEntries", "妻"));
  const linked = save(before, "子", row("parents", "父")).document;
  const since = updateCards(linked, [{ personId: "父", dataset: { kosekiObtained: "1" } }]);
  const first = savePerson(since, draft, TODAY);
  // The second save goes on with the draft that the first returned; it must not take the child for
  // one that the user removed.
  const result = first.ok ? savePerson(first.document, fields({ kana: "チチ" })(first.draft, since), TODAY) : first;
  // After a failed save this reads `since`, which has neither the memo nor the wife, so the
  // expectations below fail.
  const { data, children, spouseEntries } = personIn(result.ok ? result.document : since, "父");
  expect([data.memo, data.kosekiObtained, data.kana]).toEqual(["新", "1", "チチ"]);
  expect([...children, ...spouseEntries].map(({ personId }) => personId)).toEqual(["子", "妻"]);
});

describe("the basic fields", () => {
  // These values take part in the cases below: the third reason of the last case, 入夫の離婚, comes
  // from the `nyufuDivorce` stored here and not from the input.
  const before: Family = {
    本人: {
      sex: "男",
      birth: "昭和50年",
      data: { nyufuDivorce: "大正10年1月1日", lastAddress: "東京都", address: "東京都" },
    },
  };
  // Each case lists the input and the stored fields it must lead to. 昭和50年月日 says no more than the
  // stored 昭和50年, which therefore stays; 昭和51年月日 is new and incomplete, so the date is stored
  // empty.
  test.each<[string, Partial<BasicFields>, object]>([
    ["no name", { name: " " }, { name: "氏名未入力" }],
    ["an incomplete date that was there", { birth: "昭和50年月日", memo: " x " }, { birth: "昭和50年", memo: "x" }],
    ["another incomplete one", { birth: "昭和51年月日" }, { birth: "" }],
    ["an event that did not happen", { nyufuDivorceEnabled: "", nyufuDivorce: day }, { nyufuDivorce: "" }],
    ["入夫の離婚, which no box takes back", { nyufuDivorce: "" }, { nyufuDivorceEnabled: "", nyufuDivorce: "" }],
    ["its date half typed", { nyufuDivorce: "大正9年月日" }, { nyufuDivorceEnabled: "1", nyufuDivorce: "" }],
    ["隠居 on an unknown day", { retirementEnabled: "1" }, { retirementEnabled: "1", retirement: "" }],
    ["a hidden address", { hideLastAddress: "1" }, { hideLastAddress: "1", address: "", lastAddress: "東京都" }],
    [
      "the decedent",
      { isDecedent: "1" },
      { relation: "被相続人", isDecedent: "1", displayRelation: "", address: "", lastAddress: "東京都" },
    ],
    [
      "an heir who receives",
      { oldLawReceiveType: "katoku", oldLawFromLedgerId: "父", oldLawFromName: "父" },
      { oldLawReceiveEnabled: "1", oldLawReceiveType: "katoku", oldLawFromLedgerId: "父", oldLawFromName: "父" },
    ],
    [
      "a typed word for the relation",
      { displayRelation: "長兄" },
      { relation: "人物", displayRelation: "長兄", displayRelationMode: "manual" },
    ],
    [
      "dates under old law",
      { death: "昭和22年12月31日", retirementEnabled: "1", retirement: "昭和10年1月1日" },
      { oldLawPopupTarget: "1", oldLawPopupReasons: '["死亡・応急措置法期","隠居・旧民法期","入夫の離婚・旧民法期"]' },
    ],
  ])("%s", (_, input, expected) => {
    expect(save(before, "本人", fields(input)).person("本人").data).toMatchObject(expected);
  });
});

test("by 入夫婚姻 nothing began under old law when the wife stayed 戸主", () => {
  const marriage = fields({ nyufuMarriageEnabled: "1", nyufuMarriage: "大正10年1月1日" });
  const married = save({ 花子: { sex: "女" } }, "花子", marriage);
  // Goes on from the married document: the date of marriage is still there, and the answer about
  // the 戸主 alone takes event and reason away.
  const stayed = save(married.document, "花子", fields({ nyufuMarriageKeepHouseHead: "1" }));
  const told = ({ events, person }: typeof married) => {
    const { oldLawPopupTarget, oldLawPopupReasons } = person("花子").data;
    return [events.length, oldLawPopupTarget, oldLawPopupReasons];
  };
  expect(told(married)).toEqual([1, "1", '["入夫婚姻・旧民法期"]']);
  // The reasons become an empty JSON list, not an empty string as the target does.
  expect(told(stayed)).toEqual([0, "", "[]"]);
});

test("a designation goes as a whole when its giver does", () => {
  const data = {
    oldLawReceiveEnabled: "1",
    oldLawReceiveType: "katoku",
    oldLawFromLedgerId: "父",
    oldLawFromName: "父",
  };
  // The user clears the giver alone; switch and type have to go with him.
  const { person } = save({ 本人: { data } }, "本人", fields({ oldLawFromLedgerId: "", oldLawFromName: "" }));
  expect(person("本人").data).toMatchObject({ oldLawReceiveEnabled: "", oldLawReceiveType: "" });
});

test("dates that cannot be stored are named, and stay in the dialog", () => {
  // This incomplete date of death was on the card before and is not edited, so it is kept and the
  // message does not name it.
  const before: Family = { 夫: { sex: "男", spouse: "妻", death: "昭和50年" }, 妻: { sex: "女" } };
  const result = save(
    before,
    "夫",
    fields({ birth: "昭和50年2月30日", retirement: "昭和1年月日" }),
    row("spouseEntries", "妻", { divorceDate: "平成年2月日" }),
    (draft) => changeRow(draft, "kosekiEntries", draft.kosekiEntries[0]!.key, { kosekiDate: "昭和50年月日" }),
  );
  // Problems are named by label, and by row number where they stand in a list. The `retirement`
  // typed without its `retirementEnabled` is not among them.
  expect(result.message).toBe(
    "保存しました。ただし、次の日付は年月日がそろっていないか実在しないため、空欄として保存しました。\n・生年月日\n・配偶者・婚姻情報の1行目：離婚年月日\n・戸籍情報の1行目：年月日",
  );
  expect(result.person("夫").data).toMatchObject({ birth: "", death: "昭和50年" });
  // The row held nothing but the date that could not be stored, so no row is left of it.
  expect(result.person("夫").kosekiEntries).toEqual([]);
  // The draft keeps what was typed, so the user can correct it there.
  expect(result.draft.fields.birth).toBe("昭和50年2月30日");
});

test("whose date of death could not be stored counts as living, which the user is told", () => {
  const { message } = save({ 本人: {} }, "本人", fields({ birth: "明治40年月日", death: "昭和20年月日" }));
  // An emptied date of death adds a sentence of its own, which an emptied date of birth alone does
  // not.
  expect(message).toMatch(/・生年月日\n・死亡年月日\n死亡年月日が空欄の人は、存命の人として計算されます。$/);
});

test("家督相続 without a giver is not stored, which the user is told", () => {
  const headship = fields({ oldLawReceiveType: "katoku" });
  const told = "保存しました。ただし、「財産を渡す人」が選択されていないため、家督相続の設定は保存されていません。";
  const { message, draft } = save({ 本人: {} }, "本人", headship);
  // Not stored, yet the choice is still in the draft.
  expect([message, draft.fields.oldLawReceiveType]).toEqual([told, "katoku"]);
  const both = save({ 本人: {} }, "本人", headship, fields({ birth: "昭和50年2月30日" })).message;
  // With both problems the dates come first, and a blank line parts the two notices.
  expect(both).toMatch(/・生年月日\n\n保存しました。ただし、「財産を渡す人」が/);
});

test("a new name stands with everybody who names the person, and with no namesake", () => {
  // Two people share one name, so a change that went by name instead of id would also rename the
  // father of 子.
  const before: Family = {
    本人: { name: "山田太郎", sex: "男", spouse: "妻" },
    別人: { name: "山田太郎", sex: "男", children: ["子"] },
    妻: { sex: "女" },
    子: { data: { oldLawFromLedgerId: "本人", oldLawFromName: "山田太郎" } },
  };
  const { person } = save(before, "本人", fields({ name: "山田次郎" }));
  expect(person("妻").spouseEntries[0]!.name).toBe("山田次郎");
  expect(person("子").data.oldLawFromName).toBe("山田次郎");
  expect(person("子").parents[0]!.name).toBe("山田太郎");
});

test("relation words follow: of the family, also of whom was taken out of it, and of all when the decedent changes", () => {
  // Saved once first, so that the relation words are on the cards before the tests change them. 他人
  // belongs to no family and has none yet.
  const before = save(
    {
      父: { sex: "男", decedent: true, children: ["子"] },
      子: { sex: "男", spouse: "嫁" },
      嫁: { sex: "女" },
      他人: {},
    },
    "父",
    row("children", "子", { memo: "x" }),
  );
  const words = (person: typeof before.person) =>
    ["父", "子", "嫁", "他人"].map((id) => person(id).data.relation ?? "");
  expect(words(before.person)).toEqual(["被相続人", "子", "子の妻", ""]);
  const alone = save(before.document, "父", release("children", "子"));
  // 嫁 was related through 子 alone, so her word goes with his, though nobody edited her.
  expect(words(alone.person)).toEqual(["被相続人", "人物", "人物", ""]);
  const nobody = save(before.document, "父", fields({ isDecedent: "" }));
  // Without a decedent the words can no longer start from him, and now even 他人 gets one.
  expect(words(nobody.person)).toEqual(["父", "夫", "妻", "人物"]);
});

test("a card shows the word of the forms for whom 続柄 has none; a new date of death changes that of others", () => {
  const former = { status: "former", marriageDate: day, divorceDate: "昭和60年1月1日" } as const;
  const before: Family = {
    太郎: { sex: "男", decedent: true, parents: ["父", "母"], spouse: ["前妻", former] },
    兄: { sex: "男", parents: ["父", "母"] },
    父: { sex: "男" },
    母: { sex: "女" },
    前妻: { sex: "女" },
  };
  const first = save(before, "太郎", fields({ death: "平成10年1月1日" }), row("parents", "父", { memo: "x" }));
  const words = ({ person }: typeof first) =>
    ["兄", "前妻"].map((id) => [person(id).data.relation, person(id).data.displayRelation]);
  expect(words(first)).toEqual([
    ["人物", "兄弟姉妹"],
    ["人物", "前配偶者"],
  ]);
  // Moves the death from 平成10年, after the divorce of 昭和60年, to 昭和55年, before it. At that death the
  // marriage still stood, so 前配偶者 becomes 配偶者 without an edit of her card.
  const earlier = save(first.document, "太郎", fields({ death: "昭和55年1月1日" }));
  expect(words(earlier)[1]).toEqual(["人物", "配偶者"]);
});

test("a changed date is printed on the other card too, when it is ticked there", () => {
  // Each card has its own row for the marriage, and the date is ticked on the wife's alone.
  const before: Family = {
    夫: { sex: "男", spouse: ["妻", { marriageDate: day, oneSided: true }] },
    妻: { sex: "女", spouse: ["夫", { marriageDate: day, marriageDateEnabled: true, oneSided: true }] },
  };
  const { person } = save(before, "夫", row("spouseEntries", "妻", { marriageDate: "昭和51年1月1日" }));
  expect(JSON.parse(person("妻").data.extraDateLines!)).toMatchObject([{ label: "婚姻", value: "昭和51年1月1日" }]);
  // The husband's row has no tick, so his card gets no line, although the date was changed there.
  expect(person("夫").data.extraDateLines).toBeUndefined();
});

test("an error in any step stores nothing and is told", () => {
  const document = familyDocument({ 本人: {} });
  // The id leads to no card, which makes the save fail inside. `savePerson` must answer with a
  // result and not throw.
  const draft = { ...typed(document, "本人", fields({ memo: "x" })), personId: "消えた人" };
  expect(savePerson(document, draft, TODAY)).toMatchObject({
    ok: false,
    message: "保存処理でエラーが発生しました。",
  });
});
