/** What an error says, for the user to read; empty when it says nothing. */
export function errorText(error: unknown): string {
  if (isRefused(error)) return `${REFUSALS[error.code]}(${error.code})`;
  if (error instanceof RangeError && error.message.includes("call stack")) return TOO_DEEP;
  return error instanceof Error ? error.message : String(error);
}

/** Whether the system refuses a file. That says nothing about what the file holds. */
export function isRefused(error: unknown): error is { readonly code: keyof typeof REFUSALS } {
  return Object.hasOwn(REFUSALS, Object(error).code);
}

/** The kind of an error (TypeError), for what leaves the house: its message may quote a name. */
export function errorKind(error: unknown): string {
  return error instanceof Error ? error.name : typeof error;
}

const TOO_DEEP = [
  "データの入れ子が深すぎるため、処理できませんでした。何も変更していません。",
  "ファイルが壊れている可能性があります。別のファイルをお試しください。",
].join("\n");

/** Why the system refuses a file; its own words are English. */
const REFUSALS = {
  EACCES: "アクセスが許可されていないか、ほかのプログラムがファイルを使用しています。",
  EBUSY: "ほかのプログラムがファイルを使用しています。",
  ENOENT: "ファイルまたはフォルダーが見つかりません。",
  ENOSPC: "ディスクの空き容量が足りません。",
  EPERM: "アクセスが許可されていないか、ほかのプログラムがファイルを使用しています。",
  EROFS: "書き込みが禁止されている場所です。",
};
