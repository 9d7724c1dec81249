/*
 * Checks the print preview, the PDF and the Word file against the canvas in a real browser. The
 * page is started once, and the bridges to the program are replaced by mocks, so each test decides
 * what the program answers and can inspect what it was sent. A test usually opens a chart, presses
 * the buttons and compares the sheets with the canvas, or takes the HTML or text from the last
 * request. Dialogs, bridges and recorded calls are cleared after each test, but highlights have to
 * be taken back by the test that sets them.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { Requests } from "#shared/bridge";
import { eventually } from "../../testing/eventually";
import { charactersOf } from "../base/characters";
import { closeAllDialogs, isDialogOpen } from "../base/dialogs";
import { byId, element, textsIn } from "../base/elements";
import { cardElement } from "../canvas/card-elements";
import { noInheritance, showInheritance } from "../canvas/inheritance-value";
import { updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import { changeDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { openChart, startPage } from "../testing/start-page";
import { exportPdfUsingPreview } from "./preview/dialog";

type PdfRequest = Requests["pdfBridge.exportPreviewPdf"];

const exportPreviewPdf = vi.fn<(request: PdfRequest["request"]) => Promise<PdfRequest["reply"]>>();
const saveTextFile = vi.fn<(request: object) => Promise<Requests["fileBridge.saveTextFile"]["reply"]>>();

beforeAll(startPage);
beforeEach(() => {
  // Set anew for each test, because the cleanup removes the bridges and one test takes the PDF
  // bridge away while it runs.
  Object.assign(window, { pdfBridge: { exportPreviewPdf }, fileBridge: { saveTextFile, saveProjectFile: vi.fn() } });
});
afterEach(async () => {
  closeAllDialogs();
  // A dialog may still be open after `closeAllDialogs`, so Escape is pressed until none is left.
  while (isDialogOpen()) await userEvent.keyboard("{Escape}");
  Object.assign(window, { pdfBridge: undefined, fileBridge: undefined });
  // Forgets the recorded calls but not the answers: one set with `mockResolvedValue` stays until
  // another replaces it.
  vi.clearAllMocks();
});

const press = (id: string) => userEvent.click(byId(id));
const sheets = () => [...document.querySelectorAll<HTMLElement>("#printPreviewSheets > .preview-sheet")];
/**
 * The alert comes only after the program's answer, so its text is read once the backdrop is open.
 */
const alertText = () =>
  eventually(() => {
    expect(byId("zkAppModalAlertBackdrop").className).toContain("open");
    return byId("zkAppModalAlertText").textContent;
  });
const openPreview = async () => {
  await press("openPrintPreview");
  await eventually(() => expect(byId("printPreviewModal").className).toContain("open"));
};
const change = (personId: string, dataset: Readonly<Record<string, string>>) =>
  changeDocument((now) => updateCards(now, [{ personId, dataset }]));
const paper = (cols: number, rows: number) => ({ ...startDocument.paper, cols, rows });
/**
 * Items are numbered from `ann-1` by their place. An item with an `id` of its own would keep that
 * one, as it is spread last.
 */
const withItems = (...items: readonly object[]): Partial<ProjectDocument> => ({
  annotations: { items: items.map((item, index) => ({ id: `ann-${index + 1}`, ...item })) },
});

/** Where each text is seen, in px from the corner of the element that holds them. A text on two lines is higher. */
function textPlaces(holder: Element): readonly string[] {
  const origin = holder.getBoundingClientRect();
  // Several texts in one element are measured together, so it does not matter into how many text
  // nodes the canvas and the sheet divide it.
  const parents = new Set(textsIn(holder).map(({ parentElement }) => parentElement!));
  return [...parents].map((parent) => {
    const parts = textsIn(parent);
    const range = document.createRange();
    range.setStartBefore(parts[0]!);
    range.setEndAfter(parts.at(-1)!);
    const { left, top, width, height } = range.getBoundingClientRect();
    // Measured from the holder's corner, as the canvas and the sheet lie at different places in
    // the window. Rounding drops differences of less than a pixel.
    const place = [left - origin.left, top - origin.top, width, height].map(Math.round);
    return `${parent.textContent}: ${place.join(" ")}`;
  });
}

test("sheets show what the canvas shows, with the same line breaks and none of its marks", async () => {
  const items = [
    { type: "text", text: "一二三四五六七八九十一二", x: 20, y: 400, w: 168, h: 44, fontSize: 10.5 },
    { type: "sticky", text: "至急 11.5", x: 300, y: 400 },
    { type: "line", lineType: "spouse", x: 300, y: 600, w: 18, h: 110 },
  ];
  openChart({ L0001: [20, 20], L0002: [300, 20], L0003: [300, 300] }, withItems(...items));
  change("L0001", {
    name: "寿限無寿限無五劫の擦り切れ海砂利水魚の水",
    address: "東京都世田谷区桜新町二丁目三十四番五十六号",
  });
  // This memo has no `memoShow`, so it must not reach the sheet.
  change("L0002", { memo: "秘密", textOffsetLeft: "20", textOffsetTop: "5" });
  // The third person is hidden and must be missing from the sheet, although the card has a place
  // on it.
  changeDocument((now) => updateCards(now, [{ personId: "L0003", className: "person card-hidden" }]));
  const highlights = new Map([
    ["L0001", "inheritance-candidate-highlight inheritance-post-death-name-red"],
    ["L0002", "inheritance-candidate-highlight next-succession-candidate-highlight"],
  ]);
  showInheritance({ ...noInheritance, highlights });
  await openPreview();

  const [sheet] = sheets();
  const cards = [...sheet!.querySelectorAll<HTMLElement>(".preview-person")];
  // Comparing the whole dataset also shows that a card on the sheet carries no data but its id.
  expect(cards.map(({ dataset }) => ({ ...dataset }))).toEqual([{ ledgerId: "L0001" }, { ledgerId: "L0002" }]);
  for (const card of cards) {
    expect(textPlaces(card)).toEqual(textPlaces(cardElement(card.dataset.ledgerId!)!));
    const { borderTopColor, outlineStyle } = getComputedStyle(card);
    expect([borderTopColor, outlineStyle]).toEqual(["rgba(0, 0, 0, 0)", "none"]);
  }
  // Both cards have the candidate highlight, yet only the first is expected in colour. The second,
  // which also has the class for the next succession, is white.
  expect(cards.map((card) => getComputedStyle(card).backgroundColor)).toEqual([
    "rgb(217, 249, 157)",
    "rgb(255, 255, 255)",
  ]);
  for (const kind of ["text", "sticky"]) {
    const [onCanvas, onSheet] = [".annotation-layer", ".preview-sheet"].map((place) => `${place} .annotation-${kind}`);
    expect(textPlaces(document.querySelector(onSheet!)!)).toEqual(textPlaces(document.querySelector(onCanvas!)!));
  }
  // Searches the markup and not just the text, so the memo may not stand in an attribute either.
  expect(sheet!.innerHTML).not.toContain("秘密");
  // The highlights are not part of the document, so they have to be taken back here for the tests
  // that follow.
  showInheritance(noInheritance);
});

/** The lines of a card without their blanks, each with its place in px from the top of the card. */
function linesOn(card: Element): Readonly<Record<number, string>> {
  const { top } = card.getBoundingClientRect();
  const lines: Record<number, string> = {};
  for (const text of textsIn(card)) {
    for (const { from, to, rect } of charactersOf(text)) {
      // Characters whose tops round to the same pixel form one line.
      const place = Math.round(rect.top - top);
      lines[place] = (lines[place] ?? "") + text.data.slice(from, to);
    }
  }
  return lines;
}

test("lines begin on paper where they do on the canvas, however wide letters are there", async () => {
  const address = "長野県上田市大手一丁目一番十六号";
  openChart({ L0001: [20, 20], L0002: [300, 20], L0003: [20, 300] });
  change("L0001", { relation: "被相続人", lastAddress: address, death: "平成弐拾八年拾弐月弐拾九日" });
  // Wide blanks, a word in Latin letters and an empty line: texts for which a sheet that broke
  // lines by itself could easily choose other places.
  change("L0002", { memo: `覚え　**Johann　Sebastian ${address}\n\n　　終わり`, memoShow: "1", memoMoveUp: "1" });
  change("L0003", { address });
  await openPreview();
  const [sheet] = sheets();
  const cards = [...sheet!.querySelectorAll<HTMLElement>(".preview-person")];
  // Only the sheet gets the spacing. Narrower letters would let more fit on a line and wider ones
  // less, so the lines stay equal only if the sheet takes its breaks from the canvas.
  for (const letterSpacing of ["-1px", "1px"]) {
    sheet!.style.letterSpacing = letterSpacing;
    expect(cards.map(linesOn)).toEqual(cards.map(({ dataset }) => linesOn(cardElement(dataset.ledgerId!)!)));
  }
  // Of them, only the last has a text that its edge cuts on the canvas too.
  expect(cards.map((card) => getComputedStyle(card).overflowX)).toEqual(["visible", "visible", "hidden"]);
});

// Cards of the start document are 210 px wide. At 608 a card ends at 818 and needs one sheet; at
// 609 it ends at 819 and is drawn on both. In the last case the first sheet is empty but still
// there, because pages are counted from the top left.
test.each([
  ["a card up to the gap's end", { L0001: [608, 20] }, [["L0001"]]],
  ["a card one pixel further", { L0001: [609, 20] }, [["L0001"], ["L0001"]]],
  ["a card of the second page", { L0001: [820, 20] }, [[], ["L0001"]]],
] as const)("%s", async (_, places, cards) => {
  // The paper has two pages, so a single sheet in the result means that the unused one was left
  // out.
  openChart(places, { paper: paper(2, 1) });
  await openPreview();
  const personsOn = (sheet: HTMLElement) =>
    [...sheet.querySelectorAll<HTMLElement>(".preview-person")].map(({ dataset }) => dataset.ledgerId);
  expect(sheets().map(personsOn)).toEqual(cards);
});

test("a palette line counts as it is turned, and a mask adds no page", async () => {
  // Level, this line runs from 740 to 940 and needs the second page.
  const line = { type: "line", lineType: "parent-child", x: 740, y: 100, w: 200, h: 12 };
  const mask = {
    type: "mask",
    points: [
      { x: 0, y: 0 },
      { x: 3000, y: 0 },
      { x: 0, y: 3000 },
    ],
  };
  const counts: number[] = [];
  // Level, the line at 700 would run to 900 and onto the second page. Turned by 90° it stays on
  // the first, so the turned box is what counts. The mask reaches to 3000 and still adds nothing.
  for (const items of [[line], [{ ...line, x: 600, rotation: 90 }], [{ ...line, x: 700, rotation: 90 }], [mask]]) {
    openChart({ L0001: [20, 20] }, { paper: paper(2, 1), ...withItems(...items) });
    await openPreview();
    counts.push(sheets().length);
    // Closed each time, so that the next opening does not find the old preview still open and
    // count its sheets.
    await press("closePrintPreview");
  }
  expect(counts).toEqual([2, 1, 1, 1]);
});

test("the zoom stays between 25 % and 150 %, and each opening begins with the chart as it is, at 100 %", async () => {
  openChart({ 山田太郎: [20, 20] });
  await openPreview();
  const zoom = async (id: string, times: number) => {
    // Plain clicks act at once, so the label can be read right after the last one.
    for (let time = 0; time < times; time++) byId(id).click();
    return byId("previewZoomLabel").textContent;
  };
  expect([await zoom("previewZoomIn", 7), await zoom("previewZoomFit", 1)]).toEqual(["150%", "100%"]);
  // Seven steps of 10 lead from 100 % to 30 %. The eighth would end at 20 % and is held at 25 %.
  expect([await zoom("previewZoomOut", 7), await zoom("previewZoomOut", 1)]).toEqual(["30%", "25%"]);
  // `dispatchEvent` returns false if a listener cancelled the event. So a turn with Ctrl is taken
  // by the preview, and one without it is left to the browser for scrolling.
  const turn = (deltaY: number, ctrlKey: boolean) =>
    sheets()[0]!.dispatchEvent(new WheelEvent("wheel", { deltaY, ctrlKey, bubbles: true, cancelable: true }));
  expect([turn(-1, true), turn(-1, false), turn(-1, true), turn(0, true)]).toEqual([false, true, false, false]);
  expect(byId("previewZoomLabel").textContent).toBe("35%");

  await userEvent.keyboard("{Escape}");
  // The name changes while the preview is closed. The next opening has to draw the sheets again
  // and begin at 100 %, not at the zoom that was left.
  change("山田太郎", { name: "佐藤花子" });
  await openPreview();
  expect([sheets()[0]!.textContent, byId("previewZoomLabel").textContent]).toEqual([
    expect.stringContaining("佐藤花子"),
    "100%",
  ]);
});

test("the print text is a page of its own: only sheets, black but for the name of an heir who has died", async () => {
  // The quotes in the font's name have to survive being written into the HTML.
  const font = '"MS Mincho",serif';
  openChart({ L0001: [20, 20] }, { display: { ...startDocument.display, personCardFontFamily: font } });
  showInheritance({ ...noInheritance, highlights: new Map([["L0001", "inheritance-post-death-name-red"]]) });
  // Answered as cancelled, so that no alert follows.
  exportPreviewPdf.mockResolvedValueOnce({ ok: false, canceled: true });
  await openPreview();
  // Zoomed out before printing: the check for no `transform` below shows that the zoom does not
  // get into the print text.
  await press("previewZoomOut");
  await press("printFromPreview");
  await eventually(() => expect(exportPreviewPdf).toHaveBeenCalled());
  const { html, defaultFileName } = exportPreviewPdf.mock.lastCall![0];
  expect(defaultFileName).toBe("相続関係図.pdf");

  // The HTML is loaded into a frame, because only there do its own styles apply without those of
  // the page. The listener is added before the frame, so the load cannot be missed.
  const frame = element("iframe", { srcdoc: html, style: "width: 1000px" });
  const loaded = new Promise((resolve) => frame.addEventListener("load", resolve));
  document.body.append(frame);
  await loaded;
  const printed = frame.contentDocument!;
  const look = (selector: string) => getComputedStyle(printed.querySelector(selector)!);
  // The sheets' holder is the only element with an id, so no control of the preview has come
  // along.
  expect([...printed.body.querySelectorAll("[id]")].map(({ id }) => id)).toEqual(["printPreviewSheets"]);
  expect([look("body").overflow, look("#printPreviewSheets").transform]).toEqual(["visible", "none"]);
  const { color, fontFamily, zIndex } = look(".preview-person");
  expect([color, fontFamily, zIndex]).toEqual(["rgb(0, 0, 0)", '"MS Mincho", serif', "5"]);
  expect([look("[data-face-part] > .legal-value").color, look(".meta").webkitTextStrokeWidth]).toEqual([
    "rgb(220, 38, 38)",
    "0.08px",
  ]);
  frame.remove();
  showInheritance(noInheritance);
});

// A filled `openError` means that the file exists but could not be opened, so its path is still
// told. An empty `error` is replaced by the general sentence, which then stands there twice.
test.each([
  [{ ok: true, filePath: "C:\\図.pdf", openError: "" }, "PDFを作成しました。\nC:\\図.pdf"],
  [
    { ok: true, filePath: "C:\\図.pdf", openError: "なし" },
    "PDFは作成しました。\n保存先: C:\\図.pdf\n\nただし自動で開けませんでした。",
  ],
  [{ ok: false, error: "書込禁止です。" }, "PDF作成に失敗しました。\n書込禁止です。"],
  [{ ok: false, error: "" }, "PDF作成に失敗しました。\nPDF作成に失敗しました。"],
] as const)("PDF作成 tells how it went: %o", async (reply, message) => {
  openChart({ L0001: [20, 20] });
  exportPreviewPdf.mockResolvedValueOnce(reply);
  await openPreview();
  await press("printFromPreview");
  expect(await alertText()).toBe(message);
});

test("a cancelled PDF says nothing, and without the program there is none", async () => {
  openChart({ L0001: [20, 20] });
  exportPreviewPdf.mockResolvedValueOnce({ ok: false, canceled: true });
  await openPreview();
  await press("printFromPreview");
  await eventually(() => expect(exportPreviewPdf).toHaveBeenCalled());
  // Without the bridge the page is as it would be in an ordinary browser. The preview is still
  // open from the cancelled attempt and stays open after the message.
  Object.assign(window, { pdfBridge: undefined });
  await press("printFromPreview");
  expect(await alertText()).toBe("この機能は exe 版で使用してください。");
  expect(byId("printPreviewModal").className).toContain("open");
});

test("a PDF that is asked for without a preview shows the chart as it is", async () => {
  // Answers both calls of the loop. The second chart's name in the second request shows that the
  // sheets are made anew each time.
  exportPreviewPdf.mockResolvedValue({ ok: false, canceled: true });
  for (const name of ["山田太郎", "佐藤花子"]) {
    openChart({ [name]: [20, 20] });
    await exportPdfUsingPreview();
    expect(exportPreviewPdf.mock.lastCall![0].html).toContain(name);
  }
});

test("the Word file has the lines of the canvas, each on its own", async () => {
  // Fifteen characters, too many for one line in each of the places where it is used below.
  const long = "一二三四五六七八九十甲乙丙丁戊";
  const items = [
    { type: "okugaki", text: `${long}\n司法書士`, x: 20, y: 400, w: 220, fontSize: 12 },
    { type: "text", text: `\n${long}`, x: 300, y: 400, w: 170, fontSize: 12 },
    { type: "text", stampType: "x", text: long, x: 300, y: 600, w: 240, fontSize: 12 },
  ];
  openChart({ L0001: [20, 20], L0002: [300, 20] }, withItems(...items));
  change("L0001", { relation: "被相続人", name: "太郎", lastAddress: long, memo: `覚え\n${long}`, memoShow: "1" });
  change("L0002", { name: "花子", death: long });
  saveTextFile.mockResolvedValue({ ok: false, canceled: true });
  await press("exportWordBtn");
  await press("wordOutputChoiceExecute");
  await eventually(() => expect(saveTextFile).toHaveBeenCalled());

  const { text } = saveTextFile.mock.lastCall![0] as { readonly text: string };
  // `textContent` drops a `<br>`, so each is first turned into a line break that can be compared.
  const { body } = new DOMParser().parseFromString(text.replaceAll("<br>", "\n"), "text/html");
  // Takes only the innermost blocks, each of which should hold one line, and leaves out the first.
  const [, ...lines] = [...body.querySelectorAll("div:not(:has(div))")].map((line) => line.textContent);
  // Thirteen characters fit on a line of a card: the address breaks after 丙. For the death, 死亡 and
  // its blank take three of them, so it breaks after 十. An empty line stands as a no-break space,
  // and the stamped text is one block with a break inside.
  expect(lines).toEqual([
    ...["最後の住所", "一二三四五六七八九十甲乙丙", "丁戊", "（被相続人）", "太郎"],
    ...["覚え", "一二三四五六七八九十甲乙丙", "丁戊"],
    ...["死亡\u3000一二三四五六七八九十", "\u00a0甲乙丙丁戊", "（）", "花子"],
    ...["一二三四五六七八九十甲乙", "丙丁戊", "司法書士"],
    ...["\u00a0", "一二三四五六七八九十", "甲乙丙丁戊"],
    "×一二三四五六七八九十\n甲乙丙丁戊",
  ]);
});

test("Word出力 asks each time how lines are to be drawn, and has the file opened", async () => {
  // The name contains characters that mean something in HTML, and they have to arrive escaped in
  // the file.
  openChart({ "<b>&太郎": [20, 20] });
  saveTextFile.mockResolvedValue({ ok: false, error: "書込禁止です。" });
  const chosen = () => document.querySelector<HTMLInputElement>("[name=wordLineOutputMode]:checked")!.value;
  const open = async () => {
    await press("exportWordBtn");
    // The focus on the first choice is the sign that the dialog is ready.
    await eventually(() => expect(document.activeElement?.id).toBe("wordLineModeStable"));
    return chosen();
  };
  await open();
  await press("wordLineModeEditable");
  await press("wordOutputChoiceExecute");
  expect(await alertText()).toBe("保存に失敗しました。\n書込禁止です。");
  await userEvent.keyboard("{Enter}");
  expect(saveTextFile.mock.lastCall).toEqual([
    {
      text: expect.stringContaining("&lt;b&gt;&amp;太郎"),
      defaultFileName: expect.stringMatching(/^相続関係図_Word出力_\d{8}_\d{6}\.doc$/),
      openAfterSave: true,
    },
  ]);

  // The editable form was chosen last time, yet the dialog begins with the stable one again.
  expect(await open()).toBe("stable-shape");
  await userEvent.keyboard("{Escape}");
  // Escape closes the dialog without saving, so there is still just the one call from before.
  expect([byId("wordOutputChoiceBackdrop").ariaHidden, saveTextFile.mock.calls.length]).toEqual(["true", 1]);
});
