/*
 * Makes one rank's search throw and checks that everybody is then left undecided, instead of
 * another rank moving up.
 */
import { expect, test, vi } from "vitest";
import { buildForm2Rows } from "../rows";
import { heirsIn, inheritance, reasonsIn } from "../testing/family";

vi.mock("./ascendants", () => ({
  findAscendants() {
    throw new Error("broken");
  },
}));

test("when the search for heirs fails, no other rank inherits instead", () => {
  // The catch in findHeirs logs the error; this keeps the test output quiet.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { relations, decedentId } = inheritance("2020-1-1", "父+母† > 故, 兄; 故+妻; 兄+兄嫁");
  const rows = buildForm2Rows(relations, decedentId, 1);
  expect(heirsIn(rows)).toEqual({ 妻: "?", 父: "?", 兄: "?" });
  expect(reasonsIn(rows, ["兄"])).toEqual({ 兄: "check.failure" });
});
