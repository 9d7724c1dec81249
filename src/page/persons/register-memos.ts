import { groupBy } from "../base/group-by";
import type { OpenRecord, ProjectDocument } from "../document/types";
import type { RowList } from "./model";
import { nameOf } from "./person";
import { foldSpelling, REGISTER_LISTS, type Register, registersIn } from "./registers";
import { storedRowsOf } from "./stored-rows";

// What is kept of registers beside the cards. A 備考 is kept under the key of the spelling for which it was typed, so it
// outlives a register that no card mentions any more.

export type RegisterMemos = ProjectDocument["kosekiInfoMemos"];

interface KeptMemo {
  readonly key: string;
  readonly memo: string;
}

/** A row has the same key before and after its card is edited. `personId` is empty for nobody. */
interface EditedRow {
  readonly key: string;
  readonly personId: string;
}

type EditedRows = { readonly [List in RowList]?: readonly EditedRow[] };

/** By folded key: spellings that count as one register share their memos. */
export function memosByRegister(memos: RegisterMemos): ReadonlyMap<string, KeptMemo> {
  const written = Object.entries(memos).filter(([, memo]) => memo.trim() !== "");
  const registers = [...groupBy(written, ([key]) => foldSpelling(key))];
  return new Map(
    registers.map(([register, entries]) => [
      register,
      { key: entries[0]![0], memo: joined(entries.map(([, memo]) => memo)) },
    ]),
  );
}

/** The project with this memo for a register, in the place of all that its spellings had. */
export function withRegisterMemo(document: ProjectDocument, key: string, memo: string): ProjectDocument {
  return { ...document, kosekiInfoMemos: { ...withoutRegister(document.kosekiInfoMemos, key), [key]: memo } };
}

/**
 * The project after rows of a card were edited. The memo of a register that no card mentions any more goes along to what
 * its row says now, and so do the lines that are still to request it. Those of a row that was deleted stay, and so do those
 * of a row in which another person was chosen: the registers there are his. A register that only came over from another
 * place of the card corrects none, nor does that of another head.
 */
export function withCorrectedRegisters(
  document: ProjectDocument,
  before: EditedRows,
  after: EditedRows,
): ProjectDocument {
  const corrected = correctedRegisters(before, after);
  if (corrected.length === 0) return document;
  const mentioned = new Set(
    document.cards.flatMap(({ dataset }) =>
      REGISTER_LISTS.flatMap((list) =>
        storedRowsOf(dataset, list).flatMap((row) => registersIn(list, row).map(({ key }) => foldSpelling(key))),
      ),
    ),
  );
  const names = new Set(document.cards.map(({ dataset }) => foldSpelling(nameOf(dataset))).filter(Boolean));
  return corrected
    .filter(({ old, now }) => !mentioned.has(foldSpelling(old.key)) && !hasAnotherHead(old, now, names))
    .reduce((next, { old, now }) => withCorrectedRequests(withMovedMemo(next, old.key, now.key), old, now), document);
}

interface Correction {
  readonly old: Register;
  readonly now: Register;
}

function correctedRegisters(before: EditedRows, after: EditedRows): readonly Correction[] {
  const places = REGISTER_LISTS.flatMap((list) =>
    (before[list] ?? []).flatMap((opened) => {
      const row = after[list]?.find(({ key }) => key === opened.key);
      const now = registersIn(list, { ...row });
      const isOwn = row !== undefined && !isOfAnother(opened, row);
      return registersIn(list, { ...opened }).map((old, place) => ({ old, now: now[place]!, isOwn }));
    }),
  );
  const changed = places.filter(({ old, now }) => foldSpelling(old.key) !== foldSpelling(now.key));
  const left = new Set(changed.map(({ old }) => foldSpelling(old.key)));
  return changed.filter(
    ({ old, now, isOwn }) => isOwn && old.key !== "" && now.key !== "" && !left.has(foldSpelling(now.key)),
  );
}

/** Whether the two registers have different persons of the chart as their heads, so that neither name is a slip. */
function hasAnotherHead(old: Register, now: Register, names: ReadonlySet<string>): boolean {
  const [before, after] = [foldSpelling(old.headName), foldSpelling(now.headName)];
  return before !== after && names.has(before) && names.has(after);
}

function isOfAnother(before: EditedRow, after: EditedRow): boolean {
  return before.personId !== "" && after.personId !== "" && before.personId !== after.personId;
}

/** The memo comes behind the one that is there. */
function withMovedMemo(document: ProjectDocument, old: string, now: string): ProjectDocument {
  const memos = memosByRegister(document.kosekiInfoMemos);
  const [moved, present] = [old, now].map((key) => memos.get(foldSpelling(key)));
  if (moved === undefined) return document;
  const rest = { ...document, kosekiInfoMemos: withoutRegister(document.kosekiInfoMemos, old) };
  return withRegisterMemo(rest, present?.key ?? now, joined([present, moved].flatMap((kept) => kept?.memo ?? [])));
}

/**
 * A line that was sent says what was asked for. When head and 本籍 have both changed, it may mean another register; what was
 * only taken away from the card stays in the line.
 */
function withCorrectedRequests(document: ProjectDocument, old: Register, now: Register): ProjectDocument {
  const { headName, honseki } = now;
  const changed = (["headName", "honseki"] as const).filter(
    (part) => foldSpelling(old[part]) !== foldSpelling(now[part]),
  );
  if (changed.length > 1 || changed.some((part) => now[part] === "")) return document;
  const asksForOld = (row: OpenRecord) =>
    registersIn("kosekiEntries", row).some(({ key }) => foldSpelling(key) === foldSpelling(old.key));
  const kosekiRequestRows = document.kosekiRequestRows.map((row) =>
    asksForOld(row) && !row.requesting && !row.obtained ? { ...row, headName, honseki } : row,
  );
  return { ...document, kosekiRequestRows };
}

function withoutRegister(memos: RegisterMemos, key: string): RegisterMemos {
  const register = foldSpelling(key);
  return Object.fromEntries(Object.entries(memos).filter(([other]) => foldSpelling(other) !== register));
}

/** The field of a memo has one line. */
function joined(memos: readonly string[]): string {
  return [...new Set(memos)].join("、");
}
