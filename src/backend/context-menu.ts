/*
 * Chooses the entries from what was clicked: a field gets the full set with unusable commands
 * disabled, other places get a menu only when text is selected.
 */
import type { ContextClick, MenuEntry } from "./platform/platform";

/** The menu for a right click on the page; empty for none. */
export function contextMenu(click: ContextClick): readonly MenuEntry[] {
  // A selection of white space alone counts as none.
  const hasSelection = click.selection.trim() !== "";
  if (click.editable) {
    return [
      { label: "切り取り", command: "cut", enabled: hasSelection && click.canCut },
      { label: "コピー", command: "copy", enabled: hasSelection && click.canCopy },
      { label: "貼り付け", command: "paste", enabled: click.canPaste },
      "separator",
      SELECT_ALL,
    ];
  }
  return hasSelection ? [{ label: "コピー", command: "copy", enabled: true }, "separator", SELECT_ALL] : [];
}

const SELECT_ALL: MenuEntry = { label: "すべて選択", command: "selectAll", enabled: true };
