/*
 * Checks the old-law notice in a real browser, as its height, focus and visibility depend on
 * layout and on the imported styles.
 */
import "../../base/look.css";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { byId } from "../../base/elements";
import { listenToKeys } from "../../base/keys";
import { showOldLawAlert } from "./old-law-notice";

const pressed = vi.fn();
// Registered before the notice opens, so `pressed` would record an Escape that gets past the
// dialog.
listenToKeys([pressed], []);

test("a long notice scrolls in its body alone, and Escape closes it before anything else hears the key", async () => {
  // Without events no window is even built, so its id cannot be found yet.
  showOldLawAlert([]);
  expect(document.getElementById("oldLawAlertOverlay")).toBeNull();

  showOldLawAlert([
    { event: "死亡", period: "old_civil_code" },
    { event: "入夫の離婚", period: "old_civil_code" },
  ]);
  await eventually(() => expect(document.activeElement?.id).toBe("oldLawAlertCloseBtn"));
  const message = byId("oldLawAlertMessage");
  expect(message.textContent).toContain("判定してください。\n\n入夫の離婚は、");
  expect(message.querySelector("strong")?.textContent).toBe("【家督相続人について】");
  const box = byId("oldLawAlertOverlay").firstElementChild!.getBoundingClientRect();
  // The box stays within 78% of the window's height, and the close button must lie inside it, not
  // below the long text.
  expect(box.height).toBeLessThanOrEqual(innerHeight * 0.78);
  expect(byId("oldLawAlertCloseBtn").getBoundingClientRect().bottom).toBeLessThan(box.bottom);

  await userEvent.keyboard("{Escape}");
  expect(byId("oldLawAlertOverlay").checkVisibility()).toBe(false);
  expect(pressed).not.toHaveBeenCalled();
});
