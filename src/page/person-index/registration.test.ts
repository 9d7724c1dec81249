/*
 * Checks the pure helpers of the registration: the case proposed from a file path, the rows made
 * from the cards, and the questions asked before a case changes. The rows come from a small family
 * document built by rowsOf, the replies of the index are written out by hand.
 */
import { expect, test } from "vitest";
import { people, registrationOf } from "../../backend/person-index/testing/index-of";
import type { CardData } from "../document/types";
import { familyDocument } from "../persons/testing/family";
import { conditionOf, projectFile, registrationRows } from "./registration";

// Full-width digits become plain ones in the ID while the name keeps its form, a leading zero
// stays, and digits that do not come first are ignored. A run of 35 digits is cut to 30 for the ID
// only.
test.each([
  ["C:\\案件\\２００１_相続.zelkora", "2001", "２００１_相続"],
  ["/home/山田/　０７ 山田家.JSON", "07", "　０７ 山田家"],
  ["C:\\山田家2001.zelkora", "", "山田家2001"],
  [`${"12345".repeat(7)}.zelkora`, "12345".repeat(6), "12345".repeat(7)],
  ["", "", ""],
])("the case proposed for %s", (filePath, caseId, caseName) => {
  expect(projectFile(filePath)).toMatchObject({ filePath, caseId, caseName });
});

/**
 * The keys L0, L1 and so on come back as person IDs. A default name keeps rows from being filtered
 * out when a case does not care about names.
 */
const rowsOf = (...persons: readonly CardData[]) => {
  const family = persons.map((data, index) => [`L${index}`, { name: data.name ?? "山田", data }] as const);
  return registrationRows(familyDocument(Object.fromEntries(family)).cards);
};

test.each([
  ["his last address", { address: "1番", lastAddress: "2番" }, "2番", "2番"],
  ["the present address counts for the living alone", { address: "1番" }, "", "1番"],
])("the address of a person: %s", (_, data, ofDecedent, ofOthers) => {
  // The same data goes in twice, first as the decedent and then without a relation, so one table
  // row tests both rules.
  const rows = rowsOf({ ...data, relation: "被相続人" }, data);
  expect(rows.map(({ address }) => address)).toEqual([ofDecedent, ofOthers]);
});

test("who has no name is not registered, also after a save without one", () => {
  const rows = rowsOf(
    { name: "山田太郎", relation: "長男", kosekiObtained: "1" },
    { name: " " },
    { name: "氏名未入力" },
  );
  // Matching against an array also compares its length, so this proves that the blank name and the
  // placeholder name were dropped.
  expect(rows).toMatchObject([{ personId: "L0", displayRelation: "長男", kosekiObtained: true, decedent: false }]);
});

test("a case that would change asks first, and each thing only once", () => {
  const request = registrationOf({ caseName: "鈴木家" });
  const renamed = { ok: false, code: "CASE_NAME_MISMATCH", existingCaseNames: ["山田家", "山田"] } as const;
  expect(conditionOf(renamed, request)).toMatchObject({
    question: expect.stringContaining("現在「山田家、山田」として"),
    yes: { confirmCaseNameChange: true },
  });
  expect(conditionOf(renamed, { ...request, confirmCaseNameChange: true })).toBeUndefined();

  // Two people are listed but seven are counted, so the question must end its list with 7 - 2 = 5
  // others.
  const removePeople = people("L0001 山田太郎", "L0002");
  const removal = { ok: false, code: "WILL_REMOVE_PEOPLE", removeCount: 7, removePeople } as const;
  const condition = conditionOf(removal, { ...request, confirmCaseNameChange: true });
  expect(condition?.question).toContain(
    "次の7人は今の作業データにいません。\n・山田太郎（L0001）\n・（氏名なし）（L0002）\nほか5人\n",
  );
  expect(condition?.yes).toEqual({ confirmRemoval: true });
});
