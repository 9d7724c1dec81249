/*
 * Checks the rules for file names and byte-order marks through tables of input and expected
 * result, without a disk, a dialog or a started program. The cases go from cleaning a single name,
 * through the project extension and the proposed project name, to the extension, mark, filters and
 * time stamp of other output. The calls share no state, so the cases do not depend on their order.
 */
import { expect, test } from "vitest";
import {
  ensureExtension,
  forceProjectExtension,
  proposedProjectName,
  safeTimestampForFile,
  sanitizeFileName,
  saveFiltersFor,
  withBomWhenNeeded,
  withoutBom,
} from "./names";

// The first name has nine forbidden characters and a line break, hence ten underscores. Letters
// beyond 16 bits and private-use letters must survive.
test.each([
  ['山田<>:"/\\|?*\n太郎.csv', "山田__________太郎.csv"],
  [" 関係図. . ", "関係図"],
  ["𠮷野・外字\ue000.pdf", "𠮷野・外字\ue000.pdf"],
  ["...", "名なし"],
  [undefined, "名なし"],
])("the file name for %j", (name, expected) => {
  expect(sanitizeFileName(name, "名なし")).toBe(expected);
});

test.each([
  ["a", "a.zelkora"],
  ["a.JSON", "a.zelkora"],
  ["a.doc", "a.doc.zelkora"],
  ["A.ZELKORA", "A.ZELKORA"],
])("%s is saved as the project %s", (typed, expected) => {
  expect(forceProjectExtension(typed)).toBe(expected);
});

// The page's name decides whether the mark stays, and the open file gives the rest. A mark counts
// only directly before the extension. In the fourth row nothing but ".zelkora" would remain, so
// the page's name is used.
test.each([
  ["山田_encrypted.zelkora", "関係図.zelkora", "山田.zelkora"],
  ["山田_encrypted_ENCRYPTED.json", "関係図.zelkora", "山田.zelkora"],
  ["山田_encrypted_控.zelkora", "関係図.zelkora", "山田_encrypted_控.zelkora"],
  ["_encrypted.zelkora", "関係図.zelkora", "関係図.zelkora"],
  ["山田_encrypted.zelkora", "関係図_encrypted.zelkora", "山田_encrypted.zelkora"],
  ["山田.zelkora", "関係図_encrypted.zelkora", "山田.zelkora"],
  ["", "関係図_encrypted.zelkora", "関係図_encrypted.zelkora"],
])("with %j open, what the page calls %s is proposed as %s", (openPath, pageName, expected) => {
  expect(proposedProjectName(openPath, pageName)).toBe(expected);
});

// A typed extension must begin with a letter, so ".24" and ".5 山田" are parts of the name and the
// proposed extension is added.
test.each([
  ["a", "出力.doc", "a.doc"],
  ["a.txt", "出力.doc", "a.txt"],
  ["a", "出力", "a"],
  ["山田様R6.12.24", "出力.pdf", "山田様R6.12.24.pdf"],
  ["No.5 山田", "出力.csv", "No.5 山田.csv"],
  ["a.DOCX", "出力.doc", "a.doc"],
  ["a.xlsx", "出力.csv", "a.csv"],
  ["a.xlsx", "出力.xlsx", "a.xlsx"],
])("%s, proposed as %s, becomes %s", (typed, proposed, expected) => {
  expect(ensureExtension(typed, proposed)).toBe(expected);
});

test.each([
  ["a.DOC", "氏名", "\ufeff氏名"],
  ["a.csv", "\ufeff氏名", "\ufeff氏名"],
  ["a.txt", "氏名", "氏名"],
])("the byte-order mark in %s", (filePath, text, expected) => {
  expect(withBomWhenNeeded(text, filePath)).toBe(expected);
});

test("one byte-order mark is taken away, a second one is text", () => {
  expect([withoutBom("{}"), withoutBom("\ufeff\ufeff{}")]).toEqual(["{}", "\ufeff{}"]);
});

test("the filters of a save dialog follow the proposed name", () => {
  const offered = (name: string) => saveFiltersFor(name).map(({ extensions }) => extensions.join());
  expect([offered("a.HTM"), offered("a.xlsx")]).toEqual([["html,htm", "*"], ["*"]]);
});

test("a time in a file name is local and has its zeros", () => {
  expect(safeTimestampForFile(new Date(2024, 2, 5, 9, 15, 2, 7))).toBe("20240305_091502_007");
});
