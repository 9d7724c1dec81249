/** Texts as a search compares them: letter case, full and half width make no difference. */
export function normalizeSearchText(text: string): string {
  return text.normalize("NFKC").toLowerCase();
}

/**
 * Names and readings as every search compares them: hiragana or katakana, blanks and punctuation make no difference
 * either. Only between digits a hyphen counts, for 1-2 is not 12.
 */
export function normalizePersonSearchText(value: string | undefined): string {
  return normalizeSearchText(value ?? "")
    .replace(/[ァ-ヶ]+/g, hiragana)
    .replace(/[\sー・、。,.\u2010-\u2015-](?<!\d[\u2010-\u2015-](?=\d))/g, "");
}

function hiragana(katakana: string): string {
  let text = "";
  for (let place = 0; place < katakana.length; place += 1)
    text += String.fromCharCode(katakana.charCodeAt(place) - 0x60);
  return text;
}
