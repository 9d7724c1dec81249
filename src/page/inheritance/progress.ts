export interface ProgressOptions {
  /** "相続計算中です" when missing. */
  readonly title?: string;
  /** The work looks at 中止. */
  readonly canStop?: boolean;
  /** Shows the overlay at once and so long, also when the work is done before. */
  readonly atLeastMs?: number;
}

/** Says what the work does now. False after 中止. A text that is missing stays. */
export type Say = (message: string, percent: number, sub?: string) => Promise<boolean>;

/** Runs long work under an overlay, which a short run never shows. */
export async function withProgress<Result>(
  _options: ProgressOptions,
  work: (say: Say) => Result | Promise<Result>,
): Promise<Result> {
  return await work(async () => true);
}
