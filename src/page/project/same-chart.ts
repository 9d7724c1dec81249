import type { ProjectDocument } from "../document/types";

/** Whether nothing but the zoom lies between two states of a project. */
export function isSameChart(a: ProjectDocument, b: ProjectDocument | undefined): boolean {
  if (a === b) return true;
  if (b === undefined) return false;
  const withZoomOfA = { ...b.display, zoomScale: a.display.zoomScale };
  return hasSameMembers(a, { ...b, display: a.display }) && hasSameMembers(a.display, withZoomOfA);
}

function hasSameMembers<Value extends object>(a: Value, b: Value): boolean {
  return (Object.keys(a) as (keyof Value)[]).every((key) => a[key] === b[key]);
}
