import type { ProjectDocument } from "../document/types";
import { personIdsIn } from "./references";

/** The highest number of an ID that anything in the project bears or names; 0 when there is none. */
export function highestUsedNumber(document: ProjectDocument): number {
  return highest(personIdsIn(document));
}

/** IDs for new persons, above everything that is still named: nobody inherits the rows of a person who is gone. */
export function nextPersonIds(document: ProjectDocument, count: number): readonly string[] {
  const used = personIdsIn(document);
  const result: string[] = [];
  for (let number = highest(used) + 1; result.length < count; number += 1) {
    const id = `L${String(number).padStart(4, "0")}`;
    if (!used.has(id)) result.push(id);
  }
  return result;
}

/** Longer numbers do not come from this program, and counting on from them would not end well. */
function highest(ids: ReadonlySet<string>): number {
  let result = 0;
  for (const id of ids) result = Math.max(result, Number(/^L(\d{1,9})$/i.exec(id)?.[1] ?? 0));
  return result;
}
