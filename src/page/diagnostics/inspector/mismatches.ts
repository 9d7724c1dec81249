import type { AuditStatus } from "../audit/status";

/** Where the two results of an audit differ: one list for each kind of difference, one text for each person. */
export function mismatchLists(audit: AuditStatus) {
  return KINDS.map(({ title, list, side }) => ({
    title,
    items: (audit[list] ?? []).map((item) => {
      const values: Readonly<Record<string, string | number>> = item;
      const sideOf = (way: string) => side((field, missing) => values[way + field] || missing);
      return {
        who: `${item.ledgerId || "ID未設定"} ${item.name || "氏名未設定"}`,
        difference: `従来${sideOf("legacy")}／共通${sideOf("common")}`,
      };
    }),
  }));
}

/** The value of a field on one side, or what stands for an empty one. */
type ValueOf = (field: string, missing: string | number) => string | number;

const KINDS = [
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
