/*
 * Starts the page after an unclean session with a first file that does not exist, and checks that
 * the failure alert and the recovery list are both open, the alert on top.
 */
import { expect, test } from "vitest";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { startPage } from "../testing/start-page";
import { installBackEnd } from "./testing/back-end";

test("a first file that cannot be opened hinders no recovery: the list lies beneath the alert", async () => {
  // The back end must be complete before startPage, which asks for the first path. Since that file
  // fails, the project path stays empty, and only then is recovery offered.
  const backEnd = installBackEnd();
  const savedAt = "2026-01-31T00:30:05.000Z";
  backEnd.initialPath = "C:\\案件\\ない.zelkora";
  backEnd.previousSessionUnclean = true;
  backEnd.points = [{ id: "autosave-current.zkbackup", type: "autosave", savedAt, reason: "", size: 2, text: "{}" }];
  await startPage();

  await eventually(() => expect(byId("zkRecoveryWarning").textContent).toContain("正常に終了しなかった"));
  expect(byId("zkAppModalAlertText").textContent).toBe("ファイルを開けませんでした。\nファイルがありません。");
  const [alert, list] = ["zkAppModalAlertBackdrop", "zkRecoveryBackdrop"].map((id) => byId(id));
  expect([alert!.className, list!.className]).toEqual([
    expect.stringMatching(/ open$/),
    expect.stringMatching(/ open$/),
  ]);
  expect(Number(alert!.style.zIndex)).toBeGreaterThan(Number(list!.style.zIndex));
});
