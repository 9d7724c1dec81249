import { element } from "../../base/elements";
import { showParentSpouseConfirm } from "../../base/yes-no";
import { currentDocument } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import { personOptions } from "../candidates";
import type { Draft } from "../draft";
import { choosePerson } from "../draft-changes";
import { questionAfter, type RowChange } from "../questions";
import { changeDraft, currentDraft } from "../session";
import type { PersonRowFields } from "./row-fields";
import { showOptions } from "./show-fields";

const FIRST_IDS = { spouseEntries: "spouseSelect", parents: "parentSelect", children: "childSelect" };

/** The select with everybody whom the row may name. */
export function createPersonSelect({ list, key, onShow }: PersonRowFields): HTMLSelectElement {
  const select = element("select");
  select.addEventListener("change", () =>
    changeAndAsk({ list, key, what: "person" }, (document, draft) =>
      choosePerson(document, draft, list, key, select.value),
    ),
  );
  onShow((row, draft) => {
    showOptions(select, personOptions(currentDocument(), draft, list, row), row.personId);
    if (draft[list][0] === row) select.id = FIRST_IDS[list];
    else select.removeAttribute("id");
    // A long name is cut off in the closed list.
    select.title = select.selectedOptions[0]?.text ?? "";
  });
  return select;
}

/** Changes who is related to whom, and asks at once what the change leaves unclear. */
export function changeAndAsk(what: RowChange, change: (document: ProjectDocument, draft: Draft) => Draft): void {
  changeDraft((draft) => change(currentDocument(), draft));
  const question = questionAfter(currentDocument(), currentDraft()!, what);
  if (question === undefined) return;
  changeDraft(() => question.draft);
  showParentSpouseConfirm(
    question.message,
    () => changeDraft(question.yes),
    () => changeDraft(question.no),
  );
}
