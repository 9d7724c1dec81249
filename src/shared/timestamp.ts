/** Local time for file names: "20260131_093005". */
export function getSafeTimestamp(time = new Date()): string {
  // Months count from 0, hence the added 1.
  const parts = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes(), time.getSeconds()];
  // After month and day, clock holds 09, 30 and 05.
  const [month, day, ...clock] = parts.map((part) => String(part).padStart(2, "0"));
  return `${String(time.getFullYear()).padStart(4, "0")}${month}${day}_${clock.join("")}`;
}
