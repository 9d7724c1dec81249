/*
 * Each user action takes the current Simulation and returns the next one; no shares are calculated
 * here. Changes of start, law, cause and form meet in withSettings, which refits the rows to the
 * new settings. That path, like row edits and removals, ends in changed, where the old shares are
 * dropped and the guide is rebuilt. Searching and choosing columns leave shares, guide and badge
 * alone.
 */
import { COLUMNS, type ColumnKey, USUAL_COLUMNS } from "./columns";
import { choosePart, type DatePart, FIRST_START_DATE, type IsoDate, limited, pickOf } from "./dates";
import {
  type Cause,
  formsOffered,
  type InheritanceForm,
  isProvisoCause,
  lawForStartDate,
  type SimulatorLawKey,
} from "./laws";
import {
  precedentFor,
  rowsUnderLaw,
  subjectOf,
  withOfferedChoices,
  withOfferedRights,
  withPossibleSubjects,
  withRelation,
} from "./options";
import { type Relation, relationGroup } from "./relations";
import { changeRow, displayName, moveRow, rowById } from "./rows";
import { guideText } from "./rules/guides";
import type { Settings, Simulation, SimulatorRow } from "./types";

/** The window before anything is loaded. */
export function startSimulation(today: IsoDate): Simulation {
  // Without a decedent the start falls back to today, and the empty base rows select the status
  // that asks the user to load persons.
  return resetAll({ baseRows: [], columns: USUAL_COLUMNS }, today);
}

/** リセット: the persons as they were loaded, and the day of the death as the start. What the user looks at stays as it is. */
export function resetAll(
  { baseRows, decedent, columns }: Pick<Simulation, "baseRows" | "decedent" | "columns">,
  today: IsoDate,
): Simulation {
  // Built anew rather than spread from the old simulation, so whatever is not listed, such as
  // shares or an open dateEditor, is gone. rows begins as the very array in baseRows: a row has to
  // be replaced, never mutated, or the next reset would bring back the edit.
  return {
    today,
    baseRows,
    rows: baseRows,
    decedent,
    columns,
    settings: settingsFor(decedent?.death ?? today, today),
    lastAdjustedGroup: "",
    guide: "",
    addedCounter: 0,
    search: "",
    otherVisible: false,
    status:
      baseRows.length > 0
        ? "読み込んだ内容に戻しました。「被相続人との関係」と「相続権」を設定し、「設定内容で計算」を押してください。"
        : "本体側で被相続人を設定し、「呼び込む」を押してください。",
    badge: "未計算",
  };
}

function settingsFor(death: IsoDate, today: IsoDate): Settings {
  // A death before the first possible day starts on that day, and one after today starts today.
  const start = limited(death, startBounds(today));
  // The assertion relies on the limit above, because lawForStartDate has no law for a day before
  // the first one.
  const law = lawForStartDate(start)!;
  // The first form offered is the default, so each law has to offer at least one form for a death.
  return { law, start, cause: "death", form: formsOffered(law, "death")[0]!, decedentTime: "" };
}

/** The days on which an inheritance can start. */
export function startBounds(today: IsoDate) {
  return { first: FIRST_START_DATE, last: today };
}

/** The start proposes a law; the form stays if that law has it. */
export function changeStart(simulation: Simulation, part: DatePart, value: string): Simulation {
  const { settings, today } = simulation;
  // The present start counts as fully chosen, and one part of it is replaced. The rest is fitted
  // to what is still offered: month 2 on 1980-01-31 gives 1980-02-29. An unknown or empty era
  // yields an empty date, and then the old start stays.
  const start = choosePart(startBounds(today), pickOf(settings.start), part, value).date || settings.start;
  const law = lawForStartDate(start)!;
  const forms = formsOffered(law, settings.cause);
  const form = forms.includes(settings.form) ? settings.form : forms[0]!;
  return withSettings(
    simulation,
    { ...settings, start, law, form },
    "相続発生年月日に合わせて適用法令を選択しました。",
  );
}

/** By hand the law need not fit the start. */
export function changeLaw(simulation: Simulation, law: SimulatorLawKey): Simulation {
  // Unlike changeStart, this takes the first form of the new law even if the present one is
  // offered too. The start is not touched.
  const form = formsOffered(law, simulation.settings.cause)[0]!;
  const status = "適用法令に合わせて関係・相続権・相続の形態を更新しました。";
  return withSettings(simulation, { ...simulation.settings, law, form }, status);
}

/** Only a death has a time. */
export function changeCause(simulation: Simulation, cause: Cause): Simulation {
  const { settings } = simulation;
  const decedentTime = cause === "death" ? settings.decedentTime : "";
  const status = isProvisoCause(cause)
    ? "この開始原因は、家督相続人未選定の場合も新民法計算へ切り替えません。"
    : "相続原因に合わせて相続の形態を設定しました。";
  const form = formsOffered(settings.law, cause)[0]!;
  return withSettings(simulation, { ...settings, cause, form, decedentTime }, status);
}

export function changeForm(simulation: Simulation, form: InheritanceForm): Simulation {
  const status = "相続の形態に合わせて相続権を更新しました。";
  return withSettings(simulation, { ...simulation.settings, form }, status);
}

export function changeDecedentTime(simulation: Simulation, decedentTime: string): Simulation {
  const settings = { ...simulation.settings, decedentTime };
  // The time bypasses withSettings: rows, lastAdjustedGroup and status stay as they are, and only
  // the results are invalidated.
  return changed({ ...simulation, settings }, simulation.status);
}

function withSettings(simulation: Simulation, settings: Settings, status: string): Simulation {
  // Each step works on the result of the one before: rows are fitted to the law, then to the
  // rights offered, and last to the persons they can represent. The group is cleared because no
  // single row was adjusted.
  const rows = withOfferedRights(settings, rowsUnderLaw(settings, simulation.rows));
  return changed(
    { ...simulation, settings, rows: withPossibleSubjects(settings, rows), lastAdjustedGroup: "" },
    status,
  );
}

/** What the user can set in a line, by the field and its new value. */
export interface RowChange {
  /**
   * Except for relation and subject, changeRowField writes the value under this very name, so a
   * new entry must also be a key of SimulatorRow.
   */
  readonly field:
    | "relation"
    | "secondRelation"
    | "inheritanceRight"
    | "loss"
    | "subject"
    | "deathTime"
    | "name"
    | "label";
  /**
   * Always text. For relation it has to be a Relation key, since changeRowField casts it.
   */
  readonly value: string;
}

export function changeRowField(simulation: Simulation, id: string, { field, value }: RowChange): Simulation {
  const { settings } = simulation;
  const rows = changeRow(simulation.rows, id, (row) => {
    // A relation and a subject bring other fields of the row with them, so helpers set them; the
    // remaining fields take the trimmed text. A new second relation also has the row's other
    // choices fitted to it.
    if (field === "relation") return withRelation(settings, row, value as Relation);
    if (field === "subject") return { ...row, ...subjectOf(value) };
    const next = { ...row, [field]: value.trim() };
    return field === "secondRelation" ? withOfferedChoices(settings, next) : next;
  });
  // Read again from the new rows, because the group below depends on the relation after the
  // change. An unknown id leaves the simulation as it was.
  const row = rowById(rows, id);
  if (row === undefined) return simulation;
  const isQualification = !["deathTime", "name", "label"].includes(field);
  // A changed relation can affect whom other rows may represent, so all rows are fitted again.
  // Time of death, name and label keep the last adjusted group, though they too drop the shares.
  const next = {
    ...simulation,
    rows: field === "relation" || field === "secondRelation" ? withPossibleSubjects(settings, rows) : rows,
    lastAdjustedGroup: isQualification ? relationGroup(row.relation) : simulation.lastAdjustedGroup,
  };
  if (field === "subject" && row.substitutionException) {
    // Written after the spread, guide puts back the earlier text in place of the one that changed
    // has just built; the status carries the explanation.
    return { ...changed(next, exceptionText(rows, row)), guide: simulation.guide };
  }
  return changed(next, "設定を変更しました。「設定内容で計算」で再計算してください。");
}

function exceptionText(rows: readonly SimulatorRow[], row: SimulatorRow): string {
  // The texts depend on the person represented, who is looked up by row.subject, so the rows must
  // be those after the change.
  const { principle, kind, exception } = precedentFor(rowById(rows, row.subject));
  return `${displayName(row)}に縁組前の子の代襲を適用しました。縁組前に生まれた養子の子は原則として代襲相続人になりません（${principle}）。他方の親を通じて被相続人の${kind}に当たる場合に限り認められます（${exception}）。該当するか確認してください。`;
}

/** ▲ and ▼. The order bears on no result. */
export function moveLine(simulation: Simulation, id: string, direction: -1 | 1): Simulation {
  const rows = moveRow(simulation, id, direction);
  // At the edge only the status changes; shares and badge stay.
  if (rows === undefined) return { ...simulation, status: "これ以上、上下に移動できません。" };
  const name = displayName(rowById(rows, id)!);
  const status = `${name}の行を${direction < 0 ? "上" : "下"}へ移動しました。並び順は計算に影響しません。`;
  // This does not go through changed, since the shares remain valid in any order. The guide is
  // still rebuilt from the moved rows.
  return { ...simulation, rows, guide: guideText({ ...simulation, rows }), status, badge: "設定変更あり" };
}

/** Only who was added here can be taken away. Nobody represents him then, nor will when another law comes. */
export function removeAddedRow(simulation: Simulation, id: string): Simulation {
  // Only the saved subject is cleared here; the present one is left to withPossibleSubjects below,
  // which sees the rows without the removed person.
  const rows = simulation.rows
    .filter((row) => row.id !== id)
    .map((row) => (row.saved.subject === id ? { ...row, saved: { ...row.saved, subject: "" } } : row));
  const { dateEditor } = simulation;
  // An open date editor is closed only if it belongs to the removed row.
  const next = {
    ...simulation,
    rows: withPossibleSubjects(simulation.settings, rows),
    lastAdjustedGroup: "",
    dateEditor: dateEditor?.rowId === id ? undefined : dateEditor,
  } as const;
  return changed(next, `追加行（${id}）を削除しました。`);
}

/** 計算解除: the results go, every setting stays. */
export function clearCalculation(simulation: Simulation): Simulation {
  return {
    ...simulation,
    shares: undefined,
    guide: guideText(simulation),
    status: "判定と相続分を解除しました。設定を続けてから「設定内容で計算」を押してください。",
    badge: "未計算",
  };
}

export function search(simulation: Simulation, text: string): Simulation {
  return { ...simulation, search: text };
}

export function toggleOther(simulation: Simulation): Simulation {
  return { ...simulation, otherVisible: !simulation.otherVisible };
}

export function showColumns(simulation: Simulation, columns: readonly ColumnKey[]): Simulation {
  return { ...simulation, columns };
}

export function showColumn(simulation: Simulation, key: ColumnKey, isShown: boolean): Simulation {
  // Filtering COLUMNS keeps the table's order whatever the order of clicks, and prevents
  // duplicates: with id and share shown, adding name gives id, name, share. Hiding the last column
  // is refused below, and the old choice stays.
  const columns = COLUMNS.map((column) => column.key).filter((known) =>
    known === key ? isShown : simulation.columns.includes(known),
  );
  return columns.length === 0
    ? { ...simulation, status: "表には少なくとも1列を表示してください。" }
    : { ...simulation, columns };
}

/** After a change that bears on the results. */
export function changed(simulation: Simulation, status: string): Simulation {
  // A change that can alter the result has to end here; otherwise old shares would stand beside
  // new settings.
  return { ...simulation, shares: undefined, guide: guideText(simulation), status, badge: "設定変更あり" };
}
