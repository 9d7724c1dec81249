import { askYesNo } from "../../base/yes-no";
import { currentDocument } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import type { Draft } from "../draft";
import { questionAfter, type RowChange } from "../questions";
import { changeDraft, currentDraft } from "../session";

type Change = (document: ProjectDocument, draft: Draft) => Draft;

/** The last change after which nobody was asked yet. */
let unasked: { readonly personId: string; readonly what: RowChange } | undefined;

/** Changes who is related to whom, and asks at once what the change leaves unclear. */
export function changeAndAsk(what: RowChange, change: Change): void {
  changeOnly(what, change);
  askWhatIsOpen();
}

/**
 * The same for every choice in a list. Arrow keys in the closed list pass over persons who are not meant, so then the
 * question waits until the field is left.
 */
export function askAfterChoice(select: HTMLSelectElement, what: RowChange, change: Change): void {
  let isPassing = false;
  select.addEventListener("keydown", ({ key, altKey }) => {
    const opensList = altKey || ["Enter", " ", "F4"].includes(key);
    isPassing = !opensList;
  });
  select.addEventListener("pointerdown", () => {
    isPassing = false;
  });
  select.addEventListener("change", () => {
    changeOnly(what, change);
    if (!isPassing) askWhatIsOpen();
  });
  select.addEventListener("blur", () => {
    // What the press beside the field is on has to hear of it first. In another window, the field is not left.
    const ask = () => setTimeout(() => document.activeElement !== select && askWhatIsOpen());
    if (document.documentElement.matches(":active")) window.addEventListener("pointerup", ask, { once: true });
    else ask();
  });
}

/** Asks what the user was not asked yet. `then` comes after his answer, or at once when nothing is open. */
export function askWhatIsOpen(then: () => void = () => {}): void {
  const draft = currentDraft();
  const question =
    draft !== undefined && draft.personId === unasked?.personId
      ? questionAfter(currentDocument(), draft, unasked.what)
      : undefined;
  unasked = undefined;
  if (question === undefined) {
    then();
    return;
  }
  changeDraft(() => question.draft);
  const answer = (change: (draft: Draft) => Draft) => () => {
    changeDraft(change);
    then();
  };
  askYesNo(question.message, answer(question.yes), answer(question.no));
}

function changeOnly(what: RowChange, change: Change): void {
  changeDraft((draft) => change(currentDocument(), draft));
  unasked = { personId: currentDraft()!.personId, what };
}
