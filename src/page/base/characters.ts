/** Finds the characters of a text. One can be several code units long. */
export const segmenter = new Intl.Segmenter("ja");

/** With their places on the screen. Blanks show nothing, and line breaks must stay: neither is among them. */
export function charactersOf(text: Text) {
  const range = document.createRange();
  return [...segmenter.segment(text.data)]
    .filter(({ segment }) => segment.trim() !== "")
    .map(({ segment, index: from }) => {
      const to = from + segment.length;
      range.setStart(text, from);
      range.setEnd(text, to);
      return { from, to, rect: range.getBoundingClientRect() };
    });
}
