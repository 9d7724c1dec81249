import type { ChildEntry, ParentEntry } from "../../persons/model";
import { isAdoptive } from "../../persons/rows";

/** The rows of one relation. */
interface Sides<Row, OtherRow> {
  /** The row of the saved person. */
  readonly row: Row & { readonly dateSyncEnabled: boolean };
  /** What it said when the dialog opened. */
  readonly opened: Row | undefined;
  /** The row of the other person so far. */
  readonly own: OtherRow | undefined;
}

/** The dates of the other person's row. An empty date goes there only when the user emptied it. */
export function sharedDates<Field extends string>(
  fields: readonly Field[],
  { row, opened, own }: Sides<Readonly<Record<Field, string>>, Readonly<Record<Field, string>>>,
): Readonly<Record<Field, string>> {
  const dates = fields.map((field) => {
    const isGiven = row.dateSyncEnabled && (row[field] !== "" || (opened?.[field] ?? "") !== "");
    return [field, isGiven ? row[field] : (own?.[field] ?? "")];
  });
  return Object.fromEntries(dates);
}

/** The same for an adoption, whose dates go with it. */
export function sharedAdoptionDates(sides: Sides<ChildEntry | ParentEntry, ChildEntry | ParentEntry>) {
  const { row, opened } = sides;
  const isOver = row.dateSyncEnabled && opened !== undefined && isAdoptive(opened) && !isAdoptive(row);
  return isOver ? { adoptionDate: "", dissolutionDate: "" } : sharedDates(["adoptionDate", "dissolutionDate"], sides);
}
