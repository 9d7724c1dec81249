import type { Relations } from "../../persons/model";
import { linePlan } from "../plan";

/** A relation that can be ended: a marriage, or what makes somebody the child of one parent or of a couple. */
export interface EndableRelation {
  readonly kind: "marriage" | "parentage";
  /** The two spouses, or each parent with the child, by person ID. */
  readonly pairs: readonly (readonly [string, string])[];
}

/** What the line with this key stands for. The stem and the trunk of several children stand for none of them. */
export function relationOfLine(relations: Relations, key: string): EndableRelation | undefined {
  const { marriages, bundles, singleParents } = linePlan(relations);
  const marriage = marriages.find((each) => key.startsWith(`${each.key}:`));
  if (marriage !== undefined) return { kind: "marriage", pairs: [[marriage.a, marriage.b]] };

  for (const { parentId, children } of singleParents) {
    const child = children.find((each) => each.key === key);
    if (child !== undefined) return { kind: "parentage", pairs: [[parentId, child.id]] };
  }

  const bundle = bundles.find((each) => key.startsWith(`${each.key}:`));
  if (bundle === undefined) return undefined;
  const { marriage: couple, children } = bundle;
  const child = children.length === 1 ? children[0] : children.find((each) => each.key === key);
  if (child === undefined) return undefined;
  return {
    kind: "parentage",
    pairs: [
      [couple.a, child.id],
      [couple.b, child.id],
    ],
  };
}
