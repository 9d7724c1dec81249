import { rememberFor } from "#shared/remember";
import { normalizePersonSearchText, normalizeSearchText } from "#shared/search-text";
import type { IsoDate } from "./dates";
import { CATEGORIES, type Category, categoryForRelation } from "./relations";
import type { Simulation, SimulatorRow } from "./types";

const EMPTY_ROW: Omit<SimulatorRow, "id" | "category" | "relation"> = {
  recordedRelation: "",
  recordedParents: [],
  name: "",
  kana: "",
  label: "",
  birth: "",
  birthEraKey: "",
  death: "",
  deathEraKey: "",
  deathTime: "",
  adoptionDate: "",
  dissolutionDate: "",
  endedAdoption: "",
  specialAdoptionState: "",
  specialAdoptionMessage: "",
  secondRelation: "",
  inheritanceRight: "",
  otherRights: [],
  loss: "",
  lossDate: "",
  subject: "",
  substitutionException: false,
  added: false,
  saved: {},
};

/** A person from the chart. What he is to the decedent and what he inherits is for the user to say. */
export function loadedRow(fields: Partial<SimulatorRow> & Pick<SimulatorRow, "id" | "category">): SimulatorRow {
  return { ...EMPTY_ROW, relation: "other", ...fields };
}

export function createAddedRow(id: string): SimulatorRow {
  return { ...EMPTY_ROW, id, relation: "child", category: categoryForRelation("child"), loss: "none", added: true };
}

/** "山田太郎（長男）", as every text names a person. */
export function displayName({ id, name, label }: Pick<SimulatorRow, "id" | "name" | "label">): string {
  return (name || id) + (label === "" ? "" : `（${label}）`);
}

export function rowById(rows: readonly SimulatorRow[], id: string): SimulatorRow | undefined {
  return byId(rows).get(id);
}

const byId = rememberFor((rows: readonly SimulatorRow[]) => new Map(rows.map((row) => [row.id, row])));

export function changeRow(
  rows: readonly SimulatorRow[],
  id: string,
  change: (row: SimulatorRow) => SimulatorRow,
): readonly SimulatorRow[] {
  return rows.map((row) => (row.id === id ? change(row) : row));
}

/** Behind the last row of its category, or where that category would begin. */
export function insertRowAtCategoryEnd(rows: readonly SimulatorRow[], row: SimulatorRow): readonly SimulatorRow[] {
  const last = rows.findLastIndex(({ category }) => category === row.category);
  const later = rows.findIndex(({ category }) => categoryRank(category) > categoryRank(row.category));
  const place = last >= 0 ? last + 1 : later >= 0 ? later : rows.length;
  return rows.toSpliced(place, 0, row);
}

export function categoryRank(category: Category): number {
  return CATEGORIES.indexOf(category);
}

/** A search looks at everybody; without one, その他 can be hidden, but never who was added here. */
export function isRowShown({ search, otherVisible }: Simulation, row: SimulatorRow): boolean {
  if (search === "") return row.category !== "その他" || otherVisible || row.added;
  const { texts, names } = searchedIn(row);
  const name = normalizePersonSearchText(search);
  return texts.includes(normalizeSearchText(search)) || (name !== "" && names.includes(name));
}

/** Each on a line of its own. Only names and readings are also found in another spelling. */
const searchedIn = rememberFor(({ name, kana, label, id }: SimulatorRow) => ({
  texts: normalizeSearchText([name, label, id].join("\n")),
  names: [name, kana].map(normalizePersonSearchText).join("\n"),
}));

/** The row takes the place of the nearest one that is shown; undefined when there is none. */
export function moveRow(simulation: Simulation, id: string, direction: -1 | 1): readonly SimulatorRow[] | undefined {
  const { rows } = simulation;
  const shown = rows.filter((row) => row.id === id || isRowShown(simulation, row));
  const place = shown.findIndex((row) => row.id === id);
  const neighbour = place < 0 ? undefined : shown[place + direction];
  if (neighbour === undefined) return undefined;
  const others = rows.filter((row) => row.id !== id);
  return others.toSpliced(rows.indexOf(neighbour), 0, shown[place]!);
}

/** The day of the decedent's death; today until somebody is loaded. */
export function dayOfDeath({ decedent, today }: Pick<Simulation, "decedent" | "today">): IsoDate {
  return decedent?.death ?? today;
}
