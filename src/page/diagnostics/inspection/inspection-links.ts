/*
 * Checks relations that take two cards to judge. For marriages and parent-child links, each row is
 * paired with the row that answers it on the other person's card, and a missing or contradicting
 * answer becomes a finding. Circles of descent are searched separately, over the parent-child
 * links already collected. The functions change none of their input and return their findings as
 * lists.
 */
import { groupBy } from "../../base/group-by";
import type { OpenRecord } from "../../document/types";
import {
  isDateShareStored,
  relationKind,
  type Subject,
  type Subjects,
  storedSpouseStatus,
  trimmed,
} from "../../persons/strict-reading";
import type { Finding } from "./findings";
import type { Field, FoundKeys, RowsOfPersons } from "./inspection-rows";

/** A row about another person, and his first row about this one. */
interface Answered {
  readonly source: Subject;
  readonly target: Subject;
  readonly row: OpenRecord;
  /**
   * Undefined when the other card does not mention this person.
   */
  readonly answer: OpenRecord | undefined;
}

function answered({ unique }: Subjects, rows: RowsOfPersons, source: Subject, field: Field, answers: Field) {
  return (rows.get(source)?.[field] ?? []).flatMap(({ id, row }): Answered[] => {
    const target = unique.get(id);
    // An ID that does not lead to exactly one person, or leads back to the same one, has no other
    // card to ask.
    if (target === undefined || target === source) return [];
    // Later rows about the same person are not consulted.
    const answer = rows.get(target)?.[answers].find((other) => other.id === source.id)?.row;
    return [{ source, target, row, answer }];
  });
}

/** Both cards must record a marriage, and in the same way. Every pair is looked at from both sides. */
export function inspectSpouses(subjects: Subjects, rows: RowsOfPersons): readonly Finding[] {
  return [...subjects.unique.values()].flatMap((person) =>
    answered(subjects, rows, person, "spouseEntries", "spouseEntries").flatMap(inspectMarriage),
  );
}

function inspectMarriage({ source, target, row, answer }: Answered): readonly Finding[] {
  const persons = { source, target };
  // Without an answer there is nothing further to compare, so this finding stands alone.
  if (answer === undefined) {
    const pair = `${source.id} ${source.name} → ${target.id} ${target.name}`;
    const message = `配偶者関係が片方向だけ登録されています。${pair}`;
    return [{ code: "ONE_WAY_SPOUSE_RELATION", ...persons, relationType: "配偶者", message }];
  }
  const findings: Finding[] = [];
  const [status, otherStatus] = [storedSpouseStatus(row), storedSpouseStatus(answer)];
  // A blank status contradicts nothing: "" against "former" gives no finding.
  if (status !== "" && otherStatus !== "" && status !== otherStatus) {
    // The message quotes the words as stored, although the comparison went by the normalized
    // status.
    const [own, other] = [row, answer].map((side) => trimmed(side.status) || "不明");
    const message = `配偶者関係の状態が一致しません（${source.name}側：${own}、${target.name}側：${other}）。`;
    findings.push({ code: "SPOUSE_RELATION_MISMATCH", ...persons, relationType: "配偶者区分", message });
  }
  // Differing dates are a contradiction only when both cards have the sharing switched on.
  if (!isDateShareStored(row) || !isDateShareStored(answer)) return findings;
  for (const [field, relationType] of Object.entries({ marriageDate: "婚姻日", divorceDate: "離婚日" })) {
    const [own, other] = [trimmed(row[field]), trimmed(answer[field])];
    // Two blank dates agree. A date against a blank does not, and the message shows the blank side
    // as 空欄.
    if (own === other) continue;
    const sides = `${source.name}側：「${own || "空欄"}」、${target.name}側：「${other || "空欄"}」`;
    const message = `${relationType}の共有がONですが、双方の値が一致しません（${sides}）。`;
    findings.push({ code: "SPOUSE_RELATION_MISMATCH", ...persons, relationType, message });
  }
  return findings;
}

/** Both cards must record the link. Whether they agree on an adoption is asked from the parent's side only. */
export function inspectParentsAndChildren(subjects: Subjects, rows: RowsOfPersons): readonly Finding[] {
  return [...subjects.unique.values()].flatMap((person) => [
    ...answered(subjects, rows, person, "children", "parents").flatMap((link) => {
      if (link.answer === undefined) return oneWayLink(link, "親側", "子側");
      const [kind, otherKind] = [relationKind(link.row), relationKind(link.answer)];
      // A kind that either card leaves open cannot disagree with the other.
      if (kind === undefined || otherKind === undefined || kind === otherKind) return [];
      const message = "親子関係の実親子・養親子区分が双方で一致しません。";
      const { source, target } = link;
      return { code: "RELATION_KIND_MISMATCH", source, target, relationType: "親子種別", message } as const;
    }),
    ...answered(subjects, rows, person, "parents", "children").flatMap((link) =>
      link.answer === undefined ? oneWayLink(link, "子側", "親側") : [],
    ),
  ]);
}

/**
 * `side` is the role of the source, whose card has the row, and `otherSide` that of the target,
 * whose card lacks it. The kind is read from the one row that exists.
 */
function oneWayLink({ source, target, row }: Answered, side: string, otherSide: string): Finding {
  const there = `${side}には${target.id} ${target.name}が登録されていますが`;
  const message = `親子関係が片方向だけ登録されています。${there}、${otherSide}に${source.id} ${source.name}がありません。`;
  const relationType = relationKind(row) === "adoptive" ? "養親子" : "親子";
  return { code: "ONE_WAY_PARENT_CHILD_RELATION", source, target, relationType, message };
}

/** Searches in depth with a stack of its own: a long line of descent must not exhaust the program's. */
export function inspectCycles({ unique }: Subjects, parentChild: FoundKeys["parentChild"]): readonly Finding[] {
  const findings = new Map<string, Finding>();
  // Maps each parent to its pairs of parent and child.
  const links = groupBy(parentChild.values(), ([parentId]) => parentId);
  // Parents outside the unique persons are included. A child that is neither among these nor a
  // parent itself leads nowhere and cannot close a circle.
  const nodes = new Set([...unique.keys(), ...links.keys()]);
  // `visited` lasts for the whole search, while `places` holds just the IDs on the current path. A
  // child reached by two branches is visited but no longer on the path, and so is not taken for a
  // circle.
  const visited = new Set<string>();
  const path: { readonly id: string; nextLink: number }[] = [];
  const places = new Map<string, number>();
  const enter = (id: string) => {
    if (visited.has(id) || !nodes.has(id)) return;
    visited.add(id);
    places.set(id, path.length);
    path.push({ id, nextLink: 0 });
  };

  for (const start of nodes) {
    enter(start);
    // The end of the path is read anew each time, since the body may have added or removed a node.
    for (let node = path.at(-1); node !== undefined; node = path.at(-1)) {
      const childId = links.get(node.id)?.[node.nextLink]?.[1];
      // Moves on before the child is entered, so that the search resumes at the next link when it
      // comes back here.
      node.nextLink += 1;
      if (childId === undefined) {
        // Path and places must shrink together, or a finished node would still look like an
        // ancestor.
        path.pop();
        places.delete(node.id);
        continue;
      }
      const place = places.get(childId);
      if (place === undefined) {
        enter(childId);
      } else {
        // With the path L1, L2, L3 and a link from L3 to L2, the place is 1, the members are L2
        // and L3, and the message reads L2 → L3 → L2. L1 only leads to the circle and is left out.
        const members = path.slice(place).map(({ id }) => id);
        const cycle = [...members, childId];
        // Sorting makes the key independent of where the circle was entered.
        const key = members.toSorted().join("::");
        const finding: Finding = {
          code: "CIRCULAR_PARENT_CHILD_RELATION",
          source: unique.get(node.id),
          target: unique.get(childId),
          relationType: "親子循環",
          message: `親子関係に循環があります。${cycle.join(" → ")}`,
          extras: { cycle },
        };
        if (!findings.has(key)) findings.set(key, finding);
      }
    }
  }
  return [...findings.values()];
}
