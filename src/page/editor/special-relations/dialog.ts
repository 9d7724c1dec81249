import { createDateRow, dateRowText, setDateRowParts } from "../../base/date-row";
import { button, createWindow, field } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { showAppAlert, showAppConfirm } from "../../base/messages";
import { changeDocument, currentDocument } from "../../document/store";
import {
  biologicalParentsOf,
  collectRelations,
  type Decision,
  isSameRelation,
  type SpecialRelation,
  type Termination,
} from "../../heirs/descent/special-relations";
import { nameOf, TYPE_LABEL } from "../../heirs/old-law/special-relation-notes";
import { relationsOf } from "../../persons/relations";
import type { WordOption } from "../../persons/vocabulary";
import { showOptions } from "../dialog/show-fields";
import { withRelation, withRelationReplaced } from "./changes";
import { createDescendantBox } from "./descendant-box";
import { objectionsTo, type RelationInput, recordOf } from "./record";

let dialog: ReturnType<typeof createRelationDialog> | undefined;

/** Asks for a new relation of the child, or for changes of `relation`. Only its two buttons close the dialog. */
export function openSpecialRelation(childId: string, relation?: SpecialRelation): void {
  dialog ??= createRelationDialog();
  const { backdrop, title, closeButtons, save, fields } = dialog;
  title.textContent = `嫡母庶子・継親子関係（旧民法期）の${relation === undefined ? "設定" : "変更"}`;
  fields.show(childId, relation);
  const { close } = openDialog(backdrop, {
    level: levels.specialRelation,
    escape: false,
    clickBeside: false,
    focus: fields.type,
  });
  for (const each of closeButtons) each.onclick = () => close();
  save.onclick = async () => {
    if (await store(fields.read(), relation)) close();
  };
}

/** False when the input was refused, or the user did not agree. */
async function store(input: RelationInput, relation: SpecialRelation | undefined): Promise<boolean> {
  const relations = relationsOf(currentDocument());
  for (const objection of objectionsTo(relations, input, relation)) {
    if ("refusal" in objection) {
      void showAppAlert(objection.refusal);
      return false;
    }
    if (!(await showAppConfirm(objection.question))) return false;
  }
  // One that is gone by now is stored anew.
  const replaced = relation && collectRelations(relations).find((other) => isSameRelation(other, relation));
  const record = recordOf(input, replaced, new Date());
  changeDocument((document) =>
    replaced === undefined
      ? withRelation(document, input.childId, record)
      : withRelationReplaced(document, replaced, record),
  );
  return true;
}

function createRelationDialog() {
  const title = element("h2", { id: "olsrModalTitle" });
  const [closeAtHead, closeAtFoot] = ["olsrCloseTop", "olsrCloseBottom"].map((id) => button("閉じる", { id }));
  const save = button("保存", { id: "olsrSave", class: "btn primary" });
  const fields = createFields();
  const { backdrop } = createWindow("oldLawSpecialRelationModal", title, {
    closeButton: closeAtHead!,
    body: [fields.element],
    foot: [save, closeAtFoot!],
  });
  return { backdrop, title, closeButtons: [closeAtHead!, closeAtFoot!], save, fields };
}

const CHOOSE: WordOption = { value: "", label: "選択してください" };
const TYPES = options(TYPE_LABEL);
const END_CAUSES = options({
  divorce: "継親・嫡母の離婚",
  marriage_cancel: "婚姻の取消",
  leave_house: "実親死亡後の去家",
  adoption_dissolution: "養子である継子と配偶者（養親）の離縁",
  other: "その他",
});
const HEAD_ENTRY_CAUSES = options({
  marriage: "婚姻",
  nyufu: "入夫婚姻",
  adoption: "養子縁組",
  muko_adoption: "婿養子縁組",
});
const HOUSE_BORN_END_CAUSES = options({
  divorce: "離婚",
  marriage_cancel: "婚姻の取消",
  adoption_dissolution: "離縁",
  adoption_cancel: "縁組の取消",
  other: "その他",
});
const HOUSE_BORN_STATES = options({ pending: "要確認", apply: "該当する", exclude: "該当しない" }).slice(1);

/** What the two parents are called, and what stands in their empty lists. */
const PARENTS = {
  "": ["関係する親", "関係種別を先に選択", "つながりとなる実親", "関係種別を先に選択"],
  step: ["継親", "継親を選択", "つながりとなる実父・実母", "実父または実母を選択"],
  legitimate_mother: ["嫡母", "嫡母を選択", "認知した父", "認知した父を選択"],
} as const;

function createFields() {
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

  const specialParentField = requiredField("", specialParent, "olsrSpecialParentLabel");
  const connectingParentField = requiredField("", connectingParent, "olsrConnectingLabel");

  const chosenType = () => type.value as RelationInput["type"];
  /** What depends on the type. Choices that are still offered stay. */
  const follow = () => {
    const relations = relationsOf(currentDocument());
    const now = chosenType();
    const person = (id: string) => ({ value: id, label: `${nameOf(relations, id)}（${id}）` });
    const [parentName, chooseParent, connectingName, chooseConnecting] = PARENTS[now];
    const parents = relations.persons.filter(({ id, sex }) => id !== childId.value && (now === "step" || sex === "女"));
    const offered = now === "" ? [] : parents.map(({ id }) => person(id));
    const connecting = now === "" ? [] : biologicalParentsOf(relations, childId.value).map(person);
    offer(specialParent, [{ value: "", label: chooseParent }, ...offered]);
    offer(connectingParent, [{ value: "", label: chooseConnecting }, ...connecting]);
    offer(
      end.cause,
      END_CAUSES.filter(({ value }) => now === "step" || value !== "adoption_dissolution"),
    );
    specialParentField.rename(parentName);
    connectingParentField.rename(connectingName);
    descendants.show({ type: now, childId: childId.value, specialParentId: specialParent.value });
    houseBorn.element.hidden = now !== "step";
  };
  type.addEventListener("change", follow);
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
      offer(type, TYPES, relation?.type ?? "");
      setDateRowParts(start, relation?.startDate);
      honseki.value = String(relation?.stored.sameHouseHonseki ?? "");
      head.value = String(relation?.stored.sameHouseHead ?? "");
      descendants.reset(relation?.grandchildren ?? []);
      houseBorn.show(relation?.iezuki);
      follow();
      specialParent.value = relation?.specialParentId ?? "";
      connectingParent.value = relation?.connectingParentId ?? "";
      showEnd(end, relation?.termination);
      follow();
    },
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

function createHouseBornFields() {
  const state = select("olsrIezukiState");
  const cause = select("olsrIezukiCause");
  const end = { date: createDateRow({ id: "olsrIezukiEndDateRow" }), cause: select("olsrIezukiEndCause") };
  return {
    element: element(
      "div",
      { id: "olsrIezukiFields", class: "wide subcard form-grid" },
      element(
        "p",
        { class: "hint wide" },
        "一般的な継子の場合、昭和22年5月3日の応急措置法施行に伴い、原則として相続権がなくなりますが、家附の継子に該当する場合は、救済措置（民法附則第26条第１項）により、昭和23年1月1日の新民法施行後に発生した相続において、実子と同等の相続権が認められています。ただし、戸主であった者が応急措置法施行後に婚姻の取消し若しくは離婚、又は縁組の取消し若しくは離縁によって氏を改めた場合には、本条の適用がないことになります。",
      ),
      field("家附の継子に該当するか", state),
      field("戸主が他家から入った事由", cause),
      field("特則の終了日（戸主が氏を改めた日）", end.date),
      field("終了事由（民法附則26条3項）", end.cause),
      element("p", { class: "hint wide" }, "継子の適用を終了する場合は、終了日と終了事由の両方に入力してください。"),
    ),
    show(setting?: SpecialRelation["iezuki"]): void {
      offer(state, HOUSE_BORN_STATES, setting?.state ?? "pending");
      offer(cause, HEAD_ENTRY_CAUSES, setting?.headEntryCause ?? "");
      offer(end.cause, HOUSE_BORN_END_CAUSES);
      showEnd(end, setting?.termination);
    },
    read: (): RelationInput["houseBorn"] => ({
      state: state.value as Decision,
      headEntryCause: cause.value,
      end: readEnd(end),
    }),
  };
}

interface EndFields {
  readonly date: HTMLElement;
  readonly cause: HTMLSelectElement;
}

function showEnd({ date, cause }: EndFields, termination?: Termination): void {
  setDateRowParts(date, termination?.enabled ? termination.date : "");
  cause.value = termination?.enabled ? termination.cause : "";
}

function readEnd({ date, cause }: EndFields) {
  return { date: dateRowText(date), cause: cause.value };
}

function select(id: string): HTMLSelectElement {
  return element("select", { id });
}

/** Offers these, with `value` chosen or, when it is not among them, the first. */
function offer(list: HTMLSelectElement, choices: readonly WordOption[], value = list.value): void {
  const isOffered = choices.some((choice) => choice.value === value);
  showOptions(list, choices, isOffered ? value : choices[0]!.value);
}

function options(labels: Readonly<Record<string, string>>): readonly WordOption[] {
  return [CHOOSE, ...Object.entries(labels).map(([value, label]) => ({ value, label }))];
}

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
