/*
 * Draws an edit menu inside the page in answer to a right click. The click is described to the
 * program behind the page, which returns the entries; a chosen entry goes back as an edit command.
 * One menu is open at a time, and while it is open its listeners on the window get keys and mouse
 * events ahead of the page's elements. Closing removes the menu and its listeners together.
 */
import type { ContextClick, MenuEntry } from "./platform";

/**
 * Shows the edit menu where the page leaves a right click alone. It never takes the focus from the field that it edits.
 * Runs in the page and uses nothing from outside itself.
 */
export function showContextMenus(): void {
  // Closes the menu opened last. It does nothing before the first one, and calling it for a menu
  // that is already gone is harmless.
  let close = () => {};

  window.addEventListener("contextmenu", async (event) => {
    if (event.defaultPrevented) return;
    // Must come before the await: once the event has been dispatched, the browser's own menu can
    // no longer be held back, and composedPath, which describe reads, is empty.
    event.preventDefault();
    const entries = (await zelkoraDesktop({ kind: "contextMenu", click: describe(event) })) as readonly MenuEntry[];
    // Called after the wait, so that a menu opened by another click in the meantime is closed too.
    close();
    if (entries.length > 0) close = open(entries, event.clientX, event.clientY);
  });

  const describe = (event: MouseEvent): ContextClick => {
    // The innermost element, also inside an open shadow tree, where the event's target as seen
    // from the window would be only the host.
    const target = event.composedPath()[0];
    const field = target instanceof Element ? target.closest("input, textarea, [contenteditable]") : null;
    const isText = field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && hasText(field));
    const editable = isText
      ? !field.readOnly && !field.disabled
      : field instanceof HTMLElement && field.isContentEditable;
    // A password can be pasted into but neither cut nor copied.
    const isSecret = field instanceof HTMLInputElement && field.type === "password";
    const selection = String(window.getSelection());
    return { editable, selection, canCut: editable && !isSecret, canCopy: !isSecret, canPaste: editable };
  };
  const hasText = (input: HTMLInputElement) =>
    !["button", "checkbox", "color", "file", "image", "radio", "range", "reset", "submit"].includes(input.type);

  const open = (entries: readonly MenuEntry[], x: number, y: number) => {
    const host = document.createElement("div");
    // The browser does not close a manual popover on a press elsewhere, so the listeners below
    // have to.
    host.popover = "manual";
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(`
      :host { position: fixed; inset: auto; margin: 0; padding: 4px; min-width: 168px; box-sizing: border-box;
        border: 1px solid var(--line, #dbe1e9); border-radius: 6px; background: var(--surface, #fff);
        box-shadow: 0 2px 6px rgb(25 35 50 / 12%), 0 8px 24px rgb(25 35 50 / 18%); user-select: none; }
      [role=menuitem] { padding: 5px 14px; border-radius: 4px; cursor: default;
        color: var(--ink, #1f2937); font: 13px / 1.6 var(--font, sans-serif); }
      [aria-disabled=true] { color: var(--ink-soft, #56616f); opacity: 0.55; }
      .current { background: var(--accent-soft, #e8eff9); }
      hr { margin: 4px 8px; border: 0; border-top: 1px solid var(--line, #dbe1e9); }`);
    const root = host.attachShadow({ mode: "closed" });
    root.adoptedStyleSheets = [sheet];
    const items = entries.map((entry) => {
      if (entry === "separator") return document.createElement("hr");
      const item = document.createElement("div");
      item.role = "menuitem";
      item.textContent = entry.label;
      item.ariaDisabled = String(!entry.enabled);
      item.dataset.command = entry.command;
      // A disabled entry is not in usable, so its index is -1 and entering it just clears the
      // mark.
      item.onpointerenter = () => mark(usable.indexOf(item));
      return item;
    });
    root.append(...items);

    const usable = items.filter((item) => item.ariaDisabled === "false");
    let current = -1;
    // Takes any index; one without an entry marks nothing. With three usable entries, arrow down
    // goes from -1 to 0 and from 2 back to 0, and arrow up goes from -1 or 0 to 2.
    const mark = (index: number) => {
      usable[current]?.classList.remove("current");
      current = index;
      usable[current]?.classList.add("current");
    };
    const choose = () => {
      const command = usable[current]?.dataset.command;
      // Nothing is marked, as after a click on a separator, so the menu stays open.
      if (command === undefined) return;
      end();
      void zelkoraDesktop({ kind: "edit", command });
    };
    const onKey = (event: KeyboardEvent) => {
      // Every key is kept from the page while the menu is open, so typing does not change the
      // field behind it.
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.key === "Escape" || event.key === "Tab") end();
      else if (event.key === "Enter" || event.key === " ") choose();
      else if (event.key === "ArrowDown") mark((current + 1) % usable.length);
      else if (event.key === "ArrowUp") mark(current > 0 ? current - 1 : usable.length - 1);
    };
    // The page hears nothing of the mouse on the menu; beside it a press closes the menu and reaches the page.
    const onMouse = (event: Event) => {
      // The shadow tree is closed, so events from any entry arrive here with the host as their
      // target.
      if (event.target !== host) {
        if (event.type === "pointerdown") end();
        return;
      }
      // Stopping the default of mousedown is what leaves the focus in the edited field. A right
      // click on the menu ends here too and opens no second menu.
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.type === "click") choose();
    };
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    const end = () => {
      listening.abort();
      host.remove();
    };
    window.addEventListener("keydown", onKey, options);
    for (const type of ["pointerdown", "mousedown", "pointerup", "mouseup", "click", "contextmenu"]) {
      window.addEventListener(type, onMouse, options);
    }
    // Since these are captured, a field in the page that loses the focus closes the menu as well,
    // not just the window.
    for (const type of ["blur", "resize", "wheel"]) window.addEventListener(type, end, options);

    document.documentElement.append(host);
    host.showPopover();
    // Measured only once shown, because a hidden popover has no size. In a window 1000 wide, a
    // menu 168 wide opened at x = 900 moves to 832; one wider than the window starts at 0.
    const { width, height } = host.getBoundingClientRect();
    host.style.left = `${Math.max(0, Math.min(x, window.innerWidth - width))}px`;
    host.style.top = `${Math.max(0, Math.min(y, window.innerHeight - height))}px`;
    return end;
  };
}
