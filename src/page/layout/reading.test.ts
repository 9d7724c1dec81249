import { expect, test } from "vitest";
import { difficultFamilies } from "../lines/testing/families";
import { marriageText, parentText, type ReadChart, readChart } from "../lines/testing/reader";
import type { Relations } from "../persons/model";
import { family } from "../persons/testing/family";
import { arrangedChart } from "./testing/arranged";

const WIDTHS = [[210], [306], [150, 170, 210, 306]];

test("whoever looks at an arranged chart reads the marriages and parents that were entered", () => {
  const misread = Object.entries(difficultFamilies()).flatMap(([name, members]) => {
    const relations = family(members);
    return WIDTHS.flatMap((widths) =>
      [0, 15].flatMap((margin) => {
        const { boxes, lines } = arrangedChart(relations, widths, margin);
        const [read, entered] = [readChart(lines, boxes), enteredIn(relations)];
        const isSame = JSON.stringify(read) === JSON.stringify(entered);
        return isSame ? [] : [`${name}, cards of ${widths} px, margins of ${margin} mm`];
      }),
    );
  });
  expect(misread).toEqual([]);
});

function enteredIn({ marriages, parentLinks }: Relations): ReadChart {
  return {
    marriages: marriages.map(({ a, b }) => marriageText(a, b)).sort(),
    parentLinks: parentLinks.map(({ parentId, childId }) => parentText(parentId, childId)).sort(),
  };
}
