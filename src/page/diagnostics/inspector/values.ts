/* How both reports write the values of a status. What comes from outside may lack any of them. */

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
