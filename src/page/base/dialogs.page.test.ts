/*
 * Opens real dialogs and checks their stacking, their focus and the answers their promises give.
 * Each test gets a new page with one field outside and two backdrops, but the stack of open
 * dialogs lives in the module and outlasts that page. It therefore has to be emptied after each
 * test, or a dialog whose elements are gone would still count as open.
 */
import "./look.css";
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen, openDialog } from "./dialogs";
import { byId } from "./elements";
import { listenToKeys } from "./keys";
import { levels } from "./levels";

// The dialogs module adds no key listener of its own; its `handleDialogKey` has to be given each
// key press.
listenToKeys([], []);

beforeEach(() => {
  document.body.innerHTML = `
    <input id="outside">
    ${["lower", "upper"]
      .map(
        (id) => `<div id="${id}" class="modal-backdrop"><div class="modal"><div class="modal-body">
          <button id="${id}Button">閉じる</button><input id="${id}First" value="山田太郎"><input id="${id}Last">
        </div></div></div>`,
      )
      .join("")}`;
});

afterEach(closeAllDialogs);

const focused = () => document.activeElement?.id;
const level = (id: string) => Number(byId(id).style.zIndex);

test("the dialog opened last lies on top whatever its level, and Escape closes it alone", async () => {
  const lower = openDialog(byId("lower"), { level: levels.ledger });
  // Without a level of its own, `upper` gets the default or one more than `lower`, whichever is
  // higher.
  const upper = openDialog(byId("upper"));
  expect(level("upper")).toBeGreaterThan(level("lower"));
  expect(byId("upper").ariaHidden).toBe("false");

  await userEvent.keyboard("{Escape}");
  expect(await upper.answer).toBeUndefined();
  expect(byId("upper").className).toBe("modal-backdrop");
  expect(byId("upper").ariaHidden).toBe("true");
  expect(byId("lower").className).toBe("modal-backdrop open");
  await userEvent.keyboard("{Escape}");
  await lower.answer;
  expect(isDialogOpen()).toBe(false);
});

test("a dialog opened beneath a message stays beneath it and gets the focus afterwards", async () => {
  byId("outside").focus();
  const message = openDialog(byId("upper"), { level: levels.message });
  // The first focus is set in a timeout, so the test has to wait for it.
  await eventually(() => expect(focused()).toBe("upperFirst"));
  openDialog(byId("lower"), { level: levels.loadWindow });
  expect(level("upper")).toBeGreaterThan(level("lower"));
  message.close();
  // Opening `lower` beneath the message cleared the place to which the message would have returned
  // the focus, so it does not go back to `outside`.
  expect(focused()).toBe("lowerFirst");
});

test("the focus goes to the first field, stays inside with Tab, and returns to where it was", async () => {
  byId("outside").focus();
  const dialog = openDialog(byId("upper"));
  await eventually(() => expect(focused()).toBe("upperFirst"));
  // The button comes first in the markup, but a field is preferred for the first focus. From there
  // one Tab reaches the last field, and the second wraps round to the button.
  await userEvent.keyboard("{Tab}{Tab}");
  expect(focused()).toBe("upperButton");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  expect(focused()).toBe("upperLast");
  dialog.close();
  expect(focused()).toBe("outside");
});

test("a field that is gone when the upper dialog closes gives the focus to the lower dialog's first field", async () => {
  openDialog(byId("lower"));
  byId("lowerLast").focus();
  const upper = openDialog(byId("upper"));
  await eventually(() => expect(focused()).toBe("upperFirst"));
  // Focusing a removed element does nothing, so the focus falls to the body, and `hide` then looks
  // for a field in the dialog now on top.
  byId("lowerLast").remove();
  upper.close();
  expect(focused()).toBe("lowerFirst");
});

test("a click beside the box closes only if its press began there", async () => {
  const dialog = openDialog(byId("upper"));
  const beside = { targetPosition: { x: 5, y: 5 } };
  // A press in the field released on the backdrop can still give a click whose target is the
  // backdrop; only the remembered start of the press tells the two cases apart.
  await userEvent.dragAndDrop(byId("upperFirst"), byId("upper"), beside);
  expect(isDialogOpen()).toBe(true);
  await userEvent.click(byId("upper"), { position: { x: 5, y: 5 } });
  expect(await dialog.answer).toBeUndefined();

  openDialog(byId("upper"), { clickBeside: false, escape: false });
  await userEvent.click(byId("upper"), { position: { x: 5, y: 5 } });
  await userEvent.keyboard("{Escape}");
  expect(isDialogOpen()).toBe(true);
});

test("replacing the chart answers all who wait for a dialog, except those that stay", async () => {
  const staying = openDialog(byId("lower"), { stays: true });
  const prompt = openDialog<string>(byId("upper"));
  closeAllDialogs();
  expect(await prompt.answer).toBeUndefined();
  expect(byId("lower").classList).toContain("open");
  // `closeAllDialogs` passes over this one, after the test as well, so it has to be closed here.
  staying.close();
});

test("a dialog can refuse to be left, is asked once at a time, and closes unasked when the chart is replaced", async () => {
  // One answer for each asking: a plain refusal, a promised one, then consent.
  const answers = [false, Promise.resolve(false), true];
  const asked: string[] = [];
  const dialog = openDialog(byId("upper"), {
    mayClose: (by) => {
      asked.push(by);
      return answers.shift()!;
    },
  });
  await userEvent.keyboard("{Escape}");
  await userEvent.click(byId("upper"), { position: { x: 5, y: 5 } });
  expect(isDialogOpen()).toBe(true);
  await userEvent.keyboard("{Escape}");
  expect(await dialog.answer).toBeUndefined();
  expect(asked).toEqual(["escape", "beside", "escape"]);

  openDialog(byId("upper"), { mayClose: () => false });
  closeAllDialogs();
  expect(isDialogOpen()).toBe(false);
});
