/*
 * Edits the one memo that belongs to no single case. The text in the area is compared with the
 * text last known to be stored, and the button and the note follow from that comparison. The area
 * can be used only after follow has delivered the memo for the first time.
 */
import { PERSON_INDEX_GLOBAL_MEMO_MAX } from "#shared/person-index";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showAlert } from "../base/messages";
import type { PersonIndex } from "./window";

/** メモ, which all cases share. */
export function createCommonMemo(index: PersonIndex) {
  const area = element("textarea", {
    rows: 3,
    maxlength: PERSON_INDEX_GLOBAL_MEMO_MAX,
    placeholder: "全案件に共通する覚え書きを入力できます。",
    "aria-labelledby": "personIndexGlobalMemoTitle",
    // Until the stored memo is known, a text typed here would take its place unseen.
    disabled: true,
  });
  const state = element("span", { class: "hint", role: "status" });
  const save = button("保存", { disabled: true });
  let stored = "";
  let isSaving = false;

  // A running save counts as unsaved whatever the area holds, since its outcome is not known yet.
  const isUnsaved = () => isSaving || area.value !== stored;
  const mark = (otherwise = "") => {
    save.disabled = isSaving || !isUnsaved();
    state.textContent = isSaving ? "保存しています…" : isUnsaved() ? "未保存の変更があります" : otherwise;
  };
  area.addEventListener("input", () => mark());
  save.addEventListener("click", async () => {
    const memo = area.value;
    isSaving = true;
    mark();
    const reply = await index.updateGlobalMemo({ memo });
    isSaving = false;
    if (reply.ok) {
      stored = reply.memo;
      // Text typed while the request ran is kept. If "A" was sent and the area now holds "AB", it
      // stays and is marked as unsaved.
      if (area.value === memo) area.value = stored;
    } else {
      void showAlert(reply.error || "メモを保存できませんでした。");
    }
    mark("保存しました");
  });

  return {
    element: element(
      "section",
      { class: "person-index-common-memo" },
      element("h3", { id: "personIndexGlobalMemoTitle" }, "メモ"),
      area,
      element("div", { class: "person-index-actions" }, state, save),
    ),
    isUnsaved,
    /** For a window that closes. */
    async saveNow(): Promise<void> {
      // During a running save this sends the memo again, because the area may hold newer text than
      // the request under way.
      if (isUnsaved()) await index.updateGlobalMemo({ memo: area.value });
    },
    /** Shows what is stored now, unless the user is writing. */
    follow(memo: string): void {
      // The check has to come before stored changes. With "A" in both and "B" arriving, the area
      // becomes "B"; the other way round, "A" would look like the user's own text and stay.
      if (!isUnsaved()) area.value = memo;
      stored = memo;
      area.disabled = false;
      mark();
    },
  };
}
