/*
 * Checks what the simulator's actions make of a given state, and what the lists of a line then
 * offer. Each action returns a new simulation, so a test can take several paths from the same
 * starting state and compare their ends. Many tests go to another law or form and back, to show
 * what is set aside meanwhile and what returns. Where shares or a refusal matter, the state also
 * goes through calculate.
 */
import { expect, test } from "vitest";
import {
  changeCause,
  changeForm,
  changeLaw,
  changeRowField,
  changeStart,
  moveLine,
  search,
  showColumn,
} from "./actions";
import { lossOptions, type Options, secondOptions, subjectOptions } from "./options";
import { rowById } from "./rows";
import { calculate } from "./rules/calculate";
import { sharesIn, simulation } from "./testing/simulation";
import type { Simulation } from "./types";

const idsOf = ({ rows }: Simulation) => rows.map((row) => row.id).join(" ");
/**
 * Drops the first entry of a list, so the expected labels below start with the second.
 */
const labels = (options: Options) => options.map(({ label }) => label).slice(1);

test("who is something that a law lacks waits as その他, and comes back with all that he had and with who represents him", () => {
  const people = "子 child, 娘 special-adopted-child †2010-01-01 !excluded +substitute →子, 孫 grandchild →娘";
  const before = simulation("2020-01-01", people);
  // This law does not know the relation of 娘, so her line turns into その他 and loses its loss and
  // its subject.
  const waiting = changeLaw(before, "post1962");
  expect(waiting.rows[1]).toMatchObject({
    relation: "other",
    category: "直系卑属",
    secondRelation: "",
    loss: "",
    subject: "",
  });
  // 孫 still names 娘 as the one represented, which その他 cannot be, so the calculation refuses. Once
  // 孫 has no right, 子 is left with the whole.
  expect(calculate(waiting).status).toBe("孫の被代襲者として娘は選択できません。続柄と代襲関係を確認してください。");
  const withoutRight = changeRowField(waiting, "孫", { field: "inheritanceRight", value: "" });
  expect(sharesIn(calculate(withoutRight))).toBe("子 1");
  // A detour through a third law loses nothing either; the lines equal those at the start in every
  // field.
  expect(changeLaw(changeLaw(waiting, "pre1962"), "current").rows).toEqual(before.rows);

  // A relation that the user picks himself replaces the one that waits, so the way back leaves
  // child in place.
  const chosen = changeRowField(waiting, "娘", { field: "relation", value: "child" });
  expect(changeLaw(chosen, "current").rows[1]!.relation).toBe("child");
});

test("a second qualification waits alone, and half a renunciation is a whole one meanwhile", () => {
  const before = simulation("1950-01-01", "姪 nephew-niece →兄 +sibling-half !renounced-primary, 兄 sibling-full");
  const waiting = changeLaw(before, "old");
  // The second qualification is gone, so a renunciation of the primary one alone has nothing left
  // to be half of. The subject stays, unlike in the test above.
  expect(waiting.rows[0]).toMatchObject({ secondRelation: "", loss: "renounced", subject: "兄" });
  expect(changeLaw(waiting, "pre1962").rows[0]).toMatchObject({
    secondRelation: "sibling-half",
    loss: "renounced-primary",
    subject: "兄",
  });
});

test("a new start keeps the form where it can, a new law or cause begins with the first; rights follow the form", () => {
  const estate = simulation("1940-01-01", "子 child", { form: "estate" });
  // Form and right in one text; "house " with nothing after the space means that the line has no
  // right.
  const rightIn = ({ rows, settings }: Simulation) => `${settings.form} ${rows[0]!.inheritanceRight}`;
  expect(rightIn(changeStart(estate, "month", "5"))).toBe("estate estate-heir");
  expect(rightIn(changeLaw(estate, "old"))).toBe("house ");
  expect(rightIn(changeCause(estate, "retirement"))).toBe("house ");
  expect(rightIn(changeForm(estate, "house"))).toBe("house ");
  // Year 22 counts within the era: Shōwa 22 is 1925 + 22 = 1947. January of that year still falls
  // under the old law, June under the emergency one, so the month alone can change the law.
  const moved = changeStart(estate, "year", "22");
  expect([moved.settings.start, moved.settings.law]).toEqual(["1947-01-01", "old"]);
  expect(changeStart(moved, "month", "6").settings.law).toBe("emergency");
});

test("a right comes back with a form that has it, unless the user takes it away there", () => {
  const rightsIn = ({ rows }: Simulation) => rows.map((row) => row.inheritanceRight);
  const before = simulation("2020-01-01", "妻 spouse, 子 child, 胎児 child 胎, 父 parent -");
  const old = changeStart(before, "era", "showa");
  expect([old.settings.law, ...rightsIn(old)]).toEqual(["old", "", "", "", ""]);
  // Shōwa 50 is 1975, where all four lines have their rights as before, including 父, who had none.
  expect(rightsIn(changeStart(old, "year", "50"))).toEqual(rightsIn(before));

  // The right as house heir belongs to the house form, so it must not show up among the rights
  // under the current law.
  const succeeded = changeRowField(old, "子", { field: "inheritanceRight", value: "house-heir" });
  const back = changeLaw(changeForm(succeeded, "estate"), "current");
  expect(rightsIn(back)).toEqual(rightsIn(before));
  const without = changeRowField(back, "妻", { field: "inheritanceRight", value: "" });
  // Each form keeps its own rights: 子 is still house heir here, although the rights of the other
  // form were changed in between.
  expect(rightsIn(changeLaw(without, "old"))).toEqual(["", "house-heir", "", ""]);
  // The right that the user took from 妻 does not come back with the form.
  expect(rightsIn(changeLaw(changeLaw(without, "old"), "current"))[0]).toBe("");
});

test("a line takes the place of the next one that is seen, and results stay", () => {
  const before = calculate(simulation("2020-01-01", "甲 child, 隠 unrelated -, 乙 child"));
  const up = moveLine(before, "乙", -1);
  // 乙 passes over 隠, which is not seen, and lands before 甲. The shares stay, but the badge says
  // that the settings have changed.
  expect([idsOf(up), up.badge, sharesIn(up)]).toEqual(["乙 甲 隠", "設定変更あり", "甲 1/2, 乙 1/2"]);
  expect(idsOf(moveLine(before, "甲", 1))).toBe("隠 乙 甲");
  expect(moveLine(before, "甲", -1)).toEqual({ ...before, status: "これ以上、上下に移動できません。" });
  // The search hides 乙, so 甲 has no seen line below it and the order stays.
  expect(idsOf(moveLine(search(before, "甲"), "甲", 1))).toBe(idsOf(before));
});

test("what the lists of a line offer follows its relation and the law", () => {
  const given = simulation("2020-01-01", "妻 spouse +sibling-full, 子 child +substitute, 兄 sibling-full, 他 other");
  // The type never fits any parameter, so the lines can go to each of the option functions without
  // a check for undefined.
  const [wife, child, brother, other] = given.rows as [never, never, never, never];
  const { settings } = given;
  // 妻 has two qualifications, and the list ends with a renunciation for each of them alone. 兄 has
  // one and is offered only the whole renunciation.
  expect(labels(lossOptions(settings, wife)).slice(-2)).toEqual([
    "相続放棄（配偶者資格のみ）",
    "相続放棄（全血兄弟姉妹資格のみ）",
  ]);
  expect(labels(lossOptions(settings, brother))).toEqual(["該当なし", "相続欠格", "相続放棄"]);
  expect(labels(lossOptions(settings, other))).toEqual(["該当なし"]);
  expect(labels(secondOptions(settings, child))).toHaveLength(3);
  // The law alone decides here: neither line gets a second qualification to choose.
  expect(labels(secondOptions({ law: "emergency" }, brother))).toEqual([]);
  expect(labels(secondOptions({ law: "old" }, wife))).toEqual([]);
});

test("a child born before the adoption is offered the exception, which no rule chooses and the guide ignores", () => {
  // 孫 was born in 1985 and the adoption dates from 1990, so the birth comes first and the second
  // label is offered.
  const people = "養子 adopted-child †2010-01-01 養1990-01-01 離2005-01-01, 孫 grandchild *1985-01-01 -";
  const given = { ...simulation("2020-01-01", people), guide: "前" };
  expect(labels(subjectOptions(given.settings, given.rows, given.rows[1]!))).toEqual([
    "養子を代襲",
    "養子を代襲（縁組前の子／大阪高判平元.8.10）",
  ]);
  // The prefix ex: is taken off the value: the subject becomes the plain id, and the exception is
  // kept as a flag of its own.
  const excepted = changeRowField(given, "孫", { field: "subject", value: "ex:養子" });
  expect(excepted.rows[1]).toMatchObject({ subject: "養子", substitutionException: true });
  // The guide was set to a marker above, which has to survive; only the status speaks of the
  // exception.
  expect(excepted.guide).toBe("前");
  expect(excepted.status).toMatch(/^孫に縁組前の子の代襲を適用しました。.*被相続人の直系卑属に当たる場合に限り/);
});

test("whom somebody represents is forgotten when he becomes another relative", () => {
  const given = simulation("2020-01-01", "子 child, 孫 grandchild →子");
  const changed = changeRowField(given, "子", { field: "relation", value: "parent" });
  expect(rowById(changed.rows, "孫")!.subject).toBe("");
});

test("one column always stays", () => {
  const given = simulation("2020-01-01", "子 child");
  const alone = { ...given, columns: ["name"] as const };
  expect(showColumn(alone, "name", false)).toMatchObject({ columns: ["name"], status: expect.stringContaining("1列") });
  // The id comes before the name although it was added later, so a shown column is not simply put
  // at the end.
  expect(showColumn(alone, "id", true).columns).toEqual(["id", "name"]);
});
