/*
 * Saves 父 without an edit and looks at which marks in the data of 子 are emptied and which stay.
 */
import { expect, test } from "vitest";
import { save } from "../testing/save";

const mark = (list: string, id: string, name = "") => ({
  adoptionPopupTargetList: list,
  adoptionPopupTargetLedgerId: id,
  adoptionPopupTargetName: name,
});

// A filled id outweighs the name: 他人 with the name 父 stays. The name matters when the id is empty,
// and with neither the mark goes.
test.each([
  ["that points at the saved person", mark("parentList", "父", "旧名"), "養子（普通）", false],
  ["with his name alone", mark("parentList", "", "父"), "養子（普通）", false],
  ["that points at nobody", mark("parentList", ""), "養子（普通）", false],
  ["that points at somebody else", mark("parentList", "他人", "父"), "養子（普通）", true],
  ["for another list", mark("childList", "父"), "養子（普通）", true],
  ["of a child who is not adopted", mark("parentList", "父"), "嫡出子", true],
])("a save takes away an old mark, also when nothing changed: one %s", (_, data, status, stays) => {
  const { person } = save({ 父: { children: [["子", { status }]] }, 子: { data } }, "父");
  expect(person("子").data).toMatchObject(stays ? data : mark("", ""));
});
