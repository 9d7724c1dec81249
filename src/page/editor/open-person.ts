import { showAlert } from "../base/messages";
import { scrollToCard } from "../canvas/show-card";
import { findCard } from "../document/cards";
import { currentDocument } from "../document/store";
import { hideEditorModal, openEditor } from "./session";

/** Selects a person's card, shows it and opens the editor on it, above all dialogs. False when he has no card, of which the user is told. */
export function openCardEditorFromLedgerId(personId: string): boolean {
  const wanted = String(personId ?? "").trim();
  if (wanted === "") return false;
  if (findCard(currentDocument(), wanted) === undefined) {
    void showAlert("対応する人物カードが見つかりませんでした。");
    return false;
  }
  // An editor that is open already may lie beneath other dialogs.
  hideEditorModal();
  openEditor(wanted);
  scrollToCard(wanted, "nearest");
  return true;
}
