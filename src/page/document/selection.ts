import { findCard, personIdOf } from "./cards";
import { createListeners, inTurn } from "./listeners";
import { currentDocument, onDocumentChange } from "./store";
import type { ProjectDocument } from "./types";

/** What is selected on the canvas: IDs and keys, never elements. Empty text means none. */
export interface Selection {
  /** The person whom commands mean; with a group one of its members. */
  readonly focus: string;
  /** The group in its order; empty when a single card is selected. */
  readonly cards: readonly string[];
  readonly annotations: readonly string[];
  /** Cards and annotations move together. */
  readonly linked: boolean;
  /** The own key of the selected line. */
  readonly line: string;
}

export type SelectionListener = (now: Selection, before: Selection) => void;

let current = selectionOf(currentDocument());
const listeners = createListeners<Parameters<SelectionListener>>();

export function selection(): Selection {
  return current;
}

/** Persons who are not on the chart drop out. Cards are selected through the functions below. */
export function changeSelection(change: (selection: Selection) => Selection): void {
  select(withExistingPersons(change(current), currentDocument()));
}

/** After a change of the document, its own listeners hear first. */
export function onSelectionChange(listener: SelectionListener): () => void {
  return listeners.add(listener);
}

/** Selects one card alone, which also takes the selection from a line; the empty text selects none and leaves the line. */
export function selectCard(personId: string): void {
  changeSelection((now) => ({
    ...now,
    focus: personId,
    cards: [],
    linked: false,
    line: personId === "" ? now.line : "",
  }));
}

/** Makes a group, whose first member is the focus unless another one is named. Gives the number of its cards. */
export function setGroupedCards(personIds: readonly string[], focus = personIds[0] ?? ""): number {
  changeSelection((now) => ({ ...now, focus, cards: personIds, linked: false }));
  return current.cards.length;
}

/** Deselects cards and line, not the annotations. Tells whether there was anything. */
export function clearCanvasSelection(): boolean {
  const before = current;
  changeSelection((now) => ({ ...now, focus: "", cards: [], linked: false, line: "" }));
  return current !== before;
}

onDocumentChange((now, _before, why) => {
  select(why === "edit" ? withExistingPersons(current, now) : selectionOf(now));
});

function select(next: Selection): void {
  const before = current;
  if (isSame(next, before)) return;
  current = next;
  inTurn(() => listeners.tell(next, before));
}

/** What is selected in a chart that was just put on the canvas: the decedent, else the first person. */
function selectionOf({ cards }: ProjectDocument): Selection {
  const card =
    cards.find(({ dataset }) => dataset.isDecedent === "1") ??
    cards.find(({ dataset }) => dataset.relation?.trim() === "被相続人") ??
    cards[0];
  return { focus: card === undefined ? "" : personIdOf(card), cards: [], annotations: [], linked: false, line: "" };
}

function withExistingPersons(wanted: Selection, document: ProjectDocument): Selection {
  const exists = (personId: string) => findCard(document, personId) !== undefined;
  const cards = wanted.cards.filter(exists);
  const isPossible = cards.length > 0 ? cards.includes(wanted.focus) : exists(wanted.focus);
  return { ...wanted, cards, focus: isPossible ? wanted.focus : (cards[0] ?? "") };
}

function isSame(a: Selection, b: Selection): boolean {
  return (
    a.focus === b.focus &&
    a.linked === b.linked &&
    a.line === b.line &&
    isSameList(a.cards, b.cards) &&
    isSameList(a.annotations, b.annotations)
  );
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((id, index) => id === b[index]);
}
