import { button, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showOptions } from "../base/select-options";
import { pickGroup } from "./group-picker";
import { progressOptions } from "./progress-words";
import type { Group } from "./texts";
import type { PersonIndex } from "./window";
import { createYearField } from "./year-field";

export interface CaseFields extends Group {
  readonly progress: string;
}

const NOTHING: CaseFields = { fiscalYear: "", groupName: "", progress: "" };

/**
 * 年度, グループ名 and 進捗 of a registration. Closed, they leave alone what is stored; open and empty, they clear it. They
 * follow the case ID until the user touches them.
 */
export function createGroupFields(index: PersonIndex) {
  const open = button("グループに登録する", { id: "personIndexGroupToggle" });
  const pick = button("既存のグループに登録する", { id: "personIndexGroupPick" });
  const pickAgain = button("既存のグループから選ぶ", { id: "personIndexGroupPickOpen" });
  const fiscalYear = createYearField("personIndexFiscalYear");
  const groupName = element("input", { id: "personIndexGroupName", maxlength: 20, placeholder: "相続登記" });
  const progress = element("select", { id: "personIndexProgress" });

  const closed = element("div", { id: "personIndexGroupToggleWrap", class: "button-row" }, open, pick);
  const opened = [
    element(
      "div",
      { id: "personIndexGroupFields", class: "person-index-fields" },
      field("年度", fiscalYear),
      field("グループ名", groupName),
    ),
    element("div", { id: "personIndexProgressWrap" }, field("進捗", progress)),
    element("div", { id: "personIndexGroupPickWrap", class: "button-row" }, pickAgain),
  ];

  let isOpen = false;
  let isTouched = false;
  /** The case whose stored values were looked at last. */
  let followedId = "";
  const show = (nowOpen: boolean) => {
    isOpen = nowOpen;
    closed.hidden = nowOpen;
    for (const part of opened) part.hidden = !nowOpen;
  };
  const write = (values: CaseFields) => {
    fiscalYear.value = values.fiscalYear;
    groupName.value = values.groupName;
    showOptions(progress, progressOptions(values.progress), values.progress);
  };
  const touch = () => {
    isTouched = true;
    show(true);
  };
  write(NOTHING);
  show(false);

  for (const part of opened) part.addEventListener("input", touch);
  open.addEventListener("click", () => {
    touch();
    fiscalYear.focus();
  });
  for (const each of [pick, pickAgain]) {
    each.addEventListener("click", async () => {
      const group = await pickGroup(index);
      if (group === undefined) return;
      touch();
      write({ ...group, progress: progress.value });
    });
  }

  return {
    element: element("div", { class: "person-index-group" }, closed, ...opened),
    fiscalYear,
    isTouched: () => isTouched,
    /** Undefined while the fields are closed. */
    read: (): CaseFields | undefined =>
      isOpen
        ? { fiscalYear: fiscalYear.value.trim(), groupName: groupName.value.trim(), progress: progress.value }
        : undefined,
    /** Shows what is stored of a case, as long as the user has not touched the fields. */
    follow(caseId: string, stored: CaseFields = NOTHING): void {
      if (isTouched) return;
      followedId = caseId;
      write(stored);
      show([stored.fiscalYear, stored.groupName, stored.progress].some((text) => text !== ""));
    },
    /** Whether what the user entered was meant for another case ID. */
    isFromBefore: (caseId: string) => isTouched && caseId !== followedId,
  };
}
