import { parseJapaneseDateText } from "../base/era-dates";
import { clamp } from "../base/numbers";
import type { CardData } from "../document/types";
import { numberOf } from "../document/values";
import { relationLabelOf } from "./person";
import { parseStoredRows, storedText } from "./stored-rows";

/** One line of a card, as the canvas, the preview, the PDF and the Word file show it. */
export interface CardFaceLine {
  /** "stacked" has the label above the value. A split address has two values, its label beside or above them. */
  readonly form: "inline" | "label-only" | "stacked" | "split-inline" | "split-stacked" | "name-only";
  /** Empty in the form "name-only". */
  readonly label: string;
  /** None in the form "label-only". */
  readonly values: readonly string[];
  /** The line that holds the person's name, or the memo. */
  readonly part?: "name" | "memo";
}

/** The lines of a card from top to bottom. `inlineRelationName` is the project's setting of that name. */
export function cardFaceLines(data: CardData, inlineRelationName: boolean): readonly CardFaceLine[] {
  const memo = buildNameOnlyLine(maskMemoAsterisks((data.memo ?? "").trim()), "memo");
  if (data.memoSoleShow === "1" && memo.length > 0) return memo;
  const shownMemo = data.memoShow === "1" ? memo : [];
  if (shownMemo.length === 0 && !hasContent(data)) return [];
  const lines = linesBesideMemo(data, inlineRelationName);
  const place = Math.max(0, lines.length - normalizeMemoMoveUp(data.memoMoveUp));
  return [...lines.slice(0, place), ...shownMemo, ...lines.slice(place)];
}

/** The lines of a card without its memo. The memo can be moved up by as many as there are. */
export function linesBesideMemo(data: CardData, inlineRelationName: boolean): readonly CardFaceLine[] {
  const { honseki, address, lastAddress, regAddress, nyufuMarriage, retirement, nyufuDivorce } = shownData(data);
  const events = [
    ...buildLegalLine("出生", data.birth),
    ...buildLegalLine("入夫婚姻", nyufuMarriage),
    ...buildLegalLine("隠居", retirement),
    ...buildLegalLine("入夫の離婚", nyufuDivorce),
    ...renderStoredDateLineRecords(data.extraDateLines),
    ...buildLegalLine("死亡", data.death),
  ];
  const name = data.name ?? "";
  if (data.relation === DECEDENT) {
    return [
      ...buildSplitLegalLine("最後の住所", lastAddress, data.lastAddressBreakAt || data.addressBreakAt, true),
      ...buildSplitLegalLine("登記簿上の住所", regAddress, data.regAddressBreakAt, true),
      ...buildSplitLegalLine("最後の本籍", honseki, data.honsekiBreakAt, true),
      ...events,
      ...buildLegalLine(`（${DECEDENT}）`, ""),
      ...buildNameOnlyLine(name, "name"),
    ];
  }
  const relation = `（${relationLabelOf(data)}）`;
  return [
    ...buildSplitLegalLine("住所", address, data.addressBreakAt || data.lastAddressBreakAt),
    ...buildSplitLegalLine("本籍", honseki, data.honsekiBreakAt),
    ...events,
    ...(inlineRelationName && name !== ""
      ? buildNameOnlyLine(`${relation} ${name}`, "name")
      : [...buildNameOnlyLine(relation), ...buildNameOnlyLine(name, "name")]),
  ];
}

/** No line when there is no value; only "（被相続人）" stands alone. */
function buildLegalLine(label: string, value: string | undefined, isStacked = false): readonly CardFaceLine[] {
  const text = (value ?? "").trim();
  if (text !== "") return [{ form: isStacked ? "stacked" : "inline", label, values: [text] }];
  return label === `（${DECEDENT}）` ? [{ form: "label-only", label, values: [] }] : [];
}

/** An address, on two lines when it was entered on two. */
function buildSplitLegalLine(
  label: string,
  value: string | undefined,
  breakAt: string | undefined,
  isStacked = false,
): readonly CardFaceLine[] {
  const { first, second } = splitStoredAddressValue(value, breakAt);
  if (second === "") return buildLegalLine(label, first, isStacked);
  return [{ form: isStacked ? "split-stacked" : "split-inline", label, values: [first, second] }];
}

/** The value as it is, with the blanks at its beginning. */
function buildNameOnlyLine(value: string, part?: CardFaceLine["part"]): readonly CardFaceLine[] {
  return value === "" ? [] : [{ form: "name-only", label: "", values: [value], part }];
}

/** The dates that the user chose for the card, the earliest first and unreadable ones last. */
export function renderStoredDateLineRecords(stored: string | undefined): readonly CardFaceLine[] {
  return parseStoredRows(stored)
    .map((row, index) => {
      const value = storedText(row.value);
      const day = numberOf(row.sortKey) ?? parseJapaneseDateText(value).gregorian?.getTime() ?? Number.MAX_SAFE_INTEGER;
      return { label: storedText(row.label), value, day, sequence: numberOf(row.sequence) ?? index };
    })
    .filter(({ label }) => label !== "")
    .sort((a, b) => a.day - b.day || a.sequence - b.sequence)
    .flatMap(({ label, value }) => buildLegalLine(label, value));
}

/** Asterisks hold a memo's text in its column: on the card they are blanks of the same width. */
export function maskMemoAsterisks(memo: string): string {
  return memo.replace(/[*＊]+/g, (run) => {
    const halves = [...run].reduce((sum, character) => sum + (character === "*" ? 1 : 2), 0);
    return "\u3000".repeat(Math.floor(halves / 2)) + "\u00a0".repeat(halves % 2);
  });
}

/** How many lines the memo stands above the bottom of the card, 0 to 30. */
export function normalizeMemoMoveUp(value: string | undefined): number {
  return clamp(Number.parseInt(value ?? "", 10) || 0, 0, 30);
}

/** The two lines on which an address was entered; the second is empty when it was one. */
export function splitStoredAddressValue(
  value: string | undefined,
  breakAt: string | undefined,
): { readonly first: string; readonly second: string } {
  const text = (value ?? "").trim();
  const place = Number.parseInt(breakAt ?? "", 10);
  const isSplit = place > 0 && place < text.length;
  return isSplit ? { first: text.slice(0, place), second: text.slice(place) } : { first: text, second: "" };
}

const DECEDENT = "被相続人";

/** The texts that the user can keep off the card. */
function shownData(data: CardData) {
  const unless = (hidden: string | undefined, value: string | undefined) => (hidden === "1" ? "" : value);
  return {
    address: unless(data.hideLastAddress, data.address),
    lastAddress: unless(data.hideLastAddress, data.lastAddress),
    regAddress: unless(data.hideRegAddress, data.regAddress),
    honseki: unless(data.hideHonseki, data.honseki),
    nyufuMarriage: unless(data.hideNyufuMarriage, data.nyufuMarriage),
    retirement: unless(data.hideRetirement, data.retirement),
    nyufuDivorce: unless(data.hideNyufuDivorce, data.nyufuDivorce),
  };
}

/** A card without any has an empty face rather than empty brackets. */
function hasContent(data: CardData): boolean {
  const texts = [data.name, relationLabelOf(data), data.birth, data.death, ...Object.values(shownData(data))];
  return (
    texts.some((text) => (text ?? "").trim() !== "") || renderStoredDateLineRecords(data.extraDateLines).length > 0
  );
}
