import { escHtml } from "../../base/elements";

/** Finished markup. Whatever else goes into an element is text, and is escaped there. */
export interface Markup {
  readonly markup: string;
}

/** A number is a length in points. What has no value is left out. */
type Values = Readonly<Record<string, string | number | undefined>>;

/** Writes an element. Texts, attributes and lengths get into the Word file in no other way. */
export function write(tag: string, attributes: Values, ...content: readonly (Markup | string)[]): Markup {
  const written = entriesOf(attributes).map(([name, value]) => ` ${name}="${escHtml(value)}"`);
  const inside = content.map((part) => (typeof part === "string" ? escHtml(part) : part.markup));
  return { markup: `<${tag}${written.join("")}>${inside.join("")}</${tag}>` };
}

export const lineBreak: Markup = { markup: "<br>" };

/** The text of a `style` attribute. */
export function styleOf(properties: Values): string {
  return entriesOf(properties)
    .map(([name, value]) => `${name}:${value};`)
    .join("");
}

function entriesOf(values: Values): readonly (readonly [string, string])[] {
  return Object.entries(values).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, typeof value === "number" ? `${value.toFixed(2)}pt` : value] as const],
  );
}
