/*
 * Checks how the persons of a file are merged into a chart, on documents built in memory and
 * without a page. Most tests go through `imported`, which runs `importPersons`, turns a refusal
 * into an error and cuts the project's own cards off the front, so `data[0]` is the first person
 * of the file. Tests of refusals and damaged files call `importPersons` themselves. Unless a test
 * brings its own project, the chart has one person, L0001, so new IDs begin at L0002.
 */
import { expect, test } from "vitest";
import { registerReadStep } from "../document/project-file";
import type { OpenRecord, ProjectDocument } from "../document/types";
import { putPersonsInOrder } from "../persons/reading";
import { relationsOf } from "../persons/relations";
import { type Family, familyDocument } from "../persons/testing/family";
import { type ImportResult, importPersons } from "./import-persons";

// Has to run before the first test: `importPersons` reads its file through the module where this
// step is registered.
registerReadStep(putPersonsInOrder);

const fileOf = (members: Family): OpenRecord => ({ cards: familyDocument(members).cards });
/**
 * Cards with nothing but a dataset: no class, no style and no state ID, so reading has to cope
 * without them.
 */
const oldFile = (...cards: Record<string, string>[]): OpenRecord => ({ cards: cards.map((dataset) => ({ dataset })) });
const emptyChart = familyDocument({});
const chart = familyDocument({ L0001: { name: "鈴木一郎" } });
/**
 * One size for all cards, so that the places and sheets expected below can be calculated by hand.
 */
const standardSizes = (_: ProjectDocument, cards: readonly unknown[]) => cards.map(() => ({ width: 210, height: 82 }));

/**
 * The slice relies on the project's cards staying in front, in their number and order.
 */
function imported(file: OpenRecord, project: ProjectDocument = chart) {
  const result: ImportResult = importPersons(file, project, standardSizes);
  if (!result.ok) throw new Error(result.message);
  const { document, personIds } = result;
  const data = document.cards.slice(project.cards.length).map((card) => card.dataset);
  return { document, personIds, data, relations: relationsOf(document) };
}

// L0001 to L0003 of the file become L0002 to L0004, and the relations follow: the child's parent
// is now L0002. The card that was there stays the very same object, and no state ID occurs twice
// among the four cards.
test("persons come with new IDs and their relations, beside those who are there", () => {
  const file = fileOf({ L0001: { name: "太郎", spouse: "L0002", children: ["L0003"] }, L0003: { name: "次郎" } });
  const { document, personIds, relations } = imported(file);
  expect(document.cards[0]).toBe(chart.cards[0]);
  expect(personIds).toEqual(["L0002", "L0003", "L0004"]);
  expect(relations.spousesOf("L0002")).toMatchObject([{ personId: "L0003" }]);
  expect(relations.parentsOf("L0004")).toMatchObject([{ personId: "L0002", name: "太郎" }]);
  expect(new Set(document.cards.map((card) => card.stateId)).size).toBe(4);
});

// On an empty chart the shift is 0, so -100 is only raised to 0 and 30 stays. Beside others it is
// 48: -100 + 48 = -52 is still outside and becomes 0, while 30 + 48 gives 78.
test.each<[string, ProjectDocument, [string, string]]>([
  ["on an empty chart they keep their places", emptyChart, ["0px", "30px"]],
  ["beside others they stand 48 px right and down", chart, ["0px", "78px"]],
])("%s, and never outside", (_, project, [left, top]) => {
  // The classes of a passing state go, an unknown class stays. The width of the file is kept too,
  // although places are calculated with the size from `standardSizes`.
  const file = {
    cards: [{ className: "selected dragging 独自", style: { left: "-100px", top: "30px", width: "99px" } }],
  };
  expect(imported(file, project).document.cards.at(-1)).toMatchObject({
    className: "person 独自 open-editor",
    style: { left, top, width: "99px" },
  });
});

// With cards of 210 by 82 the first file reaches 1110 to the right and 2482 down, which takes 2 by
// 3 sheets and leaves room for the full shift of 48. The second reaches 784 and 1113 on a single
// sheet, where 10 are left each way: the shift shrinks to 10 instead of adding a sheet.
test.each<[string, [number, number][], { cols: number; rows: number }, [string, string]]>([
  [
    "the sheets on which they stand",
    [
      [900, 0],
      [0, 2400],
    ],
    { cols: 2, rows: 3 },
    ["948px", "48px"],
  ],
  [
    "none only to stand further right and down",
    [
      [574, 1031],
      [0, 0],
    ],
    { cols: 1, rows: 1 },
    ["584px", "1041px"],
  ],
])("the chart gets %s", (_, places, paper, [left, top]) => {
  const file = { cards: places.map(([x, y]) => ({ dataset: {}, style: { left: `${x}px`, top: `${y}px` } })) };
  const { document } = imported(file);
  expect(document.paper).toMatchObject(paper);
  // Index 1 is the first card of the file, since the chart's only card has index 0.
  expect(document.cards[1]!.style).toMatchObject({ left, top });
});

// New IDs go in the order of the cards, but first to those whose ID stands in the file. Of two
// cards with one ID the first counts as its owner, and the second is numbered after it.
test.each<[string, OpenRecord, string[]]>([
  [
    "the file's order counts, not its numbers",
    oldFile({ ledgerId: "L0009" }, { ledgerId: "L0002" }),
    ["L0002", "L0003"],
  ],
  ["who has no ID is numbered last", oldFile({}, { ledgerId: "L0001" }), ["L0003", "L0002"]],
  ["two with one ID become two persons", oldFile({ ledgerId: "L0003" }, { ledgerId: "L0003" }), ["L0002", "L0003"]],
])("%s", (_, file, ids) => {
  expect(imported(file).personIds).toEqual(ids);
});

// L0005 exists in the chart but not in the file. Were the reference kept, 太郎 would be married here
// to a person he has nothing to do with, and the scoped entry would point at that person as well.
test("what names nobody in the file does not name a stranger here", () => {
  const project = familyDocument({ L0001: {}, L0005: {} });
  const { relations, data } = imported(
    oldFile({
      ledgerId: "L0002",
      name: "太郎",
      spouseEntries: '[{"ledgerId":"L0005","name":"花子"}]',
      disinheritanceScoped: '{"L0005|auto":"1"}',
    }),
    project,
  );
  expect(relations.marriages).toEqual([]);
  expect(data[0]!.disinheritanceScoped).toBe("");
});

// The two persons become L0010 and L0011, because the chart already has L0009. In the first row
// that same L0009 is a trap: nobody in the file has it, so the name decides. The second row has no
// ID at all, and its ideographic space counts as an ordinary one. The other fields of the row,
// here the date, survive the change.
test.each([
  ["beside an ID of nobody", { spouseId: "L0009", ledgerId: "L0009", name: "山田 花子" }],
  ["written with another blank", { name: "山田\u3000花子" }],
])("a name finds its person: %s", (_, row) => {
  const spouseEntries = JSON.stringify([{ ...row, marriageDate: "昭和40年3月1日" }]);
  const { relations } = imported(
    oldFile({ ledgerId: "L0001", name: "太郎", spouseEntries }, { ledgerId: "L0002", name: "山田 花子" }),
    familyDocument({ L0009: {} }),
  );
  expect(relations.spousesOf("L0010")).toMatchObject([{ personId: "L0011", marriageDate: "昭和40年3月1日" }]);
});

// The ID stands inside a key, in front of the bar, and has to be translated there too: L0001
// becomes L0008 as the chart ends with L0007.
test("廃除 follows the decedent to the new ID", () => {
  const file = fileOf({
    L0001: { children: ["L0002"] },
    L0002: { data: { disinheritanceScoped: '{"L0001|auto":"1"}' } },
  });
  expect(imported(file, familyDocument({ L0007: {} })).data[1]!.disinheritanceScoped).toBe('{"L0008|auto":"1"}');
});

// The file's L0001 to L0003 become L0002 to L0004. A valid ID wins even though its person now has
// another name; otherwise 旧名 leads to the second card, which becomes L0003.
test.each([
  ["an ID that names a person of the file counts", "L0001", "L0002"],
  ["the name counts where there is no ID", "", "L0003"],
  ["and where the ID names nobody in the file", "L0009", "L0003"],
])("who gave the headship of the house: %s", (_, oldLawFromLedgerId, expected) => {
  const file = oldFile(
    { ledgerId: "L0001", name: "改名後" },
    { ledgerId: "L0002", name: "旧名" },
    { ledgerId: "L0003", name: "跡継ぎ", oldLawFromLedgerId, oldLawFromName: "旧名" },
  );
  expect(imported(file).data[2]!.oldLawFromLedgerId).toBe(expected);
});

// Beside the chart's decedent the one from the file loses his role and the headship with it, and
// words such as 長男, which were said from his point of view, become 人物. A display text set by hand
// stays, though the relation beneath it changes. On a chart without a decedent everything comes as
// it was.
test("a chart keeps its decedent, and nobody else is called after another one", () => {
  const file = fileOf({
    L0001: { name: "父", decedent: true, sex: "男", data: { oldLawKoshu: "1" }, children: ["L0002", "L0003"] },
    L0002: { name: "子", data: { relation: "長男", displayRelation: "長男", displayRelationMode: "auto" } },
    L0003: { name: "孫", data: { relation: "二男", displayRelation: "家の跡継ぎ", displayRelationMode: "manual" } },
  });
  const other = imported(file, familyDocument({ L0001: { name: "鈴木一郎", decedent: true } }));
  expect(other.relations.decedent?.id).toBe("L0001");
  expect(other.data).toMatchObject([
    { isDecedent: "", relation: "人物", displayRelation: "人物", oldLawKoshu: "" },
    { relation: "人物", displayRelation: "人物" },
    { relation: "人物", displayRelation: "家の跡継ぎ" },
  ]);
  expect(imported(file).data).toMatchObject([
    { isDecedent: "1", relation: "被相続人", oldLawKoshu: "1" },
    { relation: "長男" },
    { relation: "二男" },
  ]);
});

// A hidden 最後の住所 leaves `address` empty, but the text itself remains in `lastAddress`. Where
// `lastAddress` is empty, `address` is left alone, whatever the mark for hiding says.
test.each<[string, Record<string, string>, object]>([
  [
    "shown on two lines",
    { lastAddress: "東京都千代田区", lastAddressBreakAt: "3" },
    { address: "東京都千代田区", addressBreakAt: "3" },
  ],
  ["hidden", { lastAddress: "東京都千代田区", hideLastAddress: "1" }, { address: "", lastAddress: "東京都千代田区" }],
  [
    "that an older file has as 住所",
    { address: "東京都千代田区", addressBreakAt: "3", hideLastAddress: "1" },
    { address: "東京都千代田区", addressBreakAt: "3" },
  ],
])("who is the decedent no more keeps his address: one %s", (_, address, expected) => {
  const file = fileOf({ L0001: { name: "父", decedent: true, data: address } });
  expect(imported(file, familyDocument({ L0001: { name: "故人", decedent: true } })).data).toMatchObject([expected]);
  // On a chart without a decedent he stays the decedent, and his address fields are not touched.
  expect(imported(file).data).toMatchObject([{ isDecedent: "1", ...address }]);
});

// The second case is the reverse of the first: the file brings the decedent, so it is the cards
// already on the chart that get new words. In the third there is no decedent on either side, and 妻
// stays.
test("a couple from elsewhere is nobody to the decedent, whichever of them the chart had first", () => {
  const wife = { name: "妻", sex: "女", spouse: "L0001", data: { relation: "妻", displayRelation: "妻" } } as const;
  const couple = { L0001: { name: "夫", sex: "男" }, L0002: wife } as const;
  const decedent = { L0001: { name: "故人", decedent: true } } as const;
  // Looks in the whole document, as the wife comes from the file in one case and from the chart in
  // another.
  const words = ({ relations }: ReturnType<typeof imported>) =>
    relations.persons.find(({ name }) => name === "妻")!.data.displayRelation;
  expect(words(imported(fileOf(couple), familyDocument(decedent)))).toBe("人物");
  expect(words(imported(fileOf(decedent), familyDocument(couple)))).toBe("人物");
  expect(words(imported(fileOf(couple), familyDocument({ L0001: { name: "誰か" } })))).toBe("妻");
});

// Names are compared with all white space made equal and the ends trimmed, but the message shows
// the name as the refused card has it, only trimmed. Among namesakes within the file that is the
// later card.
test.each<[string, Record<string, string>[], string]>([
  ["nobody", [], "追加読込できる人物カードがありません。"],
  [
    "two of one name",
    [{ name: "山田 太郎" }, { name: " 山田\u3000太郎 " }],
    "追加読込ファイル内に同じ氏名のカードが複数あるため、追加読込を中止しました。\n氏名：山田\u3000太郎\n誤接続防止のため、氏名を変更してから読み込んでください。",
  ],
  [
    "somebody who is there already",
    [{ name: "太郎" }, { name: "鈴木 一郎" }],
    "既存カードと同じ氏名のカードが含まれているため、追加読込を中止しました。\n氏名：鈴木 一郎\n誤接続防止のため、氏名を変更してから読み込んでください。",
  ],
])("a file with %s is refused", (_, cards, message) => {
  const project = familyDocument({ L0001: { name: "鈴木\u3000一郎" } });
  expect(importPersons(oldFile(...cards), project, standardSizes)).toEqual({ ok: false, message });
});

// 氏名未入力 stands for a missing name and must not count as one, or a file with two unnamed persons
// could never be added.
test("persons without a name are no namesakes", () => {
  const project = familyDocument({ L0001: { name: "氏名未入力" } });
  const file = oldFile({ name: "氏名未入力" }, { name: "氏名未入力" }, { name: "" }, {});
  expect(imported(file, project).personIds).toHaveLength(4);
});

// `null` and 5 are dropped before reading. A card whose dataset is a text is still a record, so it
// gets as far as `checkAppState` and fails there: an error, not a refusal with a message in the
// result.
test("entries that are no cards are passed over, a damaged card is not", () => {
  expect(imported({ cards: [null, { dataset: { name: "太郎" } }, 5] }).personIds).toEqual(["L0002"]);
  expect(() => importPersons({ cards: [{ dataset: "太郎" }] }, chart, standardSizes)).toThrow(
    "追加読込データの形式が正しくありません。",
  );
});
