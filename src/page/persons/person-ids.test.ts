/*
 * Checks that an ID for a new person lies above every countable number that a card bears or that
 * anything in the project names. Each case of the table builds a small project, asks for one ID
 * and compares it. The cases hide the highest number in different places: cards, rows, damaged
 * text, keys of flags and lines, register requests. The last test asks for two IDs at the limit
 * where counting stops reading numbers.
 */
import { describe, expect, test } from "vitest";
import type { ProjectDocument } from "../document/types";
import { highestUsedNumber, nextPersonIds } from "./person-ids";
import { type Family, familyDocument } from "./testing/family";

const chart = (members: Family, changes: Partial<ProjectDocument> = {}) => ({ ...familyDocument(members), ...changes });
/**
 * The card itself would only lead to L0002, so an expected L0008 proves that the L0007 inside the
 * given fields was found.
 */
const card = (data: Record<string, string>) => chart({ L0001: { data } });
const shifted = { dx: 1, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 };

describe("the next ID is above everything that is borne or named", () => {
  // Numbers of more than nine digits count as 0: beside the one with 17 digits, L0002 decides and
  // the answer is L0003.
  test.each<[string, ProjectDocument, string]>([
    ["an empty chart", chart({}), "L0001"],
    ["a card", chart({ L0003: {}, L0001: {} }), "L0004"],
    ["a small letter", chart({ l0009: {} }), "L0010"],
    ["four digits", chart({ L9999: {} }), "L10000"],
    ["a number that nobody can count on from", chart({ L12345678901234567: {}, L0002: {} }), "L0003"],
    ["other IDs", chart({ "cardstate-0007": {} }), "L0001"],
    ["a row", card({ children: '[{"name":"一郎","ledgerId":"L0007"}]' }), "L0008"],
    ["any field of a row", card({ parents: '[{"ledgerId":"L0002","personId":"L0007"}]' }), "L0008"],
    ["damaged rows", card({ marriageEntries: '[{"partnerLedgerId" : "L0007", "memo": ' }), "L0008"],
    ["a register record", card({ kosekiEntries: '[{"headPersonId":"L0007"}]' }), "L0008"],
    ["a special relation", card({ oldLawSpecialRelations: '[{"specialParentId":"L0007"}]' }), "L0008"],
    [
      "a designated grandchild",
      card({ oldLawSpecialRelations: '[{"childId":"L0002","grandchildren":[{"childId":"L0007"}]}]' }),
      "L0008",
    ],
    ["who passes the house on", card({ oldLawFromLedgerId: "L0007" }), "L0008"],
    ["a 廃除", card({ disinheritanceScoped: '{"L0012|auto":"1"}' }), "L0013"],
    ["a hidden line", chart({ L0001: {} }, { hiddenRelationshipKeys: ["parent-child:L0001→L0007"] }), "L0008"],
    [
      "a shifted line",
      chart(
        { L0001: {} },
        {
          relationshipLayout: {
            bundleHorizontalOffsets: { "bundle:L0001+L0007": 4 },
            relationshipLineOffsets: { "marriage:L0001↔L0008": shifted },
          },
        },
      ),
      "L0009",
    ],
    ["a register request", chart({ L0001: {} }, { kosekiRequestRows: [{ ledgerId: " L0012 " }] }), "L0013"],
  ])("%s", (_, document, expected) => {
    expect(nextPersonIds(document, 1)).toEqual([expected]);
  });
});

test("several new persons get successive IDs, and none that is taken", () => {
  const document = chart({ L999999999: {}, L1000000000: {} });
  // L1000000000 has ten digits and is not counted, so counting begins at 1000000000. That ID is
  // taken and skipped, which is why the new ones end in 1 and 2.
  expect(highestUsedNumber(document)).toBe(999999999);
  expect(nextPersonIds(document, 2)).toEqual(["L1000000001", "L1000000002"]);
});
