import { openDialog } from "./dialogs";
import { element } from "./elements";
import { createBox, write } from "./messages";

let box: ReturnType<typeof createQuestionBox> | undefined;

/** Asks a question above the open dialog. A click beside the box is a no; no key answers but on a button. */
export function showParentSpouseConfirm(message: string, onYes: () => void, onNo: () => void, title = ""): void {
  box ??= createQuestionBox();
  const { backdrop, yes, no } = box;
  const { answer, close } = openDialog<boolean>(backdrop, { escape: false, focus: yes });
  yes.onclick = () => close(true);
  no.onclick = () => close(false);
  write(box, title || "この設定でいいですか？", message);
  void answer.then((isYes) => (isYes ? onYes() : onNo()));
}

function createQuestionBox() {
  const no = element("button", { type: "button", id: "parentConfirmNo", class: "btn" }, "いいえ");
  const yes = element("button", { type: "button", id: "parentConfirmYes", class: "btn primary" }, "はい");
  return { ...createBox("parentConfirm", no, yes), no, yes };
}
