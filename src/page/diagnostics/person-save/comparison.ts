/*
 * Turns relations into text edges and compares two sets of them: what a dialog's draft wants and
 * what the cards of a document record about the same person. An edge has four parts joined by "|":
 * the list it comes from, the person on whose card it stands, the person it names, and a value.
 * wantedEdges and relationEdges build the two sides separately, so both must write exactly the
 * same text; a change of format in one of them would show up as missing and unexpected edges at
 * once. Since both sides are sets, a relation recorded twice counts once.
 */
import type { ProjectDocument } from "../../document/types";
import type { Draft } from "../../editor/draft";
import { hasPerson } from "../../editor/draft-rows";
import { personOf } from "../../persons/person";
import { relationsOf } from "../../persons/relations";
import { isAdoptive } from "../../persons/rows";
import { isSpouseKosekiOnlyRow } from "../../persons/stored-rows";

/**
 * The compared edges are the union of both sides. With 6 wanted edges, of which 1 is missing, and
 * 1 unexpected edge, comparedEdgeCount is 7 and mismatchCount is 2. Unresolved rows are counted
 * apart and are not part of mismatchCount.
 */
export interface Comparison {
  readonly comparedEdgeCount: number;
  readonly mismatchCount: number;
  readonly missingCount: number;
  readonly unexpectedCount: number;
  /** "child|L0001|L0002|adoptive": wanted, but on no card. */
  readonly missingEdges: readonly string[];
  /** On a card, but not wanted. */
  readonly unexpectedEdges: readonly string[];
  /** Rows of the dialog that name nobody. */
  readonly unresolvedInputCount: number;
}

/** Compares the relations that a dialog wanted with what all cards record of its person. */
export function compareRelations(draft: Draft, document: ProjectDocument): Comparison {
  const wanted = wantedEdges(draft);
  const found = relationEdges(document, draft.personId);
  const missingEdges = [...wanted].filter((edge) => !found.has(edge)).sort();
  const unexpectedEdges = [...found].filter((edge) => !wanted.has(edge)).sort();
  return {
    comparedEdgeCount: wanted.size + unexpectedEdges.length,
    mismatchCount: missingEdges.length + unexpectedEdges.length,
    missingCount: missingEdges.length,
    unexpectedCount: unexpectedEdges.length,
    missingEdges,
    unexpectedEdges,
    unresolvedInputCount: draft.spouseEntries.filter(isSpouseKosekiOnlyRow).length,
  };
}

/** Each relation as both cards record it; an adoption also as both record it in 縁組情報. */
function wantedEdges(draft: Draft): ReadonlySet<string> {
  const self = draft.personId;
  const edges = new Set<string>();
  // A birth relation gives two edges, an adoption four. If A adopts B, they are
  // child|A|B|adoptive, parent|B|A|adoptive, adoption|A|B|adopter and adoption|B|A|adoptee.
  const addFamily = (parent: string, child: string, isAdoption: boolean) => {
    const kind = isAdoption ? "adoptive" : "biological";
    edges.add(`child|${parent}|${child}|${kind}`).add(`parent|${child}|${parent}|${kind}`);
    if (isAdoption) edges.add(`adoption|${parent}|${child}|adopter`).add(`adoption|${child}|${parent}|adoptee`);
  };
  for (const { personId, status } of draft.spouseEntries.filter(hasPerson)) {
    edges.add(`spouse|${self}|${personId}|${status}`).add(`spouse|${personId}|${self}|${status}`);
  }
  for (const row of draft.children.filter(hasPerson)) addFamily(self, row.personId, isAdoptive(row));
  for (const row of draft.parents.filter(hasPerson)) addFamily(row.personId, self, isAdoptive(row));

  // What 縁組情報 alone records is no row of the dialog.
  const shown = new Set([...draft.opened.children, ...draft.opened.parents].map(({ personId }) => personId));
  // A person who had a children or parents row when the dialog opened is skipped here, because the
  // draft's present rows decide about him. Without the skip, a relation that the user has just
  // removed would still count as wanted.
  for (const { personId, adoptionRole } of personOf(draft.card).adoptionEntries.filter(hasPerson)) {
    // Without a role nobody can say who is the parent, so just this card's own edge is wanted and
    // no counterpart. This test stands before the one for shown persons, so such an entry is kept
    // even if the person also has a row.
    if (adoptionRole === "") edges.add(`adoption|${self}|${personId}|unspecified`);
    else if (shown.has(personId)) continue;
    else if (adoptionRole === "adopter") addFamily(self, personId, true);
    else addFamily(personId, self, true);
  }
  return edges;
}

/** What all cards record of a person's relations. */
export function relationEdges(document: ProjectDocument, self: string): ReadonlySet<string> {
  const kind = (row: { readonly status?: string; readonly relation?: string }) =>
    isAdoptive(row) ? "adoptive" : "biological";
  const edges = relationsOf(document).persons.flatMap((person) => {
    // Keeps a row if it stands on the person's own card or names him from another card, which
    // yields both directions of a relation. Rows without a personId are dropped first.
    const concerns = ({ personId }: { readonly personId: string }) =>
      personId !== "" && (person.id === self || personId === self);
    const edge = (type: string, to: string, value: string) => `${type}|${person.id}|${to}|${value}`;
    return [
      ...person.spouseEntries.filter(concerns).map((row) => edge("spouse", row.personId, row.status)),
      ...person.children.filter(concerns).map((row) => edge("child", row.personId, kind(row))),
      ...person.parents.filter(concerns).map((row) => edge("parent", row.personId, kind(row))),
      ...person.adoptionEntries
        .filter(concerns)
        .map((row) => edge("adoption", row.personId, row.adoptionRole || "unspecified")),
    ];
  });
  return new Set(edges);
}
