/*
 * Builds three groups of old-law controls for the editor: marks, dated events and the receipt by
 * 家督相続. They write to the draft through `controls`, `changeFields` or `changeDraft`, and each
 * group's `show` sets its elements from a draft. What is visible therefore follows the draft's
 * fields, not the last click. The exception is the receive block, which the user may open and
 * close freely between settled states.
 */
import { applyDefaultShowaToEmptyDateRows } from "../../base/date-row";
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import { currentDocument } from "../../document/store";
import { relationsOf } from "../../persons/relations";
import { isAdoptive } from "../../persons/rows";
import type { Draft } from "../draft";
import { giverOptions, withReceiveType } from "../givers";
import { changeDraft, currentDraft } from "../session";
import { changeFields, type FieldControls } from "./field-controls";
import { noteToggle } from "./note-toggle";

/** Whether the person was 戸主, and whether the children of an adoptee represent him after 離縁. */
export function createOldLawMarks(controls: FieldControls) {
  const koshu = controls.flag("oldLawKoshu", "oldLawKoshuInput");
  const represents = controls.flag("oldLawDissolvedAdoptionRep", "oldLawDissolvedAdoptionRepInput");
  const label = element(
    "label",
    { id: "oldLawDissolvedAdoptionRepLabel", class: "check" },
    "（旧民法期の離縁した養子の子の代襲）適用する場合 →",
    represents,
  );
  const note = element(
    "p",
    { id: "oldLawDissolvedAdoptionRepNote", class: "field-note" },
    "縁組後に生まれた養子の子が、離縁後も養家に残った場合の設定です。旧民法では、その子と養親との親族関係は続くため、養親が死亡したときに養子を代襲します。養子とともに養家を去った子は代襲しません（旧民法第730条第3項）。昭和22年5月3日以後に開始した相続には適用されません。",
  );
  return {
    elements: [element("label", { class: "check" }, "（旧民法期における戸主の場合）→", koshu), label, note],
    show({ personId, fields }: Draft): void {
      const isApplied = fields.oldLawDissolvedAdoptionRep === "1";
      // The box is offered when a parent is adoptive. It also stays visible while it is ticked,
      // even if no such parent is stored any more, so that the tick can still be taken back.
      label.hidden = !isApplied && !relationsOf(currentDocument()).parentsOf(personId).some(isAdoptive);
      note.hidden = !isApplied;
    },
  };
}

/** 入夫婚姻, 隠居 and 入夫の離婚: a box for each, and the block with its date that the box opens. */
export function createOldLawEvents(controls: FieldControls) {
  const marriageNote = element(
    "p",
    { id: "nyufuMarriageNote" },
    "入夫婚姻は、夫が女戸主の家に入る旧民法期の婚姻です。原則として夫が戸主となり、女戸主の家督相続が開始します。夫が戸主にならず、妻が戸主を続けたときは「夫が戸主にならない場合」をチェックしてください。",
  );
  const keepsHead = controls.flag("nyufuMarriageKeepHouseHead", "nyufuMarriageKeepHouseHeadInput");
  const marriage = createEvent(
    controls,
    "nyufuMarriage",
    "入夫婚姻",
    element("label", { class: "check" }, keepsHead, "夫が戸主にならない場合"),
    noteToggle(marriageNote),
  );
  // Appended after the block is built, so that the note stands below the row with its toggle.
  marriage.block.append(marriageNote);
  const retirement = createEvent(controls, "retirement", "隠居");
  // Only stored data still has this one.
  const divorce = createEvent(controls, "nyufuDivorce", "入夫の離婚");
  // Only the box is hidden. The block still appears when the stored flag is "1", so the old date
  // can be seen and changed.
  divorce.mark.hidden = true;

  const events = [marriage, retirement, divorce];
  return {
    marks: events.map(({ mark }) => mark),
    blocks: events.map(({ block }) => block),
    show({ fields }: Draft): void {
      for (const { flag, block } of events) {
        const isShown = fields[flag] === "1";
        // Must run before `hidden` is set below, since it acts only on the step from hidden to
        // shown. A block that is already open is left alone at each further `show`.
        if (isShown && block.hidden) applyDefaultShowaToEmptyDateRows(block);
        block.hidden = !isShown;
      }
    },
  };
}

/**
 * Ties each date to the field that hides it; its keys are also the only dates `createEvent`
 * accepts.
 */
const HIDE = {
  nyufuMarriage: "hideNyufuMarriage",
  retirement: "hideRetirement",
  nyufuDivorce: "hideNyufuDivorce",
} as const;

function createEvent(controls: FieldControls, date: keyof typeof HIDE, name: string, ...more: readonly HTMLElement[]) {
  // `as const` keeps the literal type, such as "retirementEnabled", so that `fields[flag]` is
  // checked against the real field names.
  const flag = `${date}Enabled` as const;
  // Taking the tick away also empties the date, so no date is left behind a closed block: for
  // `retirement`, `retirementEnabled` goes off and `retirement` becomes "". Ticking changes no
  // other field.
  const box = controls.flag(flag, `${flag}Input`, (isTicked) => (isTicked ? {} : { [date]: "" }));
  const hide = controls.flag(HIDE[date], `${HIDE[date]}Input`);
  const block = field(
    `${name}年月日`,
    controls.date(date, `${date}DateRow`),
    element("label", { class: "check" }, hide, "非表示"),
    ...more,
  );
  block.id = `${date}DateWrap`;
  block.classList.add("wide");
  return { flag, mark: element("label", { class: "check" }, box, name), block };
}

/** Whether, and from whom, the person received by 家督相続. */
export function createReceiveSettings() {
  // The shared `name` makes the inputs one group, in which the browser lets at most one be
  // checked.
  const radio = (id: string, value: string) =>
    element("input", { type: "radio", id, name: "oldLawReceiveType", value });
  const katoku = radio("oldLawReceiveKatokuInput", "katoku");
  const isan = radio("oldLawReceiveIsanInput", "isan");
  const select = element("select", { id: "oldLawFromSelect" });
  const giverField = field("財産を渡す人", select);
  // A list without anybody says whom it needs, in more words than it has room for.
  const nobody = element("p", { class: "hint" });
  const missing = element(
    "p",
    { class: "hint" },
    "前の戸主が選択肢にない場合は、先にその人の編集画面で「旧民法期における戸主の場合」をチェックし、死亡・隠居・入夫婚姻のいずれかの年月日を入力して保存してください。入夫婚姻では、妻（女戸主）が前の戸主です。",
  );
  giverField.append(nobody, missing);
  giverField.id = "oldLawFromSelectRow";
  const chevron = element("span", { id: "oldLawReceiveSettingsChevron", "aria-hidden": "true" }, "▼");
  const details = element(
    "details",
    { id: "oldLawReceiveSettingsDetails", class: "subcard" },
    element("summary", { class: "subcard-head" }, "設定　旧民法（家督相続）による相続を受ける場合", chevron),
    element("label", { class: "check" }, katoku, "家督相続"),
    // Heirs of an estate are worked out; only stored data still names a giver for it.
    element("label", { class: "check", hidden: true }, isan, "遺産相続"),
    giverField,
  );
  details.addEventListener("toggle", () => {
    chevron.textContent = details.open ? "▲" : "▼";
  });

  // Lets a radio button be taken back. At a click the browser has already checked it, so only the
  // draft tells whether it was chosen before: "katoku" becomes "", and anything else, "isan"
  // included, becomes "katoku".
  const toggle = () => {
    changeDraft((draft) =>
      withReceiveType(currentDocument(), draft, draft.fields.oldLawReceiveType === "katoku" ? "" : "katoku"),
    );
    // Read after the draft has changed, because `show` sets `katoku.checked` from it; choosing
    // opens the block and taking back closes it.
    details.open = katoku.checked;
  };
  katoku.addEventListener("click", toggle);
  katoku.addEventListener("keydown", (event) => {
    // The browser has no key for taking back a choice.
    if (event.key !== " " || !katoku.checked) return;
    // Keeps the browser's own handling of the key from following the toggle, which could undo it
    // or scroll the page.
    event.preventDefault();
    toggle();
  });
  // Stores the name beside the id, so both must change together. The options are worked out anew
  // from the current draft, and a value that is not among them gets an empty name.
  select.addEventListener("input", () => {
    const givers = giverOptions(currentDocument(), currentDraft()!);
    const name = givers.find(({ value }) => value === select.value)?.name ?? "";
    changeFields({ oldLawFromLedgerId: select.value, oldLawFromName: name });
  });
  return {
    element: details,
    /** At the opening and after a save the block is open when it says something. */
    show(draft: Draft, isSettled: boolean): void {
      const { oldLawReceiveType, oldLawFromLedgerId } = draft.fields;
      katoku.checked = oldLawReceiveType === "katoku";
      isan.checked = oldLawReceiveType === "isan";
      giverField.hidden = !katoku.checked;
      const options = giverOptions(currentDocument(), draft);
      showOptions(select, options, oldLawFromLedgerId);
      select.title = select.selectedOptions[0]?.text ?? "";
      // A single option offers no choice: the select is disabled and hidden, and that option's
      // label appears as plain text in `nobody`. From two options on, the select is shown and
      // `nobody` is emptied.
      select.disabled = options.length < 2;
      select.hidden = select.disabled;
      nobody.textContent = select.disabled ? (options[0]?.label ?? "") : "";
      // While the user is typing, `isSettled` is false and the block stays as he left it.
      if (isSettled) details.open = oldLawReceiveType !== "";
    },
  };
}
