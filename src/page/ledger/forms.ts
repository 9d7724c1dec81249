import { element } from "../base/elements";
import { countShownForm, recordLedgerTime } from "./performance-status";

export type FormName = "form1" | "form2" | "form3" | "form4";

/** One of the ledger's forms. It is built anew when one of its inputs is another object than before. */
export interface LedgerForm {
  readonly inputs: () => readonly unknown[];
  readonly build: () => HTMLElement;
}

/** Shows one form at a time in `host`. One that is shown again comes back as it was left, unless its inputs changed. */
export function createFormHost(host: HTMLElement) {
  const built = new Map<LedgerForm, { inputs: readonly unknown[]; view: HTMLElement; scroll: readonly number[] }>();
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
      const scroll = built.get(form)?.scroll ?? [0, 0];
      countShownForm(isCurrent);
      const view = isCurrent ? known.view : form.build();
      built.set(form, { inputs, view, scroll });
      const focused = host.contains(document.activeElement) ? document.activeElement?.id : "";
      host.replaceChildren(view);
      if (focused) document.getElementById(focused)?.focus({ preventScroll: true });
      const [left = 0, top = 0] = scroll;
      host.scrollTo({ left, top, behavior: "instant" });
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
