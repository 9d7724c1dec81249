import { findCard, personIdOf } from "./cards";
import { derived } from "./derived";
import { createListeners, inTurn } from "./listeners";
import { currentDocument, onDocumentChange } from "./store";
import type { OpenRecord, ProjectDocument } from "./types";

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
  /** The ID of a picture. It is selected alone: nothing else is selected beside it. */
  readonly image: string;
}

export type SelectionListener = (now: Selection, before: Selection) => void;

const NOTHING: Selection = { focus: "", cards: [], annotations: [], linked: false, line: "", image: "" };
let current = selectionOf(currentDocument());
const listeners = createListeners<Parameters<SelectionListener>>();

export function selection(): Selection {
  return current;
}

/** What is not on the chart drops out. Cards are selected through the functions below. */
export function changeSelection(change: (selection: Selection) => Selection): void {
  select(withLoneImage(whatExists(change(current), currentDocument()), current));
}

/** After a change of the document, its own listeners hear first. */
export function onSelectionChange(listener: SelectionListener): () => void {
  return listeners.add(listener);
}

/** Selects one card alone, and neither objects nor a line beside it. The empty text selects no card and leaves those. */
export function selectCard(personId: string): void {
  selectCards(personId, []);
}

/** The same with a group, whose first member is the focus unless another one is named. Gives the number of its cards. */
export function setGroupedCards(personIds: readonly string[], focus = personIds[0] ?? ""): number {
  selectCards(focus, personIds);
  return current.cards.length;
}

/** Deselects cards and line, not the annotations. Tells whether there was anything. */
export function clearCanvasSelection(): boolean {
  const before = current;
  changeSelection((now) => ({ ...now, focus: "", cards: [], linked: false, line: "" }));
  return current !== before;
}

/** Deselects whatever is selected. */
export function clearSelection(): void {
  changeSelection(() => NOTHING);
}

onDocumentChange((now, _before, why) => {
  select(why === "edit" ? whatExists(current, now) : selectionOf(now));
});

function selectCards(focus: string, cards: readonly string[]): void {
  const beside = focus === "" ? {} : { annotations: [], line: "" };
  changeSelection((now) => ({ ...now, focus, cards, linked: false, ...beside }));
}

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
  return { ...NOTHING, focus: card === undefined ? "" : personIdOf(card) };
}

function whatExists(wanted: Selection, document: ProjectDocument): Selection {
  const exists = (personId: string) => findCard(document, personId) !== undefined;
  const cards = wanted.cards.filter(exists);
  const isPossible = cards.length > 0 ? cards.includes(wanted.focus) : exists(wanted.focus);
  return {
    ...wanted,
    cards,
    focus: isPossible ? wanted.focus : (cards[0] ?? ""),
    annotations: wanted.annotations.filter((id) => annotationIds(document).has(id)),
    image: imageIds(document).has(wanted.image) ? wanted.image : "",
  };
}

const annotationIds = derived(({ annotations }) => annotations?.items ?? NO_ITEMS, idsOf);
const imageIds = derived(({ rasterizedImages }) => rasterizedImages.items, idsOf);
const NO_ITEMS: readonly OpenRecord[] = [];

function idsOf(items: readonly OpenRecord[]): ReadonlySet<string> {
  return new Set(items.map(({ id }) => String(id)));
}

/** A picture that was just selected takes the selection from all else, and loses it to whatever is selected after it. */
function withLoneImage(next: Selection, before: Selection): Selection {
  if (next.image === "") return next;
  const alone = { ...NOTHING, image: next.image };
  return next.image !== before.image || isSame(next, alone) ? alone : { ...next, image: "" };
}

function isSame(a: Selection, b: Selection): boolean {
  return (
    a.focus === b.focus &&
    a.linked === b.linked &&
    a.line === b.line &&
    a.image === b.image &&
    isSameList(a.cards, b.cards) &&
    isSameList(a.annotations, b.annotations)
  );
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((id, index) => id === b[index]);
}
