/*
 * Plays one press of the calculation button after the other: chooseStage picks the inheritance for
 * the selected person, showStage calculates it, and the result goes into the next press. The order
 * of presses matters, because the inheritance on display decides what a press without selection
 * means. A table checks what is shown each time and what is calculated at the end. Further tests
 * compare the parts with those of a whole chain, whatever the order of selection, and change a
 * person between two presses.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { type Inheritance, inheritance } from "../heirs/testing/family";
import type { Calculation, ChainStage } from "./calculation";
import { firstStage, nextStage, startChain } from "./chain";
import { chainResult } from "./chain-result";
import { chooseStage } from "./choose-stage";
import { showStage } from "./show-stage";

/** One 相続計算 with this person selected, or nobody. */
function press(before: Calculation | undefined, { document, decedentId, options, id }: Inheritance, name: string) {
  const newLawFor = options.newLawFor!;
  // No selection is passed as an empty id, which asks again for the inheritance on display.
  const chosen = chooseStage(document, before, decedentId, name === "–" ? "" : id(name), newLawFor);
  // "first" and the plain first stage lead to the same inheritance, so isFirst keeps the
  // difference: only "first" brings the questions, the ! of the table.
  const stage = chosen === "first" ? firstStage(decedentId) : chosen;
  return { calculation: showStage(document, before, stage, newLawFor), isFirst: chosen === "first" };
}

/**
 * When 故 died | the family | who is selected at one 相続計算 after the other, – for nobody | whose inheritance is shown each time,
 * ! with all questions | all that are calculated at the end, each with its part of 故's estate.
 */
const FAMILY = "故+妻†2000-1-1 > 兄†2005-1-1, 妹, 弟†2001-1-1; 兄+義姉 > 甥†2010-1-1; 甥 > 子; 弟 > 姪; 他人†2002-1-1";
/**
 * The estate goes to the son at the retirement in 1930, comes back when he dies in 1950 and is
 * left once more in 1955. So 故 stands in the chain twice, as orders 1 and 3.
 */
const RETIRED = "故[戸][隠1930-4-1] > 長男†1950-1-1; 家督 長男";
/** 姪 died in between, and 兄 had adopted her: what came to him from her is settled. */
const OPEN =
  "故 > 妹†1992-1-1, 兄†2000-1-1; 妹 > 姪†1995-1-1; 兄 > 姪(養1985-1-1); 兄+嫁†2010-1-1 > 甥†2000-1-1, 孫†2015-1-1; 孫 > 子";
/**
 * In FAMILY each child has 1/6 from 故 and 1/6 from 妻, which makes 2/6 for 兄. Half of that goes to
 * his wife and half to 甥, who has 1/6. 弟 is not on this way, so selecting 甥 does not calculate
 * him.
 */
const CASES = `
// The first inheritance, then an heir who died, then another one, who also inherited from him.
1990-1-1 | FAMILY  | – 故 –        | 故 1!, 故 1!, 故 1!       | 故 1
1990-1-1 | FAMILY  | 故 妻 兄      | 故 1!, 妻 2, 兄 2         | 故 1, 妻 1/2, 兄 2/6
// Without a selection, or with the decedent on display, the same one again.
1990-1-1 | FAMILY  | 妻 – 妻       | 妻 2, 妻 2, 妻 2          | 故 1, 妻 1/2
// Who lives or is no heir stands for the first one, and so does the first decedent, but then nobody asks.
1990-1-1 | FAMILY  | 妻 故         | 妻 2, 故 1                | 故 1, 妻 1/2
1990-1-1 | FAMILY  | 妻 妹         | 妻 2, 故 1                | 故 1, 妻 1/2
1990-1-1 | FAMILY  | 他人          | 故 1                      | 故 1
// The heir of an heir: all inheritances between are calculated too.
1990-1-1 | FAMILY  | 甥            | 甥 3                      | 故 1, 妻 1/2, 兄 2/6, 甥 1/6
// One that was open may have passed something on.
1990-1-1 | 故+妻†2000-1-1 > 兄†2000-1-1, 弟†2005-1-1; 兄 > 甥 | 弟 | 弟 2 | 故 1, 妻 1/2, 弟 要確認
// Until it is settled whether anything came to somebody, what has to be settled first.
1990-1-1 | OPEN    | 嫁 孫 甥      | 兄 2, 兄 2, 故 1          | 故 1, 妹 1/2, 兄 要確認, 姪 1/2
// A former house head has another inheritance, at his death.
1955-1-1 | RETIRED | 長男 故 – 故  | 長男 2, 故死 3, 故死 3, 故 1! | 故 1, 長男 1, 故死 1
1955-1-1 | RETIRED | 故 長男 故    | 故 1!, 長男 2, 故死 3     | 故 1, 長男 1, 故死 1
`;

test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const [when = "", family = "", selected = "", ...expected] = line.split("|").map((part) => part.trim());
  // A name in capitals stands for the constant above; any other text is itself the family.
  const project = inheritance(when, { FAMILY, RETIRED, OPEN }[family] ?? family);
  // Both inheritances of a former house head have the same ledgerId, so the one at his death needs
  // a mark of its own.
  const nameOf = ({ ledgerId, estateBasis }: ChainStage) =>
    `${project.relations.person(ledgerId)?.name}${estateBasis === "death" ? "死" : ""}`;

  let calculation: Calculation | undefined;
  const shown = selected.split(" ").map((name) => {
    const result = press(calculation, project, name);
    calculation = result.calculation;
    return `${nameOf(calculation.shown)} ${calculation.shown.order}${result.isFirst ? "!" : ""}`;
  });
  // The parts are compared as they are stored, not reduced, hence 2/6 and not 1/3.
  const stages = calculation!.stages.map((stage) => `${nameOf(stage)} ${stage.inheritedShareFromRoot}`);
  expect([shown.join(", "), stages.join(", ")]).toEqual(expected);
});

test("whatever was calculated before, an inheritance comes out as in the whole chain, and none is lost", () => {
  const project = inheritance("1990-1-1", FAMILY);
  let chain = startChain(project.decedentId);
  // Runs until nothing waits, without regard to the batch limit, so that the comparison has every
  // stage.
  while (chain.waiting.length > 0) chain = nextStage(project.document, chain, new Set());
  const whole = chainResult(project.document, { chain, newLawFor: new Set() }).calculation.stages;

  // Tries the persons in every order, going on from each result with those who are left: six
  // persons give 720 orders.
  const goOn = (before: Calculation | undefined, left: readonly string[]) => {
    for (const name of left) {
      const { calculation } = press(before, project, name);
      const ids = new Set(calculation.stages.map((stage) => stage.ledgerId));
      // Whole stages are compared, so order and sub-order must agree with the full chain as well
      // as the part. The id is enough to find them, since nobody here has two inheritances.
      expect(calculation.stages).toEqual(whole.filter((stage) => ids.has(stage.ledgerId)));
      // What an earlier press calculated must still be there after this one.
      expect((before?.stages ?? []).filter((stage) => !ids.has(stage.ledgerId))).toEqual([]);
      goOn(
        calculation,
        left.filter((other) => other !== name),
      );
    }
  };
  goOn(undefined, ["故", "妻", "兄", "弟", "甥", "妹"]);
});

test("after a change of the persons what was calculated stays as it was, until another inheritance joins it", () => {
  const project = inheritance("1990-1-1", "故+妻†2000-1-1 > 兄†2005-1-1, 弟†2006-1-1; 兄 > 孫1; 弟 > 孫2");
  const { document, id } = project;
  const before = press(press(undefined, project, "故").calculation, project, "兄").calculation;
  // 1985 lies before the death of 故 in 1990, so 妻 no longer inherits, and each son has 1/2
  // directly instead of 1/4 from each parent.
  const changed = updateCards(document, [{ personId: id("妻"), dataset: { death: "昭和60年1月1日" } }]);
  const after = { ...project, document: changed };
  const parts = ({ stages }: Calculation) => stages.map((stage) => stage.inheritedShareFromRoot);

  // Without a selection 兄 stays on display, and his 2/4 still contains what came through 妻.
  const shown = press(before, after, "–").calculation;
  expect([parts(shown), shown.document]).toEqual([["1", "1/2", "2/4"], document]);
  // Selecting 弟 brings in an inheritance that was not calculated yet. Now the parts follow the
  // changed persons: 故 has the whole, each son 1/2, and 妻 has no stage.
  const joined = press(before, after, "弟").calculation;
  expect([parts(joined), joined.document]).toEqual([["1", "1/2", "1/2"], document]);
  expect(press(press(undefined, project, "故").calculation, after, "弟").calculation.document).toBe(changed);
});
