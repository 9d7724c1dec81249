/**
 * A text for a cell of a CSV file. Spreadsheet programs calculate what begins like a formula, so an apostrophe keeps it a
 * text. Numbers stay numbers.
 */
export function spreadsheetText(text: string): string {
  return /^[=+\-@\t\r]/.test(text) && !NUMBER.test(text) ? `'${text}` : text;
}

const NUMBER = /^[+-][0-9,]*\.?[0-9]+$/;
