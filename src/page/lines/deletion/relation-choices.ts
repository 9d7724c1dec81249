/*
 * Lists what can be ended from one person's card, with a word for the other person and the pairs
 * that ending it needs. Spouse, child and parent rows are turned into choices first. The adoption
 * rows are then merged into the parentage found for the same person, or appended if there is none,
 * so the order of these two steps matters.
 */
import type { AdoptionEntry, Person, Relations } from "../../persons/model";
import type { EndableRelation } from "./relation-of-line";

export interface RelationChoice {
  readonly relation: EndableRelation;
  readonly other: Person;
  /** What the other person is: 長男, 養親, 元配偶者 … */
  readonly label: string;
  /** Whether the other card names this person too. */
  readonly isReciprocal: boolean;
}

/** All relations that stand on a person's card, each once. */
export function relationChoices(relations: Relations, personId: string): readonly RelationChoice[] {
  const self = relations.person(personId);
  if (self === undefined) return [];

  // Gives a list of one or none, so that `flatMap` drops rows whose person is not on the chart or
  // is the card's own. `mirror` is the list on the other card in which this person would stand:
  // `parents` for a child, `children` for a parent.
  const choice = (
    otherId: string,
    mirror: "spouseEntries" | "children" | "parents" | "adoptionEntries",
    label: string,
    relation: EndableRelation,
  ): readonly RelationChoice[] => {
    const other = relations.person(otherId);
    if (other === undefined || other === self) return [];
    return [{ relation, other, label, isReciprocal: other[mirror].some((row) => row.personId === self.id) }];
  };
  // A record without a role does not count here, as it leaves open which of the two is the child.
  const isAdoption = (otherId: string) =>
    self.adoptionEntries.some((row) => row.personId === otherId && row.adoptionRole !== "");

  // The row's own word comes first, then for a child its status, and the general word last. A
  // child with 長男 and a status is thus called 長男.
  const choices = [
    ...self.spouseEntries.flatMap(({ personId: id, status }) => {
      const label = status === "former" ? "元配偶者" : "配偶者";
      return choice(id, "spouseEntries", label, { kind: "marriage", pairs: [[self.id, id]] });
    }),
    ...self.children.flatMap(({ personId: id, relation, status }) => {
      const label = relation || status || (isAdoption(id) ? "養子・養女" : "子");
      return choice(id, "parents", label, { kind: "parentage", pairs: [[self.id, id]] });
    }),
    ...self.parents.flatMap(({ personId: id, relation }) => {
      const label = relation || (isAdoption(id) ? "養親" : "親");
      return choice(id, "children", label, { kind: "parentage", pairs: [[id, self.id]] });
    }),
  ];

  // They may be all that is left of an adoption.
  for (const row of self.adoptionEntries) {
    // For a row about somebody not on the chart the list is empty and `adoption` undefined.
    const [adoption] = choice(row.personId, "adoptionEntries", "縁組", adoptionOf(self.id, row));
    if (adoption === undefined) continue;
    // If nothing is found, `place` is -1 and `choices[-1]` is undefined, which leads to the push
    // below.
    const place = choices.findIndex(({ relation, other }) => relation.kind === "parentage" && other === adoption.other);
    const known = choices[place];
    if (known === undefined) {
      choices.push(adoption);
      continue;
    }
    // A word that already tells of an adoption is kept, such as 養子（普通）; 長男 gives way to 縁組. The
    // pairs stay those of the known choice, and one card naming the other in either list is enough
    // for `isReciprocal`.
    const label = /養|縁組/.test(known.label) ? known.label : adoption.label;
    choices[place] = { ...known, label, isReciprocal: known.isReciprocal || adoption.isReciprocal };
  }
  return choices;
}

/** A row that does not say who adopted whom stands for both. */
function adoptionOf(selfId: string, { personId: otherId, adoptionRole }: AdoptionEntry): EndableRelation {
  const asParent = [selfId, otherId] as const;
  const asChild = [otherId, selfId] as const;
  if (adoptionRole === "adopter") return { kind: "parentage", pairs: [asParent] };
  if (adoptionRole === "adoptee") return { kind: "parentage", pairs: [asChild] };
  return { kind: "parentage", pairs: [asParent, asChild] };
}
