/*
 * Runs the two editors as chains of calls, each step taking the simulation that the one before
 * returned, from a start written as a short text. The tests look at the rows, the status or the
 * pending picks, and at the shares where an edited adoption date must change who inherits.
 */
import { expect, test } from "vitest";
import { removeAddedRow } from "./actions";
import type { DatePart } from "./dates";
import {
  cancelPendingAddition,
  changePendingText,
  choosePendingDate,
  chooseRowDate,
  clearRowDate,
  confirmPendingAddition,
  confirmRowDate,
  openDateEditor,
  openPendingAddition,
} from "./entries";
import { changeRow, rowById } from "./rows";
import { calculate } from "./rules/calculate";
import { sharesIn, simulation } from "./testing/simulation";
import type { Simulation } from "./types";

const choices = (text: string) => text.split(" ").map((choice) => choice.split("=") as [DatePart, string]);
const idsOf = ({ rows }: Simulation) => rows.map((row) => row.id).join(" ");

test("an added person takes the next free number and the last place of his category", () => {
  const given = simulation("2020-01-01", "妻 spouse, A1 child, 父 parent");
  const add = (to: Simulation) => confirmPendingAddition(openPendingAddition(to));
  // Cancelling spends no number, and A1 is on the chart already, so the next addition still
  // becomes A2.
  const cancelled = cancelPendingAddition(openPendingAddition(given));
  const once = add(cancelled);
  expect(idsOf(once)).toBe("妻 A1 A2 父");
  // A2 has left the rows, but the counter stands at 2, so the next ID is A3 and A2 is not used
  // again.
  expect(idsOf(add(removeAddedRow(once, "A2")))).toBe("妻 A1 A3 父");
});

test("a date of an added person must be whole, and his death follows his birth", () => {
  let given = changePendingText(openPendingAddition(simulation("2020-01-01", "妻 spouse")), "name", " 次郎 ");
  given = choosePendingDate(given, "birth", "era", "heisei");
  // An era alone already gives the pick a date, though not a whole one. The refusal keeps the
  // addition, so the user can go on choosing.
  expect(confirmPendingAddition(given)).toMatchObject({
    addition: given.addition,
    status: expect.stringMatching(/^生年月日は/),
  });
  for (const [part, value] of choices("year=2 month=3 day=4")) given = choosePendingDate(given, "birth", part, value);
  given = choosePendingDate(given, "death", "era", "heisei");
  // The era alone puts the death on the first day allowed, which is the birth.
  expect(given.addition?.death.date).toBe("1990-03-04");
  given = choosePendingDate(given, "death", "era", "");
  const row = rowById(confirmPendingAddition(given).rows, "A1");
  expect(row).toMatchObject({ name: "次郎", birth: "1990-03-04", birthEraKey: "heisei", death: "", added: true });
});

test("a dissolution begins at the adoption; a date outside the bounds is refused until it is chosen anew", () => {
  const given = simulation("2020-01-01", "養子 adopted-child *1960-01-01 養1955-01-01 離1985-05-05");
  const adoption = openDateEditor(given, "養子", "adoptionDate");
  // The stored adoption of 1955 is a whole date but precedes the birth in 1960.
  expect(confirmRowDate(adoption).status).toBe("養子縁組年月日は、生年月日以後かつ本日以前の日付を指定してください。");
  // Showa 64 ran only from 1 to 7 January 1989, so no month has to be chosen.
  const chosen = choices("era=showa year=64 day=5").reduce(
    (known, choice) => chooseRowDate(known, ...choice),
    adoption,
  );
  const confirmed = confirmRowDate(chosen);
  expect(confirmed.status).toBe("養子の養子縁組年月日を昭和64年1月5日に設定しました。");
  const dissolution = chooseRowDate(openDateEditor(confirmed, "養子", "dissolutionDate"), "era", "showa");
  // The stored 1985-05-05 lies before the new adoption, and choosing the era moves it up to the
  // lower bound.
  expect(dissolution.dateEditor?.pick.date).toBe("1989-01-05");
  expect(clearRowDate(dissolution).rows[0]).toMatchObject({ adoptionDate: "1989-01-05", dissolutionDate: "" });
});

test("a special adoption that ended the adoption on the chart does not end one that the user dates anew", () => {
  const given = simulation("2010-01-01", "長男 child, 光 adopted-child 養1985-04-01");
  const ended = { ...given, rows: changeRow(given.rows, "光", (row) => ({ ...row, endedAdoption: "終了" })) };
  expect(sharesIn(calculate(ended))).toBe("長男 1");
  // Showa 60 becomes Showa 62. Confirming also empties endedAdoption, so 光 counts again and the
  // two children share equally.
  const dated = chooseRowDate(openDateEditor(ended, "光", "adoptionDate"), "year", "62");
  expect(sharesIn(calculate(confirmRowDate(dated)))).toBe("長男 1/2, 光 1/2");
});

test("an exception that a corrected adoption makes needless leaves the plain representation", () => {
  const given = simulation("2020-01-01", "養子 adopted-child 養1990-01-01, 孫 grandchild *1985-01-01 →例外 養子");
  const cleared = clearRowDate(openDateEditor(given, "養子", "adoptionDate"));
  expect(cleared.rows[1]).toMatchObject({ subject: "養子", substitutionException: false });
});
