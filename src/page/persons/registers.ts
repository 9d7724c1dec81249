import type { OpenRecord } from "../document/types";
import type { RowList } from "./model";
import { storedText } from "./stored-rows";

/** A family register, named by its head (戸主・筆頭者) and its 本籍. One of them may be empty. */
export interface Register {
  readonly headName: string;
  readonly honseki: string;
  /** Both as they are typed; empty when neither is. */
  readonly key: string;
}

/** The lists of a card whose rows mention registers, in the order in which they are read. */
export const REGISTER_LISTS: readonly RowList[] = [
  ...(["spouseEntries", "children", "parents", "marriageEntries", "adoptionEntries"] as const),
  ...(["honsekiHistoryEntries", "kosekiEntries"] as const),
];

/** 前, 後 and 後2: fields of the head and of the 本籍. */
const PAIRS = [
  ["prevHeadName", "prevHonseki"],
  ["nextHeadName", "nextHonseki"],
  ["next2HeadName", "next2Honseki"],
] as const;
const ENTRY_PAIR = [["headName", "honseki"]] as const;

/** What stands in the places of a row for registers. */
export function registersIn(list: RowList, row: OpenRecord): readonly Register[] {
  return (list === "kosekiEntries" ? ENTRY_PAIR : PAIRS).map(([headField, honsekiField]) => {
    const [headName, honseki] = [storedText(row[headField]), storedText(row[honsekiField])];
    return { headName, honseki, key: headName === "" && honseki === "" ? "" : `${headName}__${honseki}` };
  });
}

/** The same text for all spellings of a name or register that differ only in widths and blanks. */
export function foldSpelling(text: string): string {
  return text.normalize("NFKC").replace(/\s/g, "");
}
