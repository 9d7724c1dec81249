/*
 * Settles where marriages, stems, uprights and leaves run before anything is drawn. Marriage
 * shapes come first, because families take their stems from them. The family objects are then
 * changed in place by one step after another, each reading the heights, detours and uprights that
 * earlier ones left, so the order of the calls matters.
 */
import type { RelationshipLayout } from "../../document/types";
import type { CardBox } from "../card-box";
import { type MarriageShape, marriageShape } from "../marriages";
import type { LinePlan } from "../plan";
import { shareEdges } from "./bands";
import { type Barrier, passCards } from "./detours";
import { coupleFamily, type Family, singleParentFamilies } from "./family";
import { fieldOf } from "./field";
import { leaveForeignStems } from "./foreign-stems";
import { type MissingRoom, spaceUprights } from "./uprights";

/** Where all lines of a chart run: no line may say that somebody is married or related to a person who is not. */
export interface Courses {
  readonly marriages: ReadonlyMap<string, MarriageShape>;
  readonly families: ReadonlyMap<string, Family>;
  readonly missingRoom: readonly MissingRoom[];
}

export function lineCourses(
  { marriages, bundles, singleParents }: LinePlan,
  boxes: ReadonlyMap<string, CardBox>,
  layout: RelationshipLayout,
): Courses {
  const cards = fieldOf(boxes.values());
  const boxOf = (personId: string) => boxes.get(personId)!;

  // Somebody in two of the plan's marriages counts 2, so neither is an only marriage for that
  // person.
  const counts = new Map<string, number>();
  for (const id of marriages.flatMap(({ a, b }) => [a, b])) counts.set(id, (counts.get(id) ?? 0) + 1);
  const isOnlyMarriage = (personId: string) => counts.get(personId) === 1;
  const shapes = new Map(
    marriages.map((marriage) => [marriage.key, marriageShape(marriage, boxOf, layout, cards, isOnlyMarriage)]),
  );

  const families = [
    ...bundles.map((bundle) => coupleFamily(bundle, shapes.get(bundle.marriage.key)!, boxOf, layout)),
    ...singleParents.flatMap((family) => singleParentFamilies(family, boxOf, layout, cards)),
  ];
  // A marriage can run upwards or downwards, so its ends are sorted into top and bottom. The
  // cards' outer edges are kept too, since a line must get around the couple and not just the
  // double line.
  const barriers = fieldOf(
    marriages.map(({ key, a, b }): Barrier => {
      const { primaryX, secondaryX, startY, endY } = shapes.get(key)!;
      const [one, other] = [boxOf(a), boxOf(b)];
      return {
        key,
        cardsLeft: Math.min(one.left, other.left),
        cardsRight: Math.max(one.right, other.right),
        left: primaryX,
        right: secondaryX,
        top: Math.min(startY, endY),
        bottom: Math.max(startY, endY),
      };
    }),
  );
  // The first result can be ignored, as detours are looked for next in any case.
  shareEdges(families);
  passCards(families, cards, barriers);
  // Detours reach a child from above or below, whatever the height of their stem.
  if (shareEdges(families)) passCards(families, cards, barriers);
  leaveForeignStems(families);
  // A second spacing replaces the first result, so the missing room reported belongs to the final
  // uprights.
  let missingRoom = spaceUprights(families, cards, barriers);
  // Where uprights have made way, other stems end before other leaves.
  if (leaveForeignStems(families)) missingRoom = spaceUprights(families, cards, barriers);
  // The map holds the same family objects that the steps above have changed.
  return { marriages: shapes, families: new Map(families.map((family) => [family.key, family])), missingRoom };
}
