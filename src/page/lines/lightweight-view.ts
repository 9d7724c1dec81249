/*
 * Shows on the page what the lightweight mode is doing, through its button, a banner and a lock
 * over the whole page. It decides nothing: the caller passes the mode and the cooldown anew at
 * each change. Banner and lock are built at first use and then kept, so later calls only change
 * their text and state. The lock has to be shown before its progress can be updated, and hidden
 * again by the caller.
 */
import "./lightweight.css";
import { type DialogHandle, openDialog } from "../base/dialogs";
import { byId, element } from "../base/elements";
import { levels } from "../base/levels";

/** From "on" it goes through "rebuilding" and "revealing" to "off", or through "preparing" for an output back to "on". */
export type LightweightMode = "off" | "on" | "preparing" | "rebuilding" | "revealing";

export function showMode(mode: LightweightMode, coolsDown: boolean): void {
  const isLeaving = mode === "rebuilding" || mode === "revealing";
  // Already gone in "revealing", while the button still counts the mode as active, because the
  // lines come back into view during that step.
  document.body.classList.toggle("zk-lightweight-active", mode !== "off" && mode !== "revealing");
  const button = byId("zkLightweightButton", HTMLButtonElement);
  button.disabled = coolsDown || isLeaving || mode === "preparing";
  button.classList.toggle("active", mode !== "off");
  button.ariaPressed = String(mode !== "off");
  button.ariaBusy = String(isLeaving);
  // The order matters: work in progress is named before the cooldown, and the cooldown before what
  // a click would do.
  if (isLeaving) button.title = "関係線を再現中です";
  else if (coolsDown) button.title = "切替処理を整えています";
  else if (mode !== "off") button.title = "軽量モードを解除して関係線を再現します";
  else button.title = "関係線を一時停止してカード操作を軽くします";
}

let banner: HTMLElement | undefined;

/** Stays until the next text; without a text it goes. */
export function showBanner(text: string, kind?: "is-success" | "is-error"): void {
  if (banner === undefined) {
    banner = element("div", { id: "zkLightweightBanner", role: "status", "aria-live": "polite" });
    document.body.append(banner);
  }
  // An empty text leaves the old words in the element and only takes the "visible" class away.
  if (text !== "") banner.textContent = text;
  // Written as a whole, so the kind of an earlier banner does not linger on the next one.
  banner.className = ["zk-lightweight-banner", text !== "" && "visible", kind].filter(Boolean).join(" ");
}

let lock: ReturnType<typeof createLock> | undefined;
let shown: DialogHandle<never> | undefined;

/** Keeps all input from the page and tells how far the work is. */
export function showLock(title: string, detail: string, percent: number): void {
  lock ??= createLock();
  lock.title.textContent = title;
  updateLock(detail, percent);
  // While the lock is open, another call changes only its texts and opens no second dialog.
  shown ??= openDialog(lock.backdrop, {
    level: levels.fullLock,
    escape: false,
    clickBeside: false,
    stays: true,
    focus: lock.box,
  });
}

export function updateLock(detail: string, percent: number): void {
  if (lock === undefined) return;
  lock.detail.textContent = detail;
  // The caller gives a share of 100, not of 1: one line of three arrives as 33.33 and becomes 33%.
  lock.bar.style.width = `${Math.round(percent)}%`;
}

export function hideLock(): void {
  shown?.close();
  // Forgetting the handle lets the next showLock open the dialog again; a second hideLock does
  // nothing.
  shown = undefined;
}

function createLock() {
  const title = element("h2", { class: "zk-relation-rebuild-title" });
  const detail = element("p", { class: "zk-relation-rebuild-detail" });
  const bar = element("div");
  // The tabindex of -1 lets the box take the focus from script without becoming a stop for the Tab
  // key.
  const box = element(
    "div",
    { class: "modal zk-relation-rebuild-status", role: "status", "aria-live": "polite", tabindex: -1 },
    title,
    detail,
    element("div", { class: "zk-relation-rebuild-progress" }, bar),
  );
  const backdrop = element(
    "div",
    { id: "zkRelationRebuildLock", class: "modal-backdrop zk-relation-rebuild-lock", "aria-hidden": "true" },
    box,
  );
  document.body.append(backdrop);
  return { backdrop, box, title, detail, bar };
}
