/*
 * Makes up a family by chance, yet repeatably. One generator started from the seed feeds every
 * choice, so a draw that is added, dropped or moved changes whatever is drawn after it for the
 * same seed. Members gather in a map under running IDs while the descent from a first man is
 * followed depth first; then one of his children and he himself may get parents, a decedent is
 * picked, and the members become rows. A marriage is noted only on the first of the two, a child
 * on each parent given.
 */
import type { Sex } from "../../persons/model";
import type { Family, FamilyMember } from "../../persons/testing/family";

/** Somebody whose family is still being made up. */
interface Member {
  readonly sex: Sex;
  readonly birth: string;
  readonly spouses: Map<string, "current" | "former">;
  /** Whether they were adopted. */
  readonly children: Map<string, boolean>;
}

/**
 * A family of one to some sixty persons with every complication at once: up to three marriages, former partners of
 * partners, unmarried parents, adopted stepchildren and grandchildren, adoptive parents. The same for the same number.
 */
export function madeUpFamily(seed: number): Family {
  const random = randomNumbers(seed);
  const happens = (probability: number) => random() < probability;
  const one = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  const members = new Map<string, Member>();

  const person = (sex: Sex, year: number): string => {
    const id = `P${String(members.size + 1).padStart(2, "0")}`;
    // The year stops at 63: a child of a couple counted from year 51 would get 73 or later and is
    // written with 63. About one in ten has no birth date.
    const birth = happens(0.9) ? `昭和${Math.min(63, year)}年${1 + Math.floor(random() * 12)}月1日` : "";
    members.set(id, { sex, birth, spouses: new Map(), children: new Map() });
    return id;
  };
  const member = (id: string) => members.get(id)!;
  const otherSex = (id: string): Sex => (member(id).sex === "男" ? "女" : "男");
  const marry = (a: string, b: string, status: "current" | "former") => member(a).spouses.set(b, status);
  // A child that a parent already has keeps its first entry, so a later adoption cannot overwrite
  // a natural child.
  const addChild = (parents: readonly string[], child: string, isAdopted = false) => {
    for (const parent of parents)
      if (!member(parent).children.has(child)) member(parent).children.set(child, isAdopted);
  };

  // The former partner has the sex of `id`, since both are partners of the same person. The child
  // belongs to that earlier couple, and in six of ten cases `id` adopts it.
  const stepchildOf = (id: string, partner: string, year: number): string => {
    const former = person(member(id).sex, year);
    marry(partner, former, "former");
    const child = person(one(["男", "女"]), year + 22);
    addChild([partner, former], child);
    if (happens(0.6)) addChild([id], child, true);
    return child;
  };
  /** Gives all children of the person's marriages and of others, after their own descendants were made up. */
  const descend = (id: string, year: number, generations: number): readonly string[] => {
    const children: string[] = [];
    const couples: (readonly string[])[] = [];
    // A quarter stay unmarried; of the others, four in seven marry once, two in seven twice and
    // one in seven three times.
    const marriages = happens(0.75) ? one([1, 1, 1, 1, 2, 2, 3]) : 0;
    for (let number = 1; number <= marriages; number += 1) {
      const partner = person(otherSex(id), year + one([-2, 0, 2]));
      // Earlier marriages have ended, so at most the last one is current.
      marry(id, partner, number < marriages || happens(0.15) ? "former" : "current");
      couples.push([id, partner]);
      if (happens(0.1)) children.push(stepchildOf(id, partner, year));
    }
    if (happens(0.15)) couples.push([id, person(otherSex(id), year)]);
    if (happens(0.1)) couples.push([id]);

    for (const parents of couples) {
      for (let count = one([0, 1, 2, 3]); count > 0; count -= 1) {
        const child = person(one(["男", "女"]), year + 22 + Math.floor(random() * 10));
        addChild(parents, child);
        children.push(child);
        const grandchildren = generations > 0 && happens(0.6) ? descend(child, year + 25, generations - 1) : [];
        // `descend` gave the child's own children, so here grandparents adopt a grandchild, who
        // stays with the natural parents too.
        if (grandchildren.length > 0 && happens(0.15)) addChild(parents, one(grandchildren), true);
      }
    }
    return children;
  };
  const parentsOf = (child: string, year: number, isAdopted: boolean) => {
    const parents = [person("男", year), person("女", year)] as const;
    marry(...parents, "current");
    addChild(parents, child, isAdopted);
    if (happens(0.5)) addChild(parents, person("男", year + 22));
  };

  const first = person("男", 1);
  const children = descend(first, 1, one([0, 1, 2]));
  if (children.length > 0 && happens(0.3)) parentsOf(one(children), 2, true);
  if (happens(0.2)) parentsOf(first, 1, false);
  // One of P01 to P04, or of fewer if the family is smaller.
  const decedent = one([...members.keys()].slice(0, 4));
  return Object.fromEntries([...members].map(([id, each]) => [id, familyMember(each, id === decedent)]));
}

function familyMember({ sex, birth, spouses, children }: Member, isDecedent: boolean): FamilyMember {
  return {
    sex,
    birth,
    ...(isDecedent && { decedent: true }),
    spouses: [...spouses].map(([id, status]) => [id, { status }] as const),
    children: [...children].map(([id, isAdopted]) => (isAdopted ? ([id, { status: "養子（普通）" }] as const) : id)),
  };
}

/** Numbers from 0 to 1 that look random. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift makes the 32 bits unsigned, so the result stays below 1 and an index drawn with it
    // stays inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
