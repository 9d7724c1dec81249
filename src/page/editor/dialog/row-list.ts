import type { Draft } from "../draft";
import type { DraftList, DraftLists, DraftRows } from "../draft-rows";

/** What the dialog shows of one row. */
export interface RowView<List extends DraftList> {
  /** Has the class `repeat-row`. */
  readonly element: HTMLElement;
  /** Called after every change of the draft, so it writes only what differs. `place` counts from 0. */
  readonly show: (row: DraftRows[List], place: number, draft: Draft) => void;
}

/** Draws a list of the draft into its container. A row keeps its element for as long as its key is there. */
export function rowList<List extends DraftList>(
  list: List,
  container: HTMLElement,
  create: (key: string) => RowView<List>,
) {
  let views: ReadonlyMap<string, RowView<List>> = new Map();
  return {
    show(draft: Draft): void {
      const lists: DraftLists = draft;
      const rows = lists[list];
      const before = views;
      views = new Map(rows.map(({ key }) => [key, before.get(key) ?? create(key)]));
      for (const [key, { element }] of before) if (!views.has(key)) element.remove();
      rows.forEach((row, place) => {
        const { element, show } = views.get(row.key)!;
        if (container.children[place] !== element) container.insertBefore(element, container.children[place] ?? null);
        show(row, place, draft);
      });
    },
    /** Another person's rows begin with new elements. */
    clear(): void {
      views = new Map();
      container.replaceChildren();
    },
  };
}
