/*
 * Collects doubts about the IDs of persons and shows them in one alert. `idIssues` first reports
 * persons who share a name, then goes through the relation rows as each card stores them and
 * compares their ID and name with the persons that exist. `showLedgerIdConsistencyReport` counts,
 * numbers and shortens that result for display.
 */
import { groupBy } from "../../base/group-by";
import { showAlert } from "../../base/messages";
import type { Relations, RowList } from "../../persons/model";
import { storedName, storedPersonId, storedRowsOf } from "../../persons/stored-rows";
import type { ConsistencyIssue } from "./checks";

/**
 * Both spouse lists are read as `spouseEntries`; the label is what tells the user which of them a
 * row is in.
 */
const LISTS: readonly (readonly [list: string, label: string, as: RowList])[] = [
  ["spouseEntries", "配偶者情報", "spouseEntries"],
  ["spouses", "配偶者情報（旧形式）", "spouseEntries"],
  ["children", "子情報", "children"],
  ["parents", "親情報", "parents"],
];

/** ID整合性: persons of one name, and rows whose person cannot be told for certain. */
export function idIssues(relations: Relations): readonly ConsistencyIssue[] {
  const { persons } = relations;
  // Unnamed persons are named by their place, so they do not count as namesakes of each other: the
  // first and third become 無名カード1 and 無名カード3.
  const numbered = persons.map(({ id, name }, place) => ({ id, name: name || `無名カード${place + 1}` }));
  const nameOf = new Map(numbered.map(({ id, name }) => [id, name]));
  const namesakes = [...groupBy(numbered, ({ name }) => name)]
    .filter(([, group]) => group.length > 1)
    .map(([name, group]): ConsistencyIssue => {
      const ids = group.map(({ id }) => id).join("、");
      return { level: "warn", text: `同姓同名の人物があります：${name}（${ids}）` };
    });

  const rows = persons.flatMap((person) =>
    LISTS.flatMap(([list, listLabel, as]) =>
      storedRowsOf(person.data, list).flatMap((row, place): readonly ConsistencyIssue[] => {
        const [id, name] = [storedPersonId(as, row), storedName(row)];
        const present = nameOf.get(id);
        const shown = present ?? name;
        const label = `${person.name || "無名カード"} の${listLabel}${place + 1}${shown === "" ? "" : `（${shown}）`}`;
        // The order matters: an empty ID has to be dealt with before the lookup result, or it
        // would be reported as an ID that does not exist.
        if (id === "" && name === "") return [];
        if (id === "") return [{ level: "warn", text: `${label} に相手IDがありません。氏名補助判定になります。` }];
        if (present === undefined) return [{ level: "alert", text: `${label} の相手IDが存在しません：${id}` }];
        // A row that repeats the ID in place of a name contradicts nothing.
        if (name === "" || name === id || name === present) return [];
        const text = `${label} の氏名とIDの参照先が一致しない可能性があります。ID ${id} は「${present}」です。`;
        return [{ level: "warn", text }];
      }),
    ),
  );
  return [...namesakes, ...rows];
}

/** Shows the first thirty of them. */
export function showLedgerIdConsistencyReport(relations: Relations): void {
  const issues = idIssues(relations);
  const count = (level: ConsistencyIssue["level"]) => issues.filter((issue) => issue.level === level).length;
  // The counts cover all issues, the list does not: of 34 issues 30 are listed and 4 go into the
  // last line.
  const lines = issues
    .slice(0, SHOWN)
    .map(({ level, text }, place) => `${place + 1}. ${level === "alert" ? "要確認" : "注意"}：${text}`);
  const found = [`要確認：${count("alert")}件`, `注意：${count("warn")}件`, "", ...lines];
  const rest = issues.length > SHOWN ? [`ほか ${issues.length - SHOWN} 件あります。`] : [];
  const result = issues.length === 0 ? ["問題は見つかりませんでした。"] : [...found, ...rest];
  void showAlert(["ID整合性チェック結果", "", ...result].join("\n"));
}

const SHOWN = 30;
