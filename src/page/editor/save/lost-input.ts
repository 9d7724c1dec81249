/*
 * Builds the notice about input that a save had to leave out. Dates are compared with their values
 * at the opening, first in the single fields and then in the rows of the lists, and a headship
 * without the person it came from is told separately. Each part returns "" when it has nothing to
 * tell, and the parts are joined by an empty line.
 */
import { isAdoptive } from "../../persons/rows";
import type { Draft } from "../draft";
import { type DraftList, fieldsOf } from "../draft-rows";
import type { BasicField } from "../fields";
import { isLostDate } from "../typed-dates";

/** Tells what was entered but could not be stored; empty when there is nothing. */
export function lostInputMessage(draft: Draft): string {
  return [lostDates(draft), lostHeadship(draft)].filter((message) => message !== "").join("\n\n");
}

function lostHeadship({ fields }: Draft): string {
  const { oldLawReceiveType, oldLawFromLedgerId, oldLawFromName } = fields;
  // Either a chosen card or a typed name is enough to keep the setting.
  if (oldLawReceiveType !== "katoku" || oldLawFromLedgerId !== "" || oldLawFromName !== "") return "";
  return "保存しました。ただし、「財産を渡す人」が選択されていないため、家督相続の設定は保存されていません。";
}

function lostDates(draft: Draft): string {
  const names = [...lostInFields(draft), ...lostInRows(draft)];
  if (names.length === 0) return "";
  // The warning about death depends on the bare label. Labels from rows carry a section and a row
  // number, so they cannot set it off.
  return [
    "保存しました。ただし、次の日付は年月日がそろっていないか実在しないため、空欄として保存しました。",
    ...names.map((name) => `・${name}`),
    ...(names.includes(DEATH) ? [`${DEATH}が空欄の人は、存命の人として計算されます。`] : []),
  ].join("\n");
}

const DEATH = "死亡年月日";

/** With the flag without which the dialog does not show the date. */
const FIELDS: readonly (readonly [label: string, date: BasicField, flag?: BasicField])[] = [
  ["生年月日", "birth"],
  [DEATH, "death"],
  ["入夫婚姻年月日", "nyufuMarriage", "nyufuMarriageEnabled"],
  ["隠居年月日", "retirement", "retirementEnabled"],
  ["入夫の離婚年月日", "nyufuDivorce", "nyufuDivorceEnabled"],
];

const ADOPTION = { adoptionDate: "縁組年月日", dissolutionDate: "離縁年月日" };
const LISTS: readonly (readonly [section: string, list: DraftList, dates: Readonly<Record<string, string>>])[] = [
  ["配偶者・婚姻情報", "spouseEntries", { marriageDate: "婚姻年月日", divorceDate: "離婚年月日" }],
  ["親情報・縁組情報", "parents", ADOPTION],
  ["子情報・縁組情報", "children", ADOPTION],
  ["戸籍情報", "kosekiEntries", { kosekiDate: "年月日" }],
  ["転籍情報", "honsekiHistoryEntries", { transferDate: "転籍年月日" }],
];

function lostInFields({ fields, opened }: Draft): readonly string[] {
  return FIELDS.filter(
    ([, date, flag]) => (flag === undefined || fields[flag] === "1") && isLostDate(fields[date], opened.fields[date]),
  ).map(([label]) => label);
}

function lostInRows(draft: Draft): readonly string[] {
  return LISTS.flatMap(([section, list, dates]) =>
    draft[list].flatMap((row, index) => {
      // In rows with a relation these dates matter only for an adoption, so they are passed over
      // for a child or parent by birth.
      if ("relation" in row && !isAdoptive(row)) return [];
      const now = fieldsOf(row);
      // Rows are matched by key, as their positions may have changed since the opening. For a new
      // row the earlier date counts as "".
      const before = fieldsOf(draft.opened[list].find(({ key }) => key === row.key));
      // The number is the row's present position counted from one, as in 親情報・縁組情報の2行目：縁組年月日 for
      // index 1.
      return Object.entries(dates)
        .filter(([date]) => isLostDate(String(now[date]), String(before[date] ?? "")))
        .map(([, label]) => `${section}の${index + 1}行目：${label}`);
    }),
  );
}
