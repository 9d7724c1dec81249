import { element } from "../../base/elements";
import { splitStoredAddressValue } from "../../persons/card-face";
import type { BasicField, BasicFields } from "../fields";
import { changeFields, type FieldControls } from "./field-controls";

type Address = "honseki" | "lastAddress" | "regAddress";

/** An address on two lines, as the card shows it. It is stored as one text with the place of the break. */
export function createSplitAddress(controls: FieldControls, field: Address, hideField: BasicField) {
  const line = (id: string, place: string) =>
    element("input", {
      type: "text",
      id,
      placeholder: place,
      "aria-describedby": `${field}Label`,
      autocomplete: "off",
    });
  const upper = line(`${field}Input`, "上段");
  const lower = line(`${field}SecondInput`, "下段");
  const breakField = `${field}BreakAt` as const;
  const write = () => {
    const [first, second] = [upper.value.trim(), lower.value.trim()];
    const breakAt = first !== "" && second !== "" ? String(first.length) : "";
    changeFields({ [field]: first + second, [breakField]: breakAt });
  };
  for (const input of [upper, lower]) input.addEventListener("input", write);

  const label = element("label", { id: `${field}Label`, for: upper.id });
  const hide = element("label", { class: "check" }, controls.flag(hideField, `${hideField}Input`), "非表示");
  return {
    label,
    element: element(
      "div",
      { class: "field wide" },
      element("div", { class: "field-head" }, label, hide),
      element("div", { class: "address-lines" }, upper, lower),
    ),
    /** Only for another person: an address that is typed into the lower line alone stays there. */
    fill(fields: BasicFields): void {
      const { first, second } = splitStoredAddressValue(fields[field], fields[breakField]);
      upper.value = first;
      lower.value = second;
    },
  };
}
