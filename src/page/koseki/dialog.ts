/*
 * Holds the window 戸籍情報 with its two tabs and the way from a person's ID to the editor. The window
 * is built at the first opening and used again afterwards; its views are told to draw each time
 * their tab is shown. An ID pressed in either view comes back to `handleOpenPersonFromKosekiId`,
 * which decides whether the window closes, the user is asked first, or the editor reports a
 * missing card.
 */
import "./dialog.css";
import { button, createWindow } from "../base/dialog-parts";
import { type DialogHandle, openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { showConfirm } from "../base/messages";
import { findCard } from "../document/cards";
import { changeDocument, currentDocument } from "../document/store";
import { openCardEditorFromLedgerId } from "../editor/open-person";
import { editedPerson, hasUnsavedInput } from "../editor/session";
import { createRegisterView } from "./register-view";
import { withRequestsOf } from "./request-rows";
import { createRequestView } from "./request-view";

type Tab = "registers" | "requests";

let dialog: ReturnType<typeof createKosekiDialog> | undefined;
/**
 * The handle of the latest opening. It stays after closing and is replaced at the next one.
 */
let shown: DialogHandle<never> | undefined;

/** Opens 戸籍情報 on a tab. For a person it shows his request lines alone, and begins the first one. */
export function openKosekiDialog(tab: Tab, personId?: string): void {
  dialog ??= createKosekiDialog();
  // Comes before `showTab`, so that the view already finds the person's line when it draws.
  if (personId !== undefined) changeDocument((document) => withRequestsOf(document, personId));
  // `focus` gets the function and not its result, since at the first opening no tab is active
  // until `showTab` has run.
  shown = openDialog(dialog.backdrop, { focus: dialog.shownTab });
  dialog.showTab(tab, personId);
}

export function closeKosekiDialog(): void {
  shown?.close();
}

/**
 * Closes 戸籍情報 and opens the editor on a person. False when he has no card, and while the user is asked whether input
 * for another person may be thrown away.
 */
export function handleOpenPersonFromKosekiId(personId: string): boolean {
  const wanted = String(personId ?? "").trim();
  const hasCard = findCard(currentDocument(), wanted) !== undefined;
  // Checked before the question about unsaved input: he is in the editor already, so his draft
  // stays as it is and nothing would be lost.
  if (hasCard && editedPerson()?.id === wanted) {
    closeKosekiDialog();
    return true;
  }
  if (hasCard && hasUnsavedInput()) {
    // The answer comes later, so the caller hears false now, and `askAndOpen` does the closing and
    // opening after a yes.
    void askAndOpen(wanted);
    return false;
  }
  // Without a card the window stays open, and the call below still runs for the ID that was not
  // found.
  if (hasCard) closeKosekiDialog();
  return openCardEditorFromLedgerId(wanted);
}

async function askAndOpen(personId: string): Promise<void> {
  const question = "編集中の人物に保存していない入力があります。破棄して別の人物を開きますか？";
  // After a no, both the window and the draft are left untouched.
  if (!(await showConfirm(question))) return;
  closeKosekiDialog();
  openCardEditorFromLedgerId(personId);
}

function createKosekiDialog() {
  const title = element("h2", { id: "kosekiInfoTitle" }, "戸籍情報");
  const description = element(
    "span",
    { id: "kosekiInfoDescription", class: "hint" },
    "戸籍の情報と請求手続きを管理できます。",
  );
  const tabs = {
    registers: {
      button: button("戸籍情報一覧", { id: "btnKosekiInfoTab1", class: "koseki-tab", role: "tab" }),
      view: createRegisterView(handleOpenPersonFromKosekiId),
    },
    requests: {
      button: button("必要戸籍請求整理表", { id: "btnKosekiInfoTab2", class: "koseki-tab", role: "tab" }),
      view: createRequestView(handleOpenPersonFromKosekiId),
    },
  };
  const close = button("閉じる", { id: "btnKosekiInfoClose", class: "small-btn" });
  const tabList = element(
    "div",
    { class: "koseki-tabs", role: "tablist" },
    tabs.registers.button,
    tabs.requests.button,
  );
  const { backdrop, box, closeButton } = createWindow("kosekiInfoBackdrop", title, {
    head: [description],
    closeButton: button("閉じる", { id: "btnKosekiInfoCloseInline" }),
    body: [
      element("div", { class: "koseki-tab-row" }, tabList, close),
      tabs.registers.view.element,
      tabs.requests.view.element,
    ],
    moves: false,
  });
  box.id = "kosekiInfoModal";

  const showTab = (tab: Tab, personId?: string) => {
    // Runs over both tabs, so that exactly one view is visible and the class, `ariaSelected` and
    // `hidden` agree. `shownTab` relies on the class.
    for (const each of Object.values(tabs)) {
      const isShown = each === tabs[tab];
      each.view.element.hidden = !isShown;
      each.button.classList.toggle("active", isShown);
      each.button.ariaSelected = String(isShown);
    }
    description.hidden = tab !== "registers";
    if (tab === "registers") tabs.registers.view.show();
    else tabs.requests.view.show(personId);
  };
  tabs.registers.button.addEventListener("click", () => showTab("registers"));
  // A press on the tab passes no person, unlike the opening from the editor.
  tabs.requests.button.addEventListener("click", () => showTab("requests"));
  for (const each of [close, closeButton]) each.addEventListener("click", closeKosekiDialog);
  return { backdrop, showTab, shownTab: () => tabList.querySelector<HTMLElement>(".active") };
}
