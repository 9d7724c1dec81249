/*
 * Tests the control that shows the project folder and lets the user change it, on its own piece of
 * the real page's markup. Each test sets a bridge with chosen replies through `start`, then reads
 * the text, the tooltips and the button. The markup is put in afresh before each test, so no
 * listener or text of the last one remains.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs } from "../base/dialogs";
import { byId } from "../base/elements";
import markup from "../index.html?raw";
import { installProjectFolder, refreshProjectFolderPath } from "./project-folder";

type FileBridge = NonNullable<Window["fileBridge"]>;

beforeEach(() => {
  // Parsed apart from the page, so the scripts in the markup do not run.
  const frame = new DOMParser().parseFromString(markup, "text/html");
  document.body.replaceChildren(frame.getElementById("projectFolderControl")!);
});

afterEach(() => {
  closeAllDialogs();
  vi.unstubAllGlobals();
});

/**
 * Looked up at each call, because the element is a new one in every test.
 */
const path = () => byId("projectFolderPath");
const button = () => byId("changeProjectFolderBtn", HTMLButtonElement);

/**
 * The bridge comes first: installing reads it at once, and undefined means no back end.
 */
function start(bridge: FileBridge | undefined): void {
  vi.stubGlobal("fileBridge", bridge);
  installProjectFolder();
}

test("the folder is shown, also as a tooltip, and a known one needs no question", async () => {
  const getProjectFolder = vi.fn(async () => ({ ok: true, folderPath: "C:\\相続\\山田家" }) as const);
  start({ getProjectFolder });
  // Still the markup's own text, since the reply has not arrived yet.
  expect(path().textContent).toBe("確認中…");
  await eventually(() => expect([path().textContent, path().title]).toEqual(["C:\\相続\\山田家", "C:\\相続\\山田家"]));
  expect(byId("projectFolderControl").title).toBe("読込・保存の開始フォルダ：C:\\相続\\山田家");

  // A known path is trimmed and shown without asking, so the one call counted below is that of the
  // installation.
  expect(await refreshProjectFolderPath(" D:\\保存 ")).toBe("D:\\保存");
  expect(path().textContent).toBe("D:\\保存");
  expect(getProjectFolder).toHaveBeenCalledOnce();
});

// An empty path is a good answer and gets a default name; a failure puts its error into the
// tooltip.
test.each([
  ["no folder", { ok: true, folderPath: "" }, "ドキュメント", "Windowsのドキュメントフォルダ"],
  ["a failure", { ok: false, error: "読めません。" }, "確認できません", "読めません。"],
] as const)("the first answer is %s", async (_, reply, text, title) => {
  start({ getProjectFolder: async () => reply });
  await eventually(() => expect([path().textContent, path().title]).toEqual([text, title]));
});

test("without a back end there is no folder to show", async () => {
  start(undefined);
  expect(await refreshProjectFolderPath()).toBe("");
  expect(byId("projectFolderControl").hidden).toBe(true);
});

test("one change at a time; a cancel changes nothing, a failure says why", async () => {
  let reply: Awaited<ReturnType<NonNullable<FileBridge["chooseProjectFolder"]>>> = { ok: true, folderPath: "D:\\新" };
  // Holds the folder dialog open until the test ends it, so that the disabled button can be seen
  // in between.
  let endDialog = () => {};
  const chooseProjectFolder = vi.fn(async () => {
    await new Promise<void>((resolve) => {
      endDialog = resolve;
    });
    return reply;
  });
  start({ getProjectFolder: async () => ({ ok: true, folderPath: "D:\\旧" }), chooseProjectFolder });
  await eventually(() => expect(path().textContent).toBe("D:\\旧"));

  const change = async () => {
    await userEvent.click(button());
    expect(button().disabled).toBe(true);
    endDialog();
    await eventually(() => expect(button().disabled).toBe(false));
  };
  await change();
  expect(path().textContent).toBe("D:\\新");

  // Not ok, but canceled: the folder in it is not used, and no alert opens.
  reply = { ok: false, canceled: true, folderPath: "D:\\新" };
  await change();
  expect(document.querySelector(".modal-backdrop.open")).toBeNull();

  reply = { ok: false, error: "指定したフォルダを確認できません。" };
  await change();
  expect(byId("zkAppModalAlertText").textContent).toBe(
    "保存先フォルダの変更に失敗しました。\n指定したフォルダを確認できません。",
  );
  // The folder from the first change outlasts both the cancel and the failure.
  expect(path().textContent).toBe("D:\\新");
  expect(chooseProjectFolder).toHaveBeenCalledTimes(3);
});
