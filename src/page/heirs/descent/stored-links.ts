import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import type { ChildEntry, ParentLink, Relations } from "../../persons/model";

/** What the two cards record about a parent and a child, whatever it is worth in law. */
export function storedLink(relations: Relations, parentId: string, childId: string): ParentLink | undefined {
  return linksByParent(relations).get(parentId)?.get(childId);
}

/** The person's own rows for children whose cards name him too. */
export function childrenOnBothCards(relations: Relations, id: string): readonly ChildEntry[] {
  const children = relations.person(id)?.children ?? [];
  return children.filter((row) => storedLink(relations, id, row.personId)?.rowOnChild !== undefined);
}

const linksByParent = rememberFor(({ parentLinks }: Relations) => {
  const byParent = groupBy(parentLinks, (link) => link.parentId);
  return new Map([...byParent].map(([id, links]) => [id, new Map(links.map((link) => [link.childId, link]))]));
});
