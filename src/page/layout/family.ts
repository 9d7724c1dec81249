import { rememberFor } from "#shared/remember";
import { parseDay } from "../base/era-dates";
import { compareJapanese } from "../base/japanese-order";
import type { Person, Relations } from "../persons/model";
import { relationLabelOf } from "../persons/person";

/** A person among the others of a chart, as far as it matters for where the card stands. */
export interface Relative {
  readonly id: string;
  readonly isDecedent: boolean;
  /** Place among all persons by age; who has no birth date comes last. */
  readonly age: number;
  /** Place among all persons when fathers come first, then mothers, then the others by age. */
  readonly order: number;
  /** A marriage is a former one only when no card says otherwise. */
  readonly spouses: ReadonlyMap<Relative, "current" | "former">;
  readonly parents: ReadonlySet<Relative>;
  readonly children: ReadonlySet<Relative>;
  /** With whom the person forms a couple. A former spouse may have one who forms a couple with somebody else. */
  readonly partner: Relative | undefined;
}

/** All persons in families, which marriages and children join. The decedent's family comes first, then the larger ones. */
export function familiesOf(relations: Relations): readonly (readonly Relative[])[] {
  const reached = new Set<Relative>();
  const families: Relative[][] = [];
  for (const person of relativesOf(relations)) {
    if (reached.has(person)) continue;
    const family = new Set([person]);
    for (const { spouses, children, parents } of family) {
      for (const next of [...spouses.keys(), ...children, ...parents]) family.add(next);
    }
    for (const member of family) reached.add(member);
    families.push([...family]);
  }
  const hasDecedent = (family: readonly Relative[]) => Number(family.some((person) => person.isDecedent));
  return families.sort((a, b) => hasDecedent(b) - hasDecedent(a) || b.length - a.length);
}

/** With whom the first column of a family begins, the one with the most descendants first; of a couple only one. */
export function rootsOf(family: readonly Relative[]): readonly Relative[] {
  const decedent = family.find((person) => person.isDecedent);
  const candidates = [
    [...(decedent?.parents ?? [])],
    family.filter((person) => person.parents.size === 0),
    family.slice(0, 1),
  ].find((persons) => persons.length > 0)!;

  const descendants = fromChildren<number>(coupleOf, (_, counts) => counts.reduce((sum, count) => sum + 1 + count, 0));
  const taken = new Set<Relative>();
  return candidates
    .sort((a, b) => descendants(b) - descendants(a) || a.order - b.order)
    .filter((root) => {
      if (taken.has(root)) return false;
      for (const person of coupleOf(root)) taken.add(person);
      return true;
    });
}

export function coupleOf(person: Relative): readonly Relative[] {
  return person.partner === undefined ? [person] : [person, person.partner];
}

/** The children of any of these persons, eldest first. */
export function childrenOf(persons: readonly Relative[]): readonly Relative[] {
  return [...new Set(persons.flatMap(({ children }) => [...children]))].sort((a, b) => a.age - b.age);
}

/** The other parents of the children with whom a person can form a couple. Who adopted a grandchild forms none with its parents. */
export function unmarriedPartnersOf(person: Relative): readonly Relative[] {
  return [...coParentsOf(person).keys()].filter(
    (other) => !isFamilyOfChild(person, other) && !isFamilyOfChild(other, person),
  );
}

/** Whether `other` is a child of the person, or that child's partner. */
function isFamilyOfChild({ children }: Relative, other: Relative): boolean {
  const isPartner = (parent: Relative) => !other.children.has(parent) && !other.parents.has(parent);
  const partners = [...other.spouses.keys(), ...[...coParentsOf(other).keys()].filter(isPartner)];
  return [other, ...partners].some((each) => children.has(each));
}

/** The other parents of a person's children, with the number of children whom they share. */
export const coParentsOf = rememberFor((person: Relative): ReadonlyMap<Relative, number> => {
  const shared = new Map<Relative, number>();
  for (const parent of [...person.children].flatMap(({ parents }) => [...parents])) {
    if (parent !== person) shared.set(parent, (shared.get(parent) ?? 0) + 1);
  }
  return shared;
});

/**
 * Answers a question about a person from the answers for the children, those of everybody whom `unitOf` names. Each
 * answer is found once, however many lines of descent lead to a person; nobody counts as his own descendant.
 */
export function fromChildren<Answer>(
  unitOf: (person: Relative) => readonly Relative[],
  answer: (person: Relative, ofChildren: readonly Answer[]) => Answer,
): (person: Relative) => Answer {
  const answers = new Map<Relative, Answer>();
  const above = new Set<Relative>();
  const find = (person: Relative): Answer => {
    const known = answers.get(person);
    if (known !== undefined) return known;
    const unit = unitOf(person);
    const entered = unit.filter((member) => !above.has(member));
    for (const member of entered) above.add(member);
    const children = childrenOf(unit).filter((child) => !above.has(child));
    const found = answer(person, children.map(find));
    for (const member of entered) above.delete(member);
    answers.set(person, found);
    return found;
  };
  return find;
}

/** A relative whose links are still being made. */
interface Member extends Relative {
  readonly spouses: Map<Relative, "current" | "former">;
  readonly parents: Set<Relative>;
  readonly children: Set<Relative>;
  partner: Relative | undefined;
}

function relativesOf({ persons, marriages, parentLinks }: Relations): Iterable<Relative> {
  const eldestFirst = byAge(persons);
  const ages = new Map(eldestFirst.map(({ id }, age) => [id, age]));
  const orders = new Map(
    eldestFirst.toSorted((a, b) => parentRank(a) - parentRank(b)).map(({ id }, order) => [id, order]),
  );
  const members = new Map(
    persons.map(({ id, isDecedent }): [string, Member] => {
      const place = { age: ages.get(id)!, order: orders.get(id)! };
      const links = {
        spouses: new Map(),
        parents: new Set<Relative>(),
        children: new Set<Relative>(),
        partner: undefined,
      };
      return [id, { id, isDecedent, ...place, ...links }];
    }),
  );

  for (const { a, b, rowOnA, rowOnB } of marriages) {
    const [one, other] = [members.get(a)!, members.get(b)!];
    const status = rowOnA?.status === "current" || rowOnB?.status === "current" ? "current" : "former";
    one.spouses.set(other, status);
    other.spouses.set(one, status);
  }
  for (const { parentId, childId } of parentLinks) {
    const [parent, child] = [members.get(parentId)!, members.get(childId)!];
    parent.children.add(child);
    child.parents.add(parent);
  }
  for (const member of members.values()) member.partner = primaryPartner(member);
  return members.values();
}

/**
 * A current spouse, else whoever shares the most children with the person, a former spouse before others, else any former
 * spouse.
 */
function primaryPartner(person: Relative): Relative | undefined {
  const spouses = (status: string) => [...person.spouses].filter(([, is]) => is === status).map(([spouse]) => spouse);
  const coParents = coParentsOf(person);
  const partners = unmarriedPartnersOf(person);
  const most = Math.max(...partners.map((partner) => coParents.get(partner)!));
  const closest = partners.filter((partner) => coParents.get(partner) === most);
  const first = (persons: readonly Relative[]) => persons.toSorted((a, b) => a.order - b.order)[0];
  return (
    first(spouses("current")) ??
    first(closest.filter((parent) => person.spouses.has(parent))) ??
    first(closest) ??
    first(spouses("former"))
  );
}

/** Two without a birth date go by their names, like two of the same age. */
function byAge(persons: readonly Person[]): readonly Person[] {
  const births = new Map(persons.map((person) => [person, parseDay(person.data.birth)]));
  const birthOf = (person: Person) => births.get(person)!;
  return persons.toSorted(
    (a, b) => birthOf(a) - birthOf(b) || compareJapanese(a.name, b.name) || compareJapanese(a.id, b.id),
  );
}

function parentRank({ data }: Person): number {
  const relation = relationLabelOf(data);
  if (["父", "養父"].includes(relation)) return 0;
  return ["母", "養母"].includes(relation) ? 1 : 2;
}
