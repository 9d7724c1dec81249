import type { CardData } from "../document/types";
import { olderLawPeriodAt } from "../heirs/law/law-periods";
import { keepsHeadshipInMarriage } from "../heirs/old-law/house-head";

/** Something that opened an inheritance under a law that holds no more. */
export interface LegacyEvent {
  readonly event: "死亡" | "入夫婚姻" | "隠居" | "入夫の離婚";
  /** Only a death can fall in another period than "old_civil_code". */
  readonly period: Exclude<ReturnType<typeof olderLawPeriodAt>, "">;
}

/** In the order in which the user is told of them. An event that did not happen has no date. */
export function legacyEventsOf(data: CardData): readonly LegacyEvent[] {
  const events = [
    { event: "死亡", date: data.death },
    { event: "入夫婚姻", date: keepsHeadshipInMarriage({ data }) ? "" : data.nyufuMarriage },
    { event: "隠居", date: data.retirement },
    { event: "入夫の離婚", date: data.nyufuDivorce },
  ] as const;
  return events.flatMap(({ event, date = "" }) => {
    const period = olderLawPeriodAt(date);
    return period === "" || (event !== "死亡" && period !== "old_civil_code") ? [] : { event, period };
  });
}

/** "死亡・旧民法期", in the order in which a card keeps them. */
export function legacyReasons(events: readonly LegacyEvent[]): readonly string[] {
  return (["死亡", "隠居", "入夫婚姻", "入夫の離婚"] as const).flatMap((name) =>
    events.filter(({ event }) => event === name).map(({ event, period }) => `${event}・${PERIODS[period]}`),
  );
}

const PERIODS: Readonly<Record<LegacyEvent["period"], string>> = {
  old_civil_code: "旧民法期",
  emergency_law: "応急措置法期",
  postwar_1948_1980: "昭和23年民法期",
};
