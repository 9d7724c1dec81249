/*
 * Carries a simulation through two small forms, whose unfinished input lives in its addition and
 * dateEditor fields. A form is opened, changed choice by choice and then confirmed or cancelled;
 * the rows change only when a person or date is confirmed or a date is cleared, and those steps go
 * through changed. Each function returns a new simulation, or the one it was given where there is
 * nothing to act on. Bounds are worked out anew at each choice and again at confirmation, because
 * the dates they rest on may have moved.
 */
import { changed } from "./actions";
import {
  choosePart,
  type DateBounds,
  type DatePart,
  type DatePick,
  FIRST_PERSON_DATE,
  formatWareki,
  isWholeDate,
  NO_DATE,
  pickOf,
} from "./dates";
import { isRelationOffered, withPossibleSubjects } from "./options";
import { categoryForRelation, type Relation } from "./relations";
import { changeRow, createAddedRow, displayName, insertRowAtCategoryEnd, rowById } from "./rows";
import type { Addition, RowDate, Simulation, SimulatorRow } from "./types";

// The two small editors above the table: a person whom the chart does not have, and a date of a line.

/** 空行追加. Who is being entered already is shown again. */
export function openPendingAddition(simulation: Simulation): Simulation {
  // The ID is only proposed here. The counter moves on confirmation, so a cancelled person leaves
  // no gap.
  const addition = simulation.addition ?? {
    row: createAddedRow(nextAddedId(simulation)),
    birth: NO_DATE,
    death: NO_DATE,
  };
  return { ...simulation, addition, dateEditor: undefined };
}

/** A1, A2, … A person of the chart may bear such an ID too. */
function nextAddedId({ rows, addedCounter }: Simulation): string {
  const taken = new Set(rows.map((row) => row.id));
  // Counting goes on from the counter and does not look for the first gap, so the ID of a removed
  // person stays unused. With the counter at 1 and an A2 on the chart, the result is A3.
  let number = addedCounter + 1;
  while (taken.has(`A${number}`)) number += 1;
  return `A${number}`;
}

/** The person being entered, as something that the present law knows. */
export function pendingRow({ settings, addition }: Simulation): SimulatorRow | undefined {
  if (addition === undefined) return undefined;
  // A relation that the settings no longer offer shows as "child", but the addition keeps the
  // user's choice, which returns if the settings allow it again. The category is derived here
  // because changePendingRelation stores the relation alone.
  const relation = isRelationOffered(settings, addition.row.relation) ? addition.row.relation : "child";
  return { ...addition.row, relation, category: categoryForRelation(relation) };
}

export function changePendingText(simulation: Simulation, field: "name" | "label", text: string): Simulation {
  return changePending(simulation, (addition) => ({ ...addition, row: { ...addition.row, [field]: text.trim() } }));
}

export function changePendingRelation(simulation: Simulation, relation: Relation): Simulation {
  return changePending(simulation, (addition) => ({ ...addition, row: { ...addition.row, relation } }));
}

export function choosePendingDate(
  simulation: Simulation,
  field: "birth" | "death",
  part: DatePart,
  value: string,
): Simulation {
  return changePending(simulation, (addition) => {
    // The bounds come from the addition as it stands now, so a birth already chosen limits the
    // death and the other way round.
    const bounds = personDateBounds(simulation, addition, field);
    return { ...addition, [field]: choosePart(bounds, addition[field], part, value) };
  });
}

/**
 * Without an open addition the same object comes back, so a late event from a closed form does no
 * harm.
 */
function changePending(simulation: Simulation, change: (addition: Addition) => Addition): Simulation {
  return simulation.addition === undefined ? simulation : { ...simulation, addition: change(simulation.addition) };
}

/** Nobody dies before he is born. */
export function personDateBounds(
  { today }: Simulation,
  { birth, death }: Addition,
  field: "birth" | "death",
): DateBounds {
  // An empty date sets no limit. With a birth of 1990-03-04 and today 2020-01-01, a death may lie
  // between these two days, both included.
  return field === "birth"
    ? { first: FIRST_PERSON_DATE, last: death.date || today }
    : { first: birth.date || FIRST_PERSON_DATE, last: today };
}

export function cancelPendingAddition(simulation: Simulation): Simulation {
  return { ...simulation, addition: undefined, status: "追加を取り消しました。" };
}

export function confirmPendingAddition(simulation: Simulation): Simulation {
  const { addition } = simulation;
  const pending = pendingRow(simulation);
  if (addition === undefined || pending === undefined) return simulation;
  // Birth is checked before death, so when both are incomplete the message names the birth. A date
  // left empty passes; one that was begun must be finished. On refusal only the status changes and
  // the form stays open.
  for (const [field, label] of [
    ["birth", "生年月日"],
    ["death", "死亡年月日"],
  ] as const) {
    const pick = addition[field];
    if (pick.date !== "" && !isWholeDate(personDateBounds(simulation, addition, field), pick)) {
      const status = `${label}は、元号だけでなく年・月・日まで選択してください。日付を入れない場合は元号を「―」に戻してください。`;
      return { ...simulation, status };
    }
  }
  const { birth, death } = addition;
  // Built from pending and not from addition.row, so the new row carries the relation and category
  // that hold under the present settings.
  const row = {
    ...pending,
    birth: birth.date,
    birthEraKey: birth.era,
    death: death.date,
    deathEraKey: death.era,
  };
  // The counter is read back from the ID because nextAddedId may have skipped numbers: with the
  // counter at 0 and A1 on the chart, the person becomes A2 and the counter 2. This relies on the
  // ID being one letter followed by digits.
  const next = {
    ...simulation,
    addition: undefined,
    addedCounter: Number(row.id.slice(1)),
    rows: insertRowAtCategoryEnd(simulation.rows, row),
    lastAdjustedGroup: "",
  } as const;
  return changed(next, `追加人物（${displayName(row)}）を下の表へ追加しました。`);
}

export const ROW_DATES: Readonly<Record<RowDate, string>> = {
  adoptionDate: "養子縁組年月日",
  dissolutionDate: "離縁年月日",
  lossDate: "相続権の喪失年月日",
};

export function openDateEditor(simulation: Simulation, rowId: string, field: RowDate): Simulation {
  const row = rowById(simulation.rows, rowId);
  if (row === undefined) return simulation;
  // The editor holds the ID of the row and not the row itself, so later steps look up the row as
  // it is then. The pick starts from the stored date, which may lie outside the bounds;
  // confirmRowDate deals with that.
  return {
    ...simulation,
    dateEditor: { rowId, field, pick: pickOf(row[field]) },
    status: `${displayName(row)}の${ROW_DATES[field]}を入力し、「確定」を押してください。`,
  };
}

/** From the birth, a dissolution from the adoption on, until today. */
export function rowDateBounds({ today }: Simulation, row: SimulatorRow, field: RowDate): DateBounds {
  // A birth that is missing or later than today is ignored, since it would put the first day after
  // the last. The dates are year-first texts, so comparing them as strings compares the days.
  const birth = row.birth !== "" && row.birth <= today ? row.birth : FIRST_PERSON_DATE;
  // An empty adoption date is never greater than the birth, so the dissolution then starts from
  // the birth. Born 1960-01-01 and adopted 1989-01-05, a person can have a dissolution from
  // 1989-01-05 on.
  const first = field === "dissolutionDate" && row.adoptionDate > birth ? row.adoptionDate : birth;
  return { first, last: today };
}

export function chooseRowDate(simulation: Simulation, part: DatePart, value: string): Simulation {
  const { dateEditor, rows } = simulation;
  // Without an open editor row is undefined too, so the one check below covers both cases and
  // makes the later dateEditor! sound.
  const row = dateEditor && rowById(rows, dateEditor.rowId);
  if (row === undefined) return simulation;
  const pick = choosePart(rowDateBounds(simulation, row, dateEditor!.field), dateEditor!.pick, part, value);
  return { ...simulation, dateEditor: { ...dateEditor!, pick } };
}

export function confirmRowDate(simulation: Simulation): Simulation {
  const { dateEditor, rows } = simulation;
  const row = dateEditor && rowById(rows, dateEditor.rowId);
  if (row === undefined) return simulation;
  const { field, pick } = dateEditor!;
  const bounds = rowDateBounds(simulation, row, field);
  const label = ROW_DATES[field];
  if (!isWholeDate(bounds, pick)) {
    return { ...simulation, status: `${label}は、元号・年・月・日をすべて選択してください。` };
  }
  // Needed besides the check for wholeness: a date taken over from the chart can be whole and
  // still lie before the birth, as when nobody touched the pick after opening.
  if (pick.date < bounds.first || pick.date > bounds.last) {
    return { ...simulation, status: `${label}は、生年月日以後かつ本日以前の日付を指定してください。` };
  }
  return withRowDate(simulation, row, pick, `を${formatWareki(pick.date)}に設定しました。`);
}

export function clearRowDate(simulation: Simulation): Simulation {
  const { dateEditor, rows } = simulation;
  const row = dateEditor && rowById(rows, dateEditor.rowId);
  // Clearing skips the checks of confirmRowDate, so a date that would be refused can still be
  // removed.
  return row === undefined ? simulation : withRowDate(simulation, row, NO_DATE, "を消去しました。");
}

function withRowDate(simulation: Simulation, row: SimulatorRow, { date }: DatePick, what: string): Simulation {
  // Callers must have found an open editor first; the field to write is taken from it and not
  // passed in.
  const { field } = simulation.dateEditor!;
  // The special adoption that the chart knows ended the adoption of the chart, not another one.
  const another = field === "adoptionDate" && { endedAdoption: "" };
  const rows = changeRow(simulation.rows, row.id, (known) => ({ ...known, [field]: date, ...another }));
  // The subjects are revised on the changed rows, since an adoption date can decide who may be
  // represented and whether that takes an exception. The editor closes in the same step.
  return changed(
    { ...simulation, rows: withPossibleSubjects(simulation.settings, rows), dateEditor: undefined },
    `${displayName(row)}の${ROW_DATES[field]}${what}`,
  );
}

export function cancelRowDate(simulation: Simulation): Simulation {
  const { dateEditor } = simulation;
  if (dateEditor === undefined) return simulation;
  return { ...simulation, dateEditor: undefined, status: `${ROW_DATES[dateEditor.field]}の入力を取り消しました。` };
}
