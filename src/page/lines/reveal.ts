import { groupBy } from "../base/group-by";
import { painted } from "../base/painted";
import { bundleKeyOf, personsInLineKey } from "../persons/line-keys";
import { drawnLines, showOnlyLines } from "./layer";
import type { RelationshipLine } from "./line";

const MOST_FRAMES = 120;

/** Lets the lines on the canvas appear one family after another, `centerId`'s own first. `progress` hears after each frame. */
export async function revealLines(centerId: string, progress: (done: number, total: number) => void): Promise<void> {
  const families = familiesInOrder(drawnLines(), centerId);
  const step = Math.ceil(families.length / MOST_FRAMES);
  const shown = new Set<string>();
  try {
    for (let done = 0; done < families.length; done += step) {
      const next = families.slice(done, done + step);
      for (const { key } of next.flat()) shown.add(key);
      showOnlyLines(shown);
      progress(done + next.length, families.length);
      await painted();
    }
  } finally {
    showOnlyLines();
  }
}

/** The two lines of a marriage are one family, so are all lines from a couple to its children, and each line of a single parent. */
function familiesInOrder(
  lines: readonly RelationshipLine[],
  centerId: string,
): readonly (readonly RelationshipLine[])[] {
  const families = [...groupBy(lines, ({ key, group }) => bundleKeyOf(key) ?? group).values()];
  const isNear = (family: readonly RelationshipLine[]) =>
    family.some(({ key }) => personsInLineKey(key).includes(centerId));
  return [...families.filter(isNear), ...families.filter((family) => !isNear(family))];
}
