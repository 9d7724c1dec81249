/*
 * Ties the command `autoLayoutBtn` to `autoLayoutFamilyTree` once `installLayout` is called.
 */
import { command } from "../base/commands";
import { autoLayoutFamilyTree } from "./arrange";

/** The button 整列. */
export function installLayout(): void {
  command("autoLayoutBtn", autoLayoutFamilyTree);
}
