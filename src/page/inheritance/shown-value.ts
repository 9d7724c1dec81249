/*
 * Derives from a calculation what the canvas displays: each person's relation and share, the
 * stage, the deaths that follow and the highlight classes. The rows of the shown stage are worked
 * out once, from the current document, and feed all of these. Only the highlights also look at the
 * other stages of a chain.
 */
import { parseDay } from "../base/era-dates";
import { type InheritanceValue, noInheritance } from "../canvas/inheritance-value";
import type { ProjectDocument } from "../document/types";
import { overOneDenominator } from "../heirs/law/fractions";
import type { Form2Row } from "../heirs/law/types";
import { isEstateAtDeath } from "../heirs/old-law/estate";
import { hasDied } from "../persons/person";
import { relationsOf } from "../persons/relations";
import type { Calculation } from "./calculation";
import { displayedRows, heirRows, isOpen } from "./stage-rows";

/** What cards and person list show of a calculation. */
export function inheritanceValue(document: ProjectDocument, calculation: Calculation | undefined): InheritanceValue {
  if (calculation === undefined) return noInheritance;
  const { shown, bulk } = calculation;
  const relations = relationsOf(document);
  const rows = displayedRows(document, shown);
  // Taken over all rows together, since a common denominator depends on every share in the stage.
  const shares = overOneDenominator(new Map(rows.map((row) => [row.ledgerId, row.legalShare])));
  const candidates = rows.filter(isCandidate);
  return {
    persons: new Map(
      rows.map(({ ledgerId, relationToDecedent, candidate }) => [
        ledgerId,
        { relation: relationToDecedent.trim() || "人物", candidate, legalShare: shares.get(ledgerId) || "なし" },
      ]),
    ),
    stage: {
      order: shown.order,
      decedentName: relations.person(shown.ledgerId)?.name ?? "",
      isEstateAtDeath: isEstateAtDeath(relations, shown.ledgerId, shown.estateBasis),
      candidateIds: candidates.map((row) => row.ledgerId),
      isOpen: isOpen(document, shown, undefined, rows),
    },
    nextSuccession: nextSuccession(candidates),
    bulkStatus: bulk?.status,
    highlights: highlights(document, calculation, candidates),
  };
}

function nextSuccession(candidates: readonly Form2Row[]): InheritanceValue["nextSuccession"] {
  // Two infinite days differ by NaN, which `|| 0` turns into a tie; the stable sort then leaves
  // those persons in row order.
  const deaths = candidates
    .flatMap(({ ledgerId, name, death, nextSuccessionInfo: next }) =>
      next === undefined ? [] : [{ ledgerId, name, death: death.trim(), nextOrder: next.order }],
    )
    .toSorted((a, b) => parseDay(a.death) - parseDay(b.death) || 0);
  const [first] = deaths;
  return first && { count: deaths.length, nextOrderBase: first.nextOrder, items: deaths };
}

/** With one stage the colours are those of its rows now. Those of a chain stay until it is followed again. */
function highlights(
  document: ProjectDocument,
  { stages, document: followed }: Calculation,
  shown: readonly Form2Row[],
): ReadonlyMap<string, string> {
  const relations = relationsOf(document);
  const shownIds = new Set(shown.map((row) => row.ledgerId));
  const classes = new Map<string, string>();
  // `followed` is the document the calculation was made from, while `shown` and the marks for the
  // dead come from the current one.
  const chain = stages.length > 1 ? stages.flatMap((stage) => heirRows(followed, stage).filter(isCandidate)) : [];
  for (const id of new Set([...chain, ...shown].map((row) => row.ledgerId))) {
    const isDead = hasDied(relations.person(id)?.data ?? {});
    // A dead candidate of another stage gets the first two classes, a living one of the shown
    // stage the first and third, a dead one of the shown stage all four.
    const marks = [
      "inheritance-candidate-highlight",
      isDead && "inheritance-post-death-name-red",
      shownIds.has(id) && "next-succession-candidate-highlight",
      shownIds.has(id) && isDead && "succession-post-death-name-red",
    ];
    classes.set(id, marks.filter(Boolean).join(" "));
  }
  const rootId = stages[0]?.ledgerId ?? "";
  // Has to come after the loop: it puts its class before those the first decedent may have got
  // there as a candidate, and the loop would overwrite an earlier entry.
  classes.set(rootId, ["inheritance-decedent-highlight", classes.get(rootId)].filter(Boolean).join(" "));
  return classes;
}

function isCandidate({ candidate }: Form2Row): boolean {
  return candidate === "候補";
}
