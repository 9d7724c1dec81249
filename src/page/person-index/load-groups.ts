/*
 * Loads a file of groups in as many rounds as the index needs. Each reply either ends the matter
 * or asks for something, a password or a consent, and then loadGroups calls itself with the
 * request extended by the answer. The user sees one course of questions, and the caller gets only
 * the final text or undefined.
 */
import type { ReplacedByImport, Request } from "#shared/bridge";
import { showAlert, showConfirm } from "../base/messages";
import { askKnownPassword } from "./password-prompt";
import { NO_CASE_NAME } from "./texts";
import type { PersonIndex } from "./window";

/** Takes the cases of a file into the index. Gives what the user reads then; undefined if nothing was loaded. */
export async function loadGroups(
  index: PersonIndex,
  request: Request<"personIndexBridge.importGroup"> = {},
): Promise<string | undefined> {
  // The first request is usually empty. Later ones carry the path from the reply, so the file is
  // not chosen again.
  const reply = await index.importGroup(request);
  if (reply.ok) {
    const memo = reply.globalMemoImported ? ["メモも読み込みました。"] : [];
    const counts = [`新規：${reply.added}件`, `更新：${reply.updated}件`];
    return ["グループ情報を読み込みました。", ...counts, ...memo].join("\n");
  }
  if (reply.code === "PASSWORD_REQUIRED") {
    const password = await askKnownPassword();
    if (password !== undefined) return loadGroups(index, { filePath: reply.filePath, password });
  } else if (reply.code === "WILL_REPLACE") {
    // Spreading the request keeps a password given earlier. An encrypted file that replaces cases
    // goes from {} to path and password, and then to path, password and confirmReplace.
    const again = { ...request, filePath: reply.filePath, confirmReplace: true };
    if (await showConfirm(replaceQuestion(reply))) return loadGroups(index, again);
  } else if (!reply.canceled) {
    void showAlert(reply.error || "グループ情報を読み込めませんでした。");
  }
  // Reached after a cancel, a no or a failure; only the failure has shown a message.
  return undefined;
}

/** Names each case once. */
function replaceQuestion({ cases, globalMemo }: ReplacedByImport): string {
  // The groups are cut so that they cannot overlap: a case with another name that is also newer
  // here appears only under the names, the more serious of the warnings.
  const renamed = cases.filter(({ newCaseNames }) => newCaseNames.length > 0);
  const others = cases.filter(({ newCaseNames }) => newCaseNames.length === 0);
  const newerHere = others.filter(({ isNewerHere }) => isNewerHere);
  const described = others.filter(({ isNewerHere }) => !isNewerHere);
  const parts = [
    renamed.length > 0 && [
      "次の案件IDは、別の案件名で登録されています。",
      ...listed(renamed),
      "読み込むと、人物IDが同じ人物は別人でも置き換えられ、ほかの人物は同じ案件に残ります。案件メモ・グループ・進捗も置き換えられます。",
    ],
    newerHere.length > 0 && [
      "次の案件には、読み込むファイルより新しい内容が登録されています。",
      ...listed(newerHere),
      "読み込むと、古い内容に戻ります。",
    ],
    described.length > 0 && [
      "次の案件の案件メモ・グループ・進捗は読み込む内容に置き換えられます。",
      ...listed(described),
    ],
    globalMemo && ["メモ（全案件共通）は読み込む内容に置き換えられます。"],
    ["読み込みますか？"],
  ];
  // Parts that do not apply are false and drop out. Lines within a part are joined directly, parts
  // by an empty line.
  return parts.flatMap((lines) => (lines ? [lines.join("\n")] : [])).join("\n\n");
}

/**
 * Applies to each part of the question separately.
 */
const MOST_LISTED = 20;

/**
 * With 23 cases this gives 20 lines and then ほか3案件; with exactly 20 there is no closing line.
 */
function listed(cases: ReplacedByImport["cases"]): readonly string[] {
  const lines = cases.slice(0, MOST_LISTED).map(({ caseId, existingCaseNames, newCaseNames }) => {
    const newName = newCaseNames.length === 0 ? "" : `（読み込む案件名：${newCaseNames.join("、")}）`;
    return `・${caseId}\u3000${existingCaseNames.join("、") || NO_CASE_NAME}${newName}`;
  });
  return cases.length > MOST_LISTED ? [...lines, `ほか${cases.length - MOST_LISTED}案件`] : lines;
}
