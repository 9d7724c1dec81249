import { dateState, parseJapaneseDateText } from "../base/era-dates";

/** A date of the dialog as it is stored: as it was when the user did not change it, else empty unless it exists. */
export function storedDate(typed: string, opened = ""): string {
  return isSameDate(typed, opened) ? opened : parseJapaneseDateText(typed).normalized;
}

/** Whether the user typed a date that cannot be stored: an incomplete one, or one that does not exist. */
export function isLostDate(typed: string, opened = ""): boolean {
  return !isSameDate(typed, opened) && dateState(typed) === "unreadable";
}

/** "昭和50年月日", as the fields give it back, is the stored "昭和50年". */
function isSameDate(typed: string, opened: string): boolean {
  if (typed === opened) return true;
  const [a, b] = [typed, opened].map(parseJapaneseDateText);
  return a!.year !== "" && a!.era === b!.era && a!.year === b!.year && a!.month === b!.month && a!.day === b!.day;
}
