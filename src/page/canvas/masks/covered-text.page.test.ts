/*
 * Checks on a rendered page which characters coveredTexts counts as hidden by masks. Cards are
 * filled through the document store, most outlines come from the measured places of characters,
 * and the ranges that come back are compared as characters or as indexes into the text.
 */
import { beforeAll, expect, test } from "vitest";
import { textsIn } from "../../base/elements";
import type { Box, Point } from "../../base/paper-geometry";
import { updateCards } from "../../document/cards";
import { changeDocument } from "../../document/store";
import { openChart, startPage } from "../../testing/start-page";
import { cardElement, cardSize } from "../card-elements";
import { coveredTexts } from "./covered-text";

beforeAll(startPage);

/** The outline of a box, `across` parts of its own width. */
function outline({ left, top, width, height }: Box, across = 1): readonly Point[] {
  const [right, bottom] = [left + across * width, top + height];
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
}

/** Shows a card whose face is this memo. */
function showMemo(memo: string) {
  openChart({ L0001: [40, 60] });
  changeDocument((now) => updateCards(now, [{ personId: "L0001", dataset: { memo, memoSoleShow: "1" } }]));
  const card = cardElement("L0001")!;
  const [text] = textsIn(card);
  const box = { left: 40, top: 60, ...cardSize("L0001") };
  // Takes the first place where the part stands. For a part that is not in the text indexOf gives
  // -1, and setStart throws.
  const find = (part: string): Box => {
    const range = document.createRange();
    range.setStart(text!, text!.data.indexOf(part));
    range.setEnd(text!, text!.data.indexOf(part) + part.length);
    const [seen, origin] = [range.getBoundingClientRect(), card.getBoundingClientRect()];
    const { width, height } = seen;
    // Client rects count from the window's corner. Taking off the card's corner and adding its
    // place, 40 and 60, gives canvas px like those of the box.
    return { left: seen.left - origin.left + box.left, top: seen.top - origin.top + box.top, width, height };
  };
  /** What these masks leave no reader, wide characters in quotation marks. */
  const covered = (...masks: readonly (readonly Point[])[]) =>
    coveredTexts(card, box, masks)[0]!.map(({ from, to, isWide }) => {
      const character = text!.data.slice(from, to);
      return isWide ? `「${character}」` : character;
    });
  return { find, covered };
}

test("a character is covered when a mask takes a quarter of it or more, and then as a whole", () => {
  const { find, covered } = showMemo("一二三4\n五六七八");
  const [second, below] = [find("二"), find("六")];
  // 六 stands under 二, so a mask from the top of 二 reaches into it by the given part: 0.2 is less
  // than a quarter and leaves it readable, 0.5 covers it.
  const downTo = (part: number) => outline({ ...second, height: below.top + part * below.height - second.top });
  expect(covered(outline(second))).toEqual(["「二」"]);
  expect(covered(outline(second, 0.5))).toEqual(["「二」"]);
  expect(covered(outline(second, 0.2))).toEqual([]);
  expect(covered(downTo(0.2))).toEqual(["「二」"]);
  expect(covered(downTo(0.5))).toEqual(["「二」", "「六」"]);
  expect(covered(outline(find("三4"), 1.5), outline(find("八")))).toEqual(["「三」", "4", "「八」"]);
});

test("an outline that goes round twice covers like any other", () => {
  const { find, covered } = showMemo("一二三");
  // Points inside are wound round twice. An even-odd rule would take them for outside.
  const round = outline(find("二"));
  expect(covered([...round, ...round])).toEqual(["「二」"]);
});

test("characters of several code units stay together; blanks and line breaks are left alone", () => {
  const { find, covered } = showMemo("**葛\u{e0100}𠮷\n 野");
  // 葛 with its variation selector takes three code units and 𠮷 two, so ranges have to end between
  // characters, not between units.
  expect(covered(outline(find("\u3000葛\u{e0100}𠮷\n 野"), 2))).toEqual(["「葛\u{e0100}」", "「𠮷」", "「野」"]);
});

test("with a part of an address, what the card's edge cuts off is covered too", () => {
  openChart({ L0001: [0, 0] });
  const address = "東京都世田谷区桜新町二丁目三十四番五十六号";
  changeDocument((now) => updateCards(now, [{ personId: "L0001", dataset: { address } }]));
  const box = { left: 0, top: 0, ...cardSize("L0001") };
  const coveredBy = (mask: Box) =>
    coveredTexts(cardElement("L0001")!, box, [outline(mask)]).map((text) => text.map(({ from }) => from));
  const [label, , value] = coveredBy({ left: 55, top: 0, width: 14, height: 25 });
  expect(label).toEqual([]);
  // The mask lies near the start of the address, yet its last character, index 20, comes back too.
  // Of 21 characters at most 15 may be covered, so some in between stay readable.
  expect([value![0], value!.at(-1)]).toEqual([0, address.length - 1]);
  expect(value!.length).toBeLessThan(address.length - 5);
  // A mask on the label takes its two characters but no part of the address, so what the edge cuts
  // off is not added.
  expect(coveredBy({ left: 0, top: 0, width: 50, height: 25 }).map((text) => text.length)).toEqual([2, 0, 0, 0, 0]);
});
