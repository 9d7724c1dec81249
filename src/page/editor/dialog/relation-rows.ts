/*
 * Builds the rows that name a spouse, a parent or a child of the person in the dialog. What the
 * user chooses goes into the draft through the functions of draft-changes, found by the row's key.
 * The way back is the `onShow` callbacks, which the row's `show` runs with the row as the draft
 * now has it. The controls are therefore written from the draft and are no second store of it.
 * Sexes of the related persons are looked up in the document, since a row does not carry them.
 */
import { button, field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { showOptions } from "../../base/select-options";
import { currentDocument } from "../../document/store";
import type { Sex } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { childStatusOf } from "../../persons/rows";
import { childStatusChoice, parentRelationChoice } from "../../persons/vocabulary";
import { chooseChildStatus, chooseMarriageStatus, chooseParentRelation, releasePerson } from "../draft-changes";
import { sameSexWarning } from "../refusals";
import { changeDraft, currentDraft } from "../session";
import { createAdoptionBlock, createRowTitle } from "./adoption-block";
import { askAfterChoice, changeAndAsk } from "./ask";
import { createSharingButton } from "./date-sharing";
import { createPersonSelect } from "./person-select";
import { createRowFields } from "./row-fields";
import type { RowView } from "./row-list";

export function createSpouseRow(key: string): RowView<"spouseEntries"> {
  const fields = createRowFields("spouseEntries", key);
  const person = createPersonSelect(fields);
  person.classList.add("js-spouse-select");
  const current = element("input", { type: "checkbox", class: "js-spouse-current" });
  const former = element("input", { type: "checkbox", class: "js-spouse-former" });
  // Both boxes come through here. "current" also turns every other marked marriage to "former", so
  // one click can change several rows.
  const choose = (status: "current" | "former") =>
    changeAndAsk({ list: "spouseEntries", key, what: "kind" }, (_, draft) => chooseMarriageStatus(draft, key, status));
  // Unticked, 現 is ticked again: one of the two always is.
  current.addEventListener("change", () => choose("current"));
  // At a change event `checked` is already the new state: ticking 前 gives "former", unticking it
  // gives "current".
  former.addEventListener("change", () => choose(former.checked ? "former" : "current"));
  fields.onShow(({ status, isUnmarked }) => {
    // An unmarked row may well have the status "current"; without the second test it would show 現
    // before anybody chose it.
    current.checked = status === "current" && !isUnmarked;
    former.checked = status === "former";
  });
  const release = button("解除", {
    class: "small-btn js-spouse-clear",
    title: "この配偶者との夫婦リンクを解除します",
  });
  // Register data stays in the row, and so does its key, so the list goes on using this same
  // element.
  release.addEventListener("click", () => changeDraft((draft) => releasePerson(draft, "spouseEntries", key)));

  const view = fields.view(
    element(
      "div",
      { class: "row-line spouse-line" },
      field("配偶者選択", person),
      field(
        "区分",
        element(
          "div",
          { class: "marriage-marks", role: "group" },
          element("label", { class: "check" }, current, "現"),
          element("label", { class: "check" }, former, "前"),
          release,
        ),
      ),
    ),
    createRowTitle("婚姻情報", createSharingButton(fields)),
    element(
      "div",
      { class: "row-line dates" },
      fields.date("marriageDate", "婚姻年月日", "marriageDateEnabled"),
      fields.date("divorceDate", "離婚年月日", "divorceDateEnabled"),
    ),
    fields.text("memo", "戸籍情報メモ"),
    fields.register("前", "prevHonseki", "prevHeadName"),
    fields.register("後1", "nextHonseki", "nextHeadName"),
    fields.register("後2", "next2Honseki", "next2HeadName"),
  );
  view.element.classList.add("spouse-repeat-row");
  // Change events bubble, so one listener serves each field of the row, and it runs after the
  // listeners on the field itself.
  view.element.addEventListener("change", () => {
    // A closing dialog takes the focus from a field, which then tells of its change too.
    const draft = currentDraft();
    const warning = draft === undefined ? "" : sameSexWarning(currentDocument(), draft);
    if (warning !== "") void showAlert(warning);
  });
  return view;
}

export function createParentRow(key: string): RowView<"parents"> {
  const fields = createRowFields("parents", key);
  const person = createPersonSelect(fields);
  const kind = element("select");
  // `kind.value` is read when the callback runs, not when the row is built. The choice may also
  // change the row of the other adoptive parent, to keep both adoptions of one kind.
  askAfterChoice(kind, { list: "parents", key, what: "kind" }, (document, draft) =>
    chooseParentRelation(document, draft, key, kind.value),
  );
  fields.onShow(({ personId, relation }) => {
    const sex = sexOf(personId);
    const { options, value } = parentRelationChoice(relation, sex);
    // Nobody said yet whether this is the father or the mother.
    showOptions(kind, options, relation === "" && sex === "不明" ? "" : value);
    // Without a person `choosePerson` leaves the relation empty, so there is no word to choose
    // yet.
    kind.disabled = personId === "";
  });
  return fields.view(
    element("div", { class: "row-line parent-line" }, field("親選択", person), field("親区分", kind)),
    createAdoptionBlock(
      fields,
      person,
      fields.register("前", "prevHonseki", "prevHeadName"),
      fields.register("後", "nextHonseki", "nextHeadName"),
    ),
  );
}

export function createChildRow(key: string): RowView<"children"> {
  const fields = createRowFields("children", key);
  const person = createPersonSelect(fields);
  const kind = element("select");
  askAfterChoice(kind, { list: "children", key, what: "kind" }, (_, draft) =>
    chooseChildStatus(draft, key, kind.value),
  );
  // The options depend on two sexes: the child's from the document, and the parent's from the
  // draft, so a sex just entered in the dialog counts at once. While the row names nobody, its
  // word is shown as it is, not fitted to a sex.
  fields.onShow((row, draft) => {
    const word = childStatusOf(row);
    const { options, value } = childStatusChoice(word, sexOf(row.personId) ?? "不明", draft.fields.sex as Sex);
    showOptions(kind, options, row.personId === "" ? word : value);
  });
  return fields.view(
    element(
      "div",
      { class: "row-line child-line" },
      field("子選択", person),
      field("続柄", element("output", { class: "fixed-relation" }, "子")),
      field("子区分", kind),
    ),
    createAdoptionBlock(fields, person),
  );
}

/** Undefined for nobody. */
function sexOf(personId: string): Sex | undefined {
  return relationsOf(currentDocument()).person(personId)?.sex;
}
