import type { InspectorResult } from "./run";

/*
 * What the report on the screen and the one for the clipboard write alike. Their labels differ, so each has its own.
 */

type Audit = NonNullable<InspectorResult["inheritanceComparisonStatus"]>;

export function count(value: number | undefined): string {
  return String(value || 0);
}

export function ms(value = 0): string {
  return `${value.toFixed(1)}ms`;
}

export function difference(value = 0): string {
  return `${value >= 0 ? "+" : ""}${ms(value)}`;
}

export function flag(value: boolean | undefined): string {
  return value ? "あり" : "なし";
}

/** A time in ISO 8601 as the user reads it; any other text as it is. */
export function localTime(text = ""): string {
  return Number.isNaN(Date.parse(text)) ? text : new Date(text).toLocaleString("ja-JP");
}

export function stateOf({ label, mode }: { readonly label?: string; readonly mode?: string }): string {
  return label || mode || "";
}

export function issueText({ code, message }: { readonly code: string; readonly message: string }): string {
  return `[${code}] ${message}`;
}

export function auditKind({ auditMode = "" }: Audit): string {
  if (auditMode === "detailed-shadow") return "詳細監査（全件比較）";
  return auditMode.startsWith("normal-fast") ? "通常相続・高速参照" : "通常相続・影運転比較";
}

export function fallbackOf({ fallbackCategory, fallbackUsed }: Audit): string {
  return fallbackCategory || (fallbackUsed ? "その他の安全退避" : "なし");
}

/** How an audit read the relations. */
export function relationReads({ performanceBreakdown = {}, commonDataUsed, personCountAtExecution }: Audit): string {
  const { relationCacheHits: hits, relationCacheMisses: misses, relationCacheCardCount: cards } = performanceBreakdown;
  return !hits && !misses && commonDataUsed
    ? `人物関係データ：事前生成共通データを直接使用（対象${cards || personCountAtExecution || 0}人）`
    : `人物関係データキャッシュ：ヒット${hits || 0}回／生成${misses || 0}回／対象${cards || 0}人`;
}

/** Where the two results of an audit differ: one list for each kind of difference, one text for each person. */
export function mismatchLists(audit: Audit) {
  return MISMATCHES.map(({ title, list, side }) => ({
    title,
    items: (audit[list] ?? []).map((item) => {
      const values: Values = item;
      const sideOf = (way: string) => side((field, missing) => values[way + field] || missing);
      return {
        who: `${item.ledgerId || "ID未設定"} ${item.name || "氏名未設定"}`,
        difference: `従来${sideOf("legacy")}／共通${sideOf("common")}`,
      };
    }),
  }));
}

type Values = Readonly<Record<string, string | number>>;
type ValueOf = (field: string, missing: string | number) => string | number;

const MISMATCHES = [
  {
    title: "相続人候補不一致",
    list: "candidateMismatches",
    side: (value: ValueOf) => `「${value("Candidate", "空欄")}」・続柄「${value("Relation", "空欄")}」`,
  },
  {
    title: "順位不一致",
    list: "rankMismatches",
    side: (value: ValueOf) => {
      const ranks = `順位=${value("Rank", 0)}、尊属世代=${value("AscendantGeneration", 0)}`;
      const oldLaw = `旧法順位=${value("OldLawIsanRank", 0)}、指定=${value("OldLawDesignatedInheritanceType", "空欄")}`;
      return `［${ranks}、${oldLaw}］`;
    },
  },
  {
    title: "代襲関係不一致",
    list: "representationMismatches",
    side: (value: ValueOf) =>
      `［代襲=${value("Representation", "なし")}、枝=${value("Branch", "空欄")}、半血重み=${value("SiblingWeight", 0)}］`,
  },
  { title: "法定相続分不一致", list: "legalShareMismatches", side: (value: ValueOf) => `「${value("", "空欄")}」` },
] as const;

/** The operations whose times are shown, with the time that they should keep to. */
export const OPERATIONS = [
  { type: "editor-open", label: "人物編集パネル表示", target: "2秒以内" },
  { type: "person-save", label: "人物情報保存", target: "3秒以内" },
  { type: "relationship-lines", label: "関係線1回描画", target: "500ms以内" },
  { type: "card-drag", label: "カード移動", target: "500ms以内" },
  { type: "auto-layout", label: "自動整列本体", target: "15秒以内" },
  { type: "collect-state", label: "保存データ収集", target: "5秒以内" },
  { type: "encrypt-state", label: "暗号化データ生成", target: "10秒以内" },
  { type: "parse-loaded-state", label: "読込データ解析・復号", target: "10秒以内" },
  { type: "restore-state", label: "カード・画面復元", target: "12秒以内" },
] as const;
