import type { OpenRecord } from "../document/types";
import type { RowList, RowLists } from "./model";
import { storedName, storedPersonId, storedText } from "./stored-rows";

type Fields<Entry> = {
  readonly [Field in Exclude<keyof Entry, "personId" | "name" | "stored">]: (value: unknown) => Entry[Field];
};

/** A row as the program reads it: every field is there, whatever the file lacks. */
export function readRow<List extends RowList>(list: List, stored: OpenRecord): RowLists[List] {
  const row: Record<string, unknown> = { ...BLANK_ROWS[list] };
  row.name = storedName(stored);
  row.personId = storedPersonId(list, stored);
  const fields: Readonly<Record<string, (value: unknown) => unknown>> = FIELDS[list];
  for (const field in fields) row[field] = fields[field]!(stored[field]);
  row.stored = stored;
  return row as unknown as RowLists[List];
}

const registerTexts = {
  memo: storedText,
  prevHonseki: storedText,
  prevHeadName: storedText,
  nextHonseki: storedText,
  nextHeadName: storedText,
};
const marriageDates = {
  marriageDate: storedText,
  divorceDate: storedText,
  marriageDateEnabled: isOn,
  divorceDateEnabled: isOn,
};
const adoptionDates = {
  adoptionDate: storedText,
  dissolutionDate: storedText,
  adoptionDateEnabled: isOn,
  dissolutionDateEnabled: isOn,
};

/** In the order in which new rows are written. */
const FIELDS: { readonly [List in RowList]: Fields<RowLists[List]> } = {
  spouseEntries: {
    status: spouseStatus,
    dateSyncEnabled: isShared,
    ...marriageDates,
    ...registerTexts,
    next2Honseki: storedText,
    next2HeadName: storedText,
    reciprocalLink: isOn,
  },
  children: {
    relation: storedText,
    status: storedText,
    ...adoptionDates,
    ...registerTexts,
    dateSyncEnabled: isShared,
    noSpouseCoParent: (value) => oneOf(["1"], value),
    spouseJointAdoption: (value) => oneOf(["0", "1"], value),
    autoLinkedFromSpouse: isOn,
    reciprocalLink: isOn,
  },
  parents: {
    relation: storedText,
    ...adoptionDates,
    ...registerTexts,
    dateSyncEnabled: isShared,
    autoLinkedFromSpouse: isOn,
    reciprocalLink: isOn,
  },
  marriageEntries: { ...marriageDates, ...registerTexts },
  adoptionEntries: {
    adoptionRole: (value) => oneOf(["adoptee", "adopter"], value),
    ...adoptionDates,
    ...registerTexts,
    dateSyncEnabled: isShared,
  },
  kosekiEntries: { kosekiDate: storedText, kosekiMemo: storedText, honseki: storedText, headName: storedText },
  honsekiHistoryEntries: { transferDate: storedText, ...registerTexts },
};

/** A copy of a finished object is made, and copied again, ten times as fast as one that grew field by field. */
const BLANK_ROWS: Readonly<Record<string, object>> = Object.fromEntries(
  Object.entries(FIELDS).map(([list, fields]) => {
    const names = ["name", "personId", ...Object.keys(fields), "stored"];
    return [list, Object.fromEntries(names.map((name) => [name, ""]))];
  }),
);

/** "former" for every wording that files have for it. */
function spouseStatus(value: unknown): "current" | "former" {
  const status = storedText(value).toLowerCase();
  const isFormer = status === "前" || status === "past" || /former|divorc|離婚|前婚|元配偶者|解消/.test(status);
  return isFormer ? "former" : "current";
}

function isOn(value: unknown): boolean {
  return value === true || value === "1" || value === "true" || value === 1;
}

/** Dates are shared unless the row says no; an empty text says no, an absent one does not. */
function isShared(value: unknown): boolean {
  return value !== false && value !== "" && value !== "0" && value !== "false" && value !== 0;
}

function oneOf<Word extends string>(words: readonly Word[], value: unknown): Word | "" {
  const text = storedText(value);
  return words.find((word) => word === text) ?? "";
}
