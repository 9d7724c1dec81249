/*
 * Assembles the panels of the dialog into one grid and passes the draft on to them. The panels are
 * created once; show() then runs for each piece of news and refreshes them in a fixed order, some
 * of them fully only when another person is opened. Two checks, on the 被相続人 mark and on the sex,
 * run after the input has reached the draft and may answer with an alert.
 */
import { applyDefaultShowaToEmptyDateRows } from "../../base/date-row";
import { element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { currentDocument } from "../../document/store";
import { type Draft, draftCard } from "../draft";
import { decedentRefusal, sameSexWarning } from "../refusals";
import { changeDraft, currentDraft, type EditorNews } from "../session";
import { createSpecialRelationPanel } from "../special-relations/panel";
import { createAddressFields, createPersonFields } from "./basic-fields";
import { createFieldControls } from "./field-controls";
import { createMemoFields } from "./memo-fields";
import { createOldLawEvents, createOldLawMarks, createReceiveSettings } from "./old-law-settings";
import { createRelationLists } from "./relation-lists";
import { relationSummary } from "./relation-summary";

/** All fields of the dialog in one column, from 被相続人 to 戸籍取得済. */
export function createForm() {
  // One set of controls is shared by several panels, so a single controls.show() fills the basic
  // fields of them all.
  const controls = createFieldControls();
  const decedent = controls.flag("isDecedent", "isDecedentInput");
  const marks = createOldLawMarks(controls);
  // Has to exist before the person fields, which take its marks in among their own.
  const events = createOldLawEvents(controls);
  const person = createPersonFields(controls, events.marks);
  const receive = createReceiveSettings();
  const addresses = createAddressFields(controls);
  const lists = createRelationLists();
  const special = createSpecialRelationPanel();
  const memo = createMemoFields(controls);

  const grid = element(
    "div",
    { class: "form-grid" },
    element(
      "div",
      { class: "person-marks wide" },
      element("label", { class: "check" }, decedent, "被相続人"),
      ...marks.elements,
    ),
    ...person.elements,
    ...events.blocks,
    receive.element,
    ...addresses.elements,
    ...lists.elements,
    special.element,
    ...memo.elements,
  );

  // After the controls have written into the draft.
  decedent.addEventListener("change", () => {
    // Listeners on one element run in the order in which they were added. The one from
    // controls.flag came first, so the draft already contains the tick that is judged here.
    const refusal = decedentRefusal(currentDocument(), currentDraft()!);
    if (refusal === undefined) return;
    // A refusal may bring a draft that replaces the present one, which undoes the tick. Without
    // one the draft stays and the message alone is shown.
    changeDraft((draft) => refusal.draft ?? draft);
    void showAlert(refusal.message);
  });
  person.sex.addEventListener("change", () => {
    // This is a warning and no refusal: the chosen sex stays in the draft.
    const warning = sameSexWarning(currentDocument(), currentDraft()!);
    if (warning !== "") void showAlert(warning);
  });

  return {
    grid,
    name: person.name,
    show(draft: Draft, news: Exclude<EditorNews, "close">): void {
      const isAnotherPerson = news === "open";
      const document = currentDocument();
      // Made from the document and the draft together; the summary and the memo fields both work
      // from it.
      const card = draftCard(document, draft);
      controls.show(draft.fields);
      person.show(draft, relationSummary(document, draft.personId, card));
      marks.show(draft);
      events.show(draft);
      receive.show(draft, news !== "input");
      addresses.show(draft, isAnotherPerson);
      lists.show(draft, isAnotherPerson);
      // This panel gets the id and not the draft, so it needs no refresh while the user edits.
      if (isAnotherPerson) special.show(draft.personId);
      memo.show(draft, card.dataset);
      // Runs last, since the rows must already show the new person's dates before the empty ones
      // can be told. Doing it on other news too could change a row that the user has just cleared.
      if (isAnotherPerson) applyDefaultShowaToEmptyDateRows(grid);
    },
  };
}
