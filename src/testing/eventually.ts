import { vi } from "vitest";

/** Repeats a check until it holds, for as long as a slow computer may take, and gives what it returns. */
export function eventually<Result>(check: () => Result | Promise<Result>, timeout = 60_000): Promise<Result> {
  return vi.waitFor(check, { timeout });
}
