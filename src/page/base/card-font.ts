import { clamp } from "./numbers";

const STANDARD_FONT_SIZE_PT = 10.5;

const GOTHIC = '"MS Gothic","ＭＳ ゴシック","MS PGothic","ＭＳ Ｐゴシック","ZelkoraEUDC",sans-serif';
const MINCHO = '"MS Mincho","ＭＳ 明朝","MS PMincho","ＭＳ Ｐ明朝","ZelkoraEUDC",serif';

/** The font list that a stored or chosen name stands for. Unknown fonts stay as they are, unless the text could end a style rule. */
export function safeFontFamily(raw: string): string {
  const text = raw.trim();
  if (/MS\s*P?Mincho|ＭＳ\s*Ｐ?明朝/i.test(text)) return MINCHO;
  if (text === "" || /MS\s*P?Gothic|ＭＳ\s*Ｐ?ゴシック|Meiryo|Yu\s*Gothic/i.test(text)) return GOTHIC;
  // Left open, a quote or bracket would take the rules behind the list with it.
  const unquoted = text.replace(/"[^"]*"|'[^']*'/g, "");
  return /[;{}<>\\\p{Cc}]|\/\*/u.test(text) || /["'()[\]]/.test(unquoted) ? GOTHIC : text;
}

/** A size in points, 1 to 72 in hundredths. The unit is not read: older files say "10.5px" and mean 10.5 pt. */
export function parseFontSize(value: unknown, fallback = STANDARD_FONT_SIZE_PT): number {
  const size = Number.parseFloat(String(value).trim());
  if (!(size > 0)) return fallback > 0 ? fallback : STANDARD_FONT_SIZE_PT;
  return clamp(Math.round(size * 100) / 100, 1, 72);
}

/** Shortest text: "10.5", "12". */
export function formatFontSize(value: unknown, fallback?: number): string {
  return String(parseFontSize(value, fallback));
}

export function fontSizeCss(value: unknown, fallback?: number): string {
  return `${formatFontSize(value, fallback)}pt`;
}
