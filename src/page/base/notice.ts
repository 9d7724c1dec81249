import "./notice.css";
import { element } from "./elements";

const SHOWN_MS = 2400;

let notice: HTMLElement | undefined;
let hiding = 0;

/** Tells of an end in passing: above everything, without focus or pointer. A later notice takes the place of this one. */
export function showLoadCompletedNotice(message?: string): void {
  notice ??= createNotice();
  const banner = notice;
  clearTimeout(hiding);
  banner.textContent = message || "読込が完了しました。";
  banner.classList.remove("open");
  banner.getBoundingClientRect(); // so that it fades in again
  banner.classList.add("open");
  hiding = window.setTimeout(() => banner.classList.remove("open"), SHOWN_MS);
}

function createNotice(): HTMLElement {
  const banner = element("div", { id: "zkLoadCompletedNotice", role: "status", "aria-live": "polite" });
  document.body.append(banner);
  return banner;
}
