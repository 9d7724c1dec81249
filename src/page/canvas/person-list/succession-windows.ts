import "./succession-windows.css";
import { button } from "../../base/dialog-parts";
import { dragByHead } from "../../base/drag-by-head";
import { element } from "../../base/elements";
import type { Place, Size } from "../../base/paper-geometry";
import { onSelectionChange, selection } from "../../document/selection";
import { onDocumentChange } from "../../document/store";
import type { NextSuccessionSummary } from "../inheritance-value";
import { selectCardByLedgerId } from "../show-card";
import { deathParts, nextSuccessionCount } from "./succession-texts";

/** What is left of a bulk calculation that stopped early. */
export interface SuccessionContinuation {
  readonly pendingCount: number;
  /** "busy": another calculation is running, so this one can be asked again. */
  readonly run: () => Promise<"done" | "nothing" | "busy">;
  readonly discard: () => void;
}

/**
 * Opens one more window 数次相続 情報, which stays as it is until it is closed. Without a hint there is nothing to say.
 * The continuation gets the two buttons that use or drop it; closing the window drops it too.
 */
export function showSuccessionFloatWindow(
  hint: string,
  summary?: NextSuccessionSummary,
  { continuation }: { readonly continuation?: SuccessionContinuation } = {},
): void {
  if (hint === "") return;
  const close = button("✕", { class: "close-mark sfw-close", title: "閉じる" });
  const head = element("div", { class: "sfw-head" }, element("span", {}, "数次相続 情報"), close);
  const body = element("div", { class: "sfw-body" }, element("p", {}, hint));
  const slot = freeSlot();
  const box = element("section", { class: "succession-float-win", "data-sfw-slot": slot }, head, body);
  const end = () => {
    continuation?.discard();
    box.remove();
  };
  close.onclick = end;
  opened += 1;
  if (summary && summary.count > 0) {
    body.append(...nextSuccessions(summary, `sfw-detail-${opened}`, () => putInside(box, box.getBoundingClientRect())));
  }
  if (continuation !== undefined) body.append(continuationButtons(continuation, box, end));

  document.body.append(box);
  putInside(box, successionWindowPosition(slot, pageSize()));
  dragByHead(box, head);
  markSelectedRows();
}

/** Marks the selected person in the windows, and removes them when another project comes. */
export function followSuccessionWindows(): void {
  onSelectionChange(markSelectedRows);
  onDocumentChange((_now, _before, why) => {
    if (why === "restore") hideSuccessionFloatWindow();
  });
}

/** Removes all windows. What is left of a calculation stays. */
export function hideSuccessionFloatWindow(): void {
  for (const box of openWindows()) box.remove();
  opened = 0;
}

/** Where the window of a slot opens: one beside the other, and each axis begins anew at its end. */
export function successionWindowPosition(slot: number, viewport: Size): Place {
  const width = Math.max(360, viewport.width);
  const height = Math.max(280, viewport.height);
  const along = (first: number, last: number) => first + ((slot * 30) % Math.max(1, last - first + 1));
  return {
    left: along(Math.min(300, Math.max(12, width - 356)), Math.max(12, width - 332)),
    top: along(Math.min(120, Math.max(12, height - 240)), Math.max(12, height - 190)),
  };
}

/** Opens a closed list of inheritances and closes an open one. The button says what it will do next. */
export function toggleDetail(toggle: HTMLElement, detail: HTMLElement, isOpen = detail.hidden === true): void {
  detail.hidden = !isOpen;
  toggle.textContent = isOpen ? "（内訳を隠す）" : "（内訳を表示）";
}

/** Since all windows were last removed. */
let opened = 0;

function nextSuccessions(summary: NextSuccessionSummary, id: string, resized: () => void): readonly HTMLElement[] {
  const rows = summary.items.map((item) => {
    const [order, name, death] = deathParts(`${summary.nextOrderBase}次`, item);
    const row = element(
      "button",
      {
        type: "button",
        class: "sfw-row",
        title: "クリックしてカードを選択",
        "data-person-ledger-id": item.ledgerId,
        "data-person-name": item.name,
      },
      order,
      element("span", {}, name),
      death,
    );
    row.onclick = () => selectCardByLedgerId(item.ledgerId);
    return row;
  });
  const detail = element("div", { id }, ...rows);
  const toggle = button("", { class: "small-btn" });
  toggle.onclick = () => {
    toggleDetail(toggle, detail);
    resized();
  };
  toggleDetail(toggle, detail, false);
  return [element("div", {}, `${nextSuccessionCount(summary)}。`, toggle), detail];
}

function continuationButtons(
  { pendingCount, run }: SuccessionContinuation,
  box: HTMLElement,
  end: () => void,
): HTMLElement {
  const finish = button("ここで終了", { "data-sfw-action": "finish" });
  const proceed = button(`続きから計算（${Math.max(1, pendingCount)}件）`, {
    class: "btn primary",
    "data-sfw-action": "continue",
  });
  const enable = (enabled: boolean) => {
    finish.disabled = !enabled;
    proceed.disabled = !enabled;
  };
  finish.onclick = end;
  proceed.onclick = async () => {
    enable(false);
    try {
      if ((await run()) !== "busy") box.remove();
    } catch (error) {
      console.error("数次相続の続き計算でエラーが発生しました。", error);
    }
    enable(true);
  };
  return element("div", { class: "button-row" }, finish, proceed);
}

function putInside(box: HTMLElement, { left, top }: Place): void {
  const page = pageSize();
  const inside = (at: number, size: number, room: number) => Math.max(8, Math.min(at, room - size - 8));
  box.style.left = `${inside(left, box.offsetWidth, page.width)}px`;
  box.style.top = `${inside(top, box.offsetHeight, page.height)}px`;
}

function pageSize(): Size {
  return { width: window.innerWidth, height: window.innerHeight };
}

function freeSlot(): number {
  const taken = new Set(openWindows().map((box) => Number(box.dataset.sfwSlot)));
  let slot = 0;
  while (taken.has(slot)) slot += 1;
  return slot;
}

function markSelectedRows(): void {
  const { focus } = selection();
  for (const row of document.querySelectorAll<HTMLElement>(".sfw-row")) {
    row.classList.toggle("sfw-selected", focus !== "" && row.dataset.personLedgerId === focus);
  }
}

function openWindows(): readonly HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(".succession-float-win")];
}
