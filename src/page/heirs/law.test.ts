/*
 * Runs whole inheritances, written as text, through `buildForm2Rows` and compares the heirs.
 * `CASES` has one case per line, while a block of `FAMILIES` tries one family on several days.
 */
import { describe, expect, test } from "vitest";
import { buildForm2Rows } from "./rows";
import { heirsIn, inheritance, inheritanceCase, readHeirs, reasonsIn } from "./testing/family";
import { CASES, FAMILIES, LAWS } from "./testing/law-cases";

test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  const { relations, decedentId, options, heirs, reasons } = inheritanceCase(line);
  const rows = buildForm2Rows(relations, decedentId, 1, options);
  expect(heirsIn(rows)).toEqual(heirs);
  // Reasons are compared only for the persons the case names.
  expect(reasonsIn(rows, Object.keys(reasons))).toEqual(reasons);
});

describe.each(readFamilies(FAMILIES))("$family", ({ results }) => {
  test.each(results)("%s: %s", (when, heirs, family) => {
    const { relations, decedentId, options } = inheritance(when, family);
    expect(heirsIn(buildForm2Rows(relations, decedentId, 1, options))).toEqual(readHeirs(heirs));
  });
});

function readFamilies(text: string) {
  const blocks = text.trim().split(/\n\n+/);
  return blocks.map((block) => {
    // The first line that is no `//` comment is the family; the others pair a day, or a key of
    // `LAWS` standing for several days, with the heirs.
    const [family = "", ...lines] = block.split("\n").filter((line) => !line.startsWith("//"));
    const results = lines.flatMap((line) => {
      // Two or more spaces part the columns, so single ones may stand inside them.
      const [when = "", heirs = ""] = line.trim().split(/ {2,}/);
      return (LAWS[when] ?? [when]).map((day) => [day, heirs, family] as const);
    });
    return { family, results };
  });
}
