/*
 * Masks each family of the law cases as a report, opens the chart from that report as a project
 * and calculates the heirs again. The rows must equal those of the unmasked document, so masking
 * may not disturb anything the calculation reads.
 */
import { expect, test } from "vitest";
import { checkAppState } from "../../document/project-file";
import { writeSections } from "../../document/sections";
import type { ProjectDocument } from "../../document/types";
import { buildForm2Rows } from "../../heirs/rows";
import { inheritanceCase } from "../../heirs/testing/family";
import { CASES } from "../../heirs/testing/law-cases";
import { putPersonsInOrder } from "../../persons/reading";
import { relationsOf } from "../../persons/relations";
import { maskReportObject } from "./mask";

/** What somebody opens who got only the report. */
function openedFromReport(document: ProjectDocument): ProjectDocument {
  // Seeding in card order makes the first card 人物A; a card without a name adds an empty text,
  // which takes no label.
  const names = document.cards.map(({ dataset }) => dataset.name ?? "");
  const { result } = maskReportObject({ appState: writeSections(document, new Date()) }, names);
  const opened = checkAppState((result as { readonly appState: unknown }).appState);
  if (!opened.ok) throw new Error(opened.message);
  return putPersonsInOrder(opened.document);
}

test("the chart in a report has the heirs, shares and reasons of the real one, in every family", () => {
  const lines = CASES.split("\n").filter((line) => line.includes("|"));
  const different = lines.filter((line) => {
    const { document, decedentId, options } = inheritanceCase(line);
    const rowsOf = (project: ProjectDocument) =>
      buildForm2Rows(relationsOf(project), decedentId, 1, options).map((row) =>
        [row.ledgerId, row.relationToDecedent, row.candidate, row.legalShare, row.reason].join(" "),
      );
    // The check for 人物A below shows that masking took place; without it, an unmasked copy would
    // pass as equal.
    const masked = openedFromReport(document);
    return rowsOf(masked).join("\n") !== rowsOf(document).join("\n") || masked.cards[0]!.dataset.name !== "人物A";
  });
  // Without enough cases, an empty list of differences would prove nothing.
  expect(lines.length).toBeGreaterThan(50);
  expect(different).toEqual([]);
});
