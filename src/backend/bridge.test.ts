/*
 * Checks the back end's bridge by registering small handlers and calling `answer` as a page's
 * request would. Each test makes its own bridge, so neither handlers nor the queue carry over.
 * Reply shapes and queueing follow the shared operation rules, so the expectations here pin
 * entries of that table too.
 */
import { expect, test } from "vitest";
import { createBackEndBridge } from "./bridge";

test("the page gets the operations that are served, and the notices of their objects", () => {
  const bridge = createBackEndBridge();
  bridge.handle("fileBridge.getInitialOpenPath", () => ({ ok: true, filePath: "" }));
  // One handler under `fileBridge` brings in that object's notice as well, while its operations
  // without a handler stay out.
  expect(bridge.available()).toEqual(["fileBridge.getInitialOpenPath", "fileBridge.onOpenProjectPath"]);
});

test("errors and cancels have the form that the page knows", async () => {
  const bridge = createBackEndBridge();
  const fail = () => {
    throw new Error("だめでした。");
  };
  bridge.handle("fileBridge.openProjectFile", fail);
  bridge.handle("fileBridge.readProjectPath", fail);
  bridge.handle("personIndexBridge.search", fail);
  bridge.handle("protectionBridge.getStatus", fail);
  bridge.handle("fileBridge.chooseProjectFolder", () => ({ ok: false, canceled: true, folderPath: "/home" }));
  bridge.handle("fileBridge.openJsonFile", () => ({ ok: true, filePath: "/a.json", text: "" }));

  // The same thrown error is answered in four ways: bare, with `canceled: false` for a dialog,
  // with an empty result for the search, and as a rejection for the status.
  const error = { ok: false, error: "だめでした。" };
  expect(await bridge.answer("fileBridge.openProjectFile", {})).toEqual({ ...error, canceled: false });
  expect(await bridge.answer("fileBridge.readProjectPath", {})).toEqual(error);
  expect(await bridge.answer("personIndexBridge.search", {})).toEqual({ ...error, total: 0, results: [] });
  await expect(bridge.answer("protectionBridge.getStatus", {})).rejects.toThrow("だめでした。");
  // A handler's own `canceled: true` wins over the dialog's default, which the next reply shows
  // filled in.
  expect(await bridge.answer("fileBridge.chooseProjectFolder", {})).toMatchObject({ ok: false, canceled: true });
  expect(await bridge.answer("fileBridge.openJsonFile", {})).toMatchObject({ ok: true, canceled: false });
});

test("queued operations run one after another, also after a failure; others do not wait", async () => {
  const bridge = createBackEndBridge();
  const log: string[] = [];
  let failFirst = () => {};
  bridge.handle("personIndexBridge.deleteCase", ({ caseId }) => {
    log.push(`start ${caseId}`);
    // Case 1 stays pending until `failFirst` is called and so holds the queue; case 2 would
    // resolve at once.
    return new Promise((resolve, reject) => {
      if (caseId === "1") failFirst = () => reject(new Error("disk"));
      else resolve({ ok: true, deleted: 1, total: 0, filePath: "", updatedAt: "" });
    });
  });
  bridge.handle("personIndexBridge.search", () => {
    log.push("search");
    return { ok: true, total: 0, offset: 0, limit: 50, results: [], updatedAt: "" };
  });

  const first = bridge.answer("personIndexBridge.deleteCase", { caseId: "1" });
  const second = bridge.answer("personIndexBridge.deleteCase", { caseId: "2" });
  await bridge.answer("personIndexBridge.search", {});
  // Sorted, since the order of these two does not matter; what counts is that `start 2` is
  // missing.
  expect(log.toSorted()).toEqual(["search", "start 1"]);
  failFirst();
  expect(await first).toMatchObject({ ok: false, error: "disk" });
  expect(await second).toMatchObject({ ok: true });
  expect(log.at(-1)).toBe("start 2");
});
