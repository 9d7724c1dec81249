/*
 * Runs saveBytes in a browser along both of its ways: through a stubbed fileBridge, and as a
 * download when there is none. Each case checks what the user is told, read from the alert that is
 * really open. Stubs, spies and an open alert outlast a test, so they are cleared after each one.
 */
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { isDialogOpen } from "./dialogs";
import { byId } from "./elements";
import { pause } from "./painted";
import { saveBytes } from "./save-bytes";

const texts = { notSaved: "保存できません。", notOpened: "開けません。", notDownloaded: "出力できません。" };
const file = { fileName: "一覧.csv", mimeType: "text/csv", label: "一覧", ...texts };
/**
 * 0xff and 0xfe are not valid UTF-8, so a detour through text would change these bytes.
 */
const bytes = Uint8Array.of(0xff, 0xfe, 0x61, 0x00);
type Save = NonNullable<NonNullable<Window["fileBridge"]>["saveBinaryFile"]>;

afterEach(async () => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // An alert left open would be read by the next test as its own message.
  if (isDialogOpen()) await userEvent.click(byId("zkAppModalAlertOk"));
});

/** What the user is told; empty for nothing. */
async function told(): Promise<string> {
  // saveBytes does not wait for its alert, so the alert gets one more task to appear.
  await pause(0);
  return isDialogOpen() ? byId("zkAppModalAlertText").textContent : "";
}

// The columns are the case, the reply or the error thrown instead of one, and the expected
// message.
test.each<[string, Awaited<ReturnType<Save>> | Error, string]>([
  ["saved and opened", { ok: true, filePath: "C:\\一覧.csv", openError: "" }, ""],
  ["saved only", { ok: true, filePath: "C:\\一覧.csv", openError: "関連付けなし" }, "開けません。\n関連付けなし"],
  ["cancelled", { ok: false, canceled: true }, ""],
  ["refused with a reason", { ok: false, error: "書込禁止です。" }, "書込禁止です。"],
  ["refused without", { ok: false, error: "" }, "保存できません。"],
  ["no answer", new Error("gone"), "保存できません。"],
])("with a back end: %s, never a download", async (_, reply, message) => {
  const save = vi.fn<Save>(async () => {
    if (reply instanceof Error) throw reply;
    return reply;
  });
  vi.stubGlobal("fileBridge", { saveBinaryFile: save });
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const download = vi.spyOn(URL, "createObjectURL");
  await saveBytes(bytes, file);
  expect(save).toHaveBeenCalledExactlyOnceWith({
    base64: "//5hAA==",
    defaultFileName: "一覧.csv",
    openAfterSave: true,
  });
  expect(await told()).toBe(message);
  expect(download).not.toHaveBeenCalled();
  // A refusal is an ordinary reply and logs nothing; a thrown error alone reaches the console.
  expect(log.mock.calls.map(([text]) => text)).toEqual(reply instanceof Error ? ["一覧出力エラー"] : []);
});

test("without a back end the file is a download", async () => {
  const links: HTMLAnchorElement[] = [];
  // Keeps the link instead of starting a real download. Its address can still be fetched below, as
  // it is revoked after a second.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    links.push(this);
  });
  await saveBytes(bytes, file);
  expect(links.map((link) => link.download)).toEqual(["一覧.csv"]);
  const content = await fetch(links[0]!.href);
  expect(new Uint8Array(await content.arrayBuffer())).toEqual(bytes);
  expect(await told()).toBe("");

  // With no back end, a failure while the link is made has to give the download message, not the
  // one for saving.
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => {
    throw new Error("full");
  });
  vi.spyOn(console, "error").mockImplementation(() => {});
  await saveBytes(bytes, file);
  expect(await told()).toBe("出力できません。");
});
