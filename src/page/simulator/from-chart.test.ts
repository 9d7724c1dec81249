/*
 * Builds small families as chart documents, turns them into payloads and checks the members, dates
 * and warnings. Some tests pass the payload on to loadZelkora and calculate, to see that what the
 * chart knows still decides the shares. The last ones skip the chart and hand loadZelkora or
 * setDecedent raw values, to fix what is taken, renamed, skipped or refused.
 */
import { expect, test } from "vitest";
import { type Family, familyDocument } from "../persons/testing/family";
import { startSimulation } from "./actions";
import { chartPayload } from "./from-chart";
import { loadZelkora, setDecedent } from "./load";
import { calculate } from "./rules/calculate";

const FATHER = { sex: "男", decedent: true, death: "令和2年1月1日" } as const;
/**
 * A fixed day, so that the results do not depend on when the tests run.
 */
const TODAY = "2025-01-01";

/**
 * A refused chart throws its own message, so a test with a faulty family fails with the reason and
 * not on a missing payload.
 */
const payloadOf = (family: Family) => {
  const answer = chartPayload(familyDocument(family));
  if (!answer.ok) throw new Error(answer.error);
  return answer.payload;
};

test("the nearest of each category come first, under what the cards call them", () => {
  const { members } = payloadOf({
    孫: { data: { displayRelation: "二女" } },
    父: { sex: "男", children: ["故", "兄"] },
    祖母: { sex: "女", children: ["父"] },
    子: { sex: "男", children: ["孫"] },
    他人: {},
    前妻: { sex: "女" },
    故: { ...FATHER, children: ["子"], spouses: [["前妻", { status: "former", divorceDate: "平成2年1月1日" }], "妻"] },
  });
  // The family is listed out of order on purpose: 孫 stands before 子, and 他人 before 前妻. Category
  // decides first, then distance, so 子 at 1 precedes 孫 at 2, and 前妻 at 0 precedes 他人 at 99. The
  // label 二女 comes from the card of 孫.
  expect(members.map(({ id, label, category }) => `${id} ${label} ${category}`)).toEqual([
    "妻 配偶者 配偶者",
    "子 子 直系卑属",
    "孫 二女 直系卑属",
    "父 父 直系尊属",
    "祖母 祖母 直系尊属",
    "兄 兄弟姉妹 傍系血族",
    "前妻 前配偶者 その他",
    "他人 その他 その他",
  ]);
});

test("a house head's successor is a descendant all the same", () => {
  const { members } = payloadOf({
    故: { ...FATHER, death: "昭和15年1月1日", children: ["子"], data: { oldLawKoshu: "1" } },
    子: {
      data: { oldLawReceiveEnabled: "1", oldLawReceiveType: "katoku", oldLawFromLedgerId: "故", oldLawFromName: "故" },
    },
  });
  // The label keeps the addition after "・", while the category is that of a child.
  expect(members[0]).toMatchObject({ label: "子・家督相続人", category: "直系卑属" });
});

const ADOPTED = { status: "養子（普通）", adoptionDate: "平成2年4月1日" };
/**
 * A card stores its adoption entries as JSON text; this makes such a list with one row.
 */
const entry = (fields: object) => ({ adoptionEntries: JSON.stringify([fields]) });

// The columns are the case, the family, the two dates of 子 with a space between them, and the
// warnings. A leading space in the third column therefore means an empty adoption date beside a
// known dissolution: only the disputed field is emptied. In the case of mutual adoption the row on
// the decedent's card makes him the adopter and his entry makes him the adoptee, so neither
// direction can be chosen.
test.each<[string, Family, string, string]>([
  ["both cards agree", { 故: { ...FATHER, children: [["子", ADOPTED]] } }, "平成2年4月1日", ""],
  [
    "they do not",
    {
      故: { ...FATHER, children: [["子", { ...ADOPTED, dissolutionDate: "平成9年4月1日" }]] },
      子: {
        parents: [
          ["故", { relation: "養父（普通）", adoptionDate: "平成3年4月1日", dissolutionDate: "平成9年4月1日" }],
        ],
      },
    },
    " 平成9年4月1日",
    "子：同じ人物ID間で縁組・離縁年月日が一致しないため、該当年月日を空欄にしました。",
  ],
  [
    "an entry without a role follows the rows",
    {
      故: { ...FATHER, children: [["子", { status: "養子（普通）" }]] },
      子: { data: entry({ partnerLedgerId: "故", adoptionDate: "平成4年4月1日" }) },
    },
    "平成4年4月1日",
    "",
  ],
  [
    "each adopted the other",
    { 故: { ...FATHER, children: [["子", ADOPTED]], data: entry({ partnerLedgerId: "子", adoptionRole: "adoptee" }) } },
    "",
    "子：被相続人との縁組方向を一意に確定できないため、縁組年月日を空欄にしました。",
  ],
  [
    "an entry names nobody",
    { 故: { ...FATHER, children: ["子"], data: entry({ adoptionDate: "平成4年4月1日" }) } },
    "",
    "相手方IDが未設定の縁組情報1件は、年月日を自動連携していません。",
  ],
  [
    "a list is broken",
    { 故: { ...FATHER, children: ["子"] }, 子: { data: { adoptionEntries: "{" } } },
    "",
    "子の縁組情報を読み取れなかったため、その欄は連携対象外にしました。",
  ],
])("dates of adoption: %s", (_, family, dates, warning) => {
  const { members, warnings } = payloadOf(family);
  const { adoptionDate, dissolutionDate } = members.find(({ id }) => id === "子")!;
  // Joining the list also proves that no second warning came along, and an empty text that there
  // was none.
  expect([`${adoptionDate} ${dissolutionDate}`.trimEnd(), warnings.join()]).toEqual([dates, warning]);
});

test("whom only a father ties to the decedent who did not recognise his child inherits nothing, and the window says why", () => {
  // The missing recognition stands at two places: between the decedent and 外, and between the son
  // 子 and 孫.
  const unrecognized = (id: string) => [id, { status: "非嫡出子（認知なし）" }] as const;
  const { simulation } = load(
    payloadOf({
      故: { ...FATHER, children: ["子", unrecognized("外")] },
      子: { sex: "男", children: [unrecognized("孫")] },
    }),
  );
  // Relation and right are set by hand, as if the user insisted, and 子 dies in 2010, before the
  // decedent, so that 孫 would otherwise represent him. Only the severed tie is left to keep both
  // out.
  const rows = simulation.rows.map((row) => ({
    ...row,
    relation: row.id === "孫" ? ("grandchild" as const) : ("child" as const),
    subject: row.id === "孫" ? "子" : "",
    death: row.id === "子" ? "2010-01-01" : "",
    inheritanceRight: "legal-heir" as const,
  }));
  const { shares, status } = calculate({ ...simulation, rows });
  // An empty map, not undefined: the calculation ran and counted nobody.
  expect(shares?.size).toBe(0);
  for (const name of ["外（子）", "孫（孫）"]) {
    expect(status).toContain(`確認：${name}について、父子関係の認知がないため、相続人に算入していません。`);
  }
});

test("a death that cannot be true is named, since it makes other heirs here than on the chart", () => {
  // The son dies in Showa 11 (1936), but his child is born in Showa 29 (1954).
  const son = { sex: "男", death: "昭和11年4月1日", children: ["孫"] } as const;
  const { warnings } = payloadOf({ 故: { ...FATHER, children: ["子"] }, 子: son, 孫: { birth: "昭和29年4月1日" } });
  expect(warnings).toEqual(["子：死亡年月日が本人または子の出生年月日より前になっています。"]);
});

// In turn: no decedent, two decedents, and a decedent without a date of death.
test.each<[Family, string]>([
  [{ 子: {} }, "本体側で被相続人を設定してから「呼び込む」を押してください。"],
  [{ 故: FATHER, 子: FATHER }, "複数設定されています"],
  [{ 故: { decedent: true } }, "被相続人の死亡年月日が未設定です。"],
])("a chart that cannot be loaded says why", (family, error) => {
  expect(chartPayload(familyDocument(family))).toEqual({ ok: false, error: expect.stringContaining(error) });
});

/**
 * Starts from a fresh simulation at each call, so nothing carries over between tests.
 */
const load = (...given: readonly [unknown, unknown?]) => loadZelkora(startSimulation(TODAY), TODAY, ...given);

test("a refused decedent leaves nobody above the new family, and nothing is calculated for the one before", () => {
  const first = load([{ id: "子" }], { name: "前", death: "2020-01-01" }).simulation;
  // Meiji 30 is 1897. The chart gives a payload all the same, since it only asks that a date be
  // there; the refusal comes while loading.
  const next = loadZelkora(first, TODAY, payloadOf({ 故: { ...FATHER, death: "明治30年1月1日", children: ["子"] } }));
  expect(next.result).toMatchObject({ loaded: 1, decedentUpdated: false });
  expect(next.simulation.status).toContain("明治31年7月16日より前の相続は、この計算機能の対象外です。");
  // The earlier decedent must not stay, or his death would be applied to the family of another.
  expect(calculate(next.simulation)).toMatchObject({ decedent: undefined, badge: "未計算", shares: undefined });
});

test("members from elsewhere get IDs of their own, and only their texts are taken", () => {
  const given = [
    { id: "R3", name: "甲", more: { secret: [] } },
    { birth: "明治46年1月1日" },
    5,
    { id: "R3" },
    { id: "R3" },
  ];
  const { simulation, result } = load(given, { name: "故", death: "昭和22年5月3日" });
  // The first bearer of R3 keeps it. The one without an ID gets R2, the number 5 is skipped as no
  // record, and the two repeated R3 become R4 and R5.
  expect(simulation.rows.map((row) => row.id)).toEqual(["R3", "R2", "R4", "R5"]);
  expect(result).toEqual({
    loaded: 4,
    skipped: 1,
    decedentUpdated: true,
    warnings: [
      "R3：項目「more」は入れ子構造のため取り込みませんでした。",
      "ID未設定または重複のため「R2」を割り当てました。",
      "R2：生年月日を読み取れなかったため空欄にしました。",
      "ID未設定または重複のため「R4」を割り当てました。",
      "ID未設定または重複のため「R5」を割り当てました。",
    ],
  });
  // Showa 22 is 1947. The date of death sets both the start and the law. The birth in Meiji 46
  // stays empty because that era ended in its 45th year.
  expect(simulation.settings).toMatchObject({ start: "1947-05-03", law: "emergency" });
});

test("where nobody can be loaded, nothing changes", () => {
  const before = load([{ id: "子" }], { name: "故", death: "2020-01-01" }).simulation;
  for (const given of [undefined, {}, [], [1, "x"], { members: [] }]) {
    // toBe asks for the very same object: even the valid decedent given alongside is not taken
    // when no member can be loaded.
    expect(loadZelkora(before, TODAY, given, { name: "他", death: "2021-01-01" }).simulation).toBe(before);
  }
});

test("another decedent is taken whole or not at all", () => {
  const before = load([{ id: "子" }], { name: "故", death: "2020-01-01" }).simulation;
  const set = (decedent: unknown) => setDecedent(before, TODAY, decedent);
  // A decedent without a name keeps the known one, while the new date is taken.
  expect(set({ death: "2019-01-01" }).simulation.decedent).toEqual({ name: "故", death: "2019-01-01" });
  // An empty date, a 30 February and the day after TODAY. Each also keeps the new name out, so
  // name and death never come from two different people.
  for (const death of ["", "平成2年2月30日", "2025-01-02"]) {
    const { simulation, result } = set({ name: "他", death });
    expect([simulation.decedent, result.updated, result.warnings.length]).toEqual([before.decedent, false, 2]);
  }
});
