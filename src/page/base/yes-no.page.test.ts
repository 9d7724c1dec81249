/*
 * Asks three questions in a row and collects the answers in one array, so a callback that is
 * missing, doubled or wrong shows in the final comparison. The helper returns only when はい has the
 * focus, since the keys that follow depend on it.
 */
import "./look.css";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "./elements";
import { listenToKeys } from "./keys";
import { askYesNo } from "./yes-no";

listenToKeys([], []);

const whenFocused = (id: string) => eventually(() => expect(document.activeElement?.id).toBe(id));

test("exactly one answer comes back: from はい, いいえ or a click beside the box; no other key answers", async () => {
  const answers: string[] = [];
  const ask = async (message: string, title?: string) => {
    askYesNo(
      message,
      () => answers.push("yes"),
      () => answers.push("no"),
      title,
    );
    await whenFocused("parentConfirmYes");
  };

  await ask("一行目\n二行目", "関連付け");
  expect(byId("parentConfirmText").textContent).toBe("一行目\n二行目");
  expect(byId("parentConfirmTitle").textContent).toBe("関連付け");
  await userEvent.keyboard("{Escape}");
  expect(byId("parentConfirmBackdrop").classList).toContain("open");
  // Enter presses the focused はい button; this is the first "yes".
  await userEvent.keyboard("{Enter}");

  await ask("次");
  // The window is reused, so the title of the question before must not remain.
  expect(byId("parentConfirmTitle").textContent).toBe("この設定でいいですか？");
  await userEvent.click(byId("parentConfirmNo"));
  await ask("次");
  // This point near the corner of the backdrop lies outside the box. The window closes without
  // true, which runs onNo.
  await userEvent.click(byId("parentConfirmBackdrop"), { position: { x: 5, y: 5 } });
  expect(answers).toEqual(["yes", "no", "no"]);
  expect(byId("parentConfirmBackdrop").checkVisibility()).toBe(false);
});
