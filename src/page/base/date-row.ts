import "./date-row.css";
import { type Attributes, element } from "./elements";
import { ERAS, normalizeDateNumberPart, parseJapaneseDateText } from "./era-dates";

const DEFAULT_ERA = "昭和";

/** The input for one date: the era, then year, month and day. The attributes give its id and its name for screen readers. */
export function createDateRow(attributes: Attributes = {}): HTMLElement {
  const eras = ERAS.map(({ name }) => element("option", { value: name, selected: name === DEFAULT_ERA }, name));
  const numbers = ["年", "月", "日"].flatMap((unit) => [
    element("input", { type: "text", autocomplete: "off", "aria-label": unit }),
    element("span", { "aria-hidden": "true" }, unit),
  ]);
  return element(
    "div",
    { role: "group", ...attributes, class: "date-row" },
    element("select", { "aria-label": "元号" }, ...eras),
    ...numbers,
  );
}

export interface DateRowParts {
  readonly era: string;
  readonly year: string;
  readonly month: string;
  readonly day: string;
}

export function getDateRowParts(row: Element): DateRowParts {
  const [year = "", month = "", day = ""] = inputsOf(row).map((input) => normalizeDateNumberPart(input.value));
  return { era: eraSelectOf(row).value, year, month, day };
}

/** The date text of the row; empty unless it is filled in and a real date. */
export function formatJapaneseDate(row: Element): string {
  const { era, year, month, day } = getDateRowParts(row);
  return parseJapaneseDateText(`${era}${year}年${month}月${day}日`).normalized;
}

/** "unfinished": there is something in the row, but no date that could be stored. */
export function dateRowState(row: Element): "empty" | "valid" | "unfinished" {
  if (isEmpty(row)) return "empty";
  return formatJapaneseDate(row) === "" ? "unfinished" : "valid";
}

/** Shows a date text as it is, also a date that does not exist or a year beyond its era's last. */
export function setDateRowParts(row: Element, text: string | undefined): void {
  const { era, year, month, day } = parseJapaneseDateText(text);
  eraSelectOf(row).value = era || DEFAULT_ERA;
  const parts = [year, month, day];
  inputsOf(row).forEach((input, index) => {
    input.value = parts[index] ?? "";
  });
}

export function clearDateRow(row: Element): void {
  setDateRowParts(row, "");
}

export function applyDefaultShowaToEmptyDateRows(root: ParentNode = document): void {
  for (const row of root.querySelectorAll(".date-row")) {
    if (isEmpty(row)) eraSelectOf(row).value = DEFAULT_ERA;
  }
}

function isEmpty(row: Element): boolean {
  return inputsOf(row).every((input) => input.value.trim() === "");
}

function eraSelectOf(row: Element): HTMLSelectElement {
  return row.querySelector("select")!;
}

function inputsOf(row: Element): HTMLInputElement[] {
  return [...row.querySelectorAll("input")];
}
