/*
 * Runs calculate on small families written as text and compares badge, status, shares and columns,
 * then checks the guide that changeRowField leaves behind. simulation builds the state from a
 * start date, a list of people and changed settings, and changeRowField plays the user's edit of a
 * single field. The start date chooses the law, so one family can be settled under 1962-07-01 and
 * still open under 1955-01-01. Many statuses are matched in part, because calculate joins several
 * messages into one text.
 */
import { expect, test } from "vitest";
import { changeRowField } from "../actions";
import { simulation } from "../testing/simulation";
import type { Settings } from "../types";
import { calculate } from "./calculate";

/**
 * Begins with は because the person's name goes before it. It is expected where a child died on the
 * start day itself, 2020-01-01, with no time of death.
 */
const SAME_DAY = "は被相続人と死亡年月日が同じで、死亡時刻が確認できないため、同時死亡と推定して計算しました。";

// The start day is the edge in the succession cases: a child who died on 2020-01-02 outlived the
// decedent, inherits and gets the badge for a later succession, while one who died on 2020-01-01
// counts as dying together with him and leaves his place to the grandchild. The cases dated 1940
// go to house succession unless form says estate.
test.each<[start: string, people: string, changes: Partial<Settings>, badge: string, status: string]>([
  [
    "2020-01-01",
    "妻 spouse, 父 parent -",
    {},
    "要確認",
    "「第二順位・直系尊属」の候補に相続権を設定してください。相続放棄した人は、「相続権の喪失」で「相続放棄」を選択してください。",
  ],
  [
    "2020-01-01",
    "妻 spouse, 子 ?child",
    {},
    "要確認",
    "相続放棄した人は、「被相続人との関係」を設定し、「相続権の喪失」で「相続放棄」を選択してください。",
  ],
  [
    "1955-01-01",
    "妻 spouse, 一郎 child -, 二郎 child !renounced -",
    {},
    "要確認",
    "「第一順位・直系卑属」の候補に相続権を設定してください。",
  ],
  [
    "2020-01-01",
    "妻 spouse, 兄 child !excluded -, 孫 grandchild →兄 -, 弟 child",
    {},
    "要確認",
    "次の相続人候補（代襲相続人候補）を確認し、相続権を設定してください。",
  ],
  ["2020-01-01", "妻 spouse, 友 unrelated -", {}, "計算済み", "設定内容で試算しました。"],
  [
    "2020-01-01",
    "友 unrelated -",
    {},
    "要確認（候補者なし）",
    "読み込んだ人物情報および設定内容では、相続人候補がありません。",
  ],
  ["1955-01-01", "子 child †1955-01-01 -", {}, "要確認", "相続人を判定できませんでした。"],
  [
    "2020-01-01",
    "子 child †2020-01-02",
    {},
    "要確認（数次相続あり）",
    "子を被相続人とする後の相続は、この計算結果には含まれていません。",
  ],
  ["2020-01-01", "子 child †2020-01-01, 孫 grandchild →子", {}, "計算済み", `設定内容で試算しました。　子${SAME_DAY}`],
  ["2020-01-01", "妻 spouse, 別 spouse", {}, "要確認", "配偶者が複数設定されています。"],
  ["2020-01-01", "子 child, 父 parent", {}, "要確認", "同時に法定相続人とならない相続順位が設定されています。"],
  ["2020-01-01", "孫 grandchild", {}, "要確認", "設定内容に応じて、孫の被代襲者をご確認ください。"],
  [
    "2020-01-01",
    "子 child, 甥 nephew-niece →子 -",
    {},
    "要確認",
    "甥の被代襲者として子は選択できません。続柄と代襲関係を確認してください。",
  ],
  ["1955-01-01", "妻 spouse +sibling-full !renounced-primary", {}, "要確認", "昭和37年改正前の自動計算対象外です。"],
  [
    "1947-12-31",
    "兄 sibling-full †1940-01-01 -, 甥 nephew-niece →兄",
    {},
    "要確認",
    "応急措置法期に兄弟姉妹の代襲相続が認められていません。",
  ],
  ["1940-01-01", "子 child, 弟 sibling-full", {}, "要確認", "家督相続人は1人だけ選択してください。"],
  ["1940-01-01", "子 child -", { cause: "nyufu-divorce" }, "要確認", "新民法計算へ切り替えません。"],
  ["1940-01-01", "子 child †1930-01-01", {}, "要確認", "選択した人物は家督相続人として計算できません。"],
  [
    "1940-01-01",
    "子 child, 妻 spouse",
    { form: "estate" },
    "要確認",
    "同時に遺産相続人とならない順位・区分が設定されています。",
  ],
])("%s, %s: %o", (start, people, changes, badge, status) => {
  // The badge must match exactly, the status need only contain the text, since notes and requests
  // may be joined to the outcome's own message.
  const result = calculate(simulation(start, people, changes));
  expect([result.badge, result.status]).toEqual([badge, expect.stringContaining(status)]);
});

// Only a birth before the adoption day 1990-01-01 brings the note: 1985-01-01 does, 1990-01-01
// itself does not. The mark 例外 in front of the parent's name also keeps it away.
test.each([
  ["孫 grandchild *1985-01-01 →養子", true],
  ["孫 grandchild *1985-01-01 →例外 養子", false],
  ["孫 grandchild *1990-01-01 →養子", false],
])("a child born before the adoption of its parent is told why it does not inherit: %s", (grandchild, isTold) => {
  // 養子 died in 2010, before the start, so his child could stand in his place; the living 子 keeps
  // an heir in all three cases, whatever becomes of 孫.
  const { status } = calculate(
    simulation("2020-01-01", `子 child, 養子 adopted-child 養1990-01-01 †2010-01-01, ${grandchild}`),
  );
  const note = "確認：孫について、養子縁組前に出生した養子の子のため、代襲相続人に算入していません。";
  expect(status.includes(note)).toBe(isTold);
});

// Who inherits has another share if one of these has renounced.
test.each([
  ["1955-01-01", "妻 spouse, 一郎 child, 二郎 child -, 三郎 child -, 孫 grandchild →二郎 -, 父 parent -", "二郎、三郎"],
  ["1947-08-10", "妻 spouse, 母 parent, 子 child -, 兄 sibling-full -", "子"],
  ["1955-01-01", "一郎 child, 二郎 child †1950-01-01 -, 孫1 grandchild →二郎, 孫2 grandchild →二郎 -", "孫2"],
  ["1955-01-01", "妻 spouse, 一郎 child, 二郎 child !renounced -", undefined],
  ["1955-01-01", "妻 spouse, 父 parent !renounced -, 祖父 grandparent -", undefined],
  ["1962-07-01", "妻 spouse, 一郎 child, 二郎 child -", undefined],
])("%s, %s: the window asks whether %s renounced", (start, people, names) => {
  const { badge, status, columnInView } = calculate(simulation(start, people));
  const note = `確認：${names}に相続権が設定されていません。相続放棄による場合は、「相続権の喪失」で「相続放棄」を選択して計算し直してください。`;
  // A note about an unset right brings the loss column into view; without one the view falls back
  // to the shares. The badge is 計算済み both ways, as the question does not hold up the result.
  expect([badge, columnInView?.key]).toEqual(["計算済み", names === undefined ? "share" : "loss"]);
  // Splitting at the full-width space undoes the join in telling, so the note must appear exactly
  // once, with all its names, and unrelated notes do not disturb the comparison.
  expect(status.split("　").filter((text) => text.includes("設定されていません"))).toEqual(names ? [note] : []);
});

// The note needs every child to have renounced and nobody open beside the grandchildren. 弟 holds
// it back whether his relation is not yet set or he is dead with a 甥 below him, and so does a 妻
// whose relation is unset. 兄, in a later rank, makes no difference.
test.each([
  ["子 child !renounced, 孫 grandchild →子 -", true],
  ["子 child !renounced -, 孫 ?grandchild →子, 兄 ?sibling-full", true],
  ["子 child !renounced -, 孫 grandchild -, 兄 sibling-full", true],
  ["子 child !renounced, 孫 grandchild →子 -, 妻 ?spouse", false],
  ["子 child !renounced, 孫 grandchild →子 -, 弟 ?child", false],
  ["子 child !renounced, 孫 grandchild →子 -, 弟 child †1950-01-01 -, 甥 grandchild →弟", false],
  ["子 child !renounced, 孫 grandchild →子 -, 弟 child †1950-01-01 -, 甥 ?grandchild →弟", false],
])("grandchildren are said to inherit in their own right once all children renounced: %s", (people, isTold) => {
  const { status } = calculate(simulation("1955-01-01", people));
  expect(status.includes("確認：子全員が相続放棄し")).toBe(isTold);
});

test("a message shows the column that it is about, and says what to set first where its list lacks the answer", () => {
  const told = (people: string) => calculate(simulation("2020-01-01", people));
  const request = "設定内容に応じて、孫の被代襲者をご確認ください。";
  const { status, columns, columnInView } = told("長女 child †2010-01-01 -, 孫 grandchild");
  expect([status, columns, columnInView]).toEqual([request, expect.arrayContaining(["subject"]), { key: "subject" }]);
  // With ? her relation is known only from the chart, so she cannot be chosen yet; the same
  // request then gains a sentence that asks for her relation first.
  const first = `${request}先に、亡くなっている親の「被相続人との関係」を設定してください。`;
  expect(told("長女 ?child †2010-01-01, 孫 grandchild").status).toBe(first);
  // Nor does it help that his uncle is there.
  let family = simulation("2020-01-01", "長男 child, 長女 ?child †2010-01-01, 孫 ?grandchild →長女");
  // Both edits go to 孫, so 長女 still has no relation set and the longer request must remain.
  family = changeRowField(family, "孫", { field: "relation", value: "grandchild" });
  expect(calculate(changeRowField(family, "孫", { field: "inheritanceRight", value: "legal-heir" })).status).toBe(
    first,
  );
});

test.each([
  ["1947-08-10", "計算済み"],
  ["1955-01-01", "要確認"],
  ["1962-07-01", "計算済み"],
])(
  "%s: whom a nephew would have represented who renounced is asked only where his part goes to others",
  (start, badge) => {
    // 兄 died in 1940, before all three start days, and 姉 is there to inherit in each case. Only
    // the law of the start day differs, and under that of 1955-01-01 the result waits until it is
    // settled whom the renouncing 甥 would have represented.
    const family = simulation(start, "姉 sibling-full, 兄 sibling-full †1940-01-01 -, 甥 ?nephew-niece →兄");
    const nephew = changeRowField(family, "甥", { field: "relation", value: "nephew-niece" });
    expect(calculate(changeRowField(nephew, "甥", { field: "loss", value: "renounced" })).badge).toBe(badge);
  },
);

test.each([
  ["1955-01-01", "兄 child †1950-01-01 -", "要確認"],
  ["1955-01-01", "兄 child !renounced -", "計算済み"],
  ["1962-07-01", "兄 child †1950-01-01 -", "計算済み"],
])("%s, %s: so is whom the dead father of such a renouncer would have represented", (start, brother, badge) => {
  // 甥 died in 1952, after 兄 in 1950 but before both start days, so the line runs through two dead
  // people down to the renouncing 孫. Where 兄 renounced instead of dying, nothing passes down
  // through him and the result stands at once.
  const people = `姉 child, ${brother}, 甥 ?grandchild †1952-01-01 →兄, 孫 great-grandchild !renounced - →甥`;
  const family = changeRowField(simulation(start, people), "甥", { field: "relation", value: "grandchild" });
  expect(calculate(family).badge).toBe(badge);
});

test("columns that the user hid come back when a message is about them, but not to show the shares", () => {
  const columns = ["name", "relation"] as const;
  const given = { ...simulation("2020-01-01", "妻 spouse, 子 child -"), columns };
  // Two orders meet here: the added columns take their place in the table, with right ahead of
  // loss, while the view goes to loss because the message names it first.
  expect(calculate(given)).toMatchObject({
    columns: ["name", "relation", "right", "loss"],
    columnInView: { key: "loss" },
  });
  // The edit starts from given, whose columns are still the two that the user left. No message
  // names a column now, and the hidden shares column is not forced back, so nothing is brought
  // into view.
  const settled = changeRowField(given, "子", { field: "inheritanceRight", value: "legal-heir" });
  expect(calculate(settled)).toMatchObject({ badge: "計算済み", columns, columnInView: undefined });
});

test("what contradicts itself leaves the last results, a missing decedent takes them away", () => {
  const done = calculate(simulation("2020-01-01", "子 child, 父 parent -"));
  // Giving 父 the right as well makes child and parent heirs together, two ranks that exclude each
  // other.
  const contradiction = {
    ...done,
    rows: done.rows.map((row) => ({ ...row, inheritanceRight: "legal-heir" as const })),
  };
  // toBe compares identity: the very Map of the earlier result must be kept, not an equal one
  // calculated again.
  expect(calculate(contradiction).shares).toBe(done.shares);
  expect(calculate({ ...done, decedent: undefined }).shares).toBeUndefined();
});

// The field is changed on the first person.
test.each<[start: string, people: string, changes: Partial<Settings>, guide: string]>([
  [
    "2020-01-01",
    "子 child †2010-01-01 -, 孫1 grandchild →子 -, 孫2 grandchild →子 -",
    {},
    "次の候補：代襲相続人候補　孫1、孫2",
  ],
  ["2020-01-01", "子 child †2010-01-01 -, 孫1 grandchild →子, 孫2 grandchild →子 -", {}, ""],
  ["2020-01-01", "子 child †2010-01-01 -, 父 parent -, 兄 sibling-full -", {}, "次の候補：次順位・直系尊属　父"],
  ["2020-01-01", "父 parent †2010-01-01 -, 兄 sibling-full -", {}, "次の候補：次順位・兄弟姉妹等　兄"],
  ["2020-01-01", "父 parent -, 子 child, 兄 sibling-full -", {}, ""],
  ["2020-01-01", "兄 child !disqualified -, 孫 grandchild →兄 -, 弟 child", {}, "次の候補：代襲相続人候補　孫"],
  ["2020-01-01", "妻 spouse -, 子 child -", {}, ""],
  ["1955-01-01", "子 child !renounced, 妻 spouse, 父 parent -", {}, ""],
  [
    "1940-01-01",
    "子 child †1930-01-01 -, 妻 spouse -, 父 parent -",
    { form: "estate" },
    "次の候補：次順位・配偶者　妻",
  ],
  ["1940-01-01", "弟 sibling-full -, 戸主 household-head -", { form: "estate" }, "次の候補：第三順位・戸主　戸主"],
  ["1940-01-01", "子 child -", {}, ""],
  [
    "2020-01-01",
    "妻 spouse, 兄 ?child †2010-01-01, 孫 ?grandchild →兄, 弟 ?child, 父 ?parent",
    {},
    "次の候補：第一順位・直系卑属　孫、弟",
  ],
  ["2020-01-01", "兄 child -, 弟 child -, 父 ?parent", {}, ""],
])("%s, %s: the window proposes %s", (start, people, changes, guide) => {
  const given = simulation(start, people, changes);
  expect(given.guide).toBe("");
  const { id, inheritanceRight } = given.rows[0]!;
  // Writing back the value that the row already has changes no right, yet makes its group the last
  // adjusted one, from which the next rank is sought. With 父 first and 子 already inheriting, no
  // rank comes before that of 子, so the guide stays empty.
  expect(changeRowField(given, id, { field: "inheritanceRight", value: inheritanceRight }).guide).toBe(guide);
});
