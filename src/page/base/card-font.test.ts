/*
 * Two tables fix which font list a stored name gives, and which size in points a stored value
 * gives.
 */
import { expect, test } from "vitest";
import { fontSizeCss, parseFontSize, safeFontFamily } from "./card-font";

const gothic = '"MS Gothic","ＭＳ ゴシック","MS PGothic","ＭＳ Ｐゴシック","ZelkoraEUDC",sans-serif';
const mincho = '"MS Mincho","ＭＳ 明朝","MS PMincho","ＭＳ Ｐ明朝","ZelkoraEUDC",serif';

// Mincho is looked for first, so a text with both names gives the Mincho list. The last row keeps
// its brackets and inner quotes because they stand inside closed quotes.
test.each([
  ["", gothic],
  [gothic, gothic],
  [mincho, mincho],
  [" ms pmincho ", mincho],
  ["ＭＳ Ｐ明朝", mincho],
  ["ＭＳ明朝", mincho],
  ["MS Gothic, MS Mincho", mincho],
  ["Meiryo", gothic],
  ["yu gothic ui", gothic],
  [" Noto Serif JP ", "Noto Serif JP"],
  ["x;} body { display: none", gothic],
  ["</style><script>", gothic],
  ["Noto /* Sans", gothic],
  ['"Noto Serif JP', gothic],
  ["Noto Serif JP', serif", gothic],
  ["Noto (Sans", gothic],
  [`"Tom's Hand (Bold)", 'Noto "JP"', serif`, `"Tom's Hand (Bold)", 'Noto "JP"', serif`],
])("font family %j", (stored, list) => {
  expect(safeFontFamily(stored)).toBe(list);
});

// 0.004 is above zero, so it is rounded to 0 and raised to 1, while -3 takes the fallback. A
// fallback of 0 is passed over for 10.5.
test.each([
  ["10.5pt", undefined, 10.5],
  ["10.5px", undefined, 10.5],
  [" 12 ", undefined, 12],
  [10.756, undefined, 10.76],
  [0.004, undefined, 1],
  [500, undefined, 72],
  ["大", undefined, 10.5],
  [-3, 12, 12],
  [null, 0, 10.5],
])("font size %j with fallback %j", (stored, fallback, size) => {
  expect(parseFontSize(stored, fallback)).toBe(size);
  expect(fontSizeCss(stored, fallback)).toBe(`${size}pt`);
});
