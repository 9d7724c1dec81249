/** A text while it is masked. What this run of the masking put in is remembered as such, and never recognised by its look. */
export type Piece = { readonly text: string } | { readonly masked: string };

export function joined(pieces: readonly Piece[]): string {
  return pieces.map((piece) => ("text" in piece ? piece.text : piece.masked)).join("");
}

/** Goes on with what is not masked yet. */
export function inTexts(pieces: readonly Piece[], split: (text: string) => readonly Piece[]): readonly Piece[] {
  return pieces.flatMap((piece) => ("text" in piece ? split(piece.text) : [piece]));
}

/** As many ● as the text has UTF-16 units. Blanks, lines and the asterisks that hold a memo in its column stay. */
export function redacted(text: string): string {
  return text.replace(/[^\n\r \t\u3000*＊]/g, "●");
}

/** The number in the system of these digits that has no zero: A to Z, AA, AB. Counted from 0. */
export function numeral(index: number, digits: readonly string[]): string {
  const rest = Math.floor(index / digits.length);
  return (rest === 0 ? "" : numeral(rest - 1, digits)) + digits[index % digits.length];
}
