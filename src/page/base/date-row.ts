import "./date-row.css";
import { type Attributes, element } from "./elements";
import { ERAS, normalizeDateNumberPart, normalizeJapaneseDigits, parseJapaneseDateText } from "./era-dates";
import { isComposing } from "./keys";

const DEFAULT_ERA = "昭和";

/** The input for one date: the era, then year, month and day. The attributes give its id and its name for screen readers. */
export function createDateRow(attributes: Attributes = {}): HTMLElement {
  const eras = ERAS.map(({ name }) => element("option", { value: name, selected: name === DEFAULT_ERA }, name));
  const numbers = ["年", "月", "日"].flatMap((unit) => [
    element("input", { type: "text", inputmode: "numeric", maxlength: 2, autocomplete: "off", "aria-label": unit }),
    element("span", { "aria-hidden": "true" }, unit),
  ]);
  const row = element(
    "div",
    { role: "group", ...attributes, class: "date-row" },
    element("select", { "aria-label": "元号" }, ...eras),
    ...numbers,
  );
  correctTyping(row);
  row.addEventListener("keydown", goOnWithEnter);
  return row;
}

export interface DateRowParts {
  readonly era: string;
  readonly year: string;
  readonly month: string;
  readonly day: string;
}

export function dateRowParts(row: Element): DateRowParts {
  const [year = "", month = "", day = ""] = inputsOf(row).map((input) => normalizeDateNumberPart(input.value));
  return { era: eraSelectOf(row).value, year, month, day };
}

/** What stands in the row, be it a date or not: "昭和50年2月30日", "昭和年5月日". Empty while all three numbers are missing. */
export function dateRowText(row: Element): string {
  const { era, year, month, day } = dateRowParts(row);
  return year + month + day === "" ? "" : `${era}${year}年${month}月${day}日`;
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

export function applyDefaultShowaToEmptyDateRows(root: ParentNode = document): void {
  for (const row of root.querySelectorAll(".date-row")) {
    if (isEmpty(row)) eraSelectOf(row).value = DEFAULT_ERA;
  }
}

/** Brings the numbers of every row inside `root` within their limits, as typing does. */
export function refreshAllDateRows(root: Element = document.documentElement): void {
  const rows = root.matches(".date-row") ? [root] : root.querySelectorAll(".date-row");
  for (const row of rows) {
    for (const input of inputsOf(row)) correct(row, input, (typed) => finished(limited(row, input, typed)));
  }
}

/** Only where the user types. A stored year beyond its era's last stays as it is. */
function correctTyping(row: HTMLElement): void {
  let typedIn: HTMLInputElement | undefined;
  const limit = (input: HTMLInputElement) => correct(row, input, (typed) => limited(row, input, typed));
  /** The year with which the user came to the era. On the way to 明治, arrow keys pass over 大正, which was shorter. */
  let yearBefore: string | undefined;
  row.addEventListener("focusin", ({ target }) => {
    yearBefore = target instanceof HTMLSelectElement ? inputsOf(row)[0]!.value : undefined;
  });
  row.addEventListener("input", (event) => {
    if (event.target instanceof HTMLSelectElement) {
      const year = inputsOf(row)[0]!;
      correct(row, year, (shown) => limited(row, year, yearBefore ?? shown));
    }
    if (!(event.target instanceof HTMLInputElement)) return;
    typedIn = event.target;
    if (!(event as InputEvent).isComposing) limit(typedIn);
  });
  row.addEventListener("compositionend", () => typedIn && limit(typedIn));
  row.addEventListener("focusout", () => {
    if (typedIn !== undefined) correct(row, typedIn, finished);
    typedIn = undefined;
  });
}

/** Whoever listens to the row's `input` events hears of a correction too. */
function correct(row: Element, input: HTMLInputElement, change: (typed: string) => string): void {
  const corrected = change(input.value);
  if (input.value === corrected) return;
  input.value = corrected;
  row.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

function limited(row: Element, input: HTMLInputElement, typed: string): string {
  const lastYear = ERAS.find(({ name }) => name === eraSelectOf(row).value)?.lastYearNumber ?? 99;
  const most = [lastYear, 12, 31][inputsOf(row).indexOf(input)]!;
  const digits = normalizeJapaneseDigits(typed).replace(/\D+/g, "").slice(0, 2);
  return Number(digits) > most ? String(most) : digits;
}

/** A leading zero may be the beginning of "05"; once the field is left, it is none. */
function finished(typed: string): string {
  const number = normalizeDateNumberPart(typed);
  return number === "0" ? "1" : number;
}

/** Enter goes to the next field, and does nothing in the last one. */
function goOnWithEnter(event: KeyboardEvent): void {
  if (event.key !== "Enter" || isComposing(event)) return;
  const fields = [
    ...(event.currentTarget as Element).querySelectorAll<HTMLInputElement | HTMLSelectElement>("select, input"),
  ];
  const next = fields[fields.indexOf(event.target as HTMLInputElement) + 1];
  if (next === undefined) return;
  event.preventDefault();
  next.focus();
  if (next instanceof HTMLInputElement) next.select();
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
