/*
 * Checks the fitting on plain documents, without a page: `chart` places the cards, a callback
 * stands for their measured size, and `places` reads the result back as numbers. Where nothing has
 * to change, the very same document must come back, as a new one would count as a change.
 */
import { expect, test } from "vitest";
import { startDocument } from "../document/start";
import type { Card, ProjectDocument } from "../document/types";
import { fitContentToMargins, fittedSpacing } from "./fit";

const noMargins = startDocument.paper.margins;
const size = { width: 210, height: 82 };
const places = ({ cards }: ProjectDocument) =>
  cards.map(({ style }) => [style.left, style.top, style.width].map((text) => Number.parseFloat(text)));

function chart(margins: Partial<typeof noMargins>, ...cards: [left: number, top: number, className?: string][]) {
  return {
    ...startDocument,
    paper: { ...startDocument.paper, margins: { ...noMargins, ...margins } },
    cards: cards.map(
      ([left, top, className = "person"], index): Card => ({
        stateId: `cardstate-${index}`,
        className,
        style: { left: `${left}px`, top: `${top}px`, width: "", height: "" },
        dataset: { ledgerId: `L000${index}`, cardStateId: `cardstate-${index}` },
      }),
    ),
  };
}

test("what fits only moves, across and down each no further than it must", () => {
  // Across, 30 px lies before the margin at 37.81, so all cards go right by 7.81. Down, the lowest
  // edge is 1000 + 82 = 1082 and the limit 1047.38, so all go up by 34.62.
  const fitted = fitContentToMargins(chart({ left: 10, bottom: 20 }, [30, 400], [40, 1000]), () => size);
  expect(places(fitted)).toEqual([
    [expect.closeTo(37.81), expect.closeTo(365.38), 210],
    [expect.closeTo(47.81), expect.closeTo(965.38), 210],
  ]);
  const within = chart({ left: 10, bottom: 20 }, [300, 400], [310, 500]);
  expect(fitContentToMargins(within, () => size)).toBe(within);
  expect(fittedSpacing(fitted.cards[0]!.dataset)).toBe("");
  expect(fitContentToMargins(fitted, () => size)).toBe(fitted);
});

test("from sheets that are gone a chart moves by whole ones, to the same place on those that are left", () => {
  // Across, one sheet of 818 px is gone, and 848 becomes 30. Merely pushing the chart back inside
  // would leave it at 794 - 480 = 314.
  const fitted = fitContentToMargins(chart({}, [818 + 30, 1147 + 40], [818 + 300, 1147 + 400]), () => size);
  expect(places(fitted)).toEqual([
    [30, 40, 210],
    [300, 400, 210],
  ]);
});

test("a chart twice as wide as its paper is halved, with hidden and pinned cards, and then fits", () => {
  // The right edge is at 1588 and the paper is 794 wide, which gives the scale 0.5: 1378 becomes
  // 689, and 210 becomes 105.
  const wide = chart({}, [0, 0], [1588 - 210, 400, "person card-hidden zk-card-pinned"]);
  const fitted = fitContentToMargins(wide, () => size);
  expect(places(fitted)).toEqual([
    [0, 0, 105],
    [689, 200, 105],
  ]);
  const { cardMinHeight, cardFitScale } = fitted.cards[1]!.dataset;
  expect([cardMinHeight, cardFitScale, fittedSpacing(fitted.cards[1]!.dataset)]).toEqual(["41", "0.5", "5px 6px"]);

  // The smaller cards now fit at scale 1, which removes `cardFitScale` but leaves their minimum
  // height and place alone.
  const again = fitContentToMargins(fitted, () => ({ width: 105, height: 41 }));
  expect([places(again), again.cards[1]!.dataset.cardFitScale]).toEqual([places(fitted), undefined]);
  expect(again.cards[1]!.dataset.cardMinHeight).toBe("41");
});

test("the inner spacing never gets smaller than 4 by 5 px", () => {
  // At 0.2 the spacing would be 2 by 2.4 px, so both lower limits apply.
  expect(fittedSpacing({ cardFitScale: "0.2" })).toBe("4px 5px");
});
