import "./cards.css";
import { element } from "../base/elements";
import type { Size } from "../base/paper-geometry";
import { ownMinHeight } from "../document/card-state";
import { findCard, personIdOf, placeOf } from "../document/cards";
import { createListeners } from "../document/listeners";
import { onSelectionChange, selection } from "../document/selection";
import { currentDocument, onDocumentChange } from "../document/store";
import type { Card, CardData, DisplaySettings } from "../document/types";
import { cardFace } from "./card-face-view";
import { standardCardSize } from "./card-size";
import { fittedSpacing } from "./fit";
import { onInheritanceChange, shownInheritance } from "./inheritance-value";
import { lineRoom } from "./letter-width";

interface Drawn {
  readonly element: HTMLElement;
  readonly card: Card;
  /** Since it was last measured, nothing has changed that could change it. */
  size?: Size;
}

/** By state ID. */
const drawn = new Map<string, Drawn>();
const marks = new Map<string, ReadonlySet<string>>();
const sizeListeners = createListeners<[personIds: readonly string[]]>();

/**
 * Draws the cards of the document into the canvas, in their order and in front of `behind`, and follows document,
 * selection and calculation. Nothing else writes on the card elements. Only what changed is touched.
 */
export function showCards(canvas: HTMLElement, behind: Element): void {
  const sizes = observeSizes();

  const drawAll = (cards: readonly Card[]) => {
    for (const card of cards) {
      const before = drawn.get(card.stateId);
      if (before?.card === card) continue;
      const target = before?.element ?? element("div");
      writeCard(target, card, before?.card);
      drawn.set(card.stateId, {
        element: target,
        card,
        size: hasSameSize(card, before?.card) ? before?.size : undefined,
      });
      writeClasses(card);
      if (before === undefined) sizes.observe(target);
    }
    if (drawn.size > cards.length) removeOthers(cards, sizes);
    let next = behind;
    for (const card of cards.toReversed()) {
      const target = drawn.get(card.stateId)!.element;
      if (target.nextElementSibling !== next) canvas.insertBefore(target, next);
      next = target;
    }
  };

  markSelection();
  drawAll(currentDocument().cards);
  onDocumentChange((now, before, why) => {
    if (!isSameLook(now.display, before.display)) for (const each of drawn.values()) each.size = undefined;
    if (now.cards !== before.cards) drawAll(now.cards);
    if (now.display.inlineRelationName !== before.display.inlineRelationName) {
      for (const each of drawn.values()) drawFace(each.element, each.card);
    }
    if (why !== "edit") endPulledHeights(now.cards.map(personIdOf));
  });
  onSelectionChange(markSelection);
  onInheritanceChange(() => {
    for (const card of currentDocument().cards) writeClasses(card);
  });
}

/** Gives a class to the cards of exactly these persons until it is called again. It is never part of the document. */
export function markCards(mark: string, personIds: readonly string[]): void {
  const before = marks.get(mark) ?? new Set();
  const now = new Set(personIds);
  marks.set(mark, now);
  for (const personId of new Set([...before, ...now])) {
    const card = findCard(currentDocument(), personId);
    if (card === undefined || before.has(personId) === now.has(personId)) continue;
    writeClasses(card);
    const target = drawn.get(card.stateId)?.element;
    if (mark === DRAGGED && target !== undefined) writePlace(target, card);
  }
}

/** The size of a card in canvas px, border included. Somebody who has no card yet gets the size that a new one has. */
export function cardSize(personId: string): Size {
  const shown = drawnCard(personId);
  if (shown !== undefined) {
    shown.size ??= measure(shown.element);
    if (shown.size.width > 0) return shown.size;
  }
  return standardCardSize(currentDocument());
}

/** Tells whose cards have grown or shrunk, whatever the reason, before the next frame is painted. */
export function onCardSizeChange(listener: (personIds: readonly string[]) => void): () => void {
  return sizeListeners.add(listener);
}

/**
 * Shows a card in a size that the project does not have. The width holds until the card gets another one, the height
 * until more than its place or width changes. Text that needs more height gets it, as ever.
 */
export function showPulledSize(personId: string, width: string, height: number): void {
  const shown = drawnCard(personId);
  if (shown === undefined) return;
  const lowest = Number.parseFloat(ownMinHeight(shown.card)) || standardCardSize(currentDocument()).height;
  Object.assign(shown.element.style, { width, minHeight: `${Math.max(lowest, height)}px` });
  shown.size = undefined;
}

export function endPulledHeights(personIds: readonly string[]): void {
  for (const personId of personIds) {
    const shown = drawnCard(personId);
    if (shown === undefined) continue;
    const height = ownMinHeight(shown.card);
    if (shown.element.style.minHeight === height) continue;
    shown.element.style.minHeight = height;
    shown.size = undefined;
  }
}

/** To scroll to, and for what is handed outside this program. Otherwise a person goes by ID. */
export function cardElement(personId: string): HTMLElement | undefined {
  return drawnCard(personId)?.element;
}

function drawnCard(personId: string): Drawn | undefined {
  const card = findCard(currentDocument(), personId);
  return card && drawn.get(card.stateId);
}

function writeCard(target: HTMLElement, card: Card, before: Card | undefined): void {
  if (card.style.width !== before?.style.width) target.style.width = card.style.width;
  if (card.style !== before?.style) writePlace(target, card);
  if (card.dataset !== before?.dataset) {
    writeData(target, card.dataset, before?.dataset ?? {});
    target.style.minHeight = ownMinHeight(card);
    target.style.padding = fittedSpacing(card.dataset);
    drawFace(target, card);
  }
}

const DRAGGED = "dragging";

/** While a card is dragged it floats above its old place: the browser then has to lay out nothing, however large the chart. */
function writePlace(target: HTMLElement, card: Card): void {
  if (marks.get(DRAGGED)?.has(personIdOf(card))) {
    const { left, top } = placeOf(card);
    const from = { left: Number.parseFloat(target.style.left) || 0, top: Number.parseFloat(target.style.top) || 0 };
    target.style.translate = `${left - from.left}px ${top - from.top}px`;
  } else {
    const { left, top } = card.style;
    Object.assign(target.style, { left, top, translate: "" });
  }
}

function drawFace(target: HTMLElement, { dataset }: Card): void {
  target.replaceChildren(cardFace(dataset, currentDocument().display.inlineRelationName));
}

function writeData(target: HTMLElement, now: CardData, before: CardData): void {
  for (const key of Object.keys(before)) if (!Object.hasOwn(now, key)) delete target.dataset[key];
  for (const [key, value] of Object.entries(now)) {
    if (before[key] === value) continue;
    try {
      target.dataset[key] = value;
    } catch {
      // A name that cannot be an attribute. The document keeps it.
    }
  }
}

/** What the program itself keeps on cards. Any other class of a file stays there, and has no look here. */
const LASTING_CLASSES: ReadonlySet<string> = new Set(["person", "open-editor", "card-hidden", "zk-card-pinned"]);

/** The lasting classes, then those of the moment. */
function writeClasses(card: Card): void {
  const target = drawn.get(card.stateId)?.element;
  if (target === undefined) return;
  const personId = personIdOf(card);
  const classes = card.className.split(" ").filter((name) => LASTING_CLASSES.has(name));
  for (const [mark, personIds] of marks) if (personIds.has(personId)) classes.push(mark);
  const highlights = shownInheritance().highlights.get(personId);
  if (highlights !== undefined) classes.push(highlights);
  const className = classes.join(" ");
  if (target.className !== className) target.className = className;
}

function markSelection(): void {
  const { focus, cards } = selection();
  markCards("selected", [focus]);
  markCards("group-selected", cards);
}

function removeOthers(cards: readonly Card[], sizes: ResizeObserver): void {
  const kept = new Set(cards.map((card) => card.stateId));
  for (const [stateId, { element }] of drawn) {
    if (kept.has(stateId)) continue;
    sizes.unobserve(element);
    element.remove();
    drawn.delete(stateId);
  }
}

function observeSizes(): ResizeObserver {
  const known = new WeakMap<Element, Size>();
  return new ResizeObserver((entries) => {
    const changed: string[] = [];
    for (const { target } of entries) {
      const personId = (target as HTMLElement).dataset.ledgerId ?? "";
      const shown = drawnCard(personId);
      if (shown?.element !== target) continue;
      const size = measure(shown.element);
      const before = known.get(target);
      if (before !== undefined && (before.width !== size.width || before.height !== size.height))
        changed.push(personId);
      known.set(target, size);
      shown.size = size;
    }
    if (changed.length > 0) sizeListeners.tell(changed);
  });
}

function measure({ offsetWidth, offsetHeight }: HTMLElement): Size {
  return { width: offsetWidth, height: offsetHeight };
}

function hasSameSize(card: Card, before: Card | undefined): boolean {
  return card.dataset === before?.dataset && card.style.width === before.style.width;
}

/** These change no card by themselves. */
const WITHOUT_LOOK: ReadonlySet<string> = new Set(["zoomScale", "personCardLetterWidth"]);

/** Whether cards look the same under both settings. */
export function isSameLook(now: DisplaySettings, before: DisplaySettings): boolean {
  const settings = Object.keys(now) as (keyof DisplaySettings)[];
  const isSame = settings.every((setting) => WITHOUT_LOOK.has(setting) || now[setting] === before[setting]);
  return isSame && lineRoom(now) === lineRoom(before);
}
