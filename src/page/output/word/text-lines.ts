import type { CoveredCharacter } from "../../canvas/masks/covered-text";

export const NO_BREAK_SPACE = "\u00a0";
export const WIDE_SPACE = "\u3000";

/** A text line by line: a new one begins at these places too. What lies under a mask is blank, and as wide. */
export function linesOf(
  text: string,
  starts: readonly number[] = [],
  covered: readonly CoveredCharacter[] = [],
): readonly string[] {
  return [0, ...starts].flatMap((start, index) => {
    const end = starts[index] ?? text.length;
    let [line, done] = ["", start];
    for (const { from, to, isWide } of covered) {
      if (from < start || from >= end) continue;
      line += text.slice(done, from) + (isWide ? WIDE_SPACE : NO_BREAK_SPACE);
      done = to;
    }
    return (line + text.slice(done, end)).split(/\r\n|\r|\n/);
  });
}

/**
 * A line with all its blanks: of several side by side Word would leave one, and of those at its beginning none. A tab, which
 * would be one blank too, leads to the next two letters, as on the canvas.
 */
export function withAllBlanks(line: string): string {
  const [first = "", ...others] = line.split("\t");
  const untabbed = others.reduce((text, next) => text + blanksAfter(text) + next, first);
  return untabbed.replace(/(?<=^| ) /g, NO_BREAK_SPACE);
}

/** From one tab stop to the next, in half letters. */
const TAB_SIZE = 4;

function blanksAfter(text: string): string {
  const narrow = text.match(/[ -~\u00a0\uff61-\uff9f]/g) ?? [];
  const missing = TAB_SIZE - ((2 * [...text].length - narrow.length) % TAB_SIZE);
  return NO_BREAK_SPACE.repeat(missing % 2) + WIDE_SPACE.repeat(missing / 2);
}
