/*
 * Builds small families, opens a draft of 本人 and checks who is offered as giver of the property,
 * in what order and under which label, and what taking or withdrawing 家督相続 leaves in the draft.
 * `options` serves the tests that only read the list. The last test also passes its draft through
 * `save` and reads the person back, because a withdrawn designation must be gone from his data
 * too.
 */
import { expect, test } from "vitest";
import { type Family, familyDocument } from "../persons/testing/family";
import { giverOptions, withReceiveType } from "./givers";
import { fields, save, typed } from "./testing/save";

const katoku = { oldLawReceiveType: "katoku" };
/**
 * The name defaults to the ID. An empty ID with a name stands for a giver of whom nothing but the
 * name is known.
 */
const designation = (id: string, name = id) => ({
  oldLawReceiveEnabled: "1",
  oldLawReceiveType: "katoku",
  oldLawFromLedgerId: id,
  oldLawFromName: name,
});

function options(family: Family, chosen: Parameters<typeof fields>[0] = katoku) {
  const document = familyDocument(family);
  return giverOptions(document, typed(document, "本人", fields(chosen)));
}

test.each<[string, Family[string], string | undefined]>([
  ["a house head who died", { death: "昭和10年1月1日", data: { oldLawKoshu: "1" } }, "死亡 昭和10年1月1日"],
  ["one who had received", { death: "昭和10年1月1日", data: designation("祖父") }, "死亡 昭和10年1月1日"],
  ["not a member of the house", { death: "昭和10年1月1日" }, undefined],
  ["not who died later", { death: "昭和22年5月3日", data: { oldLawKoshu: "1" } }, undefined],
  ["who retired, head or not", { data: { retirement: "昭和10年1月1日" } }, "隠居"],
  [
    "the first cause of a head",
    { death: "昭和15年1月1日", data: { oldLawKoshu: "1", retirementEnabled: "1", retirement: "昭和10年1月1日" } },
    "隠居 昭和10年1月1日",
  ],
  [
    "all reasons when the cause is not clear",
    { death: "昭和10年1月1日", data: { oldLawKoshu: "1", nyufuDivorceEnabled: "1", retirementEnabled: "1" } },
    "戸主・隠居・入夫の離婚",
  ],
])("offered for 家督相続: %s", (_, giver, reason) => {
  // Index 0 is the option for nobody, so the father can only be at 1. If he is not offered the
  // list ends before that, and both sides are undefined.
  const label = reason && `父（家督相続の財産を渡す人・${reason}）`;
  expect(options({ 本人: {}, 父: giver })[1]?.label).toBe(label);
});

test("givers stand by name, the person himself is none, and a first option says what is missing", () => {
  const retired = { data: { retirement: "昭和10年1月1日" } };
  // 本人 has retired as well, so only the exclusion of the edited person keeps him out. 二 is entered
  // before 一, but his name 乙 sorts after あ.
  const family: Family = { 本人: retired, 二: { name: "乙", ...retired }, 一: { name: "あ", ...retired } };
  // Persons show up as their IDs. The first option has an empty value and so shows its text.
  const texts = (...given: Parameters<typeof options>) => options(...given).map(({ value, label }) => value || label);
  expect(texts(family)).toEqual(["家督相続で財産を渡す人を選択してください", "一", "二"]);
  expect(texts(family, {})).toEqual(["家督相続または遺産相続を選択してください"]);
  expect(texts({ 本人: retired })).toEqual([expect.stringContaining("家督相続の対象となる人物がいません")]);
});

test("a giver who is not offered any more stays chosen, also when only his name is known", () => {
  const chosen = (data: Record<string, string>) => {
    const document = familyDocument({ 本人: { data }, 父: { name: "山田太郎" } });
    const draft = typed(document, "本人");
    // With an empty ID this finds the mere name, since that option then takes the place of the one
    // for nobody.
    return giverOptions(document, draft).find(({ value }) => value === draft.fields.oldLawFromLedgerId)?.label;
  };
  expect([chosen(designation("父")), chosen(designation("", "甲"))]).toEqual(["山田太郎", "甲"]);
  // Nobody is offered for this type, yet the person already chosen is kept.
  expect(chosen({ ...designation("父"), oldLawReceiveType: "isan" })).toBe("山田太郎");
});

test("家督相続 chooses the only possible giver, and taking it back leaves no designation", () => {
  const retired = { data: { retirement: "昭和10年1月1日" } };
  const document = familyDocument({ 本人: {}, 父: { name: "山田太郎", ...retired } });
  const chosen = withReceiveType(document, typed(document, "本人"), "katoku");
  expect(chosen.fields).toMatchObject({ ...katoku, oldLawFromLedgerId: "父", oldLawFromName: "山田太郎" });
  const saved = save(document, "本人", () => chosen);
  // The choice is saved first, so it is taken back from a newly opened draft.
  const { person } = save(saved.document, "本人", (draft, now) => withReceiveType(now, draft, ""));
  expect(person("本人").data).toMatchObject({ oldLawReceiveEnabled: "", oldLawFromLedgerId: "", oldLawFromName: "" });

  const two = familyDocument({ 本人: {}, 父: retired, 兄: retired });
  // With two candidates nobody is picked for the user.
  expect(withReceiveType(two, typed(two, "本人"), "katoku").fields.oldLawFromLedgerId).toBe("");
});
