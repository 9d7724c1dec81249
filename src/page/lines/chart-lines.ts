import { rememberFor } from "../base/remember";
import { cardSize } from "../canvas/card-elements";
import { personIdOf, placeOf } from "../document/cards";
import { currentDocument } from "../document/store";
import type { ProjectDocument, RelationshipLayout } from "../document/types";
import { relationsOf } from "../persons/relations";
import { automaticTrunkShifts, bundleLines } from "./bundles";
import { type CardBox, cardBox } from "./card-box";
import { directLines } from "./direct";
import type { RelationshipLine } from "./line";
import { marriageLines } from "./marriages";
import { type LinePlan, linePlan } from "./plan";

/**
 * All lines of the chart, the rearmost first: what canvas and outputs draw. They are never out of date, also while the
 * canvas shows none. With another `layout` they run as they would if the project had it.
 */
export function relationshipLines(layout = currentDocument().relationshipLayout): readonly RelationshipLine[] {
  const project = currentDocument();
  boxes = readBoxes(project, boxes);
  const lines = linesBetween(boxes, linePlan(relationsOf(project)), layout);
  const hidden = new Set(project.hiddenRelationshipKeys);
  return hidden.size === 0 ? lines : lines.map((line) => (hidden.has(line.key) ? asHidden(line) : line));
}

/** The lines of a plan between cards that stand in these boxes, by person ID. None of them is hidden. */
export function linesBetween(
  boxes: ReadonlyMap<string, CardBox>,
  { marriages, bundles, singleParents }: LinePlan,
  layout: RelationshipLayout,
): readonly RelationshipLine[] {
  const boxOf = (personId: string) => boxes.get(personId)!;
  const trunkShifts = automaticTrunkShifts(bundles, layout);
  return [
    ...marriages.flatMap((marriage) => {
      const sources = [layout, boxOf(marriage.a), boxOf(marriage.b)];
      return remembered(marriage, sources, () => marriageLines(marriage, boxOf, layout));
    }),
    ...bundles.flatMap((bundle) => {
      const { marriage, children } = bundle;
      const shift = trunkShifts.get(bundle)!;
      const sources = [layout, shift, boxOf(marriage.a), boxOf(marriage.b), ...children.map(({ id }) => boxOf(id))];
      return remembered(bundle, sources, () => bundleLines(bundle, boxOf, layout, shift));
    }),
    ...singleParents.flatMap((family) => {
      const sources = [layout, boxOf(family.parentId), ...family.children.map(({ id }) => boxOf(id))];
      return remembered(family, sources, () => directLines(family, boxOf, layout));
    }),
  ];
}

const asHidden = rememberFor((line: RelationshipLine) => ({ ...line, hidden: true }));

let boxes: ReadonlyMap<string, CardBox> = new Map();

/** A card that stands where it stood in the size that it had keeps its box. */
function readBoxes({ cards }: ProjectDocument, before: ReadonlyMap<string, CardBox>): ReadonlyMap<string, CardBox> {
  const now = new Map<string, CardBox>();
  for (const card of cards) {
    const id = personIdOf(card);
    if (now.has(id)) continue;
    const { left, top } = placeOf(card);
    const { width, height } = cardSize(id);
    const known = before.get(id);
    const isSame = known?.left === left && known.top === top && known.width === width && known.height === height;
    now.set(id, isSame ? known : cardBox({ left, top }, { width, height }));
  }
  return now;
}

interface Remembered {
  readonly sources: readonly unknown[];
  readonly lines: readonly RelationshipLine[];
}

const families = new WeakMap<object, Remembered>();

/** The lines of a family stay the same objects while everything that decides where they run is the same. */
function remembered(
  family: object,
  sources: readonly unknown[],
  draw: () => readonly RelationshipLine[],
): readonly RelationshipLine[] {
  const known = families.get(family);
  if (known?.sources.every((source, place) => source === sources[place])) return known.lines;
  const lines = draw();
  families.set(family, { sources, lines });
  return lines;
}
