/*
 * Checks which persons are left uncertain after a chain of inheritances, from a table of cases and
 * from one death entered afterwards. Each case builds its family from a line of text, shows the
 * first inheritance, then steps to the persons named in the third column, each step starting from
 * the calculation before it.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { inheritance } from "../heirs/testing/family";
import { firstStage } from "./chain";
import { chooseStage } from "./choose-stage";
import { showStage } from "./show-stage";
import { unsettledPersons } from "./unsettled-persons";

const DISASTER = "故+妻†2011-3-11 > 兄†2011-3-11, 弟†2015-1-1; 兄+嫁 > 孫1; 弟 > 孫2";

/** When 故 died | the family | whose inheritance is shown after the first | whose heirs are not certain then. */
const CASES = `
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄 > 孫 |      | 妻, 兄
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄 > 孫 | 妻    | 兄
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄 > 孫 | 兄    |
1990-1-1 | 故+妻†2000-1-1 > 兄†2005-1-1, 妹; 兄 > 孫 | 妹    | 妻, 兄
1990-1-1 | 故 > 兄, 妹                            |      |
1990-1-1 | ${DISASTER}                          | 妻    | 兄, 弟, 妻
1990-1-1 | ${DISASTER}                          | 弟 兄 | 妻
1990-1-1 | 故+妻†1990-1-1 > 子†2000-1-1             |      | 故
`;

// The filter drops the blank lines at both ends of the table. An empty last column means that
// nobody is uncertain.
test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const [when = "", family = "", selected = "", expected] = line.split("|").map((part) => part.trim());
  const { document, relations, decedentId, id } = inheritance(when, family);
  let calculation = showStage(document, undefined, firstStage(decedentId), new Set());
  // "弟 兄" takes two steps, first to 弟 and then to 兄; an empty column takes none, so the first
  // inheritance stays.
  for (const name of selected.split(" ").filter(Boolean)) {
    const stage = chooseStage(document, calculation, decedentId, id(name), new Set());
    if (stage !== "first") calculation = showStage(document, calculation, stage, new Set());
  }
  const names = unsettledPersons(document, calculation).map((personId) => relations.person(personId)?.name);
  expect(names.join(", ")).toBe(expected);
});

test("an heir whose death is entered later is one of them", () => {
  const { document, decedentId, id } = inheritance("1990-1-1", "故 > 兄, 妹; 妹 > 姪");
  const calculation = showStage(document, undefined, firstStage(decedentId), new Set());
  // The calculation is older than the death: 妹 was alive when it was made, and only the changed
  // document makes her an heir with an inheritance of her own.
  const later = updateCards(document, [{ personId: id("妹"), dataset: { death: "平成20年1月1日" } }]);
  expect(unsettledPersons(later, calculation)).toEqual([id("妹")]);
});
