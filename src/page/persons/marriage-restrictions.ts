import { groupBy } from "../base/group-by";
import type { ParentLink, Relations } from "./model";
import { isAdoptive } from "./rows";

export type MarriageRestriction = "直系血族" | "三親等内の傍系血族" | "直系姻族";

/**
 * Whom a person may not marry, and why. Adoption and a father who did not recognise the child count in the direct line,
 * not among collateral relatives. Former spouses count like current ones.
 */
export function marriageRestrictions(relations: Relations, id: string): ReadonlyMap<string, MarriageRestriction> {
  const { parents, children } = lineage(relations.parentLinks);
  const lineal = [...reached([id], parents), ...reached([id], children)];

  const blood = lineage(relations.parentLinks.filter((link) => isBloodLink(link, id)));
  const bloodParents = blood.parents([id]);
  const siblings = blood.children(bloodParents);
  const collateral = [...siblings, ...blood.children(siblings), ...blood.children(blood.parents(bloodParents))];

  const spousesOf = (person: string) => relations.spousesOf(person).map((row) => row.personId);
  const spouses = spousesOf(id);
  const affinity = [...reached(spouses, parents), ...reached(spouses, children), ...lineal.flatMap(spousesOf)];

  const restrictions = new Map<string, MarriageRestriction>();
  const bar = (persons: readonly string[], reason: MarriageRestriction) => {
    for (const person of persons) if (!restrictions.has(person)) restrictions.set(person, reason);
  };
  bar(lineal, "直系血族");
  bar(collateral, "三親等内の傍系血族");
  bar(affinity, "直系姻族");
  for (const nobody of [id, ""]) restrictions.delete(nobody);
  return restrictions;
}

/** One card that says so is enough, but of a person's own links his own card decides. */
function isBloodLink({ parentId, childId, rowOnParent, rowOnChild }: ParentLink, id: string): boolean {
  const onParent = rowOnParent && !isAdoptive(rowOnParent) && !rowOnParent.status.includes("認知なし");
  const onChild = rowOnChild && !isAdoptive(rowOnChild) && !rowOnChild.relation.includes("認知なし");
  if (parentId === id && onParent !== undefined) return onParent;
  if (childId === id && onChild !== undefined) return onChild;
  return onParent === true || onChild === true;
}

type Step = (persons: readonly string[]) => readonly string[];

function lineage(links: readonly ParentLink[]): { readonly parents: Step; readonly children: Step } {
  const byChild = groupBy(links, (link) => link.childId);
  const byParent = groupBy(links, (link) => link.parentId);
  return {
    parents: (persons) => persons.flatMap((id) => (byChild.get(id) ?? []).map((link) => link.parentId)),
    children: (persons) => persons.flatMap((id) => (byParent.get(id) ?? []).map((link) => link.childId)),
  };
}

/** Everybody in any number of steps; who starts is among them only when a step leads back to him. */
function reached(start: readonly string[], step: Step): readonly string[] {
  const found = new Set(step(start));
  for (const person of found) for (const next of step([person])) found.add(next);
  return [...found];
}
