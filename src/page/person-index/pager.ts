import { button } from "../base/dialog-parts";
import { element } from "../base/elements";

/** The foot of a list that is fetched page by page: what is shown, and the buttons to the pages beside it. */
export function createPager(pageLength: number, nothing: string, ids: Partial<Record<PagerPart, string>> = {}) {
  const attributes = { id: ids.summary, class: "person-index-summary", role: "status" };
  const summary = element("span", attributes, nothing);
  const previous = button("← 前", { id: ids.previous });
  const next = button("次 →", { id: ids.next });
  return {
    elements: [summary, previous, next],
    previous,
    next,
    wait(): void {
      previous.disabled = true;
      next.disabled = true;
    },
    show(text: string, offset: number, total: number): void {
      summary.textContent = text;
      previous.disabled = offset === 0;
      next.disabled = offset + pageLength >= total;
    },
  };
}

type PagerPart = "summary" | "previous" | "next";
