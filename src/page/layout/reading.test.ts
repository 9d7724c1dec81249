/*
 * Arranges families, draws their lines and reads marriages and parents back from nothing but boxes
 * and lines. What `readChart` finds must equal what `enteredIn` takes from the relations, so a
 * line that seems to join the wrong cards fails a test. The first test varies card widths and
 * margins, the second the stored shifts of lines.
 */
import { expect, test } from "vitest";
import { startDocument } from "../document/start";
import { linesBetween } from "../lines/chart-lines";
import { linePlan } from "../lines/plan";
import { withShift } from "../lines/shifts";
import { difficultFamilies } from "../lines/testing/families";
import { marriageText, parentText, type ReadChart, readChart } from "../lines/testing/reader";
import type { Relations } from "../persons/model";
import { type Family, family } from "../persons/testing/family";
import { arrangedChart } from "./testing/arranged";
import { madeUpFamily } from "./testing/made-up-family";

const { relationshipLayout } = startDocument;
const MIXED = [150, 170, 210, 306];
const VERY_MIXED = [306, 180, 120, 260, 210];
/**
 * The number in the name is the argument that made the family, so a failure tells which one to
 * build again.
 */
const madeUp = Array.from({ length: 150 }, (_, number) => [`made-up family ${number}`, madeUpFamily(number)] as const);

test.each<readonly [string, readonly (readonly [string, Family])[], readonly (readonly number[])[]]>([
  ["of difficult families", Object.entries(difficultFamilies()), [[210], [306], MIXED]],
  ["of made-up families", madeUp, [MIXED, VERY_MIXED]],
])(
  "whoever looks at the sheets of arranged charts %s reads the marriages and parents that were entered",
  (_, families, widths) => {
    // Collects the label of every misread chart instead of stopping at the first, so one run shows
    // all failing combinations.
    const misread = families.flatMap(([name, members]) => {
      const relations = family(members);
      return widths.flatMap((cards) =>
        [0, 3, 15]
          .filter((margin) => {
            const { boxes, lines } = arrangedChart(relations, cards, margin);
            return JSON.stringify(readChart(lines, boxes)) !== JSON.stringify(enteredIn(relations));
          })
          .map((margin) => `${name}, cards of ${cards} px, margins of ${margin} mm`),
      );
    });
    expect(misread).toEqual([]);
  },
);

test("also when lines were moved before, further than they now can", () => {
  const misread = Object.entries(difficultFamilies()).flatMap(([name, members]) => {
    const relations = family(members);
    const { boxes, lines } = arrangedChart(relations, [210], 3);
    return lines.flatMap(({ shift }) => {
      // Lets through keys such as `bundle:x`, `bundle:x:stem`, `bundle:x:single-stem` and
      // `single-parent-bracket:x`. Lines without a shift are passed over.
      if (shift === undefined || !/^(bundle:[^:]*(:(single-)?stem)?|single-parent-bracket:.*)$/.test(shift.key))
        return [];
      return [-60, 34]
        .filter((value) => {
          // Open limits let both values into the layout even where the line's present range is
          // narrower, as with a shift stored before the cards moved.
          const layout = withShift(relationshipLayout, { ...shift, min: -Infinity, max: Infinity }, value);
          const moved = linesBetween(boxes, linePlan(relations), layout);
          return JSON.stringify(readChart(moved, boxes)) !== JSON.stringify(enteredIn(relations));
        })
        .map((value) => `${name}, ${shift.key} moved by ${value} px`);
    });
  });
  expect(misread).toEqual([]);
});

/**
 * Both lists are sorted because the comparison is between JSON texts, where order counts.
 */
function enteredIn({ marriages, parentLinks }: Relations): ReadChart {
  return {
    marriages: marriages.map(({ a, b }) => marriageText(a, b)).sort(),
    parentLinks: parentLinks.map(({ parentId, childId }) => parentText(parentId, childId)).sort(),
  };
}
