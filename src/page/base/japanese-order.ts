/** Puts names and addresses in the order of a Japanese list. */
export const { compare: compareJapanese } = new Intl.Collator("ja");
