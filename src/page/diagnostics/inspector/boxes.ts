/*
 * Builds the HTML pieces that the inspector's panels are put together from. Everything ends in the
 * element helper; a panel is a tinted section with a head of heading, hint and badge, followed by
 * whatever content the caller hands over. The tint comes from the caller, either fixed or worked
 * out from a status mode.
 */
import { element } from "../../base/elements";

/* The parts of the report on the screen. */

export function box(className: string, ...content: readonly (Node | string)[]): HTMLElement {
  return element("div", { class: className }, ...content);
}

export function line(...items: readonly string[]): HTMLElement {
  return box("relationship-inspector-line", items.join(SEPARATOR));
}

/**
 * Read by line() only when it is called, so standing below that function does no harm.
 */
export const SEPARATOR = "\u3000／\u3000";

export interface PanelHead {
  readonly heading: string;
  readonly description: string;
  readonly badge: string;
}

type Tone = "green" | "blue" | "orange";

/**
 * Returns the section itself, so callers can still add classes of their own, as operationsPanel
 * does with "slow".
 */
export function panel(tone: Tone, { heading, description, badge }: PanelHead, ...content: readonly HTMLElement[]) {
  const titles = element("div", {}, element("h3", {}, heading), element("p", { class: "hint" }, description));
  return element(
    "section",
    { class: `relationship-inspector-panel ${tone}` },
    box("relationship-common-model-head", titles, element("span", { class: "relationship-common-model-badge" }, badge)),
    ...content,
  );
}

/** Green: the common data agree and are used. Blue: nothing was compared yet. */
export function toneOf(mode = ""): Tone {
  // Any mode in neither set turns orange, a missing one too: "shadow-match" gives green,
  // "shadow-ready" blue, and undefined becomes "" and gives orange.
  if (IN_USE.has(mode)) return "green";
  return WAITING.has(mode) ? "blue" : "orange";
}

const IN_USE = new Set(["common-model", "production-match", "production-fast-verified", "shadow-match"]);
const WAITING = new Set([
  "production-ready",
  "production-pending",
  "production-running",
  "production-fast-unverified",
  "shadow-ready",
]);

/** A list that the user unfolds; nothing without items. */
export function folded(title: string, items: readonly string[]): readonly HTMLElement[] {
  if (items.length === 0) return [];
  const entries = element("ol", {}, ...items.map((item) => element("li", {}, item)));
  return [element("details", {}, element("summary", {}, title), entries)];
}
