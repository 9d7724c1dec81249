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

/** Hundreds of these are drawn at once, so each begins with the parts that it shows. */
function createChoice({ field, label, choices, change }: ChoiceOrTextOptions): ChoiceOrText {
  const select = element("select", { "aria-label": label });
  const combo = element("span", { "data-f": field }, select);

  let hasAll = false;
  const offer = (offered: readonly string[], value: string) => {
    const options = offered.map((choice) => new Option(choice, choice));
    select.replaceChildren(new Option("---", ""), ...options, new Option("手入力...", TYPED));
    select.value = value;
  };
  const offerAll = () => {
    if (!hasAll) offer(choices, select.value);
    hasAll = true;
  };
  select.addEventListener("pointerover", offerAll);
  select.addEventListener("focus", offerAll);

  let text: ReturnType<typeof createTyped> | undefined;
  const showTyped = (value: string) => {
    text ??= createTyped(label, change, () => {
      show("");
      select.focus();
      change("", "typed");
    });
    text.input.value = value;
    combo.replaceChildren(select, text.element);
    select.value = TYPED;
    select.hidden = true;
    return text.input;
  };
  const show = (value: string) => {
    const isChoice = value === "" || choices.includes(value);
    if (!hasAll) offer(isChoice && value !== "" ? [value] : [], value);
    select.value = value;
    select.title = value;
    select.hidden = false;
    text?.element.remove();
    if (!isChoice) showTyped(value);
  };

  select.addEventListener("change", () => {
    if (select.value === TYPED) {
      showTyped("").focus();
      change("", "typed");
    } else {
      select.title = select.value;
      change(select.value, "chosen");
    }
  });
  return {
    element: combo,
    value: () => (select.value === TYPED ? text!.input.value : select.value),
    show,
  };
}

function createTyped(label: string, change: ChoiceOrTextOptions["change"], toList: () => void) {
  const input = element("input", { type: "text", placeholder: "手入力", "aria-label": label, autocomplete: "off" });
  const back = button("↩", { class: "small-btn", title: "リストに戻る" });
  input.addEventListener("input", () => change(input.value, "typed"));
  back.addEventListener("click", toList);
  return { element: element("span", { class: "kreq-typed" }, input, back), input };
}
