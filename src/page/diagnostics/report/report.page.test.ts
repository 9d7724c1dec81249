import { beforeAll, expect, test, vi } from "vitest";
import { isRecord } from "#shared/fields";
import { restoreAppState } from "../../document/project-file";
import { currentDocument } from "../../document/store";
import { calculateInheritance } from "../../inheritance/calculate";
import { firstStage } from "../../inheritance/chain";
import { normalizePersonSearchText } from "../../persons/person-search";
import { startPage } from "../../testing/start-page";
import { fullProject } from "../testing/full-project";
import { buildReportObject, sources } from "./collect";
import { maskedFile } from "./download";

beforeAll(startPage);

const PICTURE = "SWNoIGJpbiBlaW4gQmlsZCB2b24gZWluZW0gU3RhbW1iYXVt";

/** What nobody may find in a report again. */
const MARKS = [
  ...["渡辺銀次郎", "渡辺　銀次郎", "ﾜﾀﾅﾍﾞ ｷﾞﾝｼﾞﾛｳ", "渡辺", "もと", "𠮷野栄", "Jonathan Fairweather"],
  ...["090-1234-5678", "ginjiro@example.com", "東京都港区芝公園4丁目2番8号", `data:image/png;base64,${PICTURE}`],
];
const PARTS = [
  ...["渡辺", "銀次郎", "わたなべ", "ぎんじろう", "𠮷野", "jonathan", "fairweather", "ginjiro", "example.com"],
  ...["090-1234-5678", "港区", "芝公園", PICTURE],
].map(normalizePersonSearchText);

/** They hold the chart together. */
const IDS = new Set(["ledgerId", "spouseId", "stateId", "childId", "specialParentId", "connectingParentId"]);

/** A copy in which every text is a mark, beginning with this one; with `isFilling` only those that were empty. */
function marked(value: unknown, first: number, isFilling: boolean): unknown {
  let place = first;
  const next = () => MARKS[place++ % MARKS.length]!;
  const copy = (value: unknown, key: string): unknown => {
    if (typeof value === "string") {
      if (/^[[{]/.test(value)) return JSON.stringify(copy(JSON.parse(value), key));
      return IDS.has(key) || (isFilling && value !== "") ? value : next();
    }
    if (Array.isArray(value)) return value.map((item) => copy(item, key));
    if (!isRecord(value)) return value;
    const entries = Object.entries(value);
    return Object.fromEntries(
      entries.map(([name, item]) => [/[^\w:+→]/.test(name) ? `${next()}__${next()}` : name, copy(item, name)]),
    );
  };
  return copy(value, "");
}

const FINDINGS = {
  ...{ tester: "渡辺", category: "drawing", summary: "渡辺さんの線", steps: "渡辺銀次郎を押す", severity: "major" },
  ...{ expected: "JONATHAN FAIRWEATHERが相続人", actual: "銀次郎だけ", freeNote: "東京都港区芝公園4丁目の欄、𠮷野様" },
};

test.each(MARKS.map((mark, first) => [mark.slice(0, 22), first] as const))(
  "nothing of a project leaves the house in a report, whatever stands where: from %s on",
  async (_, first) => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    for (const isFilling of [false, true]) {
      const opened = restoreAppState(marked(fullProject(), first, isFilling));
      expect(opened.ok).toBe(true);
      if (isFilling) await calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });
      for (const item of document.querySelectorAll<HTMLElement>(".card-list-item")) item.click();

      for (const broken of ["", ...Object.keys(sources)]) {
        const fail = () => {
          throw new TypeError("渡辺銀次郎 is undefined");
        };
        const { text } = maskedFile(buildReportObject(FINDINGS, { ...sources, ...(broken && { [broken]: fail }) }));
        const folded = normalizePersonSearchText(JSON.stringify(JSON.parse(text)));
        expect(PARTS.filter((part) => folded.includes(part))).toEqual([]);
        // Sentences of the program have もと in them.
        const { appState, diagnostics, actionLog } = JSON.parse(text);
        expect(JSON.stringify([appState, diagnostics, actionLog])).not.toMatch(/もと/);
      }
    }
    expect(currentDocument().cards).toHaveLength(5);
  },
);
