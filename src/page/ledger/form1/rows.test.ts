/*
 * Tests the rows of form 1 and its two consistency checks on small invented families. `family`
 * turns a short description, keyed by person, into the relations that the functions take. The
 * expectations spell out the Japanese texts and their order, so a change of wording fails here
 * too.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { consistencyIssues } from "./checks";
import { idIssues } from "./id-check";
import { form1Rows } from "./rows";

test("what form 1 says of a person beside the texts of his card", () => {
  const relations = family({
    父: { sex: "男", decedent: true, death: "平成12年1月1日", spouse: "母", children: ["長男"] },
    養子: {
      sex: "女",
      spouses: [
        ["長男", {}],
        ["父", { status: "former", divorceDate: "平成2年1月1日" }],
      ],
      parents: [["父", { relation: "養父（普通）", adoptionDate: "昭和60年4月1日" }]],
    },
    祖父: {
      sex: "男",
      death: "昭和10年1月1日",
      children: ["父"],
      data: { oldLawKoshu: "1", retirement: "昭和5年1月1日" },
    },
    祖母: { sex: "女", death: "昭和12年1月1日" },
    曽祖父: { sex: "男", death: "昭和2年1月1日", data: { retirement: "大正元年8月1日" } },
    伯父: { data: { oldLawReceiveEnabled: "1", oldLawReceiveType: "katoku", oldLawFromLedgerId: "大叔父" } },
    大叔父: { sex: "男", death: "昭和9年1月1日" },
    前妻: { sex: "女", spouses: [["父", { status: "former", divorceDate: "昭和60年1月1日" }]] },
  });
  const rows = new Map(form1Rows(relations, []).map((row) => [row.id, row]));
  expect(rows.get("父")).toMatchObject({ decedent: true, estimatedRelation: "被相続人", spouse: "母" });
  // The adoption is described on 養子 alone, in her row for 父, and yet appears on his row, worded
  // from his side.
  expect(rows.get("父")?.adoptionRelations).toBe("養女（普通）：養子（縁組 昭和60年4月1日）");
  // She is his adopted child and his former wife. The divorce of 平成2年 came before his death in
  // 平成12年, so the marriage is added in brackets behind 子.
  expect(rows.get("養子")).toMatchObject({
    estimatedRelation: "子（前配偶者）",
    adoptionRelations: "養父（普通）：父（縁組 昭和60年4月1日）",
    spouseSummary: "現：長男 / 前：父",
  });
  expect(rows.get("前妻")?.estimatedRelation).toBe("前配偶者");
  expect(rows.get("祖父")).toMatchObject({ oldLawApplicable: "対象", oldLawClassification: "戸主・隠居" });
  expect(rows.get("祖母")).toMatchObject({ oldLawApplicable: "対象", oldLawClassification: "戸主以外" });
  // He is not marked as house head but has a retirement, so the event is named and the position
  // needs confirming.
  expect(rows.get("曽祖父")?.oldLawClassification).toBe("戸主以外・隠居・要確認");
  // He died in the same era as 祖母 and has no event either; the difference is that 伯父 names him as
  // the one he received from.
  expect(rows.get("大叔父")?.oldLawClassification).toBe("戸主以外・要確認");
  expect(rows.get("長男")).toMatchObject({ oldLawApplicable: "", oldLawClassification: "" });

  // The judged text already contains 前配偶者, which must not be appended a second time.
  const judged = [{ ledgerId: "養子", relationToDecedent: "子（前配偶者）" }];
  expect(form1Rows(relations, judged).find(({ id }) => id === "養子")?.estimatedRelation).toBe("子（前配偶者）");
});

test("整合チェック finds what one card says and the other does not", () => {
  const issues = consistencyIssues(
    family({
      父: {
        sex: "男",
        spouse: ["母", { oneSided: true }],
        children: [
          ["長男", { relation: "長男" }],
          ["知らぬ子", { oneSided: true }],
        ],
      },
      母: { sex: "女", children: [["長男", { relation: "二男" }]], spouses: [["父", { status: "former" }]] },
      養父: { sex: "男", children: [["長男", { status: "養子（普通）" }]] },
      養母: { sex: "女", children: [["長男", { status: "養女（普通）" }]] },
      孫: { parents: [["長男", { oneSided: true }]] },
      無名: { name: "" },
      未入力: { name: "氏名未入力", parents: [["長男", { oneSided: true }]] },
    }),
  );
  // A person without issues keeps an entry in the result, which here becomes a list of the ID
  // alone, as with 母.
  const found = [...issues].map(([id, all]) => [id, ...all.map(({ level, text }) => `${level} ${text}`)]);
  expect(found).toEqual([
    [
      "父",
      "warn 配偶者の現・前の区分が不一致：母",
      "warn 同じ親で続柄不一致：長男（長男 / 二男）",
      "alert 子→親の反映不足：知らぬ子",
    ],
    ["母"],
    ["長男", "warn 同じ親で続柄不一致：父=長男、母=二男"],
    ["知らぬ子"],
    ["養父"],
    ["養母"],
    ["孫", "warn 親→子の反映を要確認：長男"],
    ["無名", "warn 氏名未入力"],
    ["未入力", "warn 氏名未入力", "warn 親→子の反映を要確認：長男"],
  ]);
});

// The first two cases have one adoptive and one natural parent and raise nothing. In the third
// both adopted the child, but in different ways, and that is reported.
test.each([
  ["長男", "養子（普通）", []],
  ["養子（普通）", "長男", []],
  ["養子（普通）", "養子（特別）", ["同じ親で続柄不一致：子（養子（普通） / 養子（特別））"]],
])("a couple may call a child differently when only one of them adopted him: %s, %s", (onHis, onHers, expected) => {
  // A word beginning with 養 is stored as the status; another one is the relation of a child whose
  // status is 嫡出子.
  const child = (word: string) =>
    ["子", word.startsWith("養") ? { status: word } : { relation: word, status: "嫡出子" }] as const;
  const issues = consistencyIssues(
    family({ 夫: { sex: "男", spouse: "妻", children: [child(onHis)] }, 妻: { sex: "女", children: [child(onHers)] } }),
  );
  expect(issues.get("夫")?.map(({ text }) => text)).toEqual(expected);
});

test("ID整合性 reads the rows as they are stored", () => {
  // Four stored rows: a name without an ID, an unknown ID, a known ID under another name, and an
  // empty row, for which no message is expected.
  const children = JSON.stringify([{ name: "花子" }, { ledgerId: "L0099" }, { ledgerId: "B", name: "別名" }, {}]);
  const texts = idIssues(family({ A: { name: "太郎", data: { children } }, B: { name: "花子" }, C: { name: "花子" } }));
  expect(texts.map(({ level, text }) => `${level} ${text}`)).toEqual([
    "warn 同姓同名の人物があります：花子（B、C）",
    "warn 太郎 の子情報1（花子） に相手IDがありません。氏名補助判定になります。",
    "alert 太郎 の子情報2 の相手IDが存在しません：L0099",
    "warn 太郎 の子情報3（花子） の氏名とIDの参照先が一致しない可能性があります。ID B は「花子」です。",
  ]);
});
