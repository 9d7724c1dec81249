/*
 * Filters two rows through isRowShown and compares the ids left, across kana readings, full-width
 * input and labels.
 */
import { expect, test } from "vitest";
import { isRowShown, loadedRow } from "./rows";
import { simulation } from "./testing/simulation";

// "・" must find nobody: an empty name search would match everyone, so isRowShown skips it.
test.each([
  ["高橋義雄", "L0001"],
  ["たかはし", "L0001"],
  ["Ｌ０００２", "L0002"],
  ["長男", "L0001"],
  ["12", "L0002"],
  ["1-2", ""],
  ["・", ""],
])("the search for %j finds %j", (search, expected) => {
  const rows = [
    loadedRow({ id: "L0001", category: "直系卑属", name: "高橋　義雄", kana: "タカハシ　ヨシオ", label: "長男" }),
    loadedRow({ id: "L0002", category: "その他", name: "佐藤12" }),
  ];
  const found = rows.filter((row) => isRowShown({ ...simulation("2020-01-01", "妻 spouse"), search }, row));
  expect(found.map(({ id }) => id).join(" ")).toBe(expected);
});
