import { rememberFor } from "#shared/remember";
import { cardSize } from "../canvas/card-elements";
import { personIdOf, placeOf } from "../document/cards";
import { currentDocument } from "../document/store";
import type { ProjectDocument, RelationshipLayout } from "../document/types";
import { relationsOf } from "../persons/relations";
import { bundleLines } from "./bundles";
import { type CardBox, cardBox } from "./card-box";
import { type Courses, lineCourses } from "./courses/courses";
import { aboveKey, type Family } from "./courses/family";
import { directLines } from "./direct";
import type { RelationshipLine } from "./line";
import { marriageLines } from "./marriages";
import { type LinePlan, linePlan, type MarriagePlan, type PlannedChild } from "./plan";

/**
 * All lines of the chart, the rearmost first: what canvas and outputs draw. They are never out of date, also while the
 * canvas shows none. With another `layout` they run as they would if the project had it.
 */
export function relationshipLines(layout = currentDocument().relationshipLayout): readonly RelationshipLine[] {
  const project = currentDocument();
  boxes = readBoxes(project, boxes);
  const lines = linesBetween(boxes, linePlan(relationsOf(project)), layout, drawnBefore);
  const hidden = new Set(project.hiddenRelationshipKeys);
  return hidden.size === 0 ? lines : lines.map((line) => (hidden.has(line.key) ? asHidden(line) : line));
}

/**
 * The lines of a plan between cards that stand in these boxes, by person ID. None of them is hidden. A family's lines stay
 * the same objects while `memory` is the same and nothing has changed where they run.
 */
export function linesBetween(
  boxes: ReadonlyMap<string, CardBox>,
  plan: LinePlan,
  layout: RelationshipLayout,
  memory: Memory = { families: new Map() },
): readonly RelationshipLine[] {
  const boxOf = (personId: string) => boxes.get(personId)!;
  memory.courses = remembered(memory.courses, [layout, ...contentOf(plan), ...boxes.values()], () =>
    lineCourses(plan, boxes, layout),
  );
  const courses = memory.courses.value;
  const marriageOf = ({ key }: MarriagePlan) => courses.marriages.get(key)!;
  const courseOf = (key: string) => courses.families.get(key);

  const families = new Map<string, Remembered<readonly RelationshipLine[]>>();
  const drawn = (key: string, sources: readonly unknown[], draw: () => readonly RelationshipLine[]) => {
    const family = remembered(memory.families.get(key), sources, draw);
    families.set(key, family);
    return family.value;
  };
  const lines = [
    ...plan.marriages.flatMap((marriage) => {
      const shape = marriageOf(marriage);
      return drawn(marriage.key, Object.values(shape), () => marriageLines(marriage, shape));
    }),
    ...plan.bundles.flatMap((bundle) => {
      const [shape, course] = [marriageOf(bundle.marriage), courseOf(bundle.key)!];
      const sources = [layout, ...keysOf(bundle.children), ...Object.values(shape), ...numbersOf(course)];
      return drawn(bundle.key, sources, () => bundleLines(bundle, course, shape, layout));
    }),
    ...plan.singleParents.flatMap((family) => {
      const { parentId, bracketKey, children } = family;
      const found = [courseOf(bracketKey), courseOf(aboveKey(bracketKey))];
      const sources = [
        layout,
        boxOf(parentId),
        ...keysOf(children),
        ...children.map(({ id }) => boxOf(id)),
        ...found.flatMap((course) => (course === undefined ? [undefined] : numbersOf(course))),
      ];
      return drawn(bracketKey, sources, () => directLines(family, courseOf, boxOf, layout));
    }),
  ];
  memory.families = families;
  return lines;
}

/** What was drawn last, and from what. */
interface Memory {
  courses?: Remembered<Courses>;
  /** By the family's key. */
  families: ReadonlyMap<string, Remembered<readonly RelationshipLine[]>>;
}

interface Remembered<Value> {
  readonly sources: readonly unknown[];
  readonly value: Value;
}

/** What is known, or the same anew when any of its sources has changed. */
function remembered<Value>(
  known: Remembered<Value> | undefined,
  sources: readonly unknown[],
  compute: () => Value,
): Remembered<Value> {
  const isSame = known?.sources.length === sources.length && known.sources.every((each, at) => each === sources[at]);
  return isSame ? known : { sources, value: compute() };
}

/** Two plans with the same content need the same lines, whoever's name has changed meanwhile. */
const contentOf = rememberFor(({ marriages, bundles, singleParents }: LinePlan): readonly unknown[] => [
  ...marriages.flatMap(({ key, isFormer }) => [key, isFormer]),
  ...[...bundles, ...singleParents].flatMap(({ children }) => keysOf(children)),
]);

function keysOf(children: readonly PlannedChild[]): readonly string[] {
  return children.map(({ key }) => key);
}

/** All that decides where a family's lines run, but what the user moved. */
function numbersOf({ x, stem, leaves }: Family): readonly unknown[] {
  return [x, stem.x, stem.y, ...leaves.flatMap(({ box, y, usualY, detour }) => [box, y, usualY, detour?.x, detour?.y])];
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

const drawnBefore: Memory = { families: new Map() };
