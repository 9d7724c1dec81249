/*
 * Runs small reports through maskReportObject and compares the masked copy with the expected one.
 * Chart fields go in under appState, where the key of a field decides how its text is treated;
 * summaries and log labels stand at the top of the report. Names passed along are labelled first,
 * so their order decides the letters expected. Each call starts with fresh labels, places and IDs,
 * so no case influences another.
 */
import { expect, test } from "vitest";
import { maskReportObject } from "./mask";

/** What becomes of these fields, in a report about a chart with these persons. */
function masked(chart: object, ...names: readonly string[]): unknown {
  const { result } = maskReportObject({ appState: chart }, names);
  return (result as { readonly appState: unknown }).appState;
}

/**
 * The cards put the names and one reading into the chart. The first walk collects readings there,
 * and the summary is then searched for them and for parts of the names.
 */
function finding(text: string, ...names: readonly string[]): unknown {
  const cards = names.map((name) => ({ name, kana: name === "山田太郎" ? "やまだ　たろう" : "" }));
  const { result } = maskReportObject({ summary: text, appState: { cards } }, names);
  return (result as { readonly summary: unknown }).summary;
}

/**
 * The order matters: 山田太郎 is 人物A, John Smith 人物D and 養父 元治 人物G. 長男 is a name here and also a word
 * of registers, so a memo that consists of it must still keep it.
 */
const FAMILY = ["山田太郎", "山田花子", "もと", "John Smith", "長男", "林一", "養父 元治"];

test.each([
  ["what registers and the program say", "長男", "長男"],
  ["", "養父（普通）", "養父（普通）"],
  ["", "父（認知なし・要確認）", "父（認知なし・要確認）"],
  ["", "第5世代卑属", "第5世代卑属"],
  ["", "昭和10年1月1日　出生", "昭和10年1月1日　出生"],
  ["", "平成元年から令和2年1月", "平成元年から令和2年1月"],
  ["known persons", "山田　太郎の長男", "人物Aの長男"],
  ["", "ﾔﾏﾀﾞ", "●●●●"],
  ["", "被相続人　山田太郎　法定相続情報", "被相続人　人物A　法定相続情報"],
  ["", "養父元治の弟", "人物Gの弟"],
  ["", "元治2年　養父", "元治2年　養父"],
  ["other persons", "佐藤の長男", "●●●●●"],
  ["", "昭和10年1月1日 佐藤", "●●●●●●●●● ●●"],
  ["names of particles, or of harmless words", "とも", "●●"],
  ["", "妻より子", "●●●●"],
  ["", "長女もも", "●●●●"],
  ["", "月子", "●●"],
  ["", "親男", "●●"],
  ["", "妻子と父母", "妻子と父母"],
  ["numbers and letters", "父 090-1234-5678", "● ●●●●●●●●●●●●●"],
  ["", "[9012345678]", '["●●●●●●●●●●"]'],
  ["", "john@example.com", "●●●●●●●●●●●●●●●●"],
  ["", "Mary Brown", "●●●● ●●●●●"],
  ["places that look invented", "庚申町", "●●●"],
  ["addresses", "東京都港区芝1丁目", "甲都甲区甲地1丁目"],
  ["lines and columns", "＊＊佐藤\n*木", "＊＊●●\n*●"],
])("a memo keeps only what is harmless: %s", (_, memo, expected) => {
  expect(masked({ memo }, ...FAMILY)).toEqual({ memo: expected });
});

test.each([
  ["hiddenRelationshipKeys", "bundle:L0001+L0002:child:L0003"],
  ["hiddenRelationshipKeys", "parent-child:L0001→L0003"],
  ["from", "昭和10年1月1日"],
  ["birth", "昭和50年月日"],
  ["birth", "1935-01-01"],
  ["left", "-12.5px"],
  ["savedAt", "2026-01-02T03:04:05.678Z"],
  ["className", "person open-editor"],
  ["disinheritanceScoped", '{"L0001|auto":"1"}'],
  ["id", "olsr-m3k2x1a9-x0y1z2"],
])("what only programs read passes: %s %s", (key, text) => {
  // These must come back unchanged, because the chart in a report can be opened again as a
  // project, which needs its IDs, dates and positions.
  expect(masked({ [key]: text }, ...FAMILY)).toEqual({ [key]: text });
});

test.each([
  ["to", "佐藤まで"],
  ["birth", "03-1234-5678"],
  ["death", "09012345678"],
  ["className", "Smith"],
  ["memoShow", "山口"],
  ["laterField", "Brown"],
  ["kana", "もと"],
  ["kana", "長男"],
])("no key lets a text pass that does not look like it: %s %s", (key, text) => {
  // The whole value has to go, not just the part that looks wrong. A reading goes even if it is a
  // harmless word: 長男 passes as a memo, but not as kana.
  expect(masked({ [key]: text }, ...FAMILY)).toEqual({ [key]: text.replace(/./g, "●") });
});

test("names get labels in card order, in any spelling, and as keys of maps", () => {
  const chart = {
    headName: "佐藤梅",
    rows: JSON.stringify([{ name: "山田　花子", heirNames: ["山田太郎", " ", "人物Q"] }]),
    kosekiInfoMemos: { 山田太郎__東京都港区芝1番: "転籍", 佐藤梅: "留守番電話" },
    notesByName: { 山田太郎: "1", 鈴木一: "2", "name:髙橋": "3", lastPage: 4 },
    name: "長男",
    relation: "長男",
  };
  // The seeds take A to C, then the first walk meets 佐藤梅 as D and 長男 as E. 人物Q already has the
  // form of a label, so it stays and uses up no letter. 鈴木一 stands only in a key and is no known
  // name, hence ●●●, while lastPage passes because it looks like a field name.
  expect(masked(chart, "山田太郎", "山田花子", "髙橋")).toEqual({
    headName: "人物D",
    rows: '[{"name":"人物B","heirNames":["人物A"," ","人物Q"]}]',
    kosekiInfoMemos: { 人物A__甲都甲区甲地1番: "転籍", 人物D: "●●●●●" },
    notesByName: { 人物A: "1", "●●●": "2", "name:人物C": "3", lastPage: 4 },
    name: "人物E",
    relation: "長男",
  });
});

test("an ID that may tell something is another one, everywhere the same", () => {
  const chart = { ledgerId: "佐藤1935", rows: '[{"spouseId":"佐藤1935"}]', hiddenKeys: ["marriage:L0001↔佐藤1935"] };
  // The first walk registers the ID, so the embedded rows get the same substitute. In hiddenKeys
  // it is only part of the text and is replaced token by token.
  expect(masked(chart)).toEqual({
    ledgerId: "masked-1",
    rows: '[{"spouseId":"masked-1"}]',
    hiddenKeys: ["marriage:L0001↔masked-1"],
  });
});

test("after Z comes AA, and who has no name still has none", () => {
  const names = Array.from({ length: 703 }, (_, index) => `第${index}の人`);
  const label = (index: number) => masked({ name: names[index] }, ...names);
  // The digits have no zero. Index 701 is 26 * 26 + 25, so its last letter is Z and the rest, 26 -
  // 1 = 25, gives another Z. Index 702 is 27 * 26 + 0, so it ends in A after the label of 26, AA.
  expect([0, 25, 26, 701, 702].map(label)).toEqual(
    ["人物A", "人物Z", "人物AA", "人物ZZ", "人物AAA"].map((name) => ({ name })),
  );
  // Stays as it is although it is among the seeds too, since nameOf returns such texts before they
  // can take a label.
  expect(masked({ name: "氏名未入力" }, "氏名未入力")).toEqual({ name: "氏名未入力" });
});

test("an invented address keeps its numbers and form; the same place has the same one", () => {
  const addresses = {
    honseki: "京都府京都市中京区大字西ノ京１－２",
    prevHonseki: "北海道札幌市中央区3番地の4",
    nextHonseki: "大阪府大阪市中央区字梅田 3丁目5番6号",
    address: "東京都\ue000山市西ノ京",
    dest: "札幌市役所 03-1234-5678",
    lastAddress: "〒105-0011 札幌市",
  };
  // 西ノ京 becomes 甲地 in both honseki and address, and 札幌市 becomes 丙市 in both prevHonseki and dest.
  const { result, stats } = maskReportObject({ appState: addresses });
  expect(result).toEqual({
    appState: {
      honseki: "甲府甲市乙区大字甲地１－２",
      prevHonseki: "甲県丙市丁区3番地の4",
      nextHonseki: "乙府戊市丁区字乙地 3丁目5番6号",
      address: "甲都\ue000己市甲地",
      dest: "丙市丙地 ●●●●●●●●●●●●",
      lastAddress: "〒●●●●●●●● 丁地",
    },
  });
  // Different ones are counted, not occurrences: 中央区 appears under two cities but is 丁区 both times
  // and counts once.
  expect(stats).toEqual({ names: 0, prefectures: 4, municipalities: 6, places: 4, images: 0 });
});

test.each([
  ["山田さんの長男が出ない", "●●さんの長男が出ない"],
  ["山田太郎の線が太い", "人物Aの線が太い"],
  ["太郎と花子を結ぶ", "●●と●●を結ぶ"],
  ["林さんは林の中", "●さんは林の中"],
  ["やまだ たろうで検索", "●●● ●●●で検索"],
  ["長男の欄を、もう一度開く", "長男の欄を、もう一度開く"],
  ["JOHN SMITHの子。Johnson版のsmithy", "人物Dの子。Johnson版のsmithy"],
  ["本籍が東京都港区芝1丁目（現在）", "本籍が甲都甲区甲地1丁目（現在）"],
])("the tester's words stay, but for the persons of the chart: %s", (text, expected) => {
  // Unlike a memo, a finding keeps unknown words. A part of one character, such as 林 from 林一, is
  // masked only before a title like さん, so the second 林 stays. Johnson and smithy stay because a
  // match may not end inside a Latin word.
  expect(finding(text, ...FAMILY)).toBe(expected);
});

test.each([
  ["元ファイルの場所を開く", "元ファイルの場所を開く"],
  ["続きから計算（12件）", "続きから計算（12件）"],
  ["山田太郎", "人物A"],
  ["元　登録", "●　●●"],
  ["進捗　佐藤（3件）", "●●　●●●●●●"],
])("the log names the program's own buttons, and no person or case that another one bears: %s", (label, expected) => {
  const { result } = maskReportObject({ actionLog: [{ kind: "click", label }] }, FAMILY);
  expect(result).toEqual({ actionLog: [{ kind: "click", label: expected }] });
});

test("pictures become blank wherever they are; texts of the program only lose names", () => {
  const picture = `data:image/png;base64,${"A".repeat(40)}`;
  const { result, stats } = maskReportObject(
    {
      reportType: "zelkora-field-test",
      inheritanceResult: { reasonText: "山田 太郎が先に死亡したため", warnings: ["佐藤の死亡日がありません"] },
      performance: { list: JSON.stringify([picture, "Word出力 12ms"]), records: [{ reason: "山田花子 drawn" }] },
    },
    FAMILY,
  );
  // The original picture data begins with A, so [^A] proves that it was replaced. The text beside
  // it in the stored list has to survive.
  const blank = expect.stringMatching(/^\["data:image\/png;base64,[^A"][^"]{80,120}","Word出力 12ms"\]$/);
  expect(result).toEqual({
    reportType: "zelkora-field-test",
    inheritanceResult: { reasonText: "人物Aが先に死亡したため", warnings: ["●●●●●●●●●●●●"] },
    performance: { list: blank, records: [{ reason: "人物B drawn" }] },
  });
  // The report is walked twice, but only the first walk counts pictures.
  expect(stats.images).toBe(1);
});
