import { escHtml } from "../../base/elements";
import { currentDocument } from "../../document/store";
import minchoRules from "./mincho.css?inline";
import printRules from "./print.css?inline";

/** A page of its own with nothing but these sheets, in the look that they have in the preview and as large as paper. */
export function printDocument(sheets: readonly Element[]): string {
  const styles = [...document.querySelectorAll("style")].map((style) => style.outerHTML);
  const isMincho = /明朝|Mincho/i.test(currentDocument().display.personCardFontFamily);
  // Fonts, sizes and levels stand in the style of the page's root.
  const rootStyle = escHtml(document.documentElement.getAttribute("style"));
  return `<!doctype html>
<html lang="ja" style="${rootStyle}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<title>印刷</title>
${styles.join("\n")}
<style>${printRules}${isMincho ? minchoRules : ""}</style>
</head>
<body><div id="printPreviewSheets" class="preview-sheet-wrap">${sheets.map((sheet) => sheet.outerHTML).join("")}</div></body>
</html>`;
}
