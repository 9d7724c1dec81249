const entities: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** A value as text for markup. A missing value is the empty text. */
export function escHtml(value: unknown): string {
  return String(value ?? "").replace(/[&<>"']/g, (character) => entities[character]!);
}

/** False and undefined leave an attribute out, true writes it empty. */
export type Attributes = Readonly<Record<string, string | number | boolean | undefined>>;

/** An element with attributes and content. Texts become text nodes, so they need no escaping. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Attributes = {},
  ...content: readonly (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) {
    if (value !== undefined && value !== false) created.setAttribute(name, value === true ? "" : String(value));
  }
  created.append(...content);
  return created;
}

/** The element that the page has under this id. Its kind is checked: `byId("nameInput", HTMLInputElement)`. */
export function byId(id: string): HTMLElement;
export function byId<Kind extends Element>(id: string, kind: abstract new () => Kind): Kind;
export function byId(id: string, kind: abstract new () => Element = HTMLElement): Element {
  const found = document.getElementById(id);
  if (found instanceof kind) return found;
  throw new Error(`The page has no ${kind.name} "${id}"`);
}

/** All texts inside an element, in their order. */
export function textsIn(root: Element): readonly Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode() !== null) texts.push(walker.currentNode as Text);
  return texts;
}

/** Whether keys pressed there write text or choose a value: an input, text area, select or editable element, or anything inside one. */
export function isTypingTarget(target: EventTarget | null): boolean {
  return (
    target instanceof Element &&
    target.closest('input, textarea, select, [contenteditable]:not([contenteditable="false"])') !== null
  );
}
