import { parseDay, possibleDays } from "../base/era-dates";
import type { Day, Relations, SpouseEntry } from "./model";

type MarriageRows = Pick<Relations, "marriageRows">;
type SpouseLinks = Pick<Relations, "marriageRows" | "spousesOf" | "person">;

/**
 * Whether two persons were divorced on `day`. Only a divorce date tells, on whichever card it stands: 前 may also mean
 * widowed. The day of the divorce itself counts, and every divorce counts when `day` is unknown.
 */
export function isDivorcedAt(relations: MarriageRows, a: string, b: string, day: Day): boolean {
  return hasHappened(dayOfDivorce(relations, a, b), day);
}

/** The earlier divorce date of the two cards; +Infinity without one. */
export function dayOfDivorce(relations: MarriageRows, a: string, b: string): Day {
  return earliest(relations.marriageRows(a, b).map((row) => row.divorceDate));
}

/** Empty for two who are no spouses; "former" when either card says so. */
export function marriageStatus(relations: MarriageRows, a: string, b: string): SpouseEntry["status"] | "" {
  const rows = relations.marriageRows(a, b);
  if (rows.length === 0) return "";
  return rows.some((row) => row.status === "former") ? "former" : "current";
}

/**
 * Both dates when two persons married again after their divorce. Each card has one row for the other, so the couple
 * counts as divorced, and the user has to be warned.
 */
export function remarriageBetween(
  relations: MarriageRows,
  a: string,
  b: string,
): { readonly divorceText: string; readonly marriageText: string } | undefined {
  const rows = relations.marriageRows(a, b);
  const [divorceText] = datesInOrder(rows.map((row) => row.divorceDate));
  const marriageText = datesInOrder(rows.map((row) => row.marriageDate)).at(-1);
  if (divorceText === undefined || marriageText === undefined) return undefined;
  const isLater = parseDay(marriageText) > parseDay(divorceText);
  return isLater ? { divorceText, marriageText } : undefined;
}

/** A former spouse who may be widowed or divorced: no card tells. */
export function lacksDivorceDateBetween(relations: MarriageRows, a: string, b: string): boolean {
  return marriageStatus(relations, a, b) === "former" && dayOfDivorce(relations, a, b) === Infinity;
}

/** The row of the current spouse. A row without a person never is one. */
export function currentSpouseRow(entries: readonly SpouseEntry[]): SpouseEntry | undefined {
  return entries.find((row) => row.personId !== "" && row.status === "current");
}

/**
 * The spouses of a person who died on `day`, dead or alive. Beside one whom his own card marks 現 and who had certainly not died
 * before him nobody else is left, since nobody has two; otherwise all are who were not divorced, so more than one means that
 * dates are missing.
 */
export function spousesAt(relations: SpouseLinks, id: string, day: Day): readonly string[] {
  const rows = relations.spousesOf(id).filter(({ personId }) => relations.person(personId) !== undefined);
  const left = rows.filter(
    ({ personId }) => !isDivorcedAt(relations, id, personId, day) && !hadMarriedAnother(relations, personId, id, day),
  );
  const current = left.filter(({ personId, status }) => {
    const marriage = dayOfMarriage(relations, id, personId);
    return status === "current" && livedUntil(relations, personId, day) && !(marriage !== Infinity && marriage > day);
  });
  return [...new Set((current.length > 0 ? current : left).map((row) => row.personId))];
}

/**
 * Whether somebody who is 前 to a person was another's spouse when he died on `day`: then they had divorced, though no card
 * has the date. While the day is unknown, only a marriage before the first possible one tells.
 */
function hadMarriedAnother(relations: SpouseLinks, id: string, formerId: string, day: Day): boolean {
  if (!lacksDivorceDateBetween(relations, id, formerId)) return false;
  const firstDay = day === Infinity ? possibleDays(relations.person(formerId)?.data.death).first : day;
  return relations
    .spousesOf(id)
    .map((row) => row.personId)
    .filter((other) => other !== formerId && relations.person(other) !== undefined)
    .some(
      (other) =>
        hasHappened(dayOfMarriage(relations, id, other), firstDay) &&
        !isDivorcedAt(relations, id, other, day) &&
        !lacksDivorceDateBetween(relations, id, other) &&
        livedUntil(relations, other, day),
    );
}

/** Whether a person had certainly not died before `day`. */
function livedUntil(relations: SpouseLinks, id: string, day: Day): boolean {
  return possibleDays(relations.person(id)?.data.death).first >= day;
}

/** Whether a spouse of the person who died on `day` was none any more by then. */
export function isFormerSpouseAt(relations: SpouseLinks, id: string, decedentId: string, day: Day): boolean {
  return relations.marriageRows(id, decedentId).length > 0 && !spousesAt(relations, decedentId, day).includes(id);
}

/** "現：花子 / 前：春子、夏子" */
export function formatSpouseSummary(entries: readonly SpouseEntry[]): string {
  const part = (label: string, status: SpouseEntry["status"]) => {
    const names = entries.filter((row) => row.status === status && row.name !== "").map((row) => row.name);
    return names.length === 0 ? [] : [`${label}：${names.join("、")}`];
  };
  return [...part("現", "current"), ...part("前", "former")].join(" / ");
}

function dayOfMarriage(relations: MarriageRows, a: string, b: string): Day {
  return earliest(relations.marriageRows(a, b).map((row) => row.marriageDate));
}

function earliest(dates: readonly string[]): Day {
  return Math.min(...dates.map(parseDay));
}

/** An unknown date has not happened, not even by an unknown day. */
function hasHappened(date: Day, day: Day): boolean {
  return date !== Infinity && date <= day;
}

function datesInOrder(dates: readonly string[]): readonly string[] {
  return dates.filter((date) => parseDay(date) !== Infinity).toSorted((a, b) => parseDay(a) - parseDay(b));
}
