/*
 * Derives whether the dates of a relation row are shared with the partner's card, and makes the
 * button that shows and switches this. dateSharingOf compares the row from the draft with the
 * partner's stored entry in the document. The button repeats that at each show and keeps the
 * result for the next click. A click changes the draft and leaves the document alone.
 */
import { element } from "../../base/elements";
import { parseJapaneseDateText } from "../../base/era-dates";
import { showConfirm } from "../../base/messages";
import { currentDocument } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import { relationsOf } from "../../persons/relations";
import { changeRow } from "../draft-changes";
import type { DraftRows, PersonList } from "../draft-rows";
import { changeDraft } from "../session";
import type { PersonRowFields } from "./row-fields";

/** "nobody": there is no card to share with. "mismatch": both cards have a date, and not the same. */
export type DateSharing = "nobody" | "mismatch" | "on" | "off";

/**
 * Names, for each list, the partner's list that holds the counterpart and the two dates to
 * compare. Spouses mirror each other in the same list, parents and children in each other's.
 */
const SHARED = {
  spouseEntries: { otherList: "spouseEntries", dates: ["marriageDate", "divorceDate"] },
  parents: { otherList: "children", dates: ["adoptionDate", "dissolutionDate"] },
  children: { otherList: "parents", dates: ["adoptionDate", "dissolutionDate"] },
} as const;

/** Whether the dates that the dialog shows in a row go to the other person's card with the next save. */
export function dateSharingOf(
  document: ProjectDocument,
  selfId: string,
  list: PersonList,
  row: DraftRows[PersonList],
): DateSharing {
  // A row that names the person himself has no partner, just like one whose person is not found.
  const partner = row.personId === selfId ? undefined : relationsOf(document).person(row.personId);
  if (partner === undefined) return "nobody";
  const { otherList, dates } = SHARED[list];
  // The partner may have no entry for this person. textsOf then gives an empty object, so that
  // looking up a date in it does not throw.
  const [own, other] = [row, partner[otherList].find(({ personId }) => personId === selfId)].map(textsOf);
  // A date takes part only if both sides normalise to something. 昭和50年1月1日 against 昭和50年2月1日
  // differs, but a date against an empty one does not.
  const isDifferent = dates.some((date) => {
    const [here, there] = [own![date], other![date]].map((text) => parseJapaneseDateText(text).normalized);
    return here !== "" && there !== "" && here !== there;
  });
  // The mismatch comes before the switch, so it is reported even while sharing is off.
  if (isDifferent) return "mismatch";
  return row.dateSyncEnabled ? "on" : "off";
}

const OFF = { icon: "🔓", label: "選択中の相手と日付共有OFF", look: "off" };
const LOOKS = {
  nobody: { ...OFF, hint: "相手を選択すると日付共有を設定できます。" },
  mismatch: {
    icon: "⚠",
    label: "一致しない",
    look: "mismatch",
    hint: "相手方の日付と一致していません。クリックすると共有ON/OFFを設定できます。",
  },
  on: {
    icon: "🔗",
    label: "選択中の相手と日付共有ON",
    look: "on",
    hint: "保存時に、選択中の相手にも日付を反映します。クリックで共有OFFにします。",
  },
  off: { ...OFF, hint: "保存時に、選択中の相手の日付は変更しません。クリックで共有ONにします。" },
};

/** The button that shows and switches the sharing of a row's dates. */
export function createSharingButton({ list, key, onShow }: PersonRowFields): HTMLButtonElement {
  const button = element("button", { type: "button" });
  // Both are needed between show and click: "mismatch" alone does not tell whether the switch is
  // on.
  let sharing: DateSharing = "nobody";
  let isOn = true;
  onShow((row, draft) => {
    sharing = dateSharingOf(currentDocument(), draft.personId, list, row);
    isOn = row.dateSyncEnabled;
    const { icon, label, look, hint } = LOOKS[sharing];
    button.className = `js-integrated-dsync-btn dsync-link-btn dsync-link-btn--${look}`;
    button.textContent = `${icon} ${label}`;
    button.ariaLabel = label;
    button.title = hint;
    button.disabled = sharing === "nobody";
  });
  button.addEventListener("click", async () => {
    // Only switching on with differing dates needs the question. Switching off writes false here,
    // which also takes back an earlier confirmation.
    const isSharingConfirmed = !isOn && sharing === "mismatch";
    if (isSharingConfirmed && !(await showConfirm(SHARE_ANYWAY))) return;
    changeDraft((draft) => changeRow(draft, list, key, { dateSyncEnabled: !isOn, isSharingConfirmed }));
  });
  return button;
}

const SHARE_ANYWAY =
  "相手方の日付と一致していません。\n共有ONにすると、保存時に本人側の手入力日付を相手方へ反映します。\n\n共有ONにしますか？";

function textsOf(row: object | undefined): Readonly<Record<string, string>> {
  return { ...row };
}
