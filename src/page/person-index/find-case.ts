import type { PersonIndexCaseSummary } from "#shared/person-index";
import type { PersonIndex } from "./window";

const PAGE_SIZE = 100;
const MOST_PAGES = 10;

/** The case with exactly this ID; false when there is none, undefined when it could not be found out. */
export async function findCase(
  index: PersonIndex,
  caseId: string,
): Promise<PersonIndexCaseSummary | false | undefined> {
  // The index finds every case whose ID or name holds the words.
  for (let page = 0; page < MOST_PAGES; page += 1) {
    const offset = page * PAGE_SIZE;
    const reply = await index.listCases({ query: caseId, offset, limit: PAGE_SIZE });
    if (!reply.ok) return undefined;
    const found = reply.cases.find((item) => item.caseId === caseId);
    if (found !== undefined) return found;
    if (offset + reply.cases.length >= reply.total) return false;
  }
  return undefined;
}
