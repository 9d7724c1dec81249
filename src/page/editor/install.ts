/*
 * Sets up the editor: a step for reading project files, the following of the edited person, and
 * the dialog.
 */
import { registerReadStep } from "../document/project-file";
import { withoutRepeatedRelations } from "../heirs/descent/special-relations";
import { installDialog } from "./dialog/dialog";
import { followEditedPerson } from "./session";

/** The person editor. */
export function installEditor(): void {
  registerReadStep(withoutRepeatedRelations);
  followEditedPerson();
  installDialog();
}
