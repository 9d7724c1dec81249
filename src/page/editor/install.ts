import { installDialog } from "./dialog/dialog";
import { followEditedPerson } from "./session";

/** The person editor. */
export function installEditor(): void {
  followEditedPerson();
  installDialog();
}
