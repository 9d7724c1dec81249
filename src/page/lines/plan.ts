import { rememberFor } from "#shared/remember";
import { groupBy } from "../base/group-by";
import {
  bundleLeafKey,
  coupleBundleKey,
  directLineKey,
  marriageKey,
  singleParentBracketKey,
} from "../persons/line-keys";
import type { ChildEntry, ParentEntry, ParentLink, Relations } from "../persons/model";
import { isAdoptive, isAdoptiveLink } from "../persons/rows";

/** Who is joined to whom by lines, in the order in which they are drawn. */
export interface LinePlan {
  readonly marriages: readonly MarriagePlan[];
  readonly bundles: readonly BundlePlan[];
  readonly singleParents: readonly SingleParentPlan[];
}

export interface MarriagePlan {
  readonly key: string;
  readonly a: string;
  readonly b: string;
  readonly isFormer: boolean;
}

/** The common children of a couple. */
export interface BundlePlan {
  readonly key: string;
  readonly marriage: MarriagePlan;
  readonly children: readonly PlannedChild[];
}

/** The children to whom lines of their own lead from this parent. */
export interface SingleParentPlan {
  readonly parentId: string;
  readonly bracketKey: string;
  readonly children: readonly PlannedChild[];
}

export interface PlannedChild {
  readonly id: string;
  /** Of the line that ends at the child. */
  readonly key: string;
  readonly isAdopted: boolean;
}

/** The same object as long as the relations are. */
export const linePlan = rememberFor((relations: Relations): LinePlan => {
  const marriages = relations.marriages.map(({ a, b, rowOnA, rowOnB }) => {
    return { key: marriageKey(a, b), a, b, isFormer: (rowOnA ?? rowOnB)?.status === "former" };
  });
  const bundles = bundlesOf(relations.parentLinks, marriages);
  return { marriages, bundles, singleParents: singleParentsOf(relations, bundles) };
});

/** Two parents share a bundle if they are or were married, and both or neither adopted the child. */
function bundlesOf(links: readonly ParentLink[], marriages: readonly MarriagePlan[]): readonly BundlePlan[] {
  const marriageByKey = new Map(marriages.map((marriage) => [marriage.key, marriage]));
  const found: { readonly marriage: MarriagePlan; readonly child: PlannedChild }[] = [];
  for (const [id, parents] of groupBy(links, (link) => link.childId)) {
    const left = parents.map((link) => ({ id: link.parentId, isAdopted: isAdoptiveLink(link) }));
    for (let one = left.shift(); one !== undefined; one = left.shift()) {
      const { isAdopted } = one;
      for (const [place, other] of left.entries()) {
        const marriage = marriageByKey.get(marriageKey(one.id, other.id));
        if (marriage === undefined || other.isAdopted !== isAdopted) continue;
        const key = bundleLeafKey(bundleKeyOf(marriage), id, isAdopted);
        found.push({ marriage, child: { id, key, isAdopted } });
        left.splice(place, 1);
        break;
      }
    }
  }
  return [...groupBy(found, ({ marriage }) => marriage)].map(([marriage, group]) => {
    return { key: bundleKeyOf(marriage), marriage, children: group.map(({ child }) => child) };
  });
}

/** Every link that no bundle shows. Where two cards disagree about an adoption, the earlier one on the canvas counts. */
function singleParentsOf(relations: Relations, bundles: readonly BundlePlan[]): readonly SingleParentPlan[] {
  const linkKey = (parentId: string, childId: string) => directLineKey(parentId, childId, false);
  const shown = new Set(
    bundles.flatMap(({ marriage: { a, b }, children }) =>
      children.flatMap(({ id }) => [linkKey(a, id), linkKey(b, id)]),
    ),
  );
  const found: { readonly parentId: string; readonly child: PlannedChild }[] = [];
  const add = (parentId: string, id: string, row: ChildEntry | ParentEntry) => {
    const link = linkKey(parentId, id);
    const isOnChart = relations.person(parentId) !== undefined && relations.person(id) !== undefined;
    if (shown.has(link) || !isOnChart) return;
    shown.add(link);
    const isAdopted = isAdoptive(row);
    found.push({ parentId, child: { id, key: directLineKey(parentId, id, isAdopted), isAdopted } });
  };
  for (const { id, children, parents } of relations.persons) {
    for (const row of children) add(id, row.personId, row);
    for (const row of parents) add(row.personId, id, row);
  }
  return [...groupBy(found, ({ parentId }) => parentId)].map(([parentId, group]) => {
    return { parentId, bracketKey: singleParentBracketKey(parentId), children: group.map(({ child }) => child) };
  });
}

function bundleKeyOf({ a, b }: MarriagePlan): string {
  return coupleBundleKey(a, b);
}
