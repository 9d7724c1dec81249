import "./lines.css";
import { byId } from "../base/elements";
import type { RelationshipLine } from "./line";

interface Drawn {
  readonly line: RelationshipLine;
  readonly group: SVGGElement;
  /** The wide band around a line in which the pointer is over it. */
  readonly hit: SVGPathElement;
  readonly visible: SVGPathElement;
}

/** By own key, in drawing order. */
let drawn: ReadonlyMap<string, Drawn> = new Map();
/** Class → own key of a line in the group that has it. */
const marks = new Map<string, string>();

/** The lines as the canvas shows them now. During a long operation or a drag the chart may be ahead of them. */
export function drawnLines(): readonly RelationshipLine[] {
  return [...drawn.values()].map(({ line }) => line);
}

export function drawnLine(key: string): RelationshipLine | undefined {
  return drawn.get(key)?.line;
}

/** Shows exactly these lines, the rearmost first. Only what changed is touched. */
export function drawLines(lines: readonly RelationshipLine[]): void {
  const layer = byId("relationshipLayer", SVGSVGElement);
  const before = drawn;
  drawn = new Map(lines.map((line) => [line.key, drawLine(line, before.get(line.key))]));
  for (const [key, { group }] of before) if (!drawn.has(key)) group.remove();
  let next: Element | null = null;
  for (const { group } of [...drawn.values()].reverse()) {
    if (group.parentNode === null || group.nextElementSibling !== next) layer.insertBefore(group, next);
    next = group;
  }
  for (const mark of marks.keys()) showMark(mark);
}

/** Gives a class to the group of the line with this key, and to no other; the empty text takes it away. */
export function markLine(mark: "relationship-selected" | "relationship-hovered", key: string): void {
  if (marks.get(mark) === key) return;
  marks.set(mark, key);
  showMark(mark);
}

/** Shows only these lines for a moment; without keys, all of them again. What is drawn later can be seen at once. */
export function showOnlyLines(keys?: ReadonlySet<string>): void {
  for (const [key, { group }] of drawn) {
    group.classList.toggle("zk-lightweight-progress-hidden", keys !== undefined && !keys.has(key));
  }
}

function showMark(mark: string): void {
  const group = drawnLine(marks.get(mark) ?? "")?.group;
  for (const { line, visible } of drawn.values()) visible.classList.toggle(mark, line.group === group);
}

function drawLine(line: RelationshipLine, before: Drawn | undefined): Drawn {
  if (before?.line === line) return before;
  const { group, hit, visible } = before ?? createParts();
  const moving = { "data-drag-target-key": line.dragTarget, "data-line-axis": line.axis };
  const path = { ...moving, "data-relationship-key": line.key, d: pathText(line) };
  const hidden = line.hidden ? ["rel-hidden"] : [];
  write(group, moving);
  write(hit, { ...path, class: ["relationship-hit", ...hidden].join(" ") });
  write(visible, { ...path, class: ["relationship-visible", ...line.classes, ...hidden].join(" ") });
  return { line, group, hit, visible };
}

function createParts() {
  const [group, hit, visible] = [createSvg("g"), createSvg("path"), createSvg("path")];
  group.setAttribute("class", "relationship-group");
  group.append(hit, visible);
  return { group, hit, visible };
}

function createSvg<Tag extends "g" | "path">(tag: Tag): SVGElementTagNameMap[Tag] {
  return document.createElementNS("http://www.w3.org/2000/svg", tag);
}

function write(target: Element, attributes: Readonly<Record<string, string | undefined>>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === undefined) target.removeAttribute(name);
    else if (target.getAttribute(name) !== value) target.setAttribute(name, value);
  }
}

function pathText({ points }: RelationshipLine): string {
  return points.map(({ x, y }, index) => `${index === 0 ? "M" : "L"} ${x} ${y}`).join(" ");
}
