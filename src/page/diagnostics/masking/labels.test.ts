/*
 * Scans the scripts and markup under src/page for button texts and checks that masking leaves each
 * one readable, either as a listed label or as harmless text.
 */
import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { isHarmless } from "./harmless";
import { isOwnLabel } from "./labels";

test("each button whose text stands in the code can be read in a report", () => {
  const files = readdirSync("src/page", { recursive: true, encoding: "utf8" })
    .map((file) => file.replaceAll("\\", "/"))
    // The report says nothing of its own buttons.
    .filter((file) => /(?<!\.test)\.(ts|html)$/.test(file) && !file.startsWith("diagnostics/report/"));
  const labels = files.flatMap((file) =>
    [...readFileSync(`src/page/${file}`, "utf8").matchAll(/\bbutton\("([^"]+)"|<button[^>]*>([^<]+)</g)].map(
      ([, inScript, inMarkup]) => inScript ?? inMarkup!,
    ),
  );
  // Guards against an empty scan: if the path or the pattern stopped matching, the filter below
  // would have nothing to reject and would pass.
  expect(labels.length).toBeGreaterThan(50);
  expect(labels.filter((label) => !isOwnLabel(label) && !isHarmless([{ text: label }]))).toEqual([]);
});
