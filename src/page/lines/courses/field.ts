/** Something that takes room on the canvas, in canvas px. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface Field<Item extends Area> {
  add(item: Item): void;
  /** What reaches into an area; touching it is not enough. An area without width or height is a line. */
  in(area: Area): readonly Item[];
}

const CELL = 256;

/** Finds what stands at some place without looking at everything on the chart. */
export function fieldOf<Item extends Area>(items: Iterable<Item>): Field<Item> {
  const cells = new Map<number, Item[]>();
  const add = (item: Item) => {
    for (let row = cellOf(item.top); row <= cellOf(item.bottom); row += 1) {
      for (let column = cellOf(item.left); column <= cellOf(item.right); column += 1) {
        const cell = cells.get(row * COLUMNS + column);
        if (cell === undefined) cells.set(row * COLUMNS + column, [item]);
        else cell.push(item);
      }
    }
  };
  for (const item of items) add(item);
  return {
    add,
    in({ left, top, right, bottom }) {
      const found: Item[] = [];
      for (let row = cellOf(top); row <= cellOf(bottom); row += 1) {
        for (let column = cellOf(left); column <= cellOf(right); column += 1) {
          for (const item of cells.get(row * COLUMNS + column) ?? []) {
            const reaches = item.left < right && item.right > left && item.top < bottom && item.bottom > top;
            // What lies in several cells is found in the first that it shares with the area.
            const isFirst = cellOf(Math.max(item.top, top)) === row && cellOf(Math.max(item.left, left)) === column;
            if (reaches && isFirst) found.push(item);
          }
        }
      }
      return found;
    },
  };
}

const COLUMNS = 4096;

function cellOf(coordinate: number): number {
  return Math.floor(coordinate / CELL);
}
