/*
 * Sorts the relation rows of persons into those that surely name one other person and those that
 * do not. `resolvedRows` returns the first kind and appends the second, with a reason, to a list
 * owned by the caller. `unresolvedPersons` produces entries of the same shape for persons who
 * cannot be used by ID at all, so both can go into one list. Only persons with a unique ID serve
 * as sources or targets of resolved rows.
 */
import { isRecord } from "#shared/fields";
import type { OpenRecord } from "../../document/types";
import {
  idFieldIn,
  nameInEntry,
  type RelationKind,
  readStoredList,
  relationKind,
  type Subject,
  type Subjects,
} from "../../persons/strict-reading";

/**
 * The target, saved name and row index are missing where the trouble concerns a person or a whole
 * list and not a single row.
 */
export interface UnresolvedRelation {
  readonly code: string;
  readonly sourceLedgerId: string;
  readonly sourceName: string;
  readonly targetLedgerId?: string;
  readonly savedTargetName?: string;
  readonly field: string;
  readonly rowIndex?: number;
  readonly relationType: string;
  readonly message: string;
}

export function unresolvedPersons({ all, byId }: Subjects): UnresolvedRelation[] {
  const about = { field: "ledgerId", relationType: "人物" };
  const missing = all
    .filter((subject) => subject.id === "")
    .map(({ name }) => ({
      code: "MISSING_LEDGER_ID",
      sourceLedgerId: "",
      sourceName: name,
      ...about,
      message: `人物「${name}」にledgerIdがありません。`,
    }));
  // One entry per shared ID, with the names of the whole group joined in `sourceName`: two L2
  // cards read as L2さん、別人.
  const shared = [...byId]
    .filter(([, group]) => group.length > 1)
    .map(([id, group]) => ({
      code: "DUPLICATE_LEDGER_ID",
      sourceLedgerId: id,
      sourceName: group.map((subject) => subject.name).join("、"),
      ...about,
      message: `ledgerId「${id}」が${group.length}人で重複しているため、共通データへ一意に登録できません。`,
    }));
  return [...missing, ...shared];
}

/** A row that names exactly one other person. */
export interface ResolvedRow {
  readonly source: Subject;
  readonly target: Subject;
  /** Of a child or parent row. */
  readonly parent?: Subject;
  /**
   * Set together with `parent`, and only for rows of the children and parents lists.
   */
  readonly child?: Subject;
  readonly field: string;
  readonly rowIndex: number;
  /**
   * "unknown" stands for a row whose kind `relationKind` could not tell.
   */
  readonly kind: RelationKind | "unknown";
  readonly stored: OpenRecord;
}

/**
 * The lists that are read, in this order. Rows in `marriageEntries` and `kosekiEntries` are not
 * looked at here.
 */
const LABELS = { spouseEntries: "配偶者", children: "子", parents: "親", adoptionEntries: "縁組" };
/**
 * One entry for each fault that `readStoredList` can report. Two of them share a code and differ
 * only in the text, which is appended to the label and 情報.
 */
const LIST_FAULTS = {
  "no text": { code: "INVALID_RELATION_DATA", text: "を配列として読み取れません。" },
  "no list": { code: "INVALID_RELATION_DATA", text: "の保存内容が配列ではありません。" },
  "no JSON": { code: "INVALID_RELATION_JSON", text: "のJSONを読み取れません。" },
};

/** In reading order. Of rows that name nobody for certain `unresolved` hears. */
export function resolvedRows(persons: Subjects["unique"], unresolved: UnresolvedRelation[]): readonly ResolvedRow[] {
  const resolved: ResolvedRow[] = [];
  for (const source of persons.values()) {
    const who = { sourceLedgerId: source.id, sourceName: source.name };
    for (const [field, label] of Object.entries(LABELS)) {
      const { rows, fault } = readStoredList(source.data[field]);
      if (fault !== undefined) {
        const { code, text } = LIST_FAULTS[fault];
        unresolved.push({ code, ...who, field, relationType: label, message: `${label}情報${text}` });
      }
      // `rowIndex` counts stored positions, so entries skipped below do not shift the numbers of
      // later ones.
      for (const [rowIndex, stored] of rows.entries()) {
        if (!isRecord(stored)) continue;
        const targetLedgerId = idFieldIn(stored).id;
        const savedTargetName = nameInEntry(stored);
        // A row with neither ID nor name refers to nobody and is dropped without an entry.
        if (targetLedgerId === "" && savedTargetName === "") continue;
        const problem = problemOf(stored, source, label, persons);
        if (problem === undefined) {
          // The `!` holds because `problemOf` reads the same ID and returns undefined only when
          // `persons` has it. Loosening that test would let an undefined target through.
          resolved.push(resolvedRow(source, persons.get(targetLedgerId)!, field, rowIndex, stored));
        } else {
          const message = `${source.id} ${source.name}${problem.text}`;
          const whom = { targetLedgerId, savedTargetName, field, rowIndex, relationType: label };
          unresolved.push({ code: problem.code, ...who, ...whom, message });
        }
      }
    }
  }
  return resolved;
}

/**
 * Returns the first problem that applies, so a row yields at most one entry. A conflict goes
 * first, since no single ID can then be relied on; a self reference goes before the lookup,
 * because the source himself is in `persons` and would pass as a valid target.
 */
function problemOf(row: OpenRecord, source: Subject, label: string, persons: Subjects["unique"]) {
  const { id, conflict } = idFieldIn(row);
  if (conflict) {
    return { code: "RELATION_ID_FIELD_CONFLICT", text: `の${label}情報で複数のID項目が一致していません。` };
  }
  if (id === "") {
    const text = `の${label}情報に、IDのない氏名「${nameInEntry(row)}」だけが保存されています。`;
    return { code: "NAME_ONLY_REFERENCE", text };
  }
  if (id === source.id) return { code: "SELF_REFERENCE", text: `が自分自身を${label}として参照しています。` };
  if (persons.has(id)) return undefined;
  return { code: "BROKEN_REFERENCE", text: `の${label}参照「${id}」を一意に特定できません。` };
}

function resolvedRow(
  source: Subject,
  target: Subject,
  field: string,
  rowIndex: number,
  stored: OpenRecord,
): ResolvedRow {
  // Source and target follow the card on which the row was found; parent and child follow the
  // meaning. A children row on L1 naming L2 and a parents row on L2 naming L1 have opposite
  // sources but the same parent, L1. Spouse and adoption rows get neither role.
  const row = { source, target, field, rowIndex, kind: relationKind(stored) ?? "unknown", stored } as const;
  if (field === "children") return { ...row, parent: source, child: target };
  return field === "parents" ? { ...row, parent: target, child: source } : row;
}
