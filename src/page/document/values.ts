import { isRecord } from "#shared/fields";
import type { Point } from "../base/paper-geometry";
import type { OpenRecord } from "./types";

/** A value of a file as text: null becomes empty, a list or record its JSON text. */
export function textOf(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

/** Also from numeric text; undefined when there is no finite number. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : undefined;
}

/** The records of a list; anything else in it, or in place of it, is left out. */
export function recordsOf(value: unknown): readonly OpenRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** The points of an outline; what has no place is left out. */
export function pointsOf(value: unknown): readonly Point[] {
  return recordsOf(value).flatMap((point) => {
    const [x, y] = [numberOf(point.x), numberOf(point.y)];
    return x === undefined || y === undefined ? [] : [{ x, y }];
  });
}

/**
 * A copy of a record with each value replaced. Files of 1,000 persons pass through here, so only what differs is
 * written; into a copy that is safe for every key of a file, also "__proto__".
 */
export function mapRecord<Value, Result>(
  record: Readonly<Record<string, Value>>,
  change: (value: Value) => Result,
): Readonly<Record<string, Result>> {
  const result: Record<string, Value | Result> = { ...record };
  for (const key in result) {
    const value = record[key]!;
    const changed = change(value);
    if (changed !== value) result[key] = changed;
  }
  return result as Record<string, Result>;
}

/** A copy of lists and records at every level, so that neither side sees what the other changes. */
export function copyOf(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyOf);
  return isRecord(value) ? mapRecord(value, copyOf) : value;
}
