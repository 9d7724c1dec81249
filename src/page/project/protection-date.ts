const format = new Intl.DateTimeFormat("ja-JP", {
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
  hourCycle: "h23",
});

/** "2026/01/31 09:30:05" in local time, from an ISO text. What is no time is shown as it is. */
export function formatProtectionDate(value: string): string {
  if (value === "") return "未実施";
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? value : format.format(time);
}
