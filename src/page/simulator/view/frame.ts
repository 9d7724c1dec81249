/*
 * Builds the floating window, puts it into the page at once and returns the means to open and
 * close it. Being open is nothing but the lack of the class `is-closed` on the root, so no second
 * flag has to be kept in step. The title bar moves the window, and presses near the lower edge are
 * caught before they reach the content and change the height. The usage panel keeps its own state
 * and is independent of the rest.
 */
import { button } from "../../base/dialog-parts";
import { startDrag } from "../../base/drag";
import { dragByHead, placeInside } from "../../base/drag-by-head";
import { element } from "../../base/elements";
import { clamp } from "../../base/numbers";

const FOLDED_HEIGHT = 72;
/** From the lower edge up, a press changes the height. */
const HEIGHT_GRIP = 46;
/** The lower right corner, where the browser has its own grip for the width. */
const WIDTH_GRIP = 16;

/** The floating window with its title bar; closed at first. It lies above the chart and leaves the rest of the page free. */
export function createFrame(content: readonly HTMLElement[]) {
  const usage = createUsage();
  const close = button("閉じる", { id: "sim-close", class: "small-btn", title: "閉じる" });
  const head = element(
    "div",
    { id: "sim-drag" },
    element("h2", { id: "sim-title" }, "詳細設定計算"),
    element("div", { class: "sim-drag-actions" }, usage.toggle, close),
  );
  const heightBar = element(
    "div",
    { id: "sim-height-resize", title: "上下にドラッグして高さを調整" },
    "↕ ここを上下にドラッグして高さ調整",
  );
  const box = element(
    "section",
    { id: "sim-window", tabindex: -1, "aria-labelledby": "sim-title" },
    head,
    element("div", { class: "sim-content" }, usage.panel, ...content),
    heightBar,
  );
  const root = element("div", { id: "inheritance-sim-root", class: "is-closed", "data-keeps-keys": true }, box);
  document.body.append(root);
  followSize(box);
  dragByHead(box, head);

  const isOpen = () => !root.classList.contains("is-closed");
  const open = () => {
    root.classList.remove("is-closed");
    // The focus waits for the next frame, when the box is no longer closed. `preventScroll` keeps
    // the page where it is.
    requestAnimationFrame(() => box.focus({ preventScroll: true }));
  };
  const hide = () => root.classList.add("is-closed");
  close.addEventListener("click", hide);
  return { root, box, open, close: hide, isOpen, toggle: () => (isOpen() ? hide() : open()) };
}

/** The window stays in the middle of the page until it is touched, and inside it whatever its size. */
function followSize(box: HTMLElement): void {
  const keepPlace = () => {
    const { left, top, height } = box.getBoundingClientRect();
    // A box that is not laid out measures 0. Its rectangle says nothing about its place, so
    // nothing is moved.
    if (height === 0) return;
    placeInside(box, left, top);
    // Half a pixel of tolerance for fractional sizes: 72.4 counts as folded, 73 does not.
    box.classList.toggle("is-height-collapsed", height <= FOLDED_HEIGHT + 0.5);
  };
  new ResizeObserver(() => {
    // An empty `left` means that the window has not been placed yet; its position is then left to
    // the style sheet.
    if (box.style.left !== "") keepPlace();
  }).observe(box);
  // Listens in the capture phase, so it runs before the handlers of the elements inside, the title
  // bar included.
  box.addEventListener(
    "pointerdown",
    (press) => {
      // In a low window the title bar lies within the height grip. Its buttons must still get
      // their presses.
      if ((press.target as Element).closest(".sim-drag-actions") !== null) return;
      // Comes before the height change, which measures the top edge once and counts on it staying
      // there.
      keepPlace();
      if (isHeightGrip(box, press)) changeHeight(box, press);
    },
    true,
  );
}

function isHeightGrip(box: HTMLElement, { button: pressed, clientX, clientY }: PointerEvent): boolean {
  const { left, right, bottom } = box.getBoundingClientRect();
  // With edges at 100 and 500 the grip reaches from 100 to 484; the last 16 pixels are left to the
  // browser.
  const isAcross = clientX >= left && clientX <= right - WIDTH_GRIP;
  return pressed === 0 && isAcross && clientY >= bottom - HEIGHT_GRIP && clientY <= bottom;
}

function changeHeight(box: HTMLElement, press: PointerEvent): void {
  const { top, height } = box.getBoundingClientRect();
  press.preventDefault();
  // Stopped while capturing, the press does not reach the elements inside the box.
  press.stopPropagation();
  startDrag(press, {
    kind: "window",
    threshold: 0,
    move({ dy }) {
      // With a page height of 800 and the top at 100, the window can grow to 692, which leaves 8
      // pixels below it. With the top at 750 only 42 would remain, so the folded height is used
      // and the upper limit never falls below the lower one.
      const room = Math.max(FOLDED_HEIGHT, window.innerHeight - top - 8);
      box.style.height = `${clamp(height + dy, FOLDED_HEIGHT, room)}px`;
    },
  });
}

/**
 * `createUsage` numbers the steps from a string of four signs, so a fifth step needs a fifth sign
 * there.
 */
const STEPS = [
  "本体側で、計算したい人物カードを選択し、被相続人の設定をします。",
  "この機能の「呼び込む」ボタンを押します。本体側から、被相続人を中心としたデータが読み込まれます。",
  "各項目について、手動で設定をすることが出来ます。※設定は本体情報を書き換えません。",
  "「設定内容で計算」ボタンを押します。判定結果、相続分等を確認します。",
];
const REMARKS = [
  "※区分「その他」は初期設定で非表示となっています。「その他」に設定すると表から非表示になるため、確認する際は［表示］ボタンを押してください。",
  "※数次相続には対応しておりません。",
  "※試算内容は、本体の保存ファイルには保存されません。",
  "※個別具体的な利用環境や複雑な条件下での動作を完全に保証するものではありません。",
];

function createUsage() {
  const panel = element(
    "div",
    { id: "sim-usage-panel", class: "sim-panel", hidden: true },
    element("h3", {}, "使い方"),
    ...STEPS.map((step, place) =>
      element("p", { class: "sim-step" }, element("span", {}, "①②③④"[place]!), element("span", {}, step)),
    ),
    ...REMARKS.map((remark) => element("p", { class: "hint" }, remark)),
  );
  const toggle = button("使い方", { id: "sim-usage", class: "small-btn", "aria-controls": panel.id });
  const show = (isShown: boolean) => {
    panel.hidden = !isShown;
    toggle.ariaExpanded = String(isShown);
    toggle.title = isShown ? "使い方を閉じる" : "使い方を表示";
  };
  toggle.addEventListener("click", () => show(panel.hidden === true));
  // Called once at the start, because the title and the expanded state of the button are set
  // nowhere else.
  show(false);
  return { panel, toggle };
}
