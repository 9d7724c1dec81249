/*
 * Leads a report from the findings to a file. It is built first, then the user is asked about
 * changed data and empty findings, and only then is it masked and saved. Refusing a question,
 * canceling the save or a failure ends in undefined, and failures in building or writing are also
 * shown in a message.
 */
import { errorText } from "#shared/errors";
import { showAlert, showConfirm } from "../../base/messages";
import { saveTextFileSmart } from "../../project/files";
import { MASK_VERSION, type MaskCounts, maskReportObject } from "../masking/mask";
import { buildReportObject, type FieldTestReport, type Findings } from "./collect";

/** Writes the report into a file that the user chooses, and gives what the status line then says; undefined when there is no file. */
export async function downloadReport(findings: Findings): Promise<string | undefined> {
  // Built before any question is asked, so a change to the project while a dialog waits is not in
  // the file.
  let report: FieldTestReport;
  try {
    report = buildReportObject(findings);
  } catch (error) {
    void showAlert(`レポート作成中にエラーが発生しました: ${errorText(error)}`);
    return undefined;
  }
  // Compared with true because the result is an open record, and the substitute for a failed
  // collection lacks this key.
  const isStale = report.inheritanceResult.dataChangedSinceCalculation === true;
  if (isStale && !(await showConfirm(STALE))) return undefined;
  const { summary, actual, freeNote } = report;
  // Only these three fields count, already trimmed. Steps or an expected result alone still bring
  // the question.
  if (summary + actual + freeNote === "" && !(await showConfirm("所見が空のようです。このまま書き出しますか？"))) {
    return undefined;
  }
  try {
    const { text, tester, counts } = maskedFile(report);
    // The file name uses the masked tester, since a name typed there would otherwise stand in it.
    // Masking lies inside the try, so if it fails nothing is written.
    const isSaved = await saveTextFileSmart(text, fileName(tester, new Date()), "application/json");
    return isSaved ? statusText(counts, isStale) : undefined;
  } catch (error) {
    void showAlert(`書き出しに失敗しました: ${errorText(error)}`);
    return undefined;
  }
}

const STALE = [
  "相続計算のあとに図（人物・親子・婚姻などの情報）が変わっています。",
  "このまま書き出すと、記録される判定結果は計算した時点のもの、同梱される図は現在のものになり、受け取った側で同じ結果を再現できません。",
  "",
  "相続計算を押し直してから書き出すことをおすすめします。",
  "それでもこのまま書き出しますか？",
].join("\n");

const NOTE = [
  "氏名は人物A・人物B…、本籍と住所は架空の地名、メモ・ふりがな・注記の本文は●（文字数と行数は保持）に置き換え、",
  "画像化データは白紙に差し替えています。生年月日・死亡日は相続計算の検証に必要なため残しています。",
].join("");

/** The text of the file. Only what is masked leaves this function. */
export function maskedFile(report: FieldTestReport) {
  // Only names of cards are collected; persons without a card are not in this list.
  const names = report.diagnostics.cards.map(({ name }) => name);
  const { result, stats: counts } = maskReportObject(report, names);
  const masked = result as FieldTestReport;
  // The marks of masking come first, so they head the written file.
  const file = { _masked: true, _maskVersion: MASK_VERSION, _maskNote: NOTE, _maskCounts: counts, ...masked };
  return { text: JSON.stringify(file, null, 2), tester: masked.tester, counts };
}

/** "field-test-report_甲_2026-01-02T03-04-05.json", in UTC. */
export function fileName(tester: string, at: Date): string {
  // Keeps ASCII letters, digits, _ and -, kana and common kanji: "甲 A/1" becomes "甲A1". An empty
  // tester leaves no tag and no extra underscore.
  const tag = tester === "" ? [] : [tester.replace(/[^A-Za-z0-9_\-\u3040-\u30ff\u4e00-\u9fff]/g, "")];
  // The first 19 characters reach to the seconds; colons are replaced because some file systems
  // refuse them.
  const time = at.toISOString().slice(0, 19).replaceAll(":", "-");
  return `${["field-test-report", ...tag, time].join("_")}.json`;
}

function statusText({ names, prefectures, municipalities, places, images }: MaskCounts, isStale: boolean): string {
  const pictures = images === 0 ? "" : `・画像${images}件`;
  const masked = `氏名${names}件・地名${prefectures + municipalities + places}件${pictures}をマスキング`;
  return `✓ 書き出しました（${masked}）${isStale ? "／※相続計算のあとに図が変わっています" : ""}`;
}
