/*
 * Connects 戸籍情報 to the project file and to its two buttons; it has to run before a file with
 * request lines is read or written.
 */
import { command } from "../base/commands";
import { finalizePendingImport } from "../canvas/pending-group";
import { findCard } from "../document/cards";
import { registerSection } from "../document/project-file";
import { editedPerson } from "../editor/session";
import { openKosekiDialog } from "./dialog";
import { readRequestRows, withPersonValues } from "./request-rows";

export function installKoseki(): void {
  registerSection("kosekiRequestRows", {
    read: readRequestRows,
    // The person's values are taken from his card in the document being written, not from a draft
    // in the editor.
    write: (rows, document) => withPersonValues(rows, (personId) => findCard(document, personId)),
  });
  command("exportListBtn", () => {
    finalizePendingImport();
    openKosekiDialog("registers");
  });
  command("btnOpenKreqFromEditor", () => openKosekiDialog("requests", editedPerson()?.id));
}
