/*
 * Works one date row in a browser through typing, changes of era, stored texts and Enter. `shown`
 * reads the raw fields, while `storedDate` sends the row's text through the date parser, so a test
 * can tell what stands in the fields from what counts as a date. Each test starts with a fresh row
 * in the document, where the functions that search the whole page find it too.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import {
  applyDefaultShowaToEmptyDateRows,
  createDateRow,
  dateRowParts,
  dateRowText,
  refreshAllDateRows,
  setDateRowParts,
} from "./date-row";
import { parseJapaneseDateText } from "./era-dates";

let row: HTMLElement;

beforeEach(() => {
  row = createDateRow({ id: "birthDateRow" });
  document.body.replaceChildren(row);
});

/** What the project keeps of the row. */
function storedDate(): string {
  return parseJapaneseDateText(dateRowText(row)).normalized;
}

function shown(): string[] {
  return [...row.querySelectorAll<HTMLInputElement | HTMLSelectElement>("select, input")].map((field) => field.value);
}

test("a date that the user enters is read as it is stored", async () => {
  expect(shown()).toEqual(["昭和", "", "", ""]);
  await userEvent.selectOptions(row.querySelector("select")!, "明治");
  const [year, month, day] = row.querySelectorAll("input");
  await userEvent.fill(year!, "３１");
  // With the year alone the text is "明治31年月日", which is no date yet.
  expect(storedDate()).toBe("");
  await userEvent.fill(month!, "07");
  await userEvent.fill(day!, "16");
  expect(dateRowParts(row)).toEqual({ era: "明治", year: "31", month: "7", day: "16" });
  expect(storedDate()).toBe("明治31年7月16日");
});

test.each([
  ["令和元年5月1日", ["令和", "1", "5", "1"], "令和1年5月1日"],
  ["昭和70年1月1日", ["昭和", "70", "1", "1"], "昭和70年1月1日"],
  ["昭和50年2月30日", ["昭和", "50", "2", "30"], ""],
  ["平成5年", ["平成", "5", "", ""], ""],
  ["S50.1.1", ["昭和", "", "", ""], ""],
  ["", ["昭和", "", "", ""], ""],
])("the stored text %j is shown unchanged", (text, fields, date) => {
  // Another date goes in first, so a field that the second call failed to empty would show.
  setDateRowParts(row, "明治1年2月3日");
  setDateRowParts(row, text);
  expect([shown(), storedDate()]).toEqual([fields, date]);
});

test("an empty row goes back to 昭和, a row with any value keeps its era", () => {
  setDateRowParts(row, "平成5年");
  applyDefaultShowaToEmptyDateRows();
  expect(shown()).toEqual(["平成", "5", "", ""]);
  // `isEmpty` trims, so a blank counts as no value. Setting it by script fires no `input` event,
  // and no correction runs.
  row.querySelector("input")!.value = " ";
  applyDefaultShowaToEmptyDateRows();
  expect(shown()[0]).toBe("昭和");
});

test("typed numbers stay within their limits, and a leading zero may begin a number", async () => {
  const heard: string[] = [];
  row.addEventListener("input", () => heard.push(dateRowText(row)));
  const [year, month, day] = row.querySelectorAll("input");
  await userEvent.type(year!, "65");
  await userEvent.type(month!, "1３");
  await userEvent.type(day!, "0");
  expect(shown()).toEqual(["昭和", "64", "12", "0"]);
  await userEvent.type(day!, "5");
  expect([shown()[3], heard.at(-1)]).toEqual(["05", "昭和64年12月5日"]);
  // Moving to the month takes the focus from the day, which turns "05" into "5". The click on the
  // day then leaves the month, whose 0 becomes 1.
  await userEvent.fill(month!, "0");
  await userEvent.click(day!);
  expect(shown()).toEqual(["昭和", "64", "1", "5"]);
  await userEvent.fill(day!, "３１");
  await userEvent.selectOptions(row.querySelector("select")!, "平成");
  expect([shown(), heard.at(-1)]).toEqual([["平成", "31", "1", "31"], "平成31年1月31日"]);
});

test("arrow keys on the way to an era leave the year as it was", async () => {
  setDateRowParts(row, "昭和32年1月5日");
  const era = row.querySelector("select")!;
  era.focus();
  await userEvent.keyboard("{ArrowUp}");
  // 大正 cuts 32 to 15, but the row remembers the 32 from when the select got the focus, and the
  // next step limits that number instead of the 15.
  expect(dateRowText(row)).toBe("大正15年1月5日");
  await userEvent.keyboard("{ArrowUp}");
  expect(dateRowText(row)).toBe("明治32年1月5日");
});

test("what nobody typed keeps a year beyond its era's last, until all rows are asked to obey", async () => {
  setDateRowParts(row, "昭和70年1月40日");
  // Click and Tab without typing leave no field marked as typed in, so leaving it corrects
  // nothing.
  await userEvent.click(row.querySelector("input")!);
  await userEvent.tab();
  expect(dateRowText(row)).toBe("昭和70年1月40日");
  refreshAllDateRows();
  expect(dateRowText(row)).toBe("昭和64年1月31日");
});

test("Enter goes from field to field and stops in the last", async () => {
  setDateRowParts(row, "昭和50年2月3日");
  const fields = [...row.querySelectorAll<HTMLElement>("select, input")];
  fields[0]!.focus();
  await userEvent.keyboard("{Enter}");
  expect([document.activeElement, getSelection()?.toString()]).toEqual([fields[1], "50"]);
  // Two presses lead from the year to the day; the third finds no next field.
  await userEvent.keyboard("{Enter}{Enter}{Enter}");
  expect(document.activeElement).toBe(fields[3]);
});
