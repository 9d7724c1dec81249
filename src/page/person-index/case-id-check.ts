import { normalizePersonIndexCaseIdInput, type PersonIndexCaseSummary } from "#shared/person-index";
import { findCase } from "./find-case";
import type { createGroupFields } from "./group-fields";
import type { PersonIndex } from "./window";

const PAUSE_MS = 400;

/** Says under the field 案件ID whether the case is registered, and shows its group. It looks after each pause in typing. */
export function followCaseId(
  index: PersonIndex,
  input: HTMLInputElement,
  line: HTMLElement,
  group: ReturnType<typeof createGroupFields>,
) {
  /** The newest look; an overtaken one changes nothing any more. */
  let newest = 0;
  let isDue = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const say = (text: string) => {
    line.textContent = text;
    line.hidden = text === "";
  };
  const look = async () => {
    newest += 1;
    const own = newest;
    const caseId = normalizePersonIndexCaseIdInput(input.value);
    if (caseId !== "") say("案件IDを確認しています…");
    const found = caseId === "" ? undefined : await findCase(index, caseId);
    if (own !== newest) return;
    isDue = false;
    if (caseId === "") {
      say("");
      return;
    }
    group.follow(caseId, found || undefined);
    const remark = group.isFromBefore(caseId) ? ["※年度・グループ名・進捗は、入力済みの内容のまま登録します。"] : [];
    say([...stateTexts(found), ...remark].join("\n"));
  };
  input.addEventListener("input", () => {
    newest += 1;
    isDue = true;
    clearTimeout(timer);
    timer = setTimeout(look, PAUSE_MS);
  });
  void look();
  /** Whether the user has typed an ID that was not looked up yet. */
  return { isDue: () => isDue };
}

function stateTexts(found: PersonIndexCaseSummary | false | undefined): readonly string[] {
  if (found === undefined) return [];
  return [
    found === false ? "この案件IDは未登録です。新規に登録します。" : "この案件IDは登録済みです。最新情報へ更新します。",
  ];
}
