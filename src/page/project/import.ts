/*
 * Adds the persons of a chosen file to the open chart. The text comes from the back end or from a
 * file input, and both roads end in `addPersonsFrom`, which parses it, has `importPersons` build
 * the new document and puts that into the store as one change. Unusable content is thrown and
 * reported by `attempt`; a refusal is an alert of its own and leaves the document alone.
 */
import { isRecord } from "#shared/fields";
import { command } from "../base/commands";
import { element } from "../base/elements";
import { showAlert } from "../base/messages";
import {
  hideLoadProcessingWindow,
  showLoadProcessingWindow,
  waitForLoadProcessingPaint,
} from "../base/progress-window";
import { futureCardSizes } from "../canvas/card-size";
import { setImportTemporaryGroup } from "../canvas/pending-group";
import { changeDocument, currentDocument } from "../document/store";
import { OPEN_JSON_BROWSER_FALLBACK, onFileChosen, openJsonTextSmart } from "./files";
import { importPersons } from "./import-persons";
import { parseLoadedStateFromText } from "./parse";
import { attempt, ifQueueIsFree, inQueue } from "./queue";

/**
 * Counted over all entries of the file's list, also those that are no cards.
 */
const MAX_CARDS = 10;

/** The button 追加読込, with the file chooser of a page without a back end. */
export function installImport(): void {
  const input = element("input", {
    type: "file",
    id: "importCardsInput",
    accept: ".zelkora,application/json,.json",
    hidden: true,
  });
  document.body.append(input);
  const attemptImport = (road: () => Promise<void>) => attempt("追加読込に失敗しました。", road, TITLE);
  // The click on the button has long been dealt with when a file is chosen, so the file is a job
  // of its own and takes its turn in the queue.
  onFileChosen(input, (file) => inQueue(() => attemptImport(async () => addPersonsFrom(await file.text()))));
  command("importCardsBtn", () =>
    ifQueueIsFree(() =>
      attemptImport(async () => {
        const file = await openJsonTextSmart({ forImport: true });
        if (file === OPEN_JSON_BROWSER_FALLBACK) input.click();
        else if (file !== null) await addPersonsFrom(file.text);
      }),
    ),
  );
}

async function addPersonsFrom(text: string): Promise<void> {
  const file = await parseLoadedStateFromText(text);
  if (!isRecord(file)) throw new Error("追加読込データの内容が正しくありません。");
  if (!Array.isArray(file.cards)) throw new Error("追加読込データの形式が正しくありません。");
  if (file.cards.length > MAX_CARDS) {
    // Not awaited, so the job ends while the alert is still open.
    void showAlert(
      `カード読込は1回につき${MAX_CARDS}枚までです。\n読込ファイルには${file.cards.length}枚のカードが含まれています。\n${MAX_CARDS}枚以下に分けて読み込んでください。`,
    );
    return;
  }
  showLoadProcessingWindow(
    "追加読込中です。",
    "現在のカードを残したまま、選択したファイルの人物カードを追加しています。",
  );
  // The merge below holds up the page until it is done; without this wait the window might never
  // be seen.
  await waitForLoadProcessingPaint();
  // The document is fetched only now, after the waits, so that the merge starts from its latest
  // state.
  const result = importPersons(file, currentDocument(), futureCardSizes);
  if (result.ok) {
    changeDocument(() => result.document);
    // After the change, because the group names persons who are in the document only from then on.
    setImportTemporaryGroup(result.personIds);
  }
  hideLoadProcessingWindow();
  await waitForLoadProcessingPaint();
  void (result.ok ? showAlert(DONE, { title: TITLE }) : showAlert(result.message));
}

const TITLE = "追加読込";
const DONE = [
  "追加読込が完了しました。",
  "追加読込したカードは一時的な追加状態になっています。",
  "追加読込したカードに限り、ドラッグでまとめて移動できます。",
  "配置が決まったら、追加読込したカードを右ダブルクリックしてください。",
  "「追加状態を解除しますか？」で「はい」を押すと、通常カードとして扱われます。",
].join("\n");
