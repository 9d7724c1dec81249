/*
 * One test loads the font three times: without a bridge, with data that is no font, then with a
 * real one. The order matters, since nothing takes the mark on the root element away again.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { gaijiFont } from "../../testing/gaiji-font";
import { loadWindowsEudcFont } from "./external-font";

const widthOf = (text: string) => {
  const context = document.createElement("canvas").getContext("2d")!;
  context.font = '100px "ZelkoraEUDC", monospace';
  return Math.round(context.measureText(text).width);
};

function findFont(font: string): void {
  const dataUrl = `data:font/ttf;base64,${font}`;
  vi.stubGlobal("eudcBridge", { getFont: async () => ({ ok: true, available: true, dataUrl, size: 1, mtimeMs: 1 }) });
  onTestFinished(() => void vi.unstubAllGlobals());
}

test("the user's own characters come from their font, all others do not", async () => {
  await loadWindowsEudcFont();
  findFont(btoa("no font"));
  await loadWindowsEudcFont();
  expect(document.documentElement.dataset.windowsEudc).toBeUndefined();

  const latin = widthOf("A");
  findFont(gaijiFont);
  await loadWindowsEudcFont();
  expect(document.documentElement.dataset.windowsEudc).toBe("loaded");
  // "A" lies outside the face's unicodeRange, so it keeps the width measured before the font came.
  expect([widthOf("\ue000"), widthOf("A")]).toEqual([200, latin]);
});
