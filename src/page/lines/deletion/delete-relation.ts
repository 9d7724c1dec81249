/*
 * Ends the relation behind the selected line, started by button or by the Delete key. Both lead to
 * one function that finds the relation, asks for consent and then changes the document. Where the
 * line doesn't tell the relation, the user picks a card and one of its relations instead.
 * `isDeleting` spans the whole course, waits included, so that only one runs at a time.
 */
import { isTypingTarget } from "../../base/elements";
import { showAlert, showConfirm } from "../../base/messages";
import { changeSelection, selection } from "../../document/selection";
import { changeDocument, currentDocument } from "../../document/store";
import { relationsOf } from "../../persons/relations";
import { isLightweightModeActive } from "../lightweight";
import { chooseRelation, pickPerson } from "./delete-dialogs";
import { withoutRelation } from "./end-relation";
import { relationChoices } from "./relation-choices";
import { type EndableRelation, relationOfLine } from "./relation-of-line";

/** Gives the buttons 線削除 their action. */
export function installRelationshipDelete(): void {
  for (const button of deleteButtons()) {
    button.addEventListener("click", () => void deleteSelectedRelationship());
    button.disabled = false;
  }
}

/** Delete ends the relation of the selected line. */
export function handleDeleteLineKey(event: KeyboardEvent): void {
  // In these cases the key is left to others, for instance to a text field that deletes a
  // character.
  if (event.key !== "Delete" || selection().line === "" || isTypingTarget(document.activeElement)) return;
  event.preventDefault();
  void deleteSelectedRelationship();
}

/**
 * 線削除: ends the relation for which the selected line stands, or one that the user chooses where the line stands for
 * several. True when a relation was ended; false also while an earlier call still waits for the user.
 */
export async function deleteSelectedRelationship(): Promise<boolean> {
  // Nothing is awaited between this check and setting the flag, so two quick calls cannot both get
  // through.
  if (isDeleting) return false;
  setDeleting(true);
  try {
    const relation = await relationToEnd();
    // Without a relation the question is not asked at all.
    if (relation === undefined || !(await showConfirm(CONSEQUENCES, { title: QUESTION }))) return false;
    return endRelation(relation);
  } finally {
    // Runs after a refusal or an error too; otherwise the buttons would stay disabled.
    setDeleting(false);
  }
}

const QUESTION = "選択された線を削除していいですか？";
const CONSEQUENCES = [
  "選択した関係線に関連する人物間の関係設定は解除されます。",
  "人物カード自体は削除されません。",
  "削除後は、人物カードから関係を改めて設定してください。",
  "実行しますか？",
].join("\n");

let isDeleting = false;

function setDeleting(isRunning: boolean): void {
  isDeleting = isRunning;
  for (const button of deleteButtons()) {
    button.disabled = isRunning;
    button.ariaBusy = String(isRunning);
  }
}

function deleteButtons(): NodeListOf<HTMLButtonElement> {
  return document.querySelectorAll('.palette-btn[data-action="relationship-delete"]');
}

async function relationToEnd(): Promise<EndableRelation | undefined> {
  const { line } = selection();
  if (isLightweightModeActive()) {
    // The alert isn't awaited, so the deletion is over and the buttons work again without waiting
    // for its answer.
    void showAlert("軽量モードを終了してから、線削除を実行してください。");
    return undefined;
  }
  if (line === "") {
    void showAlert("削除する関係線を1本選択してください。");
    return undefined;
  }
  // A line such as `bundle:A+B:trunk` stands for several relations and leads to the card; a
  // marriage line gives its relation directly.
  return relationOfLine(relationsOf(currentDocument()), line) ?? relationFromCard();
}

async function relationFromCard(): Promise<EndableRelation | undefined> {
  const wantsToPick = await showConfirm(
    "この線から解除する人物関係を特定できませんでした。\n解除する関係を人物カードから指定しますか？",
    { title: "解除する関係を特定できませんでした" },
  );
  const personId = wantsToPick ? await pickPerson() : undefined;
  if (personId === undefined) return undefined;
  // Read only after the pick, since the document may have changed during the wait.
  const relations = relationsOf(currentDocument());
  const person = relations.person(personId);
  const choices = relationChoices(relations, personId);
  if (person === undefined || choices.length === 0) {
    void showAlert("選択した人物カードに、解除できる人物関係がありません。");
    return undefined;
  }
  return chooseRelation(person, choices);
}

function endRelation(relation: EndableRelation): boolean {
  try {
    changeDocument((project) => withoutRelation(project, relation));
  } catch (error) {
    console.error("[線削除] 処理失敗:", error);
    void showAlert("線の削除処理を完了できませんでした。\n変更前の状態に戻しました。");
    return false;
  }
  // Reached only after success. The line is gone, and with none selected a further Delete does
  // nothing here.
  changeSelection((now) => ({ ...now, line: "" }));
  void showAlert("関係設定を解除しました。\n人物カードから関係を改めて設定してください。");
  return true;
}
