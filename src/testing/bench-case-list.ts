/*
 * Prepares a reply with 50 made-up cases and returns the step that opens the case list, has it
 * laid out and closes it again. The bridge put on the window answers from memory, so the time
 * contains no reading of a stored index.
 */
import type { PersonIndexCaseSummary } from "#shared/person-index";
import { byId } from "../page/base/elements";
import { openPersonIndexCaseListDialog } from "../page/person-index/case-list-dialog";

/** 案件情報 with a full page of cases. How many persons are on the chart makes no difference. */
export const benchCaseList = {
  "draw the case list": () => {
    const cases = Array.from({ length: 50 }, (_, place) => describe(2001 + place));
    const reply = {
      ok: true,
      total: 400,
      totalCases: 400,
      offset: 0,
      limit: 50,
      globalMemo: "",
      updatedAt: "",
    } as const;
    // This has to be in place before the dialog opens. Each call gets a new reply object around
    // the same 50 cases.
    Object.assign(window, { personIndexBridge: { listCases: async () => ({ ...reply, cases }) } });
    return async () => {
      await openPersonIndexCaseListDialog();
      // Asking for the box makes the browser lay out the page now, within the run.
      document.body.getBoundingClientRect();
      byId("personIndexCaseListClose").click();
    };
  },
};

function describe(number: number): PersonIndexCaseSummary {
  return {
    caseId: String(number),
    caseName: `${number}_山田家`,
    personCount: 50,
    updatedAt: "2026-01-31T00:00:00.000Z",
    sourceFilePath: `C:\\案件\\${number}_山田家.zelkora`,
    sourceFileName: `${number}_山田家.zelkora`,
    kosekiStatus: { total: 9, obtained: 3, requesting: 2, pending: 4 },
    kosekiStatusAt: "2026-01-31T00:00:00.000Z",
    memo: "委任状あり。印鑑証明書は未着。",
    exportedAt: "",
    fiscalYear: "2026",
    groupName: "相続登記",
    progress: "作業中",
  };
}
