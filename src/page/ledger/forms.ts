import { element } from "../base/elements";
import { countShownForm, recordLedgerTime } from "./performance-status";

export type FormName = "form1" | "form2" | "form3" | "form4";

/** One of the ledger's forms. It is built anew when one of its inputs is another object than before. */
export interface LedgerForm {
  readonly inputs: () => readonly unknown[];
  readonly build: () => HTMLElement;
  /** The page of its table. Another one begins at its top. */
  readonly page?: () => number;
}

interface Built {
  readonly inputs: readonly unknown[];
  readonly view: HTMLElement;
  readonly page: number | undefined;
  /** From the left, and from the top. */
  scroll: readonly number[];
}

/** Shows one form at a time in `host`. One that is shown again comes back as it was left, unless its inputs changed. */
export function createFormHost(host: HTMLElement) {
  const built = new Map<LedgerForm, Built>();
  let shown: LedgerForm | undefined;

  const keepScroll = () => {
    const left = shown && built.get(shown);
    if (left) left.scroll = [host.scrollLeft, host.scrollTop];
  };
  return {
    /** Puts the form into the page, or brings the shown one up to date. Gives whether anything in the page changed. */
    show(form: LedgerForm): boolean {
      const start = performance.now();
      const inputs = form.inputs();
      const known = built.get(form);
      const isCurrent = known !== undefined && inputs.every((input, place) => Object.is(input, known.inputs[place]));
      if (isCurrent && form === shown) return false;
      keepScroll();
      countShownForm(isCurrent);
      const view = isCurrent ? known.view : form.build();
      const page = form.page?.();
      const [left = 0, top = 0] = known?.scroll ?? [];
      const scroll = [left, page === known?.page ? top : 0];
      built.set(form, { inputs, view, page, scroll });
      const focused = host.contains(document.activeElement) ? document.activeElement?.id : "";
      host.replaceChildren(view);
      if (focused) document.getElementById(focused)?.focus({ preventScroll: true });
      host.scrollTo({ left: scroll[0], top: scroll[1], behavior: "instant" });
      shown = form;
      if (isCurrent) recordLedgerTime("view-cache-restore", performance.now() - start);
      return true;
    },
    /** Everything is built anew when it is shown next. */
    forget(): void {
      built.clear();
      shown = undefined;
      host.replaceChildren(element("div"));
    },
  };
}
