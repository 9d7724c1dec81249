/*
 * Builds the input fields of the dialog, fills them from a stored relation and reads them back as
 * one RelationInput. The chosen type governs the rest: `follow` derives from it the parents on
 * offer, the labels, the end causes, the descendant questions and whether the 家附 part is visible.
 * It runs after each change of type or special parent, and twice while a relation is being shown.
 * The controls themselves hold the state, except for the descendants' answers, which their box
 * keeps.
 */
import { createDateRow, dateRowText, setDateRowParts } from "../../base/date-row";
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { currentDocument } from "../../document/store";
import { biologicalParentsOf, type SpecialRelation } from "../../heirs/descent/special-relations";
import { nameOf, TYPE_LABEL } from "../../heirs/old-law/special-relation-notes";
import type { Person } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { offer, options, readEnd, select, showEnd } from "./choices";
import { createDescendantBox } from "./descendant-box";
import { createHouseBornFields } from "./house-born-fields";
import type { RelationInput } from "./record";

const TYPES = options(TYPE_LABEL);
/**
 * The full list, as for a step relation; `follow` leaves one cause out for the other types.
 */
const END_CAUSES = options({
  divorce: "継親・嫡母の離婚",
  marriage_cancel: "婚姻の取消",
  leave_house: "実親死亡後の去家",
  adoption_dissolution: "養子である継子と配偶者（養親）の離縁",
  other: "その他",
});

/** What the two parents are called, and what stands in their empty lists. */
const PARENTS = {
  "": ["関係する親", "関係種別を先に選択", "つながりとなる実親", "関係種別を先に選択"],
  step: ["継親", "継親を選択", "つながりとなる実父・実母", "実父または実母を選択"],
  legitimate_mother: ["嫡母", "嫡母を選択", "認知した父", "認知した父を選択"],
} as const;

/** All fields of the dialog. The child is fixed. */
export function createFields() {
  // The name is only for reading. The hidden field beside it carries the id that `follow` and
  // `read` work with.
  const childName = element("input", { type: "text", id: "olsrChildName", readonly: true });
  const childId = element("input", { type: "hidden", id: "olsrChildId" });
  const type = select("olsrType");
  const specialParent = select("olsrSpecialParentId");
  const connectingParent = select("olsrConnectingParentId");
  const start = createDateRow({ id: "olsrStartDateRow" });
  const honseki = element("input", { type: "text", id: "olsrSameHouseHonseki", placeholder: "本籍地" });
  const head = element("input", { type: "text", id: "olsrSameHouseHead", placeholder: "戸主名" });
  const end = { date: createDateRow({ id: "olsrTerminationDateRow" }), cause: select("olsrTerminationCause") };
  const descendants = createDescendantBox();
  const houseBorn = createHouseBornFields();

  // Both labels start empty and get their words from `follow`, since they depend on the type.
  const specialParentField = requiredField("", specialParent, "olsrSpecialParentLabel");
  const connectingParentField = requiredField("", connectingParent, "olsrConnectingLabel");

  const chosenType = () => type.value as RelationInput["type"];
  /** What depends on the type. Choices that are still offered stay. */
  const follow = () => {
    // Taken from the document at each run, because the dialog outlives many document changes.
    const relations = relationsOf(currentDocument());
    const now = chosenType();
    const person = (id: string) => ({ value: id, label: `${nameOf(relations, id)}（${id}）` });
    const [parentName, chooseParent, connectingName, chooseConnecting] = PARENTS[now];
    const naturalParents = biologicalParentsOf(relations, childId.value);
    // A natural mother cannot be chosen as 嫡母, nor can anyone whose sex is not recorded as 女.
    const isLegitimateMother = ({ id, sex }: Person) => sex === "女" && !naturalParents.includes(id);
    const others = relations.persons.filter(({ id }) => id !== childId.value);
    // No type offers nobody, "step" offers everyone but the child, and "legitimate_mother" narrows
    // that by the test above.
    const offered = now === "" ? [] : others.filter((other) => now === "step" || isLegitimateMother(other));
    // Whatever the type, the connecting parent must be one of the child's natural parents.
    const connecting = now === "" ? [] : naturalParents.map(person);
    offer(specialParent, [{ value: "", label: chooseParent }, ...offered.map(({ id }) => person(id))]);
    offer(connectingParent, [{ value: "", label: chooseConnecting }, ...connecting]);
    // A cause that is no longer offered gives way to the first choice. With "adoption_dissolution"
    // chosen, a switch to "legitimate_mother" therefore leaves the empty one.
    offer(
      end.cause,
      END_CAUSES.filter(({ value }) => now === "step" || value !== "adoption_dissolution"),
    );
    specialParentField.rename(parentName);
    connectingParentField.rename(connectingName);
    // This has to come after the lists are offered: a special parent who dropped out is "" by now,
    // and the box then asks nothing.
    descendants.show({ type: now, childId: childId.value, specialParentId: specialParent.value });
    // Hiding does not clear these fields, and `read` returns their values for every type.
    houseBorn.element.hidden = now !== "step";
  };
  type.addEventListener("change", follow);
  // The questions name the special parent and need one to be chosen, so this list triggers the
  // same update.
  specialParent.addEventListener("change", follow);

  const wide = (content: HTMLElement) => {
    content.classList.add("wide");
    return content;
  };
  return {
    type,
    element: element(
      "div",
      { class: "form-grid" },
      field("子側人物（固定）", childName),
      childId,
      requiredField("関係種別", type).element,
      specialParentField.element,
      connectingParentField.element,
      wide(field("関係成立日（任意）", start)),
      field("同じ家を確認した本籍（任意）", honseki),
      field("同じ家を確認した戸主（任意）", head),
      element(
        "div",
        { id: "olsrTerminationFields", class: "wide form-grid" },
        field("関係終了日（終了した場合）", end.date),
        field("終了事由（終了した場合）", end.cause),
      ),
      wide(field("嫡母・継親から見た孫・曾孫への適用", descendants.element)),
      element("p", { class: "hint wide" }, "終了情報を入力しない場合は、昭和22年5月2日まで適用します。"),
      houseBorn.element,
    ),
    show(child: string, relation?: SpecialRelation): void {
      childId.value = child;
      childName.value = nameOf(relationsOf(currentDocument()), child);
      // The type goes first, because `follow` reads it from the control.
      offer(type, TYPES, relation?.type ?? "");
      setDateRowParts(start, relation?.startDate);
      // The house fields are taken from the raw stored record, where they may be missing or of
      // another type; the input gets text in any case.
      honseki.value = String(relation?.stored.sameHouseHonseki ?? "");
      head.value = String(relation?.stored.sameHouseHead ?? "");
      descendants.reset(relation?.grandchildren ?? []);
      houseBorn.show(relation?.iezuki);
      // Fills the lists for this type. A select takes only a value that it has an option for, so
      // the parents and the end cause can be set only after this.
      follow();
      specialParent.value = relation?.specialParentId ?? "";
      connectingParent.value = relation?.connectingParentId ?? "";
      showEnd(end, relation?.termination);
      // Setting a value from code fires no change event. This second run lets the descendant box
      // see the special parent set above; without it a stored relation would open with no
      // questions.
      follow();
    },
    // An empty choice is passed on as "". Whether the input will do is settled by objectionsTo
    // before the dialog stores it.
    read: (): RelationInput => ({
      type: chosenType(),
      childId: childId.value,
      specialParentId: specialParent.value,
      connectingParentId: connectingParent.value,
      startDate: dateRowText(start),
      sameHouseHonseki: honseki.value,
      sameHouseHead: head.value,
      end: readEnd(end),
      houseBorn: houseBorn.read(),
      grandchildren: descendants.read(),
    }),
  };
}

/**
 * Puts the 必須 mark beside a control and keeps hold of the label element, so that its text can
 * change later while the id and the control stay.
 */
function requiredField(label: string, control: HTMLElement, labelId?: string) {
  const row = field(label, control, element("span", { class: "required" }, "必須"));
  const text = row.querySelector("label")!;
  if (labelId !== undefined) text.id = labelId;
  return {
    element: row,
    rename(name: string): void {
      text.textContent = name;
    },
  };
}
