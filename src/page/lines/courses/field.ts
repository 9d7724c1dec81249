/** Something that takes room on the canvas, in canvas px. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface Field<Item extends Area> {
  /** What reaches into an area; touching it is not enough. An area without width or height is a line. */
  in(area: Area): readonly Item[];
}

const CELL = 256;

/** Finds what stands at some place without looking at everything on the chart. */
export function fieldOf<Item extends Area>(items: Iterable<Item>): Field<Item> {
  const cells = new Map<number, Item[]>();
  for (const item of items) {
    for (const cell of cellsOf(item)) {
      const known = cells.get(cell);
      if (known === undefined) cells.set(cell, [item]);
      else known.push(item);
    }
  }
  return {
    in(area) {
      const found: Item[] = [];
      for (const cell of cellsOf(area)) {
        for (const item of cells.get(cell) ?? []) if (reaches(item, area) && !found.includes(item)) found.push(item);
      }
      return found;
    },
  };
}

function reaches(item: Area, { left, top, right, bottom }: Area): boolean {
  return item.left < right && item.right > left && item.top < bottom && item.bottom > top;
}

function cellsOf({ left, top, right, bottom }: Area): readonly number[] {
  const cells: number[] = [];
  for (let row = Math.floor(top / CELL); row <= Math.floor(bottom / CELL); row += 1) {
    for (let column = Math.floor(left / CELL); column <= Math.floor(right / CELL); column += 1) {
      cells.push(row * 4096 + column);
    }
  }
  return cells;
}
