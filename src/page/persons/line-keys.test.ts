/*
 * Checks which person IDs come out of a line key, in the order they stand there, with "name:"
 * tokens left out and an unrecognised prefix giving an empty list.
 */
import { expect, test } from "vitest";
import { personsInLineKey } from "./line-keys";

test.each([
  ["marriage:L0001↔L0002", ["L0001", "L0002"]],
  ["marriage:L0003↔name:田中:secondary", ["L0003"]],
  ["bundle:L0001+L0002", ["L0001", "L0002"]],
  ["bundle:L0001:single-stem", ["L0001"]],
  ["bundle:L0001+L0002:trunk", ["L0001", "L0002"]],
  ["bundle:L0001+L0002:adoption:L0003", ["L0001", "L0002", "L0003"]],
  ["parent-child:L0001→L10000", ["L0001", "L10000"]],
  ["adoption:name:田中→L0002", ["L0002"]],
  ["single-parent-bracket:L0001", ["L0001"]],
  ["annotation:L0001", []],
])("%s", (key, persons) => {
  expect(personsInLineKey(key)).toEqual(persons);
});
