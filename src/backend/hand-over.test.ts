/*
 * Checks how a project path gets from a command line to the page. The command line cases run on
 * real files in a temporary folder; the others drive createHandOver in memory, where a path waits
 * until the page takes it or listens, and becomes the current one only through
 * setCurrentProjectPath.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { createHandOver, extractProjectPath } from "./hand-over";

/**
 * Made while the module loads, because the table below already builds a path from it, before
 * beforeAll runs.
 */
const folder = mkdtempSync(join(tmpdir(), "zelkora-hand-over-"));
beforeAll(() => {
  mkdirSync(join(folder, "first"));
  mkdirSync(join(folder, "second", "folder.json"), { recursive: true });
  // The same name lies in both folders, so a relative path resolved against the wrong one would
  // still find a file, and the comparison would show it.
  for (const file of ["first/山田.zelkora", "second/山田.zelkora", "second/OLD.ZELKORA", "second/notes.txt"]) {
    writeFileSync(join(folder, file), "{}");
  }
});
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ["a relative path belongs to the folder of its own launch", ["q4.exe", "山田.zelkora"], "second/山田.zelkora"],
  ["an absolute path in quotes", [`"${join(folder, "first", "山田.zelkora")}"`], "first/山田.zelkora"],
  ["capital letters", ["OLD.ZELKORA"], "second/OLD.ZELKORA"],
  [
    "what is missing, a folder or another kind of file is passed over",
    ["gone.json", "folder.json", "notes.txt", "山田.zelkora"],
    "second/山田.zelkora",
  ],
  ["nothing to open", ["q4.exe", "--flag", ""], ""],
])("a command line: %s", (_, commandLine, expected) => {
  const found = extractProjectPath(commandLine, join(folder, "second"));
  // An empty expectation stays empty; join would turn it into the folder itself.
  expect(found).toBe(expected && join(folder, expected));
});

test("a path handed over while the page is busy comes once, and only the page makes it the open project", () => {
  const opened: unknown[] = [];
  const projects = createHandOver((_notice, ...payload) => void opened.push(...payload));

  projects.sendProjectOpenPath("/A.zelkora");
  expect(projects.takeWaitingPath()).toBe("/A.zelkora");
  expect(projects.takeWaitingPath()).toBe("");
  projects.rememberProjectFile("/A.zelkora");
  projects.setCurrentProjectPath("/A.zelkora");

  // Only one path can wait, so the second replaces the first.
  projects.sendProjectOpenPath("/skipped.zelkora");
  projects.sendProjectOpenPath("/B.zelkora");
  expect(opened).toEqual([]);
  projects.pageListens(true);
  // The first call emptied the waiting path, so listening again delivers nothing.
  projects.pageListens(true);
  expect(opened).toEqual(["/B.zelkora"]);
  expect(projects.takeWaitingPath()).toBe("");
  expect(projects.currentProjectPath()).toBe(resolve("/A.zelkora"));

  projects.pageListens(false);
  projects.sendProjectOpenPath("/C.zelkora");
  expect(opened).toEqual(["/B.zelkora"]);
  expect(projects.takeWaitingPath()).toBe("/C.zelkora");
});

test("only a file that was read or saved in this run can be the open project", () => {
  const projects = createHandOver(() => {});
  projects.rememberProjectFile("/A.zelkora");
  projects.setCurrentProjectPath("/A.zelkora");
  // The check throws before anything is assigned, so the earlier project stays current.
  expect(() => projects.setCurrentProjectPath("/foreign.zelkora")).toThrow();
  expect(projects.currentProjectPath()).toBe(resolve("/A.zelkora"));
  projects.setCurrentProjectPath("");
  expect(projects.currentProjectPath()).toBe("");
});
