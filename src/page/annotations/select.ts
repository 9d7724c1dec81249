import { changeSelection } from "../document/selection";

/** Selects one object alone. A group of cards stays marked but no longer moves with it; a single card and a line are left. */
export function selectObject(id: string): void {
  changeSelection((now) => ({
    ...now,
    focus: now.cards.length > 0 ? now.focus : "",
    annotations: [id],
    linked: false,
    line: "",
  }));
}

/** Adds an object to those selected, or takes it away from them. All else stays as it is. */
export function toggleObject(id: string): void {
  changeSelection((now) => ({
    ...now,
    annotations: now.annotations.includes(id)
      ? now.annotations.filter((each) => each !== id)
      : [...now.annotations, id],
  }));
}
