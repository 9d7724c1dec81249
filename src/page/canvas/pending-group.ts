import "./pending-group.css";
import { button } from "../base/dialog-parts";
import { openDialog } from "../base/dialogs";
import { levels } from "../base/levels";
import { createBox, write } from "../base/messages";
import { findCard } from "../document/cards";
import { setGroupedCards } from "../document/selection";
import { currentDocument, onDocumentChange } from "../document/store";
import { markCards } from "./card-elements";
import { scrollToCard } from "./show-card";

/**
 * The persons of the last additional load, who move as one block until the user releases them. The project knows nothing
 * of them, so they become ordinary cards with every load and undo.
 */
let pending: readonly string[] = [];

/** Lets go who is deleted, and everybody when another project comes. */
export function followPendingPersons(): void {
  onDocumentChange((_now, _before, why) => {
    // A deleted member leaves at once: the next new person may get the same ID.
    const left = why === "edit" ? pending.filter(isOnChart) : [];
    if (left.length < pending.length) setPending(left);
  });
}

/** Makes a block of persons who were just added; without any, an older block stays. */
export function setImportTemporaryGroup(personIds: readonly string[]): void {
  const added = personIds.filter(isOnChart);
  if (added.length === 0) return;
  setPending(added);
  setGroupedCards(added);
  scrollToCard(added[0]!, "center");
}

/** Turns the block into ordinary cards, none of them selected. Without a block it changes nothing and gives false. */
export function finalizePendingImport(): boolean {
  if (!hasPendingCards()) return false;
  setPending([]);
  setGroupedCards([]);
  return true;
}

export function hasPendingCards(): boolean {
  return pending.length > 0;
}

/** Whether this person's card belongs to the block. */
export function isPending(personId: string): boolean {
  return pending.includes(personId);
}

/** Selects the whole block when one of its cards is pressed. False for any other card. */
export function regroupPending(personId: string): boolean {
  if (!isPending(personId)) return false;
  setGroupedCards(pending, personId);
  return true;
}

const DOUBLE_PRESS_MS = 1000;
let lastRightPress = { personId: "", time: 0 };

/** The second right press on the same card asks whether the block is to be released. */
export function rightPressPending(personId: string, time: number): void {
  const { personId: lastId, time: lastTime } = lastRightPress;
  const isSecond = personId === lastId && time - lastTime <= DOUBLE_PRESS_MS;
  lastRightPress = isSecond ? { personId: "", time: 0 } : { personId, time };
  if (isSecond) void askForRelease();
}

function setPending(personIds: readonly string[]): void {
  pending = personIds;
  markCards("imported-card-pending", personIds);
}

function isOnChart(personId: string): boolean {
  return findCard(currentDocument(), personId) !== undefined;
}

async function askForRelease(): Promise<void> {
  question ??= createQuestion();
  const { backdrop, no, yes } = question;
  const dialog = openDialog<boolean>(backdrop, { level: levels.releaseQuestion, focus: yes });
  no.onclick = () => dialog.close(false);
  yes.onclick = () => dialog.close(true);
  write(question, "追加状態を解除しますか？", RELEASE_TEXT);
  if (await dialog.answer) finalizePendingImport();
  void window.windowBridge?.refocusMain?.();
}

const RELEASE_TEXT =
  "追加読込したカードの一括移動状態を解除します。\n解除すると、追加読込カードは通常カードとして扱われます。";

let question: ReturnType<typeof createQuestion> | undefined;

function createQuestion() {
  const no = button("いいえ");
  const yes = button("はい", { class: "btn primary" });
  const box = createBox("zkImportReleaseConfirm", no, yes);
  box.backdrop.classList.add("zk-import-release-backdrop");
  return { ...box, no, yes };
}
