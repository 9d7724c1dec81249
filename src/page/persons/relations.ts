import { personData } from "../document/cards";
import { derived } from "../document/derived";
import type { Card, ProjectDocument } from "../document/types";
import type { ChildEntry, Marriage, ParentEntry, ParentLink, Person, Relations, SpouseEntry } from "./model";
import { childRowFrom, linkedAs, parentRowFrom, spouseRowFrom } from "./other-side";
import { personOf, personsOf } from "./person";
import { dedupeRelationRowsByIdentity } from "./row-merging";

/** Who belongs to whom in the project. The same object as long as no person's data and no order changes. */
export function relationsOf(document: ProjectDocument): Relations {
  reads.all += 1;
  return remembered(document);
}

/**
 * The relations as if `draft`, the content of the open dialog, were saved. It alone decides to whom its person is
 * linked, and how; other cards still add what only they know (長男) and keep their dates.
 */
export function relationsWithDraft(document: ProjectDocument, draft: Card): Relations {
  const edited = personOf(draft);
  const persons = personsOf(personData(document));
  return relate(persons.map((person) => (person.id === edited.id ? edited : linkedAs(edited, person))));
}

/** How often `relationsOf` answered from memory, and how often it had to build. */
export function relationReadCounts() {
  return { hits: reads.all - reads.built, misses: reads.built, scopes: 1, cardCount: reads.cardCount };
}

const reads = { all: 0, built: 0, cardCount: 0 };

const remembered = derived(personData, (data) => {
  reads.built += 1;
  reads.cardCount = data.length;
  return relate(personsOf(data));
});

type Open<Link> = { -readonly [Field in keyof Link]: Link[Field] };

/** A person with his links, by the other person's ID. */
interface Member {
  readonly person: Person;
  readonly place: number;
  readonly marriages: Map<string, Open<Marriage>>;
  readonly asParent: Map<string, Open<ParentLink>>;
  readonly asChild: Map<string, Open<ParentLink>>;
}

function relate(persons: readonly Person[]): Relations {
  const members = new Map<string, Member>();
  for (const [place, person] of persons.entries()) {
    if (person.id === "" || members.has(person.id)) continue;
    members.set(person.id, { person, place, marriages: new Map(), asParent: new Map(), asChild: new Map() });
  }
  const parentLinks = linkPersons(members);

  /** The other person of a row under his present name. */
  const named = <Entry extends SpouseEntry | ChildEntry | ParentEntry>(row: Entry): Entry => {
    const name = members.get(row.personId)?.person.name || row.name;
    return name === row.name ? row : { ...row, name };
  };

  return {
    persons,
    decedent:
      persons.find((person) => person.data.relation?.trim() === "被相続人") ??
      persons.find((person) => person.isDecedent),
    person: (id) => members.get(id)?.person,
    spousesOf: remember(members, (member) => [
      ...member.person.spouseEntries.map(named),
      ...[...member.marriages.keys()].flatMap((partnerId) => {
        const [own, other] = marriageSides(member, partnerId);
        return own === undefined && other !== undefined ? spouseRowFrom(members.get(partnerId)!.person, other) : [];
      }),
    ]),
    childrenOf: remember(members, ({ person, asParent }) =>
      dedupeRelationRowsByIdentity([
        ...person.children.map(named),
        ...[...asParent].flatMap(([childId, { rowOnChild }]) =>
          rowOnChild === undefined ? [] : childRowFrom(members.get(childId)!.person, rowOnChild),
        ),
      ]),
    ),
    parentsOf: remember(members, ({ person, asChild }) =>
      dedupeRelationRowsByIdentity([
        ...person.parents.map(named),
        ...[...asChild].flatMap(([parentId, { rowOnParent }]) =>
          rowOnParent === undefined ? [] : parentRowFrom(members.get(parentId)!.person, rowOnParent),
        ),
      ]),
    ),
    marriageRows: (a, b) => marriageSides(members.get(a), b).filter((row) => row !== undefined),
    marriages: [...members.values()].flatMap(({ person, marriages }) =>
      [...marriages.values()].filter((marriage) => marriage.a === person.id),
    ),
    parentLinks,
  };
}

/** Reads every row once. Of two spouses the earlier on the canvas is `a`; a row that names nobody on the chart links nobody. */
function linkPersons(members: ReadonlyMap<string, Member>): readonly ParentLink[] {
  const parentLinks: ParentLink[] = [];
  const parentLink = (parent: Member, child: Member): Open<ParentLink> => {
    const known = parent.asParent.get(child.person.id);
    if (known !== undefined) return known;
    const link = { parentId: parent.person.id, childId: child.person.id };
    parent.asParent.set(link.childId, link);
    child.asChild.set(link.parentId, link);
    parentLinks.push(link);
    return link;
  };

  for (const self of members.values()) {
    for (const row of self.person.spouseEntries) {
      const partner = members.get(row.personId);
      if (partner === undefined) continue;
      const isFirst = self.place < partner.place;
      const [a, b] = isFirst ? [self.person.id, row.personId] : [row.personId, self.person.id];
      const marriage = self.marriages.get(row.personId) ?? { a, b };
      marriage[isFirst ? "rowOnA" : "rowOnB"] = row;
      self.marriages.set(row.personId, marriage);
      partner.marriages.set(self.person.id, marriage);
    }
    for (const row of self.person.children) {
      const child = members.get(row.personId);
      if (child !== undefined) parentLink(self, child).rowOnParent = row;
    }
  }
  for (const self of members.values()) {
    for (const row of self.person.parents) {
      const parent = members.get(row.personId);
      if (parent !== undefined) parentLink(parent, self).rowOnChild = row;
    }
  }
  return parentLinks;
}

/** The person's own row for a partner, and the partner's row for him. */
function marriageSides(member: Member | undefined, partnerId: string): readonly (SpouseEntry | undefined)[] {
  const marriage = member?.marriages.get(partnerId);
  if (marriage === undefined) return [];
  const { a, rowOnA, rowOnB } = marriage;
  return a === partnerId ? [rowOnB, rowOnA] : [rowOnA, rowOnB];
}

/** Merged rows are made when somebody first asks for them. */
function remember<Entry>(members: ReadonlyMap<string, Member>, merge: (member: Member) => readonly Entry[]) {
  const results = new Map<string, readonly Entry[]>();
  return (id: string): readonly Entry[] => {
    const known = results.get(id);
    const member = members.get(id);
    if (known !== undefined || member === undefined) return known ?? [];
    const rows = merge(member);
    results.set(id, rows);
    return rows;
  };
}
