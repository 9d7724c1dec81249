/*
 * Builds the small panel with which a request line that has no person gets one. A press on the
 * first button fills the list from the present cards and swaps that button for the choice; 設定 then
 * checks the line, the selection and the card, in this order, and asks before it changes the
 * document. Whatever goes wrong with the selection is told inside the panel.
 */
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { askYesNo } from "../base/yes-no";
import { personIdOf } from "../document/cards";
import { changeDocument, currentDocument } from "../document/store";
import type { Card } from "../document/types";
import { nameOf } from "../persons/person";
import { NO_NAME } from "../persons/rows";
import { presentCard, presentCards } from "./present-cards";
import { requestRowsOf, withRequestFields } from "./request-rows";

/** Lets the user say whose an older line without a person is. `attached` hears it; without an ID the line has changed meanwhile. */
export function createAttachPanel(lineId: string, attached: (personId: string) => void): HTMLElement {
  const select = element("select", { "aria-label": "関連付ける人物ID" });
  const notice = element("p", { class: "kreq-attach-notice", role: "alert", hidden: true });
  const [set, cancel] = [button("設定", { class: "small-btn" }), button("取消", { class: "small-btn" })];
  const choice = element("div", { class: "kreq-attach-choice", hidden: true }, select, set, cancel, notice);
  const begin = button("人物IDを設定", { class: "small-btn" });

  const open = (isOpen: boolean) => {
    choice.hidden = !isOpen;
    begin.hidden = isOpen;
    tell("");
  };
  // An empty text hides the notice and leaves the focus alone; any other text also brings the user
  // back to the list.
  const tell = (text: string) => {
    notice.textContent = text;
    notice.hidden = text === "";
    if (text !== "") select.focus({ preventScroll: true });
  };

  begin.addEventListener("click", () => {
    // Filled at each opening, so that cards added or renamed since the last one are offered as
    // they are now.
    select.replaceChildren(new Option("人物IDを選択してください", ""), ...personOptions());
    open(true);
    select.focus();
  });
  cancel.addEventListener("click", () => open(false));
  set.addEventListener("click", () => {
    tell("");
    const personId = select.value;
    const card = presentCard(personId);
    // The line is looked up anew by its ID. If it is gone, the lookup gives undefined, which
    // differs from "" just as a person's ID does, so both cases end here without a change.
    if (requestRowsOf(currentDocument()).find((row) => row.id === lineId)?.ledgerId !== "") {
      attached("");
    } else if (personId === "") {
      tell("関連付ける人物IDを選択してください。");
    } else if (card === undefined) {
      tell("選択した人物IDの人物カードを確認できません。整理表は変更していません。");
    } else {
      askYesNo(
        `この整理表を「${labelOf(card)}」に関連付けます。よろしいですか？`,
        () => {
          changeDocument((document) => withRequestFields(document, lineId, { ledgerId: personId, topHidden: false }));
          attached(personId);
        },
        () => setTimeout(() => select.focus()),
      );
    }
  });
  const warning = element("strong", { class: "kreq-warning" }, "ID未設定（要確認）");
  return element("div", { class: "kreq-attach" }, warning, begin, choice);
}

/**
 * Numbers inside IDs are compared by value: L2 comes before L10.
 */
const collator = new Intl.Collator("ja", { numeric: true });

function personOptions(): readonly HTMLOptionElement[] {
  const cards = presentCards().filter((card) => personIdOf(card) !== "");
  // Sorting in place is harmless to the result of `presentCards`, since `filter` has made a new
  // array.
  return cards
    .sort((a, b) => collator.compare(personIdOf(a), personIdOf(b)))
    .map((card) => {
      const birth = card.dataset.birth ? [`出生：${card.dataset.birth}`] : [];
      return new Option([labelOf(card), ...birth].join("\u3000"), personIdOf(card));
    });
}

function labelOf(card: Card): string {
  return `${personIdOf(card)}\u3000${nameOf(card.dataset) || NO_NAME}`;
}
