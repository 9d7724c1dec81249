/*
 * Fills a person index in a temporary folder with made-up cases, then times searching, listing and
 * saving. All cases are registered in one change and loaded back through the store; the searches
 * and lists work on that loaded index, while the memo is saved through the store again. The folder
 * is removed at the end, also after an error.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { PersonIndexRegistrationRow } from "#shared/person-index";
import { createEmptyPersonIndex, type PersonIndexData } from "../backend/person-index/document";
import { listCases, search } from "../backend/person-index/lists";
import { registerCase, type Save, updateCaseMemo } from "../backend/person-index/operations";
import { createPersonIndexStore } from "../backend/person-index/store";
import { createProtectedFiles } from "../backend/protection/envelope";
import { createProtectionKeys } from "../backend/protection/key";
import { timeOne } from "./timing";

/**
 * The titles printed below name the product, 20,000, and have to follow when one of these numbers
 * changes.
 */
const CASES = 400;
const PERSONS_OF_A_CASE = 50;

/** Prints how long the user waits for the persons of all projects: 20,000 in 400 cases. */
export async function benchPersonIndex(): Promise<void> {
  const userData = mkdtempSync(join(tmpdir(), "zelkora-bench-"));
  // The function after ignores what it is given and returns one that does nothing, so work put off
  // through this clock never runs.
  const platform = {
    folders: { userData, documents: userData, home: userData },
    clock: { now: Date.now, after: () => () => {} },
    protectedStorage: { isAvailable: () => false, encrypt: () => new Uint8Array(), decrypt: () => "" },
  };
  try {
    const files = createProtectedFiles(createProtectionKeys(platform), platform.clock);
    const store = createPersonIndexStore(platform, files);
    await store.changePersonIndex("bench", (_, save) => ({ index: registerCases(save), reply: undefined }));
    const index = await store.loadPersonIndex();
    // New record objects under the same keys: whatever is remembered for a record object, as
    // rememberFor does it, is not known for the copies.
    const copyOf = ({ records }: PersonIndexData) => new Map([...records].map(([key, record]) => [key, { ...record }]));
    // The copy is made inside the operation, so a repeated run would again begin with new records.
    // The copying is part of what runs.
    await timeOne("search 20,000 registered persons for the first time", () =>
      search({ ...index, records: copyOf(index) }, { query: "花子 千代田" }),
    );
    // Here the loaded records themselves are searched, the same objects each time.
    await timeOne("search them again", () => search(index, { query: "花子 千代田" }));
    await timeOne("list them all", () => search(index, {}));
    await timeOne("list their cases", () => listCases(index, {}));
    await timeOne("save the memo of a case", () =>
      store.changePersonIndex("bench", (current, save) =>
        updateCaseMemo(current, { caseId: "2001", memo: "済" }, save),
      ),
    );
  } finally {
    rmSync(userData, { recursive: true });
  }
}

function registerCases(save: Save): PersonIndexData {
  let index = createEmptyPersonIndex(save.updatedAt);
  for (let number = 0; number < CASES; number += 1) {
    const caseId = String(2001 + number);
    const people = Array.from({ length: PERSONS_OF_A_CASE }, (_, place) => describe(place));
    // Each case is added to the index that the one before returned. The IDs run from 2001 to 2400,
    // so the case 2001 whose memo is saved later exists.
    index = registerCase(index, { caseId, caseName: `${caseId}_山田家`, people }, save).index;
  }
  return index;
}

function describe(place: number): PersonIndexRegistrationRow {
  // Place 0 gives L0001, the only decedent of the case. The same person IDs return in each case,
  // so a person is told apart only together with the case ID.
  return {
    personId: `L${String(place + 1).padStart(4, "0")}`,
    decedent: place === 0,
    name: `山田花子${place}`,
    kana: "ヤマダハナコ",
    sex: "女",
    displayRelation: "長女",
    birth: "昭和40年3月1日",
    death: "",
    address: `東京都千代田区千代田一丁目${place}番`,
    honseki: "東京都千代田区千代田一丁目1番",
    regAddress: "",
    kosekiObtained: true,
    memo: "住民票の除票は保存期間の経過により取得できない。",
  };
}
