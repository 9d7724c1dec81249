/** The larger the chart, the longer it takes to write, and the more rarely that happens. All in milliseconds. */
interface Pace {
  /** From the last change to the save. */
  readonly delay: number;
  /** From the end of one save to the next. */
  readonly spacing: number;
  /** How long a save that is due waits for a moment in which the page has nothing to do. */
  readonly idleWait: number;
}

/** What the decision hangs on. The times are those of one clock, in milliseconds. */
export interface Moment {
  readonly now: number;
  /** When the last save succeeded; −Infinity for never. */
  readonly savedAt: number;
  readonly personCount: number;
  readonly isOn: boolean;
  readonly isStored: boolean;
  readonly isDragging: boolean;
  readonly isHeavyWorkRunning: boolean;
}

export function paceFor(personCount: number): Pace {
  if (personCount < 100) return { delay: 6000, spacing: 0, idleWait: 0 };
  if (personCount < 180) return { delay: 9000, spacing: 15_000, idleWait: 1200 };
  return { delay: 12_000, spacing: 20_000, idleWait: 1200 };
}

/**
 * How long a save that is due still has to wait. Undefined when waiting does not help: there is nothing to keep, or
 * the switch or the end of heavy work asks again.
 */
export function waitBeforeSave(moment: Moment): number | undefined {
  if (!moment.isOn || moment.isStored || moment.isHeavyWorkRunning) return undefined;
  if (moment.isDragging) return 1200;
  const rest = paceFor(moment.personCount).spacing - (moment.now - moment.savedAt);
  return rest > 0 ? Math.max(1000, rest) : 0;
}
