/** Forms of one letter that stand for each other in names. The first stands for all. */
const FORMS = ["高髙", "崎﨑", "辺邊邉", "斎齋斉齊", "浜濱濵", "沢澤", "島嶋", "桜櫻", "吉𠮷"];

const FIRST_FORMS = new Map(FORMS.flatMap(([first = "", ...others]) => others.map((other) => [other, first] as const)));
/** Also the signs that choose a form of the letter before them, as in 葛󠄀. */
const OTHER_FORM = new RegExp(`[${[...FIRST_FORMS.keys()].join("")}\\u{fe00}-\\u{fe0f}\\u{e0100}-\\u{e01ef}]`, "gu");

/** A text in which it makes no difference in which form its letters were written: 髙橋 is 高橋. */
export function withPlainLetters(text: string): string {
  return text.replace(OTHER_FORM, (letter) => FIRST_FORMS.get(letter) ?? "");
}
