import { isRecord } from "#shared/fields";
import { getOrCompute } from "#shared/remember";
import type { OpenRecord } from "../../document/types";
import { type Area, areaOf, isMapOfMemos, type Treatment, treatmentOf } from "./keys";
import { redacted } from "./pieces";

export interface Place {
  readonly area: Area;
  readonly treatment: Treatment;
}

export interface Visitor {
  readonly text: (text: string, place: Place) => string;
  /** For the keys of records, which may be names too. */
  readonly key: (key: string, area: Area) => string;
}

interface Node extends Place {
  /** It came out of a text in which the user could write anything, also the number of a phone. */
  readonly isTyped: boolean;
}

/** A copy of a report with other texts. A list or record that is stored as a text is visited too, and comes back as a text. */
export function walk(report: unknown, visitor: Visitor): unknown {
  /** Copies of these texts: a report has the rows of a card twice. */
  const stored = new Map<string, string>();
  const copy = (value: unknown, node: Node): unknown => {
    if (typeof value === "string") {
      if (!/^\s*[[{]/.test(value)) return visitor.text(value, node);
      return getOrCompute(stored, `${node.area} ${node.treatment} ${node.isTyped} ${value}`, () => {
        const embedded = parseEmbedded(value);
        if (embedded === undefined) return visitor.text(value, node);
        return JSON.stringify(copy(embedded, { ...node, isTyped: node.isTyped || isTyped(node) }));
      });
    }
    if (Array.isArray(value)) return value.map((item) => copy(item, node));
    if (isRecord(value)) return copyRecord(value, areaBelow(node.area), node.isTyped);
    return typeof value === "number" && node.isTyped ? redacted(String(value)) : value;
  };
  const copyRecord = (record: OpenRecord, areaAbove: Area | undefined, isTyped: boolean): OpenRecord =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => {
        const area = areaAbove ?? areaOf(key);
        if (isMapOfMemos(key) && isRecord(value)) return [key, copyMemos(value, area)];
        return [visitor.key(key, area), copy(value, { area, treatment: treatmentOf(area, key, record), isTyped })];
      }),
    );
  const copyMemos = (memos: OpenRecord, area: Area) =>
    Object.fromEntries(
      Object.entries(memos).map(([register, memo]) => [
        visitor.text(register, { area, treatment: "register" }),
        copy(memo, { area, treatment: "typed", isTyped: false }),
      ]),
    );
  return isRecord(report)
    ? copyRecord(report, undefined, false)
    : copy(report, { area: "chart", treatment: "unknown", isTyped: false });
}

/** Head and findings of a report are single texts. A record that somebody wrote there may tell anything. */
function areaBelow(area: Area): Area {
  return area === "head" || area === "findings" ? "chart" : area;
}

function isTyped({ treatment }: Place): boolean {
  return treatment === "typed" || treatment === "hidden" || treatment === "address";
}

/** The list or record that a text holds. */
function parseEmbedded(text: string): unknown {
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return undefined;
  }
}
