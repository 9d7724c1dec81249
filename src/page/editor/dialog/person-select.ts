/*
 * Makes the person select of a row in one of three lists. A choice goes through `askAfterChoice`
 * and `choosePerson` into the draft; in the other direction, `onShow` refills the options from the
 * row and the draft.
 */
import { element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import { currentDocument } from "../../document/store";
import { personOptions } from "../candidates";
import { choosePerson } from "../draft-changes";
import { askAfterChoice } from "./ask";
import type { PersonRowFields } from "./row-fields";

const FIRST_IDS = { spouseEntries: "spouseSelect", parents: "parentSelect", children: "childSelect" };

/** The select with everybody whom the row may name. */
export function createPersonSelect({ list, key, onShow }: PersonRowFields): HTMLSelectElement {
  const select = element("select");
  askAfterChoice(select, { list, key, what: "person" }, (document, draft) =>
    choosePerson(document, draft, list, key, select.value),
  );
  onShow((row, draft) => {
    showOptions(select, personOptions(currentDocument(), draft, list, row), row.personId);
    // Rows can be removed, so another row may become the first. The id moves with the first place
    // and is taken from the others, as an id may stand only once on a page.
    if (draft[list][0] === row) select.id = FIRST_IDS[list];
    else select.removeAttribute("id");
    // A long name is cut off in the closed list.
    select.title = select.selectedOptions[0]?.text ?? "";
  });
  return select;
}
