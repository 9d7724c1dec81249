import type { ProjectDocument } from "../document/types";

/** Whether nothing but the zoom and the place of the annotation palette lies between two states of a project. */
export function isSameChart(a: ProjectDocument, b: ProjectDocument | undefined): boolean {
  if (a === b) return true;
  if (b === undefined) return false;
  const withZoomOfA = { ...b.display, zoomScale: a.display.zoomScale };
  return (
    hasSameMembers(a, { ...b, display: a.display, annotations: a.annotations }) &&
    hasSameMembers(a.display, withZoomOfA) &&
    hasSameAnnotations(a, b)
  );
}

function hasSameAnnotations(a: ProjectDocument, b: ProjectDocument): boolean {
  const [inA = [], inB = []] = [a.annotations?.items, b.annotations?.items];
  return inA === inB || inA.length + inB.length === 0;
}

function hasSameMembers<Value extends object>(a: Value, b: Value): boolean {
  return (Object.keys(a) as (keyof Value)[]).every((key) => a[key] === b[key]);
}
