/*
 * Looks up the font among real files in a test folder, with the registry and the environment
 * pointing there, and then checks where the style rule lands in a page. A registered font that
 * cannot be used must give way to the usual one.
 */
import { mkdirSync, truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { eudcFontFaceCss, injectEudcFontFaceIntoHtml, readWindowsEudcFontForRenderer } from "./eudc-font";
import { createTestPlatform } from "./testing/platform";

// The first row spells the variable in lower case, since Windows ignores case in such names. An
// unknown variable stays as written, so that path leads to no file.
test.each([
  ["the registered one", "%q4_fonts%/own.ttf", "own"],
  ["in quotes", '"%Q4_FONTS%/own.ttf"', "own"],
  ["none, so the usual one", "", "usual"],
  ["with an unknown variable", "%NO_SUCH_PLACE%/own.ttf", "usual"],
  ["too large", "%Q4_FONTS%/large.ttf", "usual"],
  ["empty", "%Q4_FONTS%/empty.ttf", "usual"],
  ["no font", "%Q4_FONTS%/own.txt", "usual"],
  ["a folder", "%Q4_FONTS%/folder.ttf", "usual"],
])("the font for 外字 when the registry names %s", async (_, registered, expected) => {
  const platform = createTestPlatform();
  const fonts = join(platform.folders.userData, "Fonts");
  mkdirSync(join(fonts, "folder.ttf"), { recursive: true });
  // The content names its source, so the data URL tells which file was read: "own" becomes "b3du".
  const files = { "own.ttf": "own", "own.txt": "own", "empty.ttf": "", "large.ttf": "large", "EUDC.TTE": "usual" };
  for (const [name, content] of Object.entries(files)) writeFileSync(join(fonts, name), content);
  // One byte more than the 32 MiB allowed.
  truncateSync(join(fonts, "large.ttf"), 32 * 1024 * 1024 + 1);
  vi.stubEnv("Q4_FONTS", fonts);
  vi.stubEnv("WINDIR", platform.folders.userData);
  onTestFinished(() => void vi.unstubAllEnvs());

  platform.registry.set("EUDC\\932\\SystemDefaultEUDCFont", registered);
  expect(await readWindowsEudcFontForRenderer(platform)).toMatchObject({
    dataUrl: `data:font/ttf;base64,${btoa(expected)}`,
    size: expected.length,
  });
});

test("the rule for the font stands in the head of a page, whatever that looks like", () => {
  const style = '<style id="zelkora-eudc-font">x</style>';
  // "İ" grows to two code units in lower case, so a position found in a lowered copy would be one
  // too far.
  expect(injectEudcFontFaceIntoHtml("İ<HEAD></HEAD><body>", "x")).toBe(`İ<HEAD>${style}</HEAD><body>`);
  expect(injectEudcFontFaceIntoHtml("<p><BODY>", "x")).toBe(`<p>${style}<BODY>`);
  // With neither tag present the rule goes to the very start.
  expect(injectEudcFontFaceIntoHtml("<p>", "x")).toBe(`${style}<p>`);
  expect(injectEudcFontFaceIntoHtml("<p>", eudcFontFaceCss({ ok: false, available: false }))).toBe("<p>");
});
