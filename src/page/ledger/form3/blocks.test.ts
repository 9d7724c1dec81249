/*
 * Writes small families as one line of text, calculates them and compares what forms 3 and 4 show
 * with the text expected. calculate turns such a line into a document and its calculation, and
 * form3Blocks, form3Sheet and form4Rows are then given these. The last test calculates nothing: it
 * sorts and filters rows made by hand.
 */
import { expect, test } from "vitest";
import { inheritance } from "../../heirs/testing/family";
import { isBatchDone, nextStage, startChain } from "../../inheritance/chain";
import { chainResult } from "../../inheritance/chain-result";
import { chosenRows, offeredValues, withFilter } from "../form4/filters";
import { type Form4Row, form4Rows } from "../form4/rows";
import { form3Blocks, orderLabel } from "./blocks";
import { form3Sheet } from "./sheet";

function calculate(when: string, people: string) {
  const { document, decedentId } = inheritance(when, people);
  const newLawFor = new Set<string>();
  let chain = startChain(decedentId);
  // nextStage returns the chain to go on with, so the loop must replace it. chainResult gets the
  // same newLawFor as the steps before it.
  while (!isBatchDone(chain)) chain = nextStage(document, chain, newLawFor);
  return { document, calculation: chainResult(document, { chain, newLawFor }).calculation };
}

/** When 故 died | the family | form 3: who receives what from whom, the part of 故's estate in brackets | form 4 */
const CASES = `
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄+嫁 > 孫1, 孫2 | 故: 妻 2/4 (2/4), 兄 1/4 (1/4), 妹 1/4 (1/4); 妻: 兄 1/2 (1/4), 妹 1/2 (1/4); 兄: 嫁 2/4 (2/8), 孫1 1/4 (1/8), 孫2 1/4 (1/8) | 妹, 嫁, 孫1, 孫2
1990-1-1 | 故+妻 > 兄[廃], 妹; 兄 > 孫 | 故: 妻 2/4 (2/4), 兄 廃除, 妹 1/4 (1/4), 孫 1/4 (1/4) | 妻, 妹, 孫
1990-1-1 | 故 > 兄†同[推], 弟; 兄 > 孫 | 故: 弟 1/2 (1/2), 孫 1/2 (1/2), 兄 同時死亡 | 弟, 孫
1930-1-1 | 故[戸] > 兄[廃], 弟; 家督 兄 | 故: 兄 1 (1) | 兄
1990-1-1 | 故 > 兄†1990-1-1, 弟 | 故: 兄 要確認, 弟 要確認 |
2000-1-1 | 故 > 兄†(養1950-1-1), 弟†(養); 兄 > 甥*1960-1-1; 弟 > 姪 | 故: 甥 要確認, 姪 要確認 |
1990-1-1 | 故 | 故: |
// His own inheritance is open too: he died before his child was born.
1960-1-1 | 故 > 子*1930-1-1†1970-1-1; 子 > 孫*1975-1-1 | 故: 子 1 (1); 子: 孫 要確認 |
`;

// Lines without a bar are dropped: the empty ones at both ends and the remark among the cases.
test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  // Two texts are left as expected, form 3 and form 4. A bar at the end of a line gives an empty
  // second text, which means that form 4 lists nobody.
  const [when = "", people = "", ...expected] = line.split("|").map((part) => part.trim());
  const { document, calculation } = calculate(when, people);
  const blocks = form3Blocks(document, calculation).map(({ decedentName, rows }) => {
    // In the first case 兄 has 1/4 from 故 and 1/4 by way of 妻, together 1/2. 嫁 takes 2/4 of that,
    // which is 2/8 of the first estate. Whoever does not inherit is shown with the state alone.
    const heirs = rows.map(({ name, inheritanceState, legalShareDisplay, legalShareFromRootDisplay }) =>
      inheritanceState === "承認"
        ? `${name} ${legalShareDisplay} (${legalShareFromRootDisplay})`
        : `${name} ${inheritanceState}`,
    );
    // A block without rows would end in a space, which the expected text has lost by its own
    // trimming.
    return `${decedentName}: ${heirs.join(", ")}`.trim();
  });
  // A fixed day keeps the result independent of the clock.
  const living = form4Rows(document, calculation, new Date(2026, 11, 23));
  expect([blocks.join("; "), living.map(({ name }) => name).join(", ")]).toEqual(expected);
});

test("shares are numbers in the sheet, but for those that its format could not show", () => {
  const { document, calculation } = calculate("1990-1-1", "故+妻 > 兄[廃], 妹");
  const blocks = form3Blocks(document, calculation);
  // The first row holds the column heads and is left out.
  const [, ...rows] = form3Sheet(blocks).rows.map((row) => row.map((cell) => cell?.v));
  // These are the columns for the decedent, the heir and the part of the first estate. 2/4 becomes
  // the number 0.5, and the decedent is named in the first row of his block only.
  expect(rows.map((row) => [row[0], row[3], row[7]])).toEqual([
    ["故（1次相続）", "妻", 0.5],
    ["", "兄", ""],
    ["", "妹", 0.5],
  ]);
  const long = blocks.map((block) => ({
    ...block,
    rows: block.rows.map((row) => ({ ...row, legalShareFromRootDisplay: "2/497664" })),
  }));
  // 2/497664 is reduced to 1/248832. Its denominator is not below 100000, so the cell is a text.
  expect(form3Sheet(long).rows[1]?.[7]).toMatchObject({ v: "1/248832", t: "s" });
});

test("what a former house head left when he died is called so, be his successor named or not", () => {
  const labelsOf = (people: string) => {
    const { document, calculation } = calculate("1935-1-1", people);
    // There is one label for each block, so the lists below also require that each family makes
    // just one.
    return form3Blocks(document, calculation).map(orderLabel);
  };
  expect(labelsOf("故[戸][隠1930-4-1] > 子")).toEqual(["1次相続（死亡時財産）"]);
  expect(labelsOf("故[戸][隠1930-4-1] > 子; 家督 子")).toEqual(["1次相続"]);
  expect(labelsOf("故 > 子")).toEqual(["1次相続"]);
});

test("form 4 sorts and filters by what it shows", () => {
  const person = (name: string, age: number | undefined, address: string): Form4Row => {
    return { ledgerId: name, name, kana: "", age, address, honseki: "", memo: "" };
  };
  // The order fits neither names nor ages. 9 and 10 are both there because as text "10" would come
  // before "9".
  const rows = [
    person("い", 9, "千葉県"),
    person("う", undefined, ""),
    person("あ", 41, ""),
    person("え", 10, "千葉県"),
  ];
  const names = (...args: Parameters<typeof chosenRows>) =>
    chosenRows(...args)
      .map(({ name }) => name)
      .join("");
  expect(names(rows, { filters: {}, sort: { column: "name", ascending: true } })).toBe("あいうえ");
  expect(names(rows, { filters: {}, sort: { column: "age", ascending: true } })).toBe("いえあう");
  // Whoever has no age stays last in both directions: only 41, 10 and 9 change places.
  expect(names(rows, { filters: {}, sort: { column: "age", ascending: false } })).toBe("あえいう");
  expect(offeredValues(rows, "age")).toEqual(["9歳", "10歳", "41歳", "－"]);
  const withoutAddress = withFilter({ filters: {} }, "address", new Set(["－"]));
  // Without a sort the rows keep their given order. An undefined filter is taken away again, so
  // all four come back.
  expect([names(rows, withoutAddress), names(rows, withFilter(withoutAddress, "address", undefined))]).toEqual([
    "うあ",
    "いうあえ",
  ]);
  // An empty set is a filter that lets nothing through, unlike undefined.
  expect(names(rows, withFilter({ filters: {} }, "age", new Set()))).toBe("");
});
