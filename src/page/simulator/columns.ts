/** The columns of the table from left to right. Those marked `usual` show at first. */
export const COLUMNS = [
  { key: "category", label: "区分", width: 58, usual: true },
  { key: "id", label: "ID", width: 62, usual: true },
  { key: "name", label: "氏名", width: 82, usual: true },
  { key: "label", label: "続柄表記", width: 70, usual: true },
  { key: "birth", label: "生年月日", width: 110, usual: false },
  { key: "death", label: "死亡年月日", width: 110, usual: true },
  { key: "deathTime", label: "死亡時刻", width: 100, usual: false },
  { key: "relation", label: "被相続人との関係", width: 180, usual: true },
  { key: "adoption", label: "養子縁組年月日", width: 120, usual: false },
  { key: "dissolution", label: "離縁年月日", width: 120, usual: false },
  { key: "second", label: "二重資格調整", width: 130, usual: false },
  { key: "right", label: "相続権", width: 110, usual: true },
  { key: "loss", label: "相続権の喪失", width: 110, usual: false },
  { key: "lossDate", label: "相続権の喪失年月日", width: 110, usual: false },
  { key: "subject", label: "代襲関係", width: 230, usual: false },
  { key: "judgment", label: "判定", width: 40, usual: true },
  { key: "share", label: "相続分", width: 100, usual: true },
] as const;

/**
 * The union follows from the literal keys that `as const` preserves, so a column added to COLUMNS
 * extends it by itself.
 */
export type ColumnKey = (typeof COLUMNS)[number]["key"];

/**
 * Derived once, in the order of the table; to change the first view, change the `usual` marks.
 */
export const USUAL_COLUMNS: readonly ColumnKey[] = COLUMNS.filter(({ usual }) => usual).map(({ key }) => key);

/** In px. */
export function tableWidth(shown: readonly ColumnKey[]): number {
  // Running over COLUMNS makes the order of `shown` irrelevant and counts a repeated key once. The
  // usual columns add up to 812, id and name alone to 62 + 82 = 144, and an empty list to 0.
  return COLUMNS.reduce((sum, { key, width }) => sum + (shown.includes(key) ? width : 0), 0);
}
