import { expect, test } from "vitest";
import { inheritance } from "../heirs/testing/family";
import type { Calculation } from "./calculation";
import { firstStage } from "./chain";
import { chooseStage } from "./choose-stage";
import { enterStages } from "./trail";

/**
 * When 故 died | the family | who is selected at one 相続計算 after the other, – for nobody | whose inheritance is shown each time,
 * ! with all questions | the trail at the end, each with his part of 故's estate.
 */
const FAMILY = "故+妻†2000-1-1 > 兄†2005-1-1, 妹, 弟†2001-1-1; 兄+義姉 > 甥†2010-1-1; 甥 > 子; 弟 > 姪; 他人†2002-1-1";
const RETIRED = "故[戸][隠1930-4-1] > 長男†1950-1-1; 家督 長男";
const CASES = `
// The first inheritance, then an heir who died, then his own heir.
1990-1-1 | FAMILY  | – 故 –        | 故 1!, 故 1!, 故 1!       | 故 1
1990-1-1 | FAMILY  | 故 妻 兄      | 故 1!, 妻 2, 兄 3         | 故 1, 妻 1/2, 兄 2/6
// Without a selection, or with the decedent on display, the same one again.
1990-1-1 | FAMILY  | 妻 – 妻       | 妻 2, 妻 2, 妻 2          | 故 1, 妻 1/2
// Who lives or is no heir stands for the first one, and so does the first decedent, but then nobody asks.
1990-1-1 | FAMILY  | 妻 故         | 妻 2, 故 1                | 故 1
1990-1-1 | FAMILY  | 妻 妹         | 妻 2, 故 1                | 故 1
1990-1-1 | FAMILY  | 他人          | 故 1                      | 故 1
// An heir of another branch joins the trail; one from further up ends it.
1990-1-1 | FAMILY  | 兄 弟         | 兄 2, 弟 2                | 故 1, 兄 1/6, 弟 1/6
1990-1-1 | FAMILY  | 妻 兄 妻      | 妻 2, 兄 3, 妻 2          | 故 1, 妻 1/2
// The heir of an heir: the inheritance between is calculated too.
1990-1-1 | FAMILY  | 甥            | 甥 3                      | 故 1, 兄 1/6, 甥 1/12
// A former house head has another inheritance, at his death.
1955-1-1 | RETIRED | 長男 故 – 故  | 長男 2, 故死 3, 故死 3, 故 1! | 故 1
1955-1-1 | RETIRED | 長男 故       | 長男 2, 故死 3            | 故 1, 長男 1, 故死 1
`;

test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const [when = "", family = "", selected = "", ...expected] = line.split("|").map((part) => part.trim());
  const people = family === "FAMILY" ? FAMILY : RETIRED;
  const { document, relations, decedentId, options, id } = inheritance(when, people);
  const newLawFor = options.newLawFor!;
  const nameOf = ({ ledgerId, estateBasis }: Calculation["shown"]) =>
    `${relations.person(ledgerId)?.name}${estateBasis === "death" ? "死" : ""}`;

  let calculation: Calculation | undefined;
  const shown = selected.split(" ").map((name) => {
    const way = chooseStage(document, calculation, decedentId, name === "–" ? "" : id(name), newLawFor);
    const stages = way === "first" ? [firstStage(decedentId)] : way;
    calculation = enterStages(document, calculation, stages, newLawFor);
    return `${nameOf(calculation.shown)} ${calculation.shown.order}${way === "first" ? "!" : ""}`;
  });
  const trail = calculation!.trail.map((stage) => `${nameOf(stage)} ${stage.inheritedShareFromRoot}`);
  expect([shown.join(", "), trail.join(", ")]).toEqual(expected);
});
