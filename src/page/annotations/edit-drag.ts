import { startDrag } from "../base/drag";
import { byId } from "../base/elements";
import { canvasPoint } from "../canvas/surface";
import { changeDocument, currentDocument, endUndoStep } from "../document/store";
import type { ProjectDocument } from "../document/types";
import type { Shift } from "./bounds";

export interface EditDrag {
  readonly kind: string;
  /** Canvas px in one direction with which the drag begins. */
  readonly begins: number;
  /** The project after a movement in canvas px, counted from the press. */
  readonly change: (project: ProjectDocument, shift: Shift) => ProjectDocument;
  /** Hears whether the project was changed, or for a release whether the pointer moved; `released` is false after Escape. */
  readonly end?: (moved: boolean, released: boolean) => void;
}

/** Changes the project while the pointer moves. It is one undo step, which Escape calls off. */
export function startEditDrag(press: PointerEvent, { kind, begins, change, end }: EditDrag): void {
  const canvas = byId("mainCanvas");
  const start = canvasPoint(press.clientX, press.clientY);
  const joined = { joins: `drag ${kind}`, byPointer: true };
  let before: ProjectDocument | undefined;
  startDrag(press, {
    kind,
    threshold: (begins - 0.1) * currentDocument().display.zoomScale,
    move({ clientX, clientY }) {
      canvas.classList.add("dragging-object");
      const { x, y } = canvasPoint(clientX, clientY);
      const project = currentDocument();
      changeDocument((now) => change(now, { dx: x - start.x, dy: y - start.y }), joined);
      if (currentDocument() !== project) before ??= project;
    },
    end(moved) {
      canvas.classList.remove("dragging-object");
      endUndoStep();
      end?.(moved, true);
    },
    cancel() {
      canvas.classList.remove("dragging-object");
      const project = before;
      if (project !== undefined) changeDocument(() => project, joined);
      end?.(project !== undefined, false);
    },
  });
}
