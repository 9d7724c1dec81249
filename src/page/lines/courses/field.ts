import { clamp } from "../../base/numbers";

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
  const cells = new Map<number, Placed<Item>[]>();
  const add = (item: Item) => {
    const placed = { item, row: cellOf(item.top), column: cellOf(item.left) };
    const [lastRow, lastColumn] = [cellOf(item.bottom), cellOf(item.right)];
    for (let { row } = placed; row <= lastRow; row += 1) {
      for (let { column } = placed; column <= lastColumn; column += 1) {
        const cell = cells.get(row * COLUMNS + column);
        if (cell === undefined) cells.set(row * COLUMNS + column, [placed]);
        else cell.push(placed);
      }
    }
  };
  for (const item of items) add(item);
  return {
    add,
    in({ left, top, right, bottom }) {
      const found: Item[] = [];
      const [firstRow, lastRow, firstColumn, lastColumn] = [cellOf(top), cellOf(bottom), cellOf(left), cellOf(right)];
      for (let row = firstRow; row <= lastRow; row += 1) {
        for (let column = firstColumn; column <= lastColumn; column += 1) {
          for (const placed of cells.get(row * COLUMNS + column) ?? []) {
            // What lies in several cells is found in the first that it shares with the area.
            if (Math.max(placed.row, firstRow) !== row || Math.max(placed.column, firstColumn) !== column) continue;
            const { item } = placed;
            if (item.left < right && item.right > left && item.top < bottom && item.bottom > top) found.push(item);
          }
        }
      }
      return found;
    },
  };
}

interface Placed<Item> {
  readonly item: Item;
  /** Of its first cell. */
  readonly row: number;
  readonly column: number;
}

const COLUMNS = 4096;

/** The largest paper has 45 rows of cells, but 整列 looks for places on paper without end. */
const MOST_CELLS = 256;

/** Far beyond that, where a damaged file may have put something, are no more cells. */
function cellOf(coordinate: number): number {
  return clamp(Math.floor(coordinate / CELL), -1, MOST_CELLS);
}
