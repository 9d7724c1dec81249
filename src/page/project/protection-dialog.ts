import type { Request } from "#shared/bridge";
import { button, createWindow } from "../base/dialog-parts";
import { type DialogOptions, openDialog } from "../base/dialogs";
import { levels } from "../base/levels";
import { showAlert } from "../base/messages";

interface ProtectionDialogParts {
  readonly id: string;
  readonly title: string;
  readonly subtitle: HTMLElement;
  readonly content: readonly HTMLElement[];
  /** The button that opens a folder of the protected store, and what the user reads when that fails. */
  readonly folder: Request<"protectionBridge.revealStorage"> & { readonly label: string; readonly failure: string };
  /** On the emphasised button at the foot. */
  readonly closeLabel: string;
  /** Whether Escape closes it. */
  readonly escape: boolean;
}

/** A window about the kept copies; it stays when the chart is replaced. Gives what opens it, which gives what closes it. */
export function createProtectionDialog(parts: ProtectionDialogParts): (focus?: DialogOptions["focus"]) => () => void {
  const closeAtFoot = button(parts.closeLabel, { class: "btn primary" });
  const openFolder = button(parts.folder.label);
  const { backdrop, closeButton } = createWindow(parts.id, parts.title, {
    subtitle: parts.subtitle,
    body: parts.content,
    foot: [openFolder, closeAtFoot],
    moves: false,
  });
  backdrop.classList.add("zk-protection-backdrop");

  const reveal = window.protectionBridge?.revealStorage;
  openFolder.disabled = reveal === undefined;
  openFolder.onclick = async () => {
    const reply = await reveal?.(parts.folder.kind);
    if (reply?.ok === false) await showAlert(`${parts.folder.failure}\n${reply.error}`);
  };
  return (focus) => {
    const { close } = openDialog(backdrop, { level: levels.dataProtection, stays: true, escape: parts.escape, focus });
    for (const each of [closeButton, closeAtFoot]) each.onclick = () => close();
    return close;
  };
}
