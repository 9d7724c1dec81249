/*
 * Walks through the relation lists of each person and reports what can be judged from one card and
 * an ID lookup: unreadable lists, disagreeing ID fields, repeated targets, and references that are
 * name-only, to oneself, unresolvable or out of date. The same pass gathers the rows by person and
 * field, and the keys of the relations found. `inspectRows` owns the findings array and the key
 * collections; the helpers below it add to them in place. Checks that compare two cards or follow
 * chains therefore need its finished result.
 */
import { isRecord } from "#shared/fields";
import type { OpenRecord } from "../../document/types";
import {
  idFieldIn,
  nameInEntry,
  pairKey,
  parentChildKey,
  readStoredList,
  relationKind,
  type Subject,
  type Subjects,
  trimmed,
} from "../../persons/strict-reading";
import type { Finding, IssueCode } from "./findings";

/**
 * The order here is the order in which a card is read and its findings appear. The label serves
 * both as relation type and as part of the messages. `Field` is derived from these entries, so a
 * new list widens that type too.
 */
const LISTS = [
  { field: "spouseEntries", label: "配偶者" },
  { field: "parents", label: "親" },
  { field: "children", label: "子" },
  { field: "adoptionEntries", label: "縁組" },
  { field: "marriageEntries", label: "婚姻" },
  { field: "kosekiEntries", label: "戸籍情報" },
] as const;

export type Field = (typeof LISTS)[number]["field"];

interface RowWithId {
  /**
   * Empty where the row holds no ID.
   */
  readonly id: string;
  readonly row: OpenRecord;
}

/** A person's rows of each list, in order. */
export type RowsOfPersons = ReadonlyMap<Subject, Readonly<Record<Field, readonly RowWithId[]>>>;

/**
 * Keyed collections, so that a relation stored on both cards counts once: a spouse row on L1 for
 * L2 and one on L2 for L1 both end up as L1::L2.
 */
export interface FoundKeys {
  readonly spouse: Set<string>;
  /** Parent and child by key. */
  readonly parentChild: Map<string, readonly [string, string]>;
  /**
   * Fed from two places: adoption rows, and parent or child rows whose kind is adoptive.
   */
  readonly adoption: Set<string>;
}

/** Looks at each row by itself, and collects rows and relation keys for the other checks. */
export function inspectRows(subjects: Subjects) {
  const findings: Finding[] = [];
  const keys: FoundKeys = { spouse: new Set(), parentChild: new Map(), adoption: new Set() };
  const rows: RowsOfPersons = new Map(
    subjects.all.map((source) => {
      // `inspectList` returns the rows, but also pushes to `findings` and `keys`. Findings thus
      // come person by person, and within a person in the order of `LISTS`.
      const lists = LISTS.map((list) => [list.field, inspectList(subjects, source, list, findings, keys)]);
      return [source, Object.fromEntries(lists)];
    }),
  );
  return { findings, rows, keys };
}

function inspectList(
  { unique }: Subjects,
  source: Subject,
  { field, label }: (typeof LISTS)[number],
  findings: Finding[],
  keys: FoundKeys,
): readonly RowWithId[] {
  const result: RowWithId[] = [];
  const who = `${source.id || "ID未設定"} ${source.name}`;
  const report = (code: IssueCode, message: string, extras?: OpenRecord, target?: Subject) =>
    findings.push({ code, source, target, relationType: label, message, extras });

  // The loop below runs over `rows` whatever the fault. Only two faults are reported here; a
  // stored value such as the number 5 passes without a finding, as the tests expect.
  const { rows, fault } = readStoredList(source.data[field]);
  if (fault === "no list") report("INVALID_RELATION_JSON", `${label}の保存内容が配列ではありません。`);
  if (fault === "no JSON") report("INVALID_RELATION_JSON", `${label}のJSONを読み取れません。`);

  // Counts how often this one list has named each target so far. It starts afresh for every list,
  // so the same person may stand in several lists.
  const timesNamed = new Map<string, number>();
  for (const [rowIndex, row] of rows.entries()) {
    // Entries that are not objects are skipped, but still count towards `rowIndex`, which stays
    // the position in the stored list.
    if (!isRecord(row)) continue;
    const { id, values, conflict } = idFieldIn(row);
    // Kept before any test of the row, so later checks also receive rows that are repeated,
    // conflicting or without an ID.
    result.push({ id, row });
    if (field === "kosekiEntries" && id === "" && !namesPerson(row)) continue;
    const savedTargetName = nameInEntry(row);
    const target = unique.get(id);
    if (conflict) {
      const message = `${who}の${label}情報内で、複数のID項目が一致していません。`;
      report("RELATION_ID_FIELD_CONFLICT", message, { rowIndex, idFields: values });
    }

    // The prefixes keep a person named L2 apart from the ID L2.
    const whom = id === "" ? `name:${savedTargetName}` : `id:${id}`;
    const times = (timesNamed.get(whom) ?? 0) + 1;
    timesNamed.set(whom, times);
    // Exactly two, so that three equal rows give one finding, at the second. Rows with neither ID
    // nor name share the key `name:` and are not taken for duplicates.
    if (times === 2 && whom !== "name:") {
      const code = field === "spouseEntries" ? "DUPLICATE_SPOUSE_RELATION" : "DUPLICATE_RELATION_ENTRY";
      const message = `${who}の${label}情報に同じ相手が複数登録されています。`;
      report(code, message, { savedTargetName, rowIndex }, target);
    }

    // A name without an ID is acceptable in 戸籍情報 and a finding in the other lists; a row without
    // either is passed over.
    if (id === "") {
      if (savedTargetName === "" || field === "kosekiEntries") continue;
      const message = `${who}の${label}情報に、IDのない氏名「${savedTargetName}」だけの参照があります。`;
      report("NAME_ONLY_REFERENCE", message, { savedTargetName, rowIndex });
    } else if (id === source.id) {
      const message = `${who}が自分自身を${label}として参照しています。`;
      report("SELF_REFERENCE", message, { rowIndex }, source);
    } else if (target === undefined) {
      const message = `${who}の${label}参照「${id}」を一意に特定できません。`;
      report("BROKEN_REFERENCE", message, { missingTargetLedgerId: id, savedTargetName, rowIndex });
    } else {
      // A saved name that is blank or just repeats the ID says nothing about an old name, so
      // neither counts as a mismatch.
      if (![target.name, id, ""].includes(savedTargetName)) {
        const names = `現在氏名は「${target.name}」ですが、保存氏名は「${savedTargetName}」です。`;
        const message = `${source.id} ${source.name}の${label}参照で、ID「${id}」の${names}`;
        report("ID_NAME_MISMATCH", message, { savedTargetName, currentTargetName: target.name, rowIndex }, target);
      }
      // Reached only when the target was found and is not the person himself, so no key points at
      // an unknown person or back at its source. A source without an ID cannot form a key.
      if (source.id !== "") collectKeys(keys, field, source.id, id, row);
    }
  }
  return result;
}

/** 戸籍情報 is about the person himself unless it names somebody. */
function namesPerson(row: OpenRecord): boolean {
  return ["personName", "relatedPersonName", "targetName"].some((field) => trimmed(row[field]) !== "");
}

function collectKeys(keys: FoundKeys, field: Field, sourceId: string, targetId: string, row: OpenRecord): void {
  if (field === "spouseEntries") keys.spouse.add(pairKey(sourceId, targetId));
  if (field === "adoptionEntries") keys.adoption.add(pairKey(sourceId, targetId));
  if (field !== "children" && field !== "parents") return;
  // Always parent first. A children row on L1 naming L2 and a parents row on L2 naming L1 both
  // give [L1, L2], and so the same key.
  const link = field === "children" ? ([sourceId, targetId] as const) : ([targetId, sourceId] as const);
  const key = parentChildKey(...link);
  if (!keys.parentChild.has(key)) keys.parentChild.set(key, link);
  if (relationKind(row) === "adoptive") keys.adoption.add(key);
}
