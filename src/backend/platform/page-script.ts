import type { NoticeName, OperationRule, RequestName } from "#shared/bridge";
import type { ContextClick } from "./platform";

// The browser runs these functions in the page, before the page's own scripts. They use nothing from outside themselves.

/** What the page's side says. Each kind has an answer of its own. */
export type PageMessage =
  | { readonly kind: "start" | "focus" }
  | { readonly kind: "request"; readonly name: RequestName; readonly request: unknown }
  | { readonly kind: "listens"; readonly name: NoticeName; readonly listening: boolean }
  | { readonly kind: "contextMenu"; readonly click: ContextClick }
  | { readonly kind: "edit"; readonly command: string };

/** The reply is written as JSON; there is none for a reply without a value. */
export type RequestAnswer = { readonly reply?: string } | { readonly error: string };

declare global {
  /** Leads to the back end. It is there before every script of the page. */
  var zelkoraDesktop: ((message: PageMessage) => Promise<unknown>) & {
    notify?(name: string, payload: readonly unknown[]): void;
  };
}

/** Gives the page all bridge objects that `rules` name, with the operations in `available`. */
export function publishBridge(rules: Readonly<Record<string, OperationRule>>, available: readonly string[]): void {
  if (window !== window.top) return;
  const listeners = new Map<string, Set<{ hear: (...payload: unknown[]) => void }>>();

  const listen = (name: string, hear: unknown) => {
    if (typeof hear !== "function") return () => {};
    const listener = { hear: hear as () => void };
    const all = listeners.get(name) ?? new Set();
    const tell = (listening: boolean) => void zelkoraDesktop({ kind: "listens", name: name as NoticeName, listening });
    listeners.set(name, all.add(listener));
    if (all.size === 1) tell(true);
    return () => {
      if (all.delete(listener) && all.size === 0) tell(false);
    };
  };
  const ask = async (name: string, request: unknown) => {
    const answer = (await zelkoraDesktop({ kind: "request", name: name as RequestName, request })) as RequestAnswer;
    if ("error" in answer) throw new Error(answer.error);
    return answer.reply === undefined ? undefined : JSON.parse(answer.reply);
  };
  const wrap = ({ takes, otherwise }: OperationRule, value: unknown) => {
    if (takes === undefined) return {};
    if (takes === "options") return value === undefined ? {} : value;
    return { [takes]: otherwise === undefined ? value : value || otherwise };
  };

  const objects: Record<string, Record<string, unknown>> = {};
  for (const [name, rule] of Object.entries(rules)) {
    const [owner = "", member = ""] = name.split(".");
    objects[owner] ??= {};
    if (!available.includes(name)) continue;
    objects[owner][member] = (value: unknown) => {
      if (rule.takes === "listener") return listen(name, value);
      const reply = ask(name, wrap(rule, value));
      return rule.oneWay ? undefined : reply;
    };
  }
  for (const [owner, members] of Object.entries(objects)) {
    Object.defineProperty(window, owner, { value: Object.freeze(members), enumerable: true });
  }

  zelkoraDesktop.notify = (name, payload) => {
    for (const { hear } of [...(listeners.get(name) ?? [])]) {
      try {
        hear(...payload);
      } catch (error) {
        reportError(error);
      }
    }
  };
  window.addEventListener("focus", () => void zelkoraDesktop({ kind: "focus" }));
  void zelkoraDesktop({ kind: "start" });
}

/** Keeps the page in its window: nothing replaces it, opens another window or reaches a function of the browser. */
export function guardPage(): void {
  const belongsToBrowser = ({ key, code, altKey, ctrlKey, shiftKey, isComposing }: KeyboardEvent) => {
    if (isComposing || (altKey && ctrlKey) || ["Control", "Shift", "Alt"].includes(key)) return false;
    if (altKey) return ["ArrowLeft", "ArrowRight", "Home", "d", "e", "f"].includes(key);
    if (!ctrlKey) return /^(F\d+|Browser.+)$/.test(key) || (shiftKey && key === "Escape");
    const edits = shiftKey
      ? /^Key[VZ]$/.test(code) || /^(Arrow.+|Home|End)$/.test(key)
      : /^Key[ACVXYZ]$/.test(code) || /^(Arrow.+|Home|End|Backspace|Delete|Insert|Enter)$/.test(key);
    const zooms = ["+", "-", "=", ";", "0"].includes(key);
    return !edits && !zooms;
  };
  const linkOf = (event: Event) => event.composedPath().find((target) => target instanceof HTMLAnchorElement);
  const isField = (target: EventTarget | undefined) =>
    target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;

  window.addEventListener("keydown", (event) => belongsToBrowser(event) && event.preventDefault(), true);
  // With Ctrl the browser would resize everything. Caught on its way down, since parts of the page keep the wheel.
  window.addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), {
    capture: true,
    passive: false,
  });
  window.open = () => null;
  for (const type of ["click", "auxclick"]) {
    window.addEventListener(type, (event) => {
      const link = linkOf(event);
      const staysHere = link?.getAttribute("href")?.startsWith("#") || link?.hasAttribute("download");
      if (link && !staysHere) event.preventDefault();
    });
  }
  for (const type of ["dragover", "drop"] as const) {
    window.addEventListener(type, (event) => {
      const isText = !event.dataTransfer?.types.includes("Files");
      if (event.defaultPrevented || (isText && isField(event.composedPath()[0]))) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = "none";
    });
  }

  if (window !== window.top) return;
  navigation.addEventListener("navigate", (event) => {
    const staysHere =
      event.navigationType === "reload" || event.destination.sameDocument || event.downloadRequest !== null;
    if (!staysHere) event.preventDefault();
  });
  // The back end names the window, not the page.
  const title = Object.getOwnPropertyDescriptor(Document.prototype, "title");
  Object.defineProperty(document, "title", { get: () => title?.get?.call(document), set() {} });
}

/**
 * Adds a frame that keeps the window from closing unasked. It runs apart from the page, and so it answers while the page
 * is busy. A reload asks nothing.
 */
export function addCloseGuard(): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.setAttribute("sandbox", "allow-scripts allow-modals");
  frame.src = "data:text/html,";
  navigation.addEventListener("navigate", ({ navigationType }) => navigationType === "reload" && frame.remove());
  document.documentElement.append(frame);
  return frame;
}
