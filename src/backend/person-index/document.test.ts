/*
 * Reads an index text that has neither cases nor a common memo, and checks that writing it back
 * only adds both as empty.
 */
import { expect, test } from "vitest";
import { readPersonIndex, writePersonIndex } from "./document";

test("an index from before there were cases can be read, and what is unknown stays", () => {
  const old = { format: "zelkora-person-index-v1", version: 7, records: { a: { name: "太郎" } }, later: [1] };
  const index = readPersonIndex(JSON.stringify(old));
  expect(index.cases.size).toBe(0);
  expect(JSON.parse(writePersonIndex(index))).toEqual({ ...old, cases: {}, globalMemo: "" });
});
