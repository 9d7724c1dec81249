import { dateRowText, setDateRowParts } from "../../base/date-row";
import { element } from "../../base/elements";
import { type SelectOption, showOptions } from "../../base/select-options";
import type { Termination } from "../../heirs/descent/special-relations";

const CHOOSE: SelectOption = { value: "", label: "選択してください" };

/** A list of choices, from value to label, that begins with none. */
export function options(labels: Readonly<Record<string, string>>): readonly SelectOption[] {
  return [CHOOSE, ...Object.entries(labels).map(([value, label]) => ({ value, label }))];
}

export function select(id: string): HTMLSelectElement {
  return element("select", { id });
}

/** Offers these, with `value` chosen or, when it is not among them, the first. */
export function offer(list: HTMLSelectElement, choices: readonly SelectOption[], value = list.value): void {
  const isOffered = choices.some((choice) => choice.value === value);
  showOptions(list, choices, isOffered ? value : choices[0]!.value);
}

/** Day and cause of an end. */
export interface EndFields {
  readonly date: HTMLElement;
  readonly cause: HTMLSelectElement;
}

export function showEnd({ date, cause }: EndFields, termination?: Termination): void {
  setDateRowParts(date, termination?.enabled ? termination.date : "");
  cause.value = termination?.enabled ? termination.cause : "";
}

export function readEnd({ date, cause }: EndFields) {
  return { date: dateRowText(date), cause: cause.value };
}
