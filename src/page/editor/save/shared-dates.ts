import { parseJapaneseDateText } from "../../base/era-dates";
import type { ChildEntry, ParentEntry } from "../../persons/model";
import { isAdoptive } from "../../persons/rows";
import type { Draft } from "../draft";
import { fieldsOf, type PersonList } from "../draft-rows";

/** What becomes of the dates in the other person's row. */
interface Sharing<Row, OtherRow> {
  /** The row of the saved person. */
  readonly row: Row & { readonly dateSyncEnabled: boolean };
  /** The row of the other person so far. */
  readonly own: OtherRow | undefined;
  /** An empty date goes over only when the user emptied it. */
  readonly emptied?: readonly string[];
}

export function sharedDates<Field extends string>(
  fields: readonly Field[],
  { row, own, emptied = [] }: Sharing<Readonly<Record<Field, string>>, Readonly<Record<Field, string>>>,
): Readonly<Record<Field, string>> {
  const dates = fields.map((field) => {
    // An incomplete date of an old file is less than what the other card may have.
    const isDate = parseJapaneseDateText(row[field]).normalized !== "";
    const isGiven = row.dateSyncEnabled && (isDate || emptied.includes(field));
    return [field, isGiven ? row[field] : (own?.[field] ?? "")];
  });
  return Object.fromEntries(dates);
}

/** The same for an adoption. What is none has no dates on either card. */
export function sharedAdoptionDates(sharing: Sharing<ChildEntry | ParentEntry, ChildEntry | ParentEntry>) {
  const { row } = sharing;
  if (row.dateSyncEnabled && !isAdoptive(row)) return { adoptionDate: "", dissolutionDate: "" };
  return sharedDates(["adoptionDate", "dissolutionDate"], sharing);
}

/** The dates that the user emptied in the row of a person; to type one that does not exist is no emptying. */
export function emptiedDates(draft: Draft, list: PersonList, personId: string): readonly string[] {
  const [now, before] = [draft[list], draft.opened[list]].map((rows: readonly { readonly personId: string }[]) =>
    fieldsOf(rows.find((row) => row.personId === personId)),
  );
  return Object.keys(before!).filter((field) => /Date$/.test(field) && before![field] !== "" && now![field] === "");
}
