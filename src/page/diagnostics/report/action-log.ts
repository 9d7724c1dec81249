/** What the user did last. Nobody's input is in it, but the labels of buttons may name persons. */
export interface Action {
  readonly t: string;
  readonly kind: "click" | "input";
  /** The text that names the control. */
  readonly label: string;
  readonly detail: string;
}

const MAX_ACTION_LOG = 200;
const LONGEST_TEXT = 60;
const OWN = "[id^='__ft'], #__ftPanel *, #__ftBtnWrap *";

let actions: readonly Action[] = [];

export function actionLog(): readonly Action[] {
  return actions;
}

/** From now on clicks on controls and changes of fields are noted. */
export function startActionLogger(): void {
  const listen = (type: "click" | "change", note: (target: Element) => void) =>
    document.addEventListener(type, ({ target }) => target instanceof Element && note(target), true);

  listen("click", (target) => {
    const control = target.closest("button, [role='button'], .tab, a");
    if (control === null || control.matches(OWN)) return;
    const label = control.textContent.trim() || control.ariaLabel || control.getAttribute("title") || "";
    add("click", label, control.id && `#${control.id}`);
  });
  listen("change", (field) => {
    if (!field.matches("select, input, textarea") || field.matches(OWN)) return;
    const [name, memoKey] = ["name", "data-koseki-memo-key"].map((attribute) => field.getAttribute(attribute));
    const tag = field.tagName.toLowerCase();
    add("input", field.id || name || memoKey || field.classList[0] || tag, `${tag}(値は非記録)`);
  });
}

function add(kind: Action["kind"], label: string, detail: string): void {
  const action = {
    t: new Date().toISOString(),
    kind,
    label: label.slice(0, LONGEST_TEXT),
    detail: detail.slice(0, LONGEST_TEXT),
  };
  actions = [...actions, action].slice(-MAX_ACTION_LOG);
}
