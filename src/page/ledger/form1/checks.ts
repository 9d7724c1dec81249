/*
 * Compares what the cards say about spouses, children and parents and words each mismatch as an
 * issue for the person's card. Lookups over all relations are built first and shared, then
 * `issuesOf` runs the separate checks for one person after the other and drops repeated texts. The
 * checks rest on links that carry a row from each side: a row missing on one side shows that only
 * the other card records the relation. Each person gets an entry, empty if everything fits.
 */
import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import { currentSpouseRow } from "../../persons/marriages";
import type { ChildEntry, Marriage, ParentLink, Person, Relations, RowList } from "../../persons/model";
import { hasDied } from "../../persons/person";
import { hasName, isAdoptive } from "../../persons/rows";
import { isNameOnlyRow, storedName, storedRowsOf } from "../../persons/stored-rows";

/** "alert": a contradiction, "warn": something to confirm. */
export interface ConsistencyIssue {
  readonly level: "alert" | "warn";
  readonly text: string;
}

/** 整合チェック: what the cards record of each other and does not fit, by person ID. */
export const consistencyIssues = rememberFor(
  (relations: Relations): ReadonlyMap<string, readonly ConsistencyIssue[]> => {
    const known: Known = {
      relations,
      asParent: groupBy(relations.parentLinks, (link) => link.parentId),
      asChild: groupBy(relations.parentLinks, (link) => link.childId),
      marriages: new Map(relations.marriages.map((marriage) => [pairOf(marriage.a, marriage.b), marriage])),
      namesakes: groupBy(relations.persons, (person) => person.name),
    };
    return new Map(relations.persons.map((person) => [person.id, issuesOf(known, person)]));
  },
);

/**
 * Lookups made once for all persons, so that no check has to search the whole chart for each card.
 */
interface Known {
  readonly relations: Relations;
  readonly asParent: ReadonlyMap<string, readonly ParentLink[]>;
  readonly asChild: ReadonlyMap<string, readonly ParentLink[]>;
  /**
   * By `pairOf`, so a couple is found from either side.
   */
  readonly marriages: ReadonlyMap<string, Marriage>;
  readonly namesakes: ReadonlyMap<string, readonly Person[]>;
}

const alert = (text: string): ConsistencyIssue => ({ level: "alert", text });
const warn = (text: string): ConsistencyIssue => ({ level: "warn", text });

function issuesOf(known: Known, person: Person): readonly ConsistencyIssue[] {
  const nameless = hasName(person) ? [] : [warn("氏名未入力")];
  // Without any name only the missing name is reported; the other checks would add nothing until
  // the card is filled in.
  if (person.name === "") return nameless;
  const issues = [
    ...nameless,
    ...spouseIssues(known, person),
    ...childIssues(known, person),
    ...parentIssues(known, person),
    ...wordsOfParents(known, person),
  ];
  // Keeps the first of equal texts, as when two rows name the same unknown person.
  return issues.filter(({ text }, place) => issues.findIndex((other) => other.text === text) === place);
}

function spouseIssues(known: Known, person: Person): readonly ConsistencyIssue[] {
  const { relations, marriages } = known;
  const issues = unresolved(known, person, "spouseEntries", "配偶者");
  const spouseId = currentSpouseRow(relations.spousesOf(person.id))?.personId ?? "";
  const spouse = relations.person(spouseId);
  const { rowOnA, rowOnB } = marriages.get(pairOf(person.id, spouseId)) ?? {};
  // The comparison needs a row on both cards. A marriage that only one of them records ends here
  // with just the unresolved rows.
  if (spouse === undefined || rowOnA === undefined || rowOnB === undefined) return issues;
  // Once one of the two has died, differing statuses are not reported.
  const isAnybodyDead = [person, spouse].some(({ data }) => hasDied(data));
  if (rowOnA.status === rowOnB.status || isAnybodyDead) return issues;
  return [...issues, warn(`配偶者の現・前の区分が不一致：${spouse.name}`)];
}

function childIssues(known: Known, person: Person): readonly ConsistencyIssue[] {
  const { relations, asParent } = known;
  const spouseId = currentSpouseRow(relations.spousesOf(person.id))?.personId ?? "";
  const linksOfSpouse = asParent.get(spouseId) ?? [];
  const issues = (asParent.get(person.id) ?? []).flatMap(({ childId, rowOnParent, rowOnChild }) => {
    // The child names this parent but not the other way round. That is reported on the child's
    // card, by `parentIssues`.
    if (rowOnParent === undefined) return [];
    const name = relations.person(childId)?.name || childId;
    const own = childLabel(rowOnParent);
    // Only the current spouse's row is compared here; `wordsOfParents` compares all parents, on
    // the child's card.
    const other = linksOfSpouse.find((link) => link.childId === childId)?.rowOnParent;
    const others = other === undefined ? "" : childLabel(other);
    // A natural and an adoptive parent may call the child differently.
    const isSameKind = isAdoptive({ status: own }) === isAdoptive({ status: others });
    // An empty label counts as not filled in, not as a difference.
    const differs = own !== "" && others !== "" && own !== others && isSameKind;
    return [
      ...(rowOnChild === undefined ? [alert(`子→親の反映不足：${name}`)] : []),
      ...(differs ? [warn(`同じ親で続柄不一致：${name}（${own} / ${others}）`)] : []),
    ];
  });
  return [...unresolved(known, person, "children", "子"), ...issues];
}

function parentIssues(known: Known, person: Person): readonly ConsistencyIssue[] {
  // The counterpart of the alert in `childIssues`: a row missing on the parent's card is only a
  // warning, shown on the child's card.
  const oneSided = (known.asChild.get(person.id) ?? []).filter(({ rowOnParent }) => rowOnParent === undefined);
  const nameOf = (id: string) => known.relations.person(id)?.name || id;
  return [
    ...unresolved(known, person, "parents", "親"),
    ...oneSided.map(({ parentId }) => warn(`親→子の反映を要確認：${nameOf(parentId)}`)),
  ];
}

/** Whether the natural parents call the person the same, and so the adoptive parents. */
function wordsOfParents({ relations, asChild }: Known, { id }: Person): readonly ConsistencyIssue[] {
  // Either side can mark a link as adoptive, the child's word for the parent or the parent's for
  // the child. Links without a label drop out, as there is nothing to compare.
  const words = (asChild.get(id) ?? []).flatMap(({ parentId, rowOnParent, rowOnChild }) => {
    const label = rowOnParent === undefined ? "" : childLabel(rowOnParent);
    const isAdoptive = /養[父母]/.test(rowOnChild?.relation ?? "") || /養[子女]/.test(label);
    return label === "" ? [] : [{ name: relations.person(parentId)?.name ?? "", label, isAdoptive }];
  });
  // Each kind is judged by itself. If the father says "長男" and the mother "二男", the natural group
  // has two labels and gives one warning that lists both; "長男" beside an adoptive parent's
  // "養子（普通）" gives none.
  return [false, true].flatMap((isAdoptive) => {
    const group = words.filter((word) => word.isAdoptive === isAdoptive);
    if (new Set(group.map(({ label }) => label)).size < 2) return [];
    return [warn(`同じ親で続柄不一致：${group.map(({ name, label }) => `${name}=${label}`).join("、")}`)];
  });
}

/** Rows that name somebody who is not on the chart, or by a name that several bear. */
function unresolved(known: Known, { id, data }: Person, list: RowList, who: string): readonly ConsistencyIssue[] {
  // Two kinds of rows lead nowhere: those that hold only a name, taken from the stored data, and
  // below those whose ID belongs to nobody on the chart.
  const byName = storedRowsOf(data, list)
    .filter((row) => isNameOnlyRow(list, row))
    .map((row) => {
      const name = storedName(row);
      const count = known.namesakes.get(name)?.length ?? 0;
      return warn(count > 1 ? `同姓同名のため${who}の照合を要確認：${name}` : `${who}カード未登録：${name}`);
    });
  const rows =
    list === "spouseEntries"
      ? known.relations.spousesOf(id)
      : known.relations.person(id)?.[list === "children" ? "children" : "parents"];
  const byId = (rows ?? [])
    .filter(({ personId }) => personId !== "" && known.relations.person(personId) === undefined)
    .map(({ name, personId }) => warn(`${who}カード未登録：${name || personId}`));
  return [...byName, ...byId];
}

/** What a parent calls a child, as far as two parents must agree on it: every ordinary adoption is one. */
function childLabel({ relation, status }: Pick<ChildEntry, "relation" | "status">): string {
  const text = `${relation} ${status}`;
  // Must come before the general test, since these texts contain "養" too and would otherwise count
  // as ordinary. A relation "長男" with the status "養子（普通）" becomes "養子（普通）"; without "養" the
  // relation counts, and the status only if that is empty.
  if (text.includes("特別養") || /養[子女]（特別）/.test(text)) return "養子（特別）";
  return text.includes("養") ? "養子（普通）" : relation || status;
}

function pairOf(a: string, b: string): string {
  // Sorting makes the key the same for both orders: "P02" and "P01" give "P01 P02".
  return [a, b].sort().join(" ");
}
