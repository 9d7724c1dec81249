/*
 * Compares the simulator with the engine that finds heirs from the family relations. A line of
 * text gives the start and the family; it is set up in the simulator as the chart has it, and its
 * shares are held against those of buildForm2Rows. Lines for which the engine answers "?" are left
 * out, those in DIFFERENCES must differ, and the rest must agree. Further tests leave out or
 * falsify single settings and check what calculate then reports.
 */
import { expect, test } from "vitest";
import { shareText } from "../heirs/law/fractions";
import { buildForm2Rows } from "../heirs/rows";
import { heirsIn, readHeirs } from "../heirs/testing/family";
import { CASES, FAMILIES } from "../heirs/testing/law-cases";
import { changeRowField, type RowChange, resetAll } from "./actions";
import { displayName, rowById } from "./rows";
import { calculate } from "./rules/calculate";
import { inheritanceOf, setAsLinked } from "./testing/as-linked";
import { sharesIn } from "./testing/simulation";
import type { Simulation, SimulatorRow } from "./types";

/** Both sides of each day on which the law changed. */
const DAYS = [
  "1947-5-2",
  "1947-5-3",
  "1947-12-31",
  "1948-1-1",
  "1962-6-30",
  "1962-7-1",
  "1980-12-31",
  "1981-1-1",
  "2013-9-4",
  "2013-9-5",
];

/** Where the two differ, by the reason. */
const DIFFERENCES = {
  "the table has the dates of adoptions between the decedent and a person; those between others are set by hand": `
2010-1-1 | 故 > 養子†(養1998-4-1); 養子 > 孫*1985-2-10(養2003-4-1)
2010-1-1 | 父†+母† > 故, 兄†(養1990-1-1); 兄 > 前甥*1985-1-1, 後甥*1995-1-1
2000-1-1 | 父†+母† > 故, 兄, 弟(養1970-1-1 離1990-1-1)
2000-1-1 | 養父 > 故(養2000-1-2); 父†+母† > 故, 兄; 養父 > 妹(養2001-1-1)
2010-1-1 | 養父†+養母† > 妻, 義兄, 故(養1980-1-1 離2000-1-1); 故×妻(2000-1-1); 父†+母† > 故, 弟
2010-1-1 | 養父†+養母† > 故(養1980-1-1 離1985-1-1), 養弟; 故+妻
2010-1-1 | 父†+母† > 故; 祖父 > 父(養1920-1-1 離1930-1-1); 故+妻
2010-1-1 | 父†+母† > 故*1975-1-1, 兄; 伯父 > 父(養1990-1-1)
1925-1-1 | 父†+母† > 故*1890-1-1, 兄[戸]; 伯父 > 父(養1900-1-1)
1925-1-1 | 故+妻; 故 > 養子†(養1900-1-1); 養子 > 養孫*1898-1-1(養1915-1-1)`,
  "who stands below both a daughter and her 婿養子 can represent only one of them": `
2010-1-1 | 故 > 子, 娘†, 婿†(養1990-1-1); 婿+娘 > 孫*1985-1-1
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養1950-1-1), 弟; 婿+娘 > 孫*1960-1-1
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養1950-1-1); 婿+娘 > 孫*1960-1-1; 婿・女 > 別*1962-1-1
2000-1-1 | 故 > 父†; 父 > 婿†(養1950-1-1), 娘†; 婿+娘 > 孫*1960-1-1; 婿・女 > 別*1962-1-1
2000-1-1 | 故 > 父†; 父 > 娘†, 婿†(養); 娘 > 姉*1959-1-1; 婿+娘 > 孫`,
  "that a child born before the adoption descends from the family by its other parent is for the user to say": `
2010-1-1 | 父†+母† > 故, 姉, 婿†(養1990-1-1); 婿+姉 > 甥*1985-1-1
1947-5-2 | 故+妻 > 娘, 婿†(養1910-1-1); 婿+娘 > 姉*1902-1-1, 弟*1912-1-1`,
  "the half shares of non-marital grandchildren, nephews and nieces cannot be set": `
2013-9-4 | 故+妻 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2
2000-1-1 | 父†+母† > 故, 兄†, 姉; 兄+嫁 > 甥; 兄・女 > 姪`,
  "who was born after the start needs the right of an unborn child, which no headship has": `
2000-1-1 | 父+母 > 故; 故 > 子*2000-10-27
1925-5-1 | 故[戸]+妻 > 長男*1925-9-1; 家督 長男`,
  "a headship that went through several hands is not followed": `
1940-1-1 | 祖父†1935-1-1[戸][隠1910-1-1]+祖母† > 父[隠1930-1-1], 故; 父 > 孫; 家督 父←祖父; 家督 孫←父
1940-1-1 | 夫[入離1925-4-1]×故[戸][入1921-4-1](1925-4-1) > 長男; 家督 夫; 家督 故←夫; 家督 長男`,
};
/**
 * These lines are matched by their exact text, so day, spacing and family must be written just as
 * the lists below produce them.
 */
const different = Object.values(DIFFERENCES).flatMap((lines) => lines.trim().split("\n"));

/** A family with dates of its own makes sense on its own days alone. */
const families = FAMILIES.trim()
  .split(/\n\n+/)
  .flatMap((block) => {
    // In a block the first line that is no comment is the family; the others are its results.
    const [family = "", ...results] = block.split("\n").filter((line) => !line.startsWith("//"));
    // Only the day before the first double space is used, as the expected heirs come from the
    // engine.
    const ownDays = results.map((line) => line.trim().split(/ {2,}/)[0]!);
    // A digit followed by a hyphen, as in 養1998-4-1, marks a family with dates. A family without
    // any runs on each of DAYS.
    return (/\d-/.test(family) ? ownDays : DAYS).map((when) => `${when} | ${family}`);
  });
/**
 * Cuts a case down to its first two fields: "2010-1-1 | 故+妻 | 妻 1" becomes "2010-1-1 | 故+妻", the
 * same shape as the family lines.
 */
const cases = CASES.split("\n")
  .filter((line) => line.includes("|"))
  .map((line) => line.replace(/^([^|]*?) *\| *([^|]*?) *\|.*/, "$1 | $2"));

/** Where the engine says 要確認, the simulator follows the settings. */
const certain = [...families, ...cases].filter((line) => !Object.values(heirsByEngine(line)).includes("?"));

const agreed = certain.filter((line) => !different.includes(line));

test.each(agreed)("%s", (line) => {
  expect(heirsBySettings(line)).toEqual(heirsByEngine(line));
});

// A special adoption ends earlier ones, but leaves the tie to a parent who is married to the adopter.
test.each([
  ["2010-1-1 | 故+妻 > 長男; 故 > 光(養1985-4-1); 新父+新母 > 光(特1989-4-1)", "妻 1/2, 長男 1/2"],
  ["2010-1-1 | 故+妻 > 長男; 故 > 光(養1995-4-1); 新父+新母 > 光(特1989-4-1)", "妻 1/2, 長男 1/4, 光 1/4"],
  ["2010-1-1 | 養父 > 故(養1985-4-1); 新父†+新母† > 故(特1989-4-1); 故+妻", "妻 1"],
  [
    "2010-1-1 | 故 > 長男, 娘†; 前夫×娘(1990-4-1) > 光; 故 > 光(養1995-4-1); 夫+娘(1992-4-1); 夫 > 光(特2000-4-1)",
    "長男 1/2, 光 1/2",
  ],
])("%s: %s", (line, heirs) => {
  // Both sides are checked against written shares, so an error common to both would show.
  expect(heirsByEngine(line)).toEqual(readHeirs(heirs));
  expect(heirsBySettings(line)).toEqual(readHeirs(heirs));
  const note = /(光|養父)（.）について、特別養子縁組により、それまでの養親およびその血族との相続関係は終了として/;
  // The note is due wherever the special adoption ended an earlier one. Only in the second case
  // does the ordinary adoption of 1995 follow the special one of 1989, so 光 keeps 1/4 and no note
  // appears.
  expect(note.test(setAsLinked(line).status)).toBe(!heirs.includes("光 1/4"));
});

// A second share is possible only if 翔 can also represent a dead parent. In the fifth case he was
// born in 1985, before 養子 was adopted in 1990, so he represents nobody and is not asked about.
test.each([
  ["故 > 一郎†, 次郎; 一郎 > 翔, 空; 故 > 翔(養2010-1-1)", true],
  ["故 > 一郎, 次郎; 一郎 > 翔, 空; 故 > 翔(養2010-1-1)", false],
  ["故 > 一郎†, 次郎; 一郎 > 孫†, 空; 孫 > 翔; 故 > 翔(養2010-1-1)", true],
  ["故 > 一郎, 次郎; 一郎 > 孫†, 空; 孫 > 翔; 故 > 翔(養2010-1-1)", false],
  ["故 > 養子†(養1990-1-1), 次郎; 養子 > 翔*1985-1-1, 空*1995-1-1; 故 > 翔(養2010-1-1)", false],
  ["父†+母† > 故, 兄†, 妹; 兄 > 翔, 空; 父+母 > 翔(養1990-1-1)", true],
])("%s: a second share of 翔 is asked for while it is not set: %s", (family, isAsked) => {
  const careful = setAsLinked(`2020-1-1 | ${family}`);
  const { id } = careful.rows.find(({ name }) => name === "翔")!;
  const hasty = calculate(changeRowField(careful, id, { field: "secondRelation", value: "" }));
  const request = "の二重資格調整（代襲相続人）の被代襲者を設定してください。";
  // The column brought into view has to go with the message: "second" while the request stands,
  // otherwise "share".
  const told = ({ status, columnInView }: Simulation) => [status.includes(request), columnInView?.key];
  expect(told(hasty)).toEqual(isAsked ? [true, "second"] : [false, "share"]);
  // The request does not stop the calculation: it completes with as many heirs as the careful
  // settings give.
  expect([hasty.badge, hasty.shares?.size]).toEqual(["計算済み", careful.shares?.size]);
  expect(told(careful)).toEqual([false, "share"]);
});

// The note needs a marital child beside the others, so the third case has none. In the second, 望
// is named because 孫 stands in his place, while 環, who died without descendants, is not.
test.each([
  ["1998-4-1 | 故+妻 > 一郎; 故・女 > 光", "光（子）"],
  ["1998-4-1 | 故+妻 > 一郎; 故・女 > 光, 望†, 環†; 望 > 孫", "光（子）、望（子）"],
  ["1998-4-1 | 故+妻; 故・女 > 光, 望", undefined],
  ["2005-4-1 | 故+妻 > 一郎; 故・女 > 光", undefined],
  ["2020-4-1 | 故+妻 > 一郎; 故・女 > 光", undefined],
])("%s: set as 子, %s would take less by the chart", (line, names) => {
  const careful = setAsLinked(line);
  const wrong = careful.rows.filter((row) => row.relation === "nonmarital-child");
  // Each change starts from the result of the one before, so all the wrong rows end up as 子
  // together.
  const hasty = wrong.reduce(
    (next, { id }) => changeRowField(next, id, { field: "relation", value: "child" }),
    careful,
  );
  const note = `確認：${names}は、人物カードでは非嫡出子です。「被相続人との関係」をご確認ください。`;
  // The status joins its messages with full-width spaces; splitting there isolates this note from
  // the others.
  const told = ({ status }: Simulation) => status.split("　").filter((text) => text.includes("人物カードでは"));
  // The first entry makes sure that something was set wrongly at all; otherwise a missing note
  // would prove nothing.
  expect([wrong.length > 0, told(careful), told(calculate(hasty))]).toEqual([true, [], names ? [note] : []]);
});

// Everybody is set as what the chart makes of him, these alone get the right, and nobody names whom he represents.
test.each([
  ["2020-4-1 | 故+妻 > 一郎†, 二郎; 一郎 > 健†; 健 > 翔", "妻 二郎 翔", "翔 健"],
  ["1979-4-1 | 父†+母† > 故, 兄†, 妹; 故+妻; 兄 > 甥†; 甥 > 翔", "妻 妹 翔", "翔 甥"],
  ["1955-4-1 | 故 > 一郎†; 一郎 > 健†; 健 > 翔†; 翔 > 空", "空", "空 翔 健"],
  ["2020-4-1 | 故+妻 > 一郎†; 一郎 > 健", "妻", "健 健"],
  ["2020-4-1 | 故+妻 > 一郎†, 二郎; 一郎 > 健", "妻", "二郎、健 健"],
  ["2020-4-1 | 故+妻 > 一郎†, 二郎; 一郎 > 健†; 健 > 翔†", "妻 二郎", ""],
  ["2020-4-1 | 父†+母† > 故, 兄†, 妹; 兄 > 甥†; 甥 > 翔", "妹 翔", ""],
])("%s, a right for %s: the window asks about [%s] until the shares are right", (line, heirs, questions) => {
  // The reset discards the settings made from the chart and leaves the loaded rows. The fixed
  // today keeps the result independent of the clock.
  let simulation = resetAll(setAsLinked(line), "2026-01-01");
  const set = ({ id }: SimulatorRow, field: RowChange["field"], value: string) => {
    simulation = changeRowField(simulation, id, { field, value });
  };
  // baseRows stays the same while set replaces the simulation, so the loop can run over it. A
  // person without a recorded relation becomes "other".
  for (const row of simulation.baseRows) {
    set(row, "relation", row.recordedRelation || "other");
    if (heirs.split(" ").includes(row.name)) set(row, "inheritanceRight", "legal-heir");
  }

  const asked: string[] = [];
  // The limit ends the loop if an answer never settles its question; the comparison below then
  // fails instead of hanging.
  while (asked.length < 9) {
    simulation = calculate(simulation);
    const { rows, status, guide } = simulation;
    // A question comes in two ways: the status asks whom a person represents, or the guide names
    // persons who still lack a right. The first takes precedence, and when neither names anybody
    // the loop is done.
    const representative = rows.find((row) => status.includes(`${displayName(row)}の被代襲者をご確認ください。`));
    const named = representative ? [representative] : rows.filter((row) => guide.includes(displayName(row)));
    if (named.length === 0) break;
    asked.push(named.map(({ name }) => name).join("、"));
    // The answer is the first recorded parent, or the right of a legal heir for everybody named.
    if (representative) set(representative, "subject", representative.recordedParents[0]!);
    else for (const person of named) set(person, "inheritanceRight", "legal-heir");
  }
  const shares = [...simulation.shares!].map(([id, share]) => [rowById(simulation.rows, id)!.name, shareText(share)]);
  // Names from one round are joined by 、 and rounds by a space. "二郎、健 健" thus means that both were
  // named first, and 健 alone in the next round.
  expect([asked.join(" "), Object.fromEntries(shares)]).toEqual([questions, heirsByEngine(line)]);
});

test("the user has to say what the heirs are to the decedent, and whom they represent, but nobody else", () => {
  for (const line of agreed.filter((known) => !known.includes("[廃]"))) {
    const { shares = new Map(), ...simulation } = setAsLinked(line);
    if (simulation.settings.form === "house") continue;
    const heirs = simulation.rows.filter((row) => shares.has(row.name)).map((row) => row.id);
    const needed = new Set(heirs);
    // A Set also visits what is added during the loop, so the chain is followed to its end: the
    // heir, whom he represents, whom that person represents. Without a subject the id is added
    // again, which changes nothing.
    for (const id of needed) needed.add(rowById(simulation.rows, id)?.subject || id);
    const setOnly = (ids: ReadonlySet<string>) => {
      // Everybody outside the given ids goes back to the loaded row, as if the user had never
      // touched him.
      const rows = simulation.rows.map((row) => (ids.has(row.id) ? row : rowById(simulation.baseRows, row.id)!));
      return calculate({ ...simulation, rows });
    };
    // The line is part of both values only so that a failure shows which family it concerns.
    expect([line, setOnly(needed).shares?.size]).toEqual([line, heirs.length]);
    // Each heir in turn is left unset, and even one omission must withhold all shares instead of
    // dividing them among the others.
    for (const heir of heirs) {
      const { badge, shares: left = new Map() } = setOnly(new Set([...needed].filter((id) => id !== heir)));
      expect([line, heir, badge, left.size]).toEqual([line, heir, "要確認", 0]);
    }
  }
});

test.each(Object.entries(DIFFERENCES))("%s", (_, lines) => {
  for (const line of lines.trim().split("\n")) {
    // An entry must still be a line under test and must still differ. Once the two sides agree,
    // this fails and the entry has to be removed.
    expect(certain).toContain(line);
    expect(heirsBySettings(line)).not.toEqual(heirsByEngine(line));
  }
});

function heirsBySettings(text: string) {
  return readHeirs(sharesIn(setAsLinked(text)) || "–");
}

/**
 * This also runs while the tests are being collected, because `certain` is filtered by its
 * answers.
 */
function heirsByEngine(text: string) {
  const { relations, decedentId, options } = inheritanceOf(text);
  return heirsIn(buildForm2Rows(relations, decedentId, 1, options));
}
