import type { KosekiStatus } from "#shared/person-index";
import { normalizeJapaneseDigits } from "../base/era-dates";

/** Cases are put together by these two; either may be empty. */
export interface Group {
  readonly fiscalYear: string;
  readonly groupName: string;
}

export const NO_CASE_NAME = "（案件名未登録）";
export const WRONG_YEAR = "年度は半角数字4桁で入力してください。";

/** 2026年度　相続登記 */
export function groupLabel({ fiscalYear, groupName }: Group): string {
  const year = fiscalYear.trim() === "" ? "" : `${fiscalYear.trim()}年度`;
  return [year, groupName.trim()].filter((text) => text !== "").join("\u3000") || "未設定";
}

/** How far the register requests of a case are. */
export function requestText({ total, requesting, obtained, pending }: KosekiStatus): string {
  if (total === 0) return "整理表：0件";
  return `整理表：${total}件（請求中${requesting}件／取得済${obtained}件／未設定${pending}件）`;
}

/** The local time of an ISO text; empty for what is no time. */
export function timeText(value: string): string {
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? "" : time.toLocaleString("ja-JP");
}

/** What stays of a typed 年度: its first four digits, in ASCII. */
export function yearDigits(typed: string): string {
  return normalizeJapaneseDigits(typed).replace(/\D/g, "").slice(0, 4);
}

export function isYear(text: string): boolean {
  return text === "" || /^[0-9]{4}$/.test(text);
}

/** Which part of a list is on the page: 該当 120件　51～100件を表示 */
export function rangeText(found: string, unit: string, offset: number, shown: number, total: number): string {
  const first = total === 0 ? 0 : offset + 1;
  return `${found} ${total}${unit}\u3000${first}～${Math.min(offset + shown, total)}${unit}を表示`;
}
