/*
 * Opens a project whose texts are marks such as names, a phone number and a picture, builds a
 * report from it and searches the masked text for pieces of these marks. `marked` puts them in,
 * `restoreAppState` opens the result, and `findings` then takes names from the open cards, so it
 * has to run after the opening. The report is built again with one source after another throwing,
 * so that error texts are searched too.
 */
import { beforeAll, expect, test, vi } from "vitest";
import { isRecord } from "#shared/fields";
import { normalizePersonSearchText } from "#shared/search-text";
import { restoreAppState } from "../../document/project-file";
import { currentDocument } from "../../document/store";
import { calculateInheritance } from "../../inheritance/calculate";
import { firstStage } from "../../inheritance/chain";
import { startPage } from "../../testing/start-page";
import { fullProject } from "../testing/full-project";
import { buildReportObject, type Findings, sources } from "./collect";
import { maskedFile } from "./download";

beforeAll(startPage);

const PICTURE = "SWNoIGJpbiBlaW4gQmlsZCB2b24gZWluZW0gU3RhbW1iYXVt";

/** What nobody may find in a report again. */
const MARKS = [
  ...["渡辺銀次郎", "渡辺　銀次郎", "ﾜﾀﾅﾍﾞ ｷﾞﾝｼﾞﾛｳ", "渡辺", "もと", "𠮷野栄", "Jonathan Fairweather"],
  ...["090-1234-5678", "ginjiro@example.com", "東京都港区芝公園4丁目2番8号", `data:image/png;base64,${PICTURE}`],
];
/**
 * Pieces instead of whole marks, so that a half masked name is found too. They are folded by the
 * same function as the report, or the two could not be compared.
 */
const PARTS = [
  ...["渡辺", "銀次郎", "わたなべ", "ぎんじろう", "𠮷野", "jonathan", "fairweather", "ginjiro", "example.com"],
  ...["090-1234-5678", "港区", "芝公園", PICTURE],
].map(normalizePersonSearchText);

/** They hold the chart together. */
const ID_KEY = /(?:^i|I)d$/;

/** A copy in which every text is a mark, beginning with this one; with `isFilling` only those that were empty. */
function marked(value: unknown, first: number, isFilling: boolean): unknown {
  let place = 0;
  // With `first` 0, the 1st text gets index 1 and the 12th gets (12 + 1) % 11 = 2: each pass over
  // the 11 marks is shifted by one.
  const next = () => {
    place += 1;
    // Otherwise the same field might have the same mark on each card.
    return MARKS[(first + place + Math.floor(place / MARKS.length)) % MARKS.length]!;
  };
  const copy = (value: unknown, key: string): unknown => {
    if (typeof value === "string") {
      // Lists are kept as JSON texts in a card's data. A mark in place of the whole text would
      // destroy the list, so the marks go inside.
      if (/^[[{]/.test(value)) return JSON.stringify(copy(JSON.parse(value), key));
      return ID_KEY.test(key) || (isFilling && value !== "") ? value : next();
    }
    if (Array.isArray(value)) return value.map((item) => copy(item, key));
    if (!isRecord(value)) return value;
    const entries = Object.entries(value);
    // Names used as keys are replaced as well, in the form of 甲__乙. Keys made of IDs, such as
    // "bundle:L0001+L0002", stay.
    return Object.fromEntries(
      entries.map(([name, item]) => [/[^\w:+→]/.test(name) ? `${next()}__${next()}` : name, copy(item, name)]),
    );
  };
  return copy(value, "");
}

/** What a tester might write of the persons on the chart. */
function findings(): Findings {
  const [first = "", second = "", third = "", ...others] = currentDocument().cards.map(({ dataset }) => dataset.name!);
  return {
    tester: first,
    category: "drawing",
    summary: `${second}さんの線`,
    steps: `1. ${third}を押す`,
    expected: others.join("と"),
    actual: `${first.slice(0, 2)}さんだけ`,
    severity: "major",
    freeNote: "港区芝公園4丁目の欄",
  };
}

// Cut at 22 characters, the title of the picture's round ends right after "base64,".
test.each(MARKS.map((mark, first) => [mark.slice(0, 22), first] as const))(
  "nothing of a project leaves the house in a report, whatever stands where: from %s on",
  async (_, first) => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    // The first pass overwrites dates and states too. The second keeps what was filled in, so that
    // an inheritance can still be calculated.
    for (const isFilling of [false, true]) {
      const opened = restoreAppState(marked(fullProject(), first, isFilling));
      expect(opened.ok).toBe(true);
      if (isFilling) await calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });
      for (const item of document.querySelectorAll<HTMLElement>(".card-list-item")) item.click();

      for (const broken of ["", ...Object.keys(sources)]) {
        const fail = () => {
          throw new TypeError("渡辺銀次郎 is undefined");
        };
        // With `broken` empty, spreading "" adds nothing and all sources work.
        const { text } = maskedFile(buildReportObject(findings(), { ...sources, ...(broken && { [broken]: fail }) }));
        const folded = normalizePersonSearchText(JSON.stringify(JSON.parse(text)));
        // Comparing the list of hits with [] makes a failure name the pieces that got through.
        expect(PARTS.filter((part) => folded.includes(part))).toEqual([]);
        // Sentences of the program have もと in them.
        const { appState, diagnostics, actionLog, inheritanceResult } = JSON.parse(text);
        expect(JSON.stringify([appState, diagnostics, actionLog])).not.toMatch(/もと/);
        // Without heirs, the search would have had no real result to look through.
        if (isFilling && broken === "") expect(inheritanceResult.heirCount).toBeGreaterThan(0);
      }
    }
    expect(currentDocument().cards).toHaveLength(6);
  },
);
