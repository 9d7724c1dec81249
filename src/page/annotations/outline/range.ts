import { type Box, middleOf, type Point } from "../../base/paper-geometry";
import { pointInPolygon } from "../../base/polygon";
import { cardSize } from "../../canvas/card-elements";
import { personIdOf, placeOf } from "../../document/cards";
import { changeSelection } from "../../document/selection";
import { currentDocument } from "../../document/store";
import { defaultSize } from "../bounds";
import { annotationItems } from "../state";

/** Selects the cards and objects within an outline, and nothing else. Cards and objects then move together. */
export function selectRange(outline: readonly Point[]): void {
  const project = currentDocument();
  const cards = project.cards
    .map((card) => ({ personId: personIdOf(card), box: { ...placeOf(card), ...cardSize(personIdOf(card)) } }))
    .filter(({ box }) => rangeIntersectsCard(box, outline))
    .map(({ personId }) => personId);
  const annotations = annotationItems(project)
    .filter((item) => item.kind !== "mask" && pointInPolygon(middleOf({ ...item, ...defaultSize(item) }), outline))
    .map(({ id }) => id);
  const linked = cards.length > 0 && annotations.length > 0;
  changeSelection((now) => ({ ...now, focus: cards[0] ?? "", cards, annotations, linked, line: "" }));
}

/** Whether the middle or a corner of a card lies in the outline, or a point of the outline on the card. Edges that only cross are not enough. */
export function rangeIntersectsCard(card: Box, outline: readonly Point[]): boolean {
  const [right, bottom] = [card.left + card.width, card.top + card.height];
  const corners = [card.left, right].flatMap((x) => [card.top, bottom].map((y) => ({ x, y })));
  return (
    [middleOf(card), ...corners].some((point) => pointInPolygon(point, outline)) ||
    outline.some(({ x, y }) => x >= card.left && x <= right && y >= card.top && y <= bottom)
  );
}
