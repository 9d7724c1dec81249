import { button } from "./dialog-parts";
import { openDialog } from "./dialogs";
import { levels } from "./levels";
import { createBox, write } from "./messages";

let box: ReturnType<typeof createQuestionBox> | undefined;

/** Asks a question above the open dialog. A click beside the box is a no; no key answers but on a button. */
export function askYesNo(message: string, onYes: () => void, onNo: () => void, title = ""): void {
  box ??= createQuestionBox();
  const { backdrop, yes, no } = box;
  const { answer, close } = openDialog<boolean>(backdrop, { level: levels.smallDialog, escape: false, focus: yes });
  yes.onclick = () => close(true);
  no.onclick = () => close(false);
  write(box, title || "この設定でいいですか？", message);
  void answer.then((isYes) => (isYes ? onYes() : onNo()));
}

function createQuestionBox() {
  const no = button("いいえ", { id: "parentConfirmNo" });
  const yes = button("はい", { id: "parentConfirmYes", class: "btn primary" });
  return { ...createBox("parentConfirm", no, yes), no, yes };
}
