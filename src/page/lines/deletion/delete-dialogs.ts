/*
 * Asks the user which card and which of that person's relations is meant, and gives each answer as
 * a promise. The wait for a card shows a bar and listens on the whole document; its way out is
 * shared through `endPicking`, so that the Escape handler can end it too. The choice of a relation
 * uses one dialog, built at its first use and filled anew on each call. Both promises give
 * undefined for a cancel.
 */
import "./delete-dialogs.css";
import { button, createDialog } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { onDocumentChange } from "../../document/store";
import type { Person } from "../../persons/model";
import { NO_NAME } from "../../persons/rows";
import type { RelationChoice } from "./relation-choices";
import type { EndableRelation } from "./relation-of-line";

/** Set while a card is waited for. */
let endPicking: (() => void) | undefined;

/** Waits until the user clicks the card of a person. Everything else can be used meanwhile. */
export function pickPerson(): Promise<string | undefined> {
  return new Promise((resolve) => {
    const cancel = button("キャンセル");
    const bar = element(
      "div",
      { class: "zk-rel-delete-picker", role: "status" },
      "解除する関係を持つ人物カードを1枚選択してください。",
      cancel,
    );
    const listening = new AbortController();
    // Other changes, such as a card moved meanwhile, let the wait go on. The callback names `end`
    // before its declaration, so it must not reach that call before the next statement has run.
    const stopWatching = onDocumentChange((_now, _before, why) => why === "restore" && end());
    // Each way out comes through here, so listener, watcher, bar and `endPicking` go together.
    // Without an ID the promise gives undefined.
    const end = (personId?: string) => {
      listening.abort();
      stopWatching();
      bar.remove();
      endPicking = undefined;
      resolve(personId);
    };
    endPicking = end;
    // The arrow function keeps the mouse event from being passed on as `personId`.
    cancel.onclick = () => end();
    // The window hears the click after a drag first, and keeps it from being one.
    document.addEventListener(
      "click",
      (event) => {
        // A click may land on something inside the card. One outside any card passes on untouched.
        const card = (event.target as Element).closest<HTMLElement>("#mainCanvas .person");
        if (card === null) return;
        // In the capture phase this stops the click before it gets to the card's own listeners.
        event.preventDefault();
        event.stopPropagation();
        end(card.dataset.ledgerId);
      },
      { capture: true, signal: listening.signal },
    );
    document.body.append(bar);
  });
}

/** Escape ends the wait for a card, also while a field has the focus. */
export function handlePickerKey(event: KeyboardEvent): void {
  if (event.key !== "Escape" || endPicking === undefined) return;
  event.preventDefault();
  endPicking();
}

/** Lets the user choose one of a person's relations; undefined when he cancels. */
export async function chooseRelation(
  base: Person,
  choices: readonly RelationChoice[],
): Promise<EndableRelation | undefined> {
  dialog ??= createChoiceDialog();
  const { backdrop, person, list, cancel, choose } = dialog;
  person.textContent = `基準人物：${nameOf(base)}（${base.id}）`;
  const options = choices.map((choice, place) => {
    const input = element("input", { type: "radio", name: "zkRelationshipDeleteChoice", checked: place === 0 });
    return { input, relation: choice.relation, row: optionRow(input, choice) };
  });
  // The list outlives the call, so the rows and the scroll position of the last one have to go.
  list.replaceChildren(...options.map(({ row }) => row));
  list.scrollTop = 0;

  const { answer, close } = openDialog<EndableRelation>(backdrop, { level: levels.lineDelete, focus: choose });
  // Assigning `onclick` replaces the handlers of the last call, which hold its `close` and its
  // options.
  cancel.onclick = () => close();
  choose.onclick = () => close(options.find(({ input }) => input.checked)?.relation);
  return answer;
}

let dialog: ReturnType<typeof createChoiceDialog> | undefined;

function createChoiceDialog() {
  const person = element("p", { class: "hint" });
  const list = element("div", { class: "zk-rel-delete-list" });
  const cancel = button("キャンセル");
  const choose = button("選択", { class: "btn primary" });
  const title = element("h2", {}, "解除する関係を選択してください");
  const actions = element("div", { class: "button-row zk-rel-delete-actions" }, cancel, choose);
  const { backdrop, box } = createDialog("zkRelationshipDeleteChoiceOverlay", title, title, person, list, actions);
  backdrop.classList.add("zk-rel-delete-overlay");
  box.classList.add("zk-rel-delete-dialog", "brief");
  return { backdrop, person, list, cancel, choose };
}

function optionRow(input: HTMLInputElement, { label, other, isReciprocal }: RelationChoice): HTMLElement {
  const note = isReciprocal ? "" : "　片方向リンク・要整理";
  return element(
    "label",
    { class: "zk-rel-delete-option" },
    input,
    element(
      "span",
      {},
      element("strong", {}, `${label}　${nameOf(other)}`),
      element("small", {}, `${other.id}${note}`),
    ),
  );
}

function nameOf({ name }: Person): string {
  // An empty name counts as none too, which `??` would let through.
  return name || NO_NAME;
}
