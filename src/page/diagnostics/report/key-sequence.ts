/** Keys by their place on the keyboard, so that the input method does not matter. No chord of the program needs a digit. */
export const FIELD_TEST_COMMAND: readonly string[] = [..."2468013579"].map((digit) => `Digit${digit}`);

/** The longest pause after a key of the sequence, in milliseconds. */
const LONGEST_PAUSE = 2500;

/** How many keys of the sequence were pressed, and when the last one was. */
export interface Progress {
  readonly count: number;
  readonly time: number;
}

export const NOTHING_PRESSED: Progress = { count: 0, time: 0 };

/** The progress after one more key. It is complete with the last key of the sequence; the next one begins it again. */
export function afterKey(progress: Progress, code: string, time: number): Progress {
  const isInTime = time - progress.time <= LONGEST_PAUSE && !isComplete(progress);
  const count = isInTime ? progress.count : 0;
  if (code === FIELD_TEST_COMMAND[count]) return { count: count + 1, time };
  return code === FIELD_TEST_COMMAND[0] ? { count: 1, time } : NOTHING_PRESSED;
}

export function isComplete({ count }: Progress): boolean {
  return count === FIELD_TEST_COMMAND.length;
}
