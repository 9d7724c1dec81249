/** An operation that is timed. */
export interface OperationKind {
  readonly label: string;
  /** The last one counts as slow when it took longer, in milliseconds. */
  readonly threshold?: number;
  /** How many of its records are kept at most. */
  readonly kept?: number;
}

export interface OperationRecord {
  readonly type: string;
  readonly label: string;
  readonly durationMs: number;
  readonly checkedAt: string;
  readonly personCount: number;
  readonly details: Readonly<Record<string, unknown>>;
}

export interface OperationMetric {
  readonly count: number;
  readonly lastMs: number;
  readonly averageMs: number;
  readonly maxMs: number;
  readonly medianMs: number;
}

export interface OperationTimesOptions<Type extends string> {
  readonly kinds: Readonly<Record<Type, OperationKind>>;
  /** How many records of all kinds are kept at most. */
  readonly kept: number;
  readonly personCount: () => number;
  /** Runs before a timed operation and gives what runs after it, still within the measured time; that adds details. */
  readonly around?: (type: Type) => () => OperationRecord["details"];
}

/** Remembers how long operations took. */
export function createOperationTimes<Type extends string>(options: OperationTimesOptions<Type>) {
  const { kinds, kept, personCount, around } = options;
  let records: readonly OperationRecord[] = [];
  const metrics = new Map<Type, OperationMetric>();

  const record = (type: Type, duration: number, details: OperationRecord["details"] = {}): void => {
    const { label, kept: keptOfKind = kept } = kinds[type];
    const durationMs = roundedMs(duration);
    const checkedAt = new Date().toISOString();
    const ofKind = records.filter((each) => each.type === type).slice(1 - keptOfKind);
    records = [
      ...records.filter((each) => each.type !== type || ofKind.includes(each)),
      { type, label, durationMs, checkedAt, personCount: personCount(), details },
    ].slice(-kept);
    metrics.set(type, metricOf(records.filter((each) => each.type === type).map((each) => each.durationMs)));
  };

  return {
    record,
    records: () => records,
    metrics: (): ReadonlyMap<Type, OperationMetric> => metrics,

    /**
     * Does the work and records how long it took; of a promise, until that is settled. An error stands in the record, also one that
     * work without a promise does not throw but give back: `isError` tells it.
     */
    timed<Result>(type: Type, work: () => Result, isError: (result: Result) => boolean = () => false): Result {
      const start = performance.now();
      const finish = around?.(type);
      const end = (outcome: OperationRecord["details"]) => {
        const details = { ...finish?.(), ...outcome };
        record(type, performance.now() - start, details);
      };
      const fail = (error: unknown) => {
        end({ error: true });
        throw error;
      };
      let result: Result;
      try {
        result = work();
      } catch (error) {
        return fail(error);
      }
      if (!(result instanceof Promise)) {
        end(isError(result) ? { error: true } : {});
        return result;
      }
      return result.then((value) => {
        end({});
        return value;
      }, fail) as Result;
    },

    /** Whether the last operation of any kind was slow, in words for a report. */
    judgement(): { readonly overallStatus: string; readonly hasWarning: boolean } {
      if (metrics.size === 0) return { overallStatus: "計測待機中", hasWarning: false };
      const hasWarning = [...metrics].some(([type, { lastMs }]) => lastMs > (kinds[type].threshold ?? Infinity));
      return { overallStatus: hasWarning ? "要確認（目安超過あり）" : "正常範囲", hasWarning };
    },

    clear(): void {
      records = [];
      metrics.clear();
    },
  };
}

/** To a tenth of a millisecond. */
export function roundedMs(duration: number): number {
  return Math.max(0, Math.round(duration * 10) / 10);
}

function metricOf(durations: readonly number[]): OperationMetric {
  const sorted = durations.toSorted((a, b) => a - b);
  const middle = sorted.slice(Math.ceil(sorted.length / 2) - 1, Math.floor(sorted.length / 2) + 1);
  return {
    count: durations.length,
    lastMs: durations.at(-1)!,
    averageMs: roundedMs(mean(durations)),
    maxMs: sorted.at(-1)!,
    medianMs: roundedMs(mean(middle)),
  };
}

function mean(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0) / numbers.length;
}
