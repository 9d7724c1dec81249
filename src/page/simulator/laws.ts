import {
  isBeforeInheritanceReformOf1962,
  isBeforeOldCivilCode,
  isHalfShareDay,
  lawPeriodOn,
} from "../heirs/law/law-periods";
import type { PeriodKey } from "../heirs/law/types";
import { dayOf, type IsoDate } from "./dates";

export type SimulatorLawKey = "current" | "post1981" | "post1962" | "pre1962" | "emergency" | "old";

/** The laws in the order in which they are offered, each with the period whose portions it shares. */
export const LAWS: Readonly<Record<SimulatorLawKey, { readonly label: string; readonly period: PeriodKey }>> = {
  current: { label: "現行民法（平成25年9月5日～現在）", period: "current" },
  post1981: { label: "新民法・昭和55年改正後（昭和56年1月1日～平成25年9月4日）", period: "current" },
  post1962: { label: "新民法・昭和37年改正後（昭和37年7月1日～昭和55年12月31日）", period: "postwar_1948_1980" },
  pre1962: { label: "新民法・昭和37年改正前（昭和23年1月1日～昭和37年6月30日）", period: "postwar_1948_1980" },
  emergency: { label: "応急措置法期（昭和22年5月3日～昭和22年12月31日）", period: "emergency_law" },
  old: { label: "旧民法期（明治31年7月16日～昭和22年5月2日）", period: "old_civil_code" },
};

/** The law of an inheritance that starts on this day; undefined for one older than the old civil code. */
export function lawForStartDate(start: IsoDate): SimulatorLawKey | undefined {
  const day = dayOf(start);
  if (isBeforeOldCivilCode(day)) return undefined;
  switch (lawPeriodOn(day)) {
    case "old_civil_code":
      return "old";
    case "emergency_law":
      return "emergency";
    case "postwar_1948_1980":
      return isBeforeInheritanceReformOf1962(day) ? "pre1962" : "post1962";
    default:
      return isHalfShareDay(day) ? "post1981" : "current";
  }
}

export type InheritanceForm = "legal" | "house" | "estate";

export const FORMS: Readonly<Record<InheritanceForm, string>> = {
  legal: "法定相続",
  house: "家督相続",
  estate: "遺産相続",
};

/** The first is the usual one. What a house head hands over in life is the headship alone. */
export function formsOffered(law: SimulatorLawKey, cause: Cause): readonly InheritanceForm[] {
  if (law !== "old") return ["legal"];
  return cause === "death" ? ["house", "estate"] : ["house"];
}

export type Cause = keyof typeof CAUSES;

export const CAUSES = {
  death: "死亡",
  retirement: "戸主の隠居",
  "nationality-loss": "戸主の国籍喪失",
  "marriage-cancel": "婚姻取消しによる戸主の去家（入夫婚姻以外）",
  "adoption-cancel": "養子縁組取消しによる戸主の去家",
  nyufu: "入夫婚姻",
  "nyufu-marriage-cancel": "入夫婚姻の取消し",
  "nyufu-divorce": "入夫の離婚",
};

/** Causes for which 附則25条2項ただし書 keeps a headship without successor from passing by the new law. */
export function isProvisoCause(cause: Cause): boolean {
  return ["adoption-cancel", "nyufu-marriage-cancel", "nyufu-divorce"].includes(cause);
}
