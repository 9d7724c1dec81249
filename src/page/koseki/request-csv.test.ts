/*
 * Checks the cells and the file name of the request table, with rows that readRequestRows has
 * completed first.
 */
import { expect, test } from "vitest";
import { requestFileName, requestTable } from "./request-csv";
import { readRequestRows } from "./request-rows";

test("the spreadsheet has a line for each request, numbered by person", () => {
  const full = { ledgerId: "L0001", name: "山田太郎", birth: "昭和元年12月25日", relationLabel: "夫", from: "出生" };
  // The second line of L0001 gets number 2 although L0002 stands between; the line without an ID
  // gets none.
  const rows = readRequestRows([
    { ...full, to: "死亡", headName: "山田一郎", honseki: "東京都", dest: "千代田区", requesting: true, memo: "急ぎ" },
    { ledgerId: "L0002", obtained: true },
    { ledgerId: "L0001" },
    { name: "古い人" },
  ]);
  const [heads, ...lines] = requestTable(rows).map((cells) => cells.join("|"));
  expect(heads).toBe("ID|氏名|生年月日|死亡年月日|続柄表記|#|から|まで|筆頭者氏名|本籍|請求先|請求中|取得済|備考");
  expect(lines).toEqual([
    "L0001|山田太郎|昭和元年12月25日||夫|1|出生|死亡|山田一郎|東京都|千代田区|1||急ぎ",
    "L0002|||||1|||||||1|",
    "L0001|||||2||||||||",
    "|古い人||||||||||||",
  ]);
});

test("the file is named after the person and the local day", () => {
  // Month 3 is April. At half past midnight a UTC date would still be 31 March in Japan.
  const day = new Date(2025, 3, 1, 0, 30);
  expect(requestFileName("L0003", day)).toBe("必要戸籍請求整理表_L0003_20250401.csv");
  expect(requestFileName("", day)).toBe("必要戸籍請求整理表_20250401.csv");
});
