/*
 * Checks when an inheritance is still open and whose rows are then listed. Each line of `CASES` is
 * turned into a family, its rows and its stage, and the names returned by `openHeirs` are compared
 * with the last column.
 */
import { expect, test } from "vitest";
import { openHeirs } from "./open-heirs";
import { buildForm2Rows } from "./rows";
import { openStage } from "./stage";
import { inheritance } from "./testing/family";

/** When 故 died | the family | who may inherit while it is open who does; – when it is settled. */
const CASES = `
// Deaths on one day matter among spouses and relatives, down to the rank that inherits.
2011-3-11 | 故+妻†同                                  | 妻
2011-3-11 | 故+妻†同; 父 > 故                           | 妻, 父
2011-3-11 | 故 > 兄, 弟; 弟+義妹†同                      | –
2011-3-11 | 父† > 故, 叔父†同; 故 > 子                    | –
2011-3-11 | 父† > 故, 叔父†同; 故 > 兄†同, 弟; 弟+義妹†同    | 兄, 弟
2011-3-11 | 故 > 兄†同[推], 弟                           | –
// Further down, where the date of an heir's death cannot be true.
2011-3-11 | 父*1950-1-1†1940-1-1 > 故, 兄†同, 弟            | 父, 兄, 弟
2011-3-11 | 父*1950-1-1†1940-1-1 > 故, 兄†同               | 父, 兄
2011-3-11 | 故 > 子*2000-1-1†1990-1-1; 父 > 故, 兄†同       | 子, 父
// So does an adoption whose date is missing, if it would change anything.
2000-1-1  | 故 > 養子†(養), 実子; 養子 > 孫*1985-1-1          | 実子, 孫
2000-1-1  | 故 > 養子(養), 実子; 養子 > 孫*1985-1-1           | –
// The heirs are known, but not who of them takes the headship.
1930-1-1  | 故[戸]+妻 > 子                              | 妻, 子
1930-1-1  | 故[戸] > 兄, 弟; 家督 兄                      | –
1930-1-1  | 故[戸] > 兄, 弟; 家督 兄; 家督 弟               | 兄, 弟
1940-4-1  | 故[戸][隠1940-4-1] > 子; 家督 子               | 子
// Somebody succeeded the house head, also when nobody is left on the chart.
1930-1-1  | 故[戸]                                    |
2000-1-1  | 故                                        | –
`;

// Blank lines and the headings that start with two slashes contain no bar, so this filter leaves
// only the cases.
test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const [when = "", family = "", expected] = line.split("|").map((part) => part.trim());
  const { relations, decedentId, options } = inheritance(when, family);
  const rows = buildForm2Rows(relations, decedentId, 1, options);
  // Stage and rows must come from the same arguments, or the rows would be judged by the rules of
  // another inheritance.
  const open = openHeirs(relations, openStage(relations, decedentId, 1, options), rows);
  // A dash stands for undefined, a settled inheritance. An empty column stands for an empty list:
  // open, but with nobody to name, as for the house head of 1930 who has no family on the chart.
  expect(open?.map(({ name }) => name).join(", ") ?? "–").toBe(expected);
});
