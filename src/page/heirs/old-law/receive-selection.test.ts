/*
 * Checks how receivedSelection trims a saved selection and when it falls back to the empty one.
 */
import { expect, test } from "vitest";
import { receivedSelection } from "./receive-selection";

const saved = {
  oldLawReceiveEnabled: "1",
  oldLawReceiveType: "katoku",
  oldLawFromLedgerId: " L0001 ",
  oldLawFromName: "父",
};

// Each case changes the whole selection. A giver's name is enough without an id, but a name of
// blanks counts as none.
test.each([
  ["whole", {}, { enabled: true, type: "katoku", fromLedgerId: "L0001", fromName: "父" }],
  ["a giver by name only", { oldLawFromLedgerId: "" }, { enabled: true, fromLedgerId: "", fromName: "父" }],
  ["switched off", { oldLawReceiveEnabled: "" }, { enabled: false, type: "", fromLedgerId: "", fromName: "" }],
  ["an unknown kind", { oldLawReceiveType: "gift" }, { enabled: false, type: "" }],
  ["no giver", { oldLawFromLedgerId: "", oldLawFromName: " " }, { enabled: false, type: "" }],
])("%s", (_, change, expected) => {
  expect(receivedSelection({ ...saved, ...change })).toMatchObject(expected);
});
