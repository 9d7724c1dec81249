import { element } from "../base/elements";
import { showConfirm } from "../base/messages";
import type { ProjectDocument } from "../document/types";
import type { Calculation } from "../inheritance/calculation";
import { staleNotice } from "../inheritance/stale-notice";
import { unsettledPersons } from "../inheritance/unsettled-persons";
import { relationsOf } from "../persons/relations";
import { NO_NAME } from "../persons/rows";

/** What a list of heirs says of those who are missing in it, or no longer belong there. */
export function heirNotices(document: ProjectDocument, calculation: Calculation): readonly HTMLElement[] {
  const notices = [staleNotice(document, calculation), unsettledNotice(document, calculation)];
  return notices.filter((notice) => notice !== undefined);
}

/** Whether a file may be written: the user is asked while notices stand that nobody would read in it. */
export async function mayWriteFile(notices: readonly HTMLElement[]): Promise<boolean> {
  const texts = notices.map((notice) => notice.textContent);
  return texts.length === 0 || (await showConfirm([...texts, "このまま出力しますか？"].join("\n\n")));
}

/** Names those whose heirs are not certain yet. */
function unsettledNotice(document: ProjectDocument, calculation: Calculation): HTMLElement | undefined {
  const relations = relationsOf(document);
  const names = unsettledPersons(document, calculation).map((id) => relations.person(id)?.name || NO_NAME + id);
  if (names.length === 0) return undefined;
  return element(
    "p",
    { class: "ledger-flag-dirty" },
    `次の方の相続は未計算または要確認のため、その相続人はこの一覧では確定していません：${names.join("、")}。様式2の「遡り判定」で計算し、確認事項をご確認ください。`,
  );
}
