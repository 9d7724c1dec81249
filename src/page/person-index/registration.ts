/*
 * Turns the project into what the index takes, and the index's replies into text for the user.
 * registrationRows and projectFile supply the parts of a request, registerQuestion words the first
 * question, conditionOf decides whether a refused request can be sent again with a consent, and
 * registeredText reports the result. Nothing here shows a window or calls the index.
 */
import type { ReplyTo, Request } from "#shared/bridge";
import type { KosekiStatus, PersonIndexRegistrationRow } from "#shared/person-index";
import type { Card } from "../document/types";
import { addressOf, isDecedent, relationLabelOf } from "../persons/person";
import { hasName } from "../persons/rows";
import { requestText } from "./texts";

export type RegisterRequest = Request<"personIndexBridge.registerCase">;
export type RegisterReply = ReplyTo<"personIndexBridge.registerCase">;

/** What the index keeps of a person. */
function registrationRow({ dataset }: Card): PersonIndexRegistrationRow {
  // A missing field and one of blanks both become an empty string, so no row holds undefined for
  // them.
  const text = (field: string) => dataset[field]?.trim() ?? "";
  const decedent = isDecedent(dataset);
  return {
    personId: text("ledgerId"),
    decedent,
    name: text("name"),
    kana: text("kana"),
    sex: text("sex"),
    displayRelation: relationLabelOf(dataset),
    birth: text("birth"),
    death: text("death"),
    address: addressOf(dataset),
    honseki: text("honseki"),
    regAddress: text("regAddress"),
    kosekiObtained: text("kosekiObtained") === "1",
    memo: text("memo"),
  };
}

/** Only persons with a name are registered. */
export function registrationRows(cards: readonly Card[]): readonly PersonIndexRegistrationRow[] {
  // The filter sees the finished rows, whose names are already trimmed; a name of spaces therefore
  // counts as none.
  return cards.map(registrationRow).filter(hasName);
}

export interface ProjectFile {
  readonly filePath: string;
  readonly fileName: string;
  /** Proposed for the case: the number with which the file name begins, and the name without its extension. */
  readonly caseId: string;
  readonly caseName: string;
}

export function projectFile(filePath: string): ProjectFile {
  // Greedy, so it cuts up to the last slash or backslash, and paths of Windows and of other
  // systems both work. The s flag lets the dot pass line breaks.
  const fileName = filePath.replace(/^.*[\\/]/s, "");
  // Only these two extensions are removed, in upper or lower case; a name such as 2001.txt stays
  // whole.
  const caseName = fileName.replace(/\.(zelkora|json)$/i, "");
  // Normalization turns full-width digits and spaces into plain ones, for the ID only: ２００１_相続
  // gives 2001. Without digits at the start the ID is empty, and the user has to enter one.
  const caseId = /^\s*([0-9]{1,30})/.exec(caseName.normalize("NFKC"))?.[1] ?? "";
  return { filePath, fileName, caseId, caseName };
}

export function registerQuestion({ caseId, caseName, people }: RegisterRequest, requests: KosekiStatus): string {
  return [
    `案件ID：${caseId}`,
    `案件名：${caseName}`,
    `登録対象：${people.length}人`,
    requestText(requests),
    "",
    "案件情報へ追加・更新しますか？",
  ].join("\n");
}

/** What the user has to agree to before the index takes the case, and how his yes is sent. Nothing is asked twice. */
export function conditionOf(
  reply: RegisterReply,
  { caseId, caseName, confirmCaseNameChange, confirmRemoval }: RegisterRequest,
): { readonly question: string; readonly yes: Partial<RegisterRequest> } | undefined {
  if (reply.ok) return undefined;
  // A name mismatch that comes back although it was confirmed is not asked about again; it falls
  // through to undefined and is handled as a plain failure.
  if (reply.code === "CASE_NAME_MISMATCH" && !confirmCaseNameChange) {
    const question = [
      `案件ID「${caseId}」は、現在「${reply.existingCaseNames.join("、")}」として登録されています。`,
      `案件名を「${caseName}」へ変更し、この案件の人物情報を更新しますか？`,
    ].join("\n");
    return { question, yes: { confirmCaseNameChange: true } };
  }
  if (reply.code === "WILL_REMOVE_PEOPLE" && !confirmRemoval) {
    const { removeCount, removePeople } = reply;
    // The reply may list fewer people than it counts. With 7 counted and 2 listed, the question
    // adds a line for the other 5.
    const others = removeCount - removePeople.length;
    const question = [
      `案件ID「${caseId}」に登録済みの人物のうち、次の${removeCount}人は今の作業データにいません。`,
      ...removePeople.map(({ personId, name }) => `・${name || "（氏名なし）"}（${personId}）`),
      ...(others > 0 ? [`ほか${others}人`] : []),
      "",
      "上記の人物を案件情報から削除して登録しますか？",
      "（元案件の保存ファイルは変更しません）",
    ].join("\n");
    return { question, yes: { confirmRemoval: true } };
  }
  // Every other failure ends here, since no yes of the user could change it.
  return undefined;
}

/**
 * Takes only the successful form of the reply. Removed and skipped persons get a line only when
 * there are some.
 */
export function registeredText({ added, updated, removed, skipped, total }: Extract<RegisterReply, { ok: true }>) {
  return [
    "案件情報の登録が完了しました。",
    `新規：${added}件`,
    `更新：${updated}件`,
    ...(removed > 0 ? [`削除：${removed}件`] : []),
    `案件情報全体：${total}件`,
    ...(skipped > 0 ? [`IDなし等で除外：${skipped}件`] : []),
  ].join("\n");
}
