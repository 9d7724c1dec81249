import { button } from "../base/dialog-parts";
import { element } from "../base/elements";

export interface ChoiceOrTextOptions {
  /** The field of the line that the control shows. */
  readonly field: string;
  readonly label: string;
  /** Without any, the control is a plain text field. */
  readonly choices: readonly string[];
  readonly value: string;
  /** Hears each choice, and each key stroke as "typed". To begin typing, or to go back to the list, empties the text. */
  readonly change: (value: string, how: "chosen" | "typed") => void;
}

export interface ChoiceOrText {
  readonly element: HTMLElement;
  value(): string;
  /** Shows another value, as a choice when it is one. `change` does not hear of it. */
  show(value: string): void;
}

/** One field that is chosen from a list or, after 手入力..., typed. */
export function createChoiceOrText(options: ChoiceOrTextOptions): ChoiceOrText {
  const control = options.choices.length === 0 ? createPlainText(options) : createChoice(options);
  control.show(options.value);
  return control;
}

function createPlainText({ field, label, change }: ChoiceOrTextOptions): ChoiceOrText {
  const input = element("input", { type: "text", "data-f": field, placeholder: label, autocomplete: "off" });
  input.addEventListener("input", () => change(input.value, "typed"));
  return {
    element: input,
    value: () => input.value,
    show(value) {
      input.value = value;
    },
  };
}

const TYPED = "__custom__";

function createChoice({ field, label, choices, change }: ChoiceOrTextOptions): ChoiceOrText {
  const select = element("select", { "aria-label": label });
  const input = element("input", { type: "text", placeholder: "手入力", "aria-label": label, autocomplete: "off" });
  const back = button("↩", { class: "small-btn", title: "リストに戻る" });
  const text = element("span", { class: "kreq-typed" }, input, back);

  const offer = (offered: readonly string[]) => {
    const { value } = select;
    select.replaceChildren(new Option("---", ""), ...offered.map((choice) => new Option(choice, choice)));
    select.append(new Option("手入力...", TYPED));
    select.value = value;
  };
  // Hundreds of lines with hundreds of choices each would take seconds to draw.
  let hasAll = false;
  const offerAll = () => {
    if (!hasAll) offer(choices);
    hasAll = true;
  };
  select.addEventListener("pointerover", offerAll);
  select.addEventListener("focus", offerAll);

  const show = (value: string) => {
    const isTyped = value !== "" && !choices.includes(value);
    if (!hasAll) offer(value === "" || isTyped ? [] : [value]);
    select.value = isTyped ? TYPED : value;
    select.hidden = isTyped;
    text.hidden = !isTyped;
    input.value = isTyped ? value : "";
  };

  select.addEventListener("change", () => {
    if (select.value !== TYPED) {
      change(select.value, "chosen");
      return;
    }
    select.hidden = true;
    text.hidden = false;
    input.value = "";
    input.focus();
    change("", "typed");
  });
  input.addEventListener("input", () => change(input.value, "typed"));
  back.addEventListener("click", () => {
    show("");
    select.focus();
    change("", "typed");
  });
  return {
    element: element("span", { class: "kreq-combo", "data-f": field }, select, text),
    value: () => (select.value === TYPED ? input.value : select.value),
    show,
  };
}
