import { parseJapaneseDateText } from "../base/era-dates";
import type { Card, OpenRecord } from "../document/types";
import { numberOf } from "../document/values";
import { personOf } from "./person";
import { isAdoptive } from "./rows";
import { parseStoredRows, serializeStoredArray, storedText } from "./stored-rows";

/** The card with the lines that its rows print: their ticked dates, the earliest first. Lines of another kind stay. */
export function withPrintedDates(card: Card): Card {
  const before = parseStoredRows(card.dataset.extraDateLines);
  const others = before.filter((line) => !LABELS.includes(storedText(line.label)));
  const lines = [...others, ...linesOfRows(card)].toSorted(
    (a, b) => orderOf(a, "sortKey") - orderOf(b, "sortKey") || orderOf(a, "sequence") - orderOf(b, "sequence"),
  );
  if (textsOf(lines) === textsOf(before)) return card;
  return { ...card, dataset: { ...card.dataset, extraDateLines: serializeStoredArray(lines) } };
}

/** The card after some of its rows were taken away, without the lines that these printed. It may print other dates than its rows say; those stay. */
export function withoutLostDates(before: Card, after: Card): Card {
  const printed = withPrintedDates(after);
  return printed.dataset.extraDateLines === withPrintedDates(before).dataset.extraDateLines ? after : printed;
}

const LABELS = ["婚姻", "離婚", "縁組", "離縁"];

function linesOfRows(card: Card): readonly OpenRecord[] {
  const { spouseEntries, marriageEntries, children, parents } = personOf(card);
  const marriages = [spouseEntries, marriageEntries].flatMap((rows) => [
    ...rows.map((row) => ({ label: "婚姻", isTicked: row.marriageDateEnabled, date: row.marriageDate })),
    ...rows.map((row) => ({ label: "離婚", isTicked: row.divorceDateEnabled, date: row.divorceDate })),
  ]);
  const adoptions = [...children, ...parents].filter(isAdoptive).flatMap((row) => [
    { label: "縁組", isTicked: row.adoptionDateEnabled, date: row.adoptionDate },
    { label: "離縁", isTicked: row.dissolutionDateEnabled, date: row.dissolutionDate },
  ]);
  // Who was adopted by a couple has one line for both.
  const differing = new Map(adoptions.map((line) => [JSON.stringify(line), line])).values();
  return [...marriages, ...differing]
    .filter(({ isTicked }) => isTicked)
    .flatMap(({ label, date }, sequence) => {
      const { gregorian, normalized: value } = parseJapaneseDateText(date);
      return gregorian === null ? [] : { label, value, sortKey: gregorian.getTime(), sequence };
    });
}

function orderOf(line: OpenRecord, field: "sortKey" | "sequence"): number {
  return numberOf(line[field]) ?? Number.MAX_SAFE_INTEGER;
}

function textsOf(lines: readonly OpenRecord[]): string {
  return JSON.stringify(lines.map(({ label, value }) => [label, value]));
}
