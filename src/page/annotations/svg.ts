/*
 * Creates SVG elements and writes point lists for their attributes.
 */
import type { Point } from "../base/paper-geometry";

export function createSvg<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  attributes: Readonly<Record<string, string | number>> = {},
): SVGElementTagNameMap[Tag] {
  // The namespace is needed: `document.createElement` would give an unknown HTML element, which is
  // never drawn as a shape.
  const created = document.createElementNS("http://www.w3.org/2000/svg", tag);
  for (const [name, value] of Object.entries(attributes)) created.setAttribute(name, String(value));
  return created;
}

/** Points as the attribute `points` lists them. */
export function pointsText(points: readonly Point[]): string {
  return points.map(({ x, y }) => `${x},${y}`).join(" ");
}
