import { isRecord } from "#shared/fields";
import type { Card } from "./types";
import { mapRecord, numberOf, textOf } from "./values";

/** Marks of the moment: selections, a drag, the highlights of a calculation, cards just added. They are never kept. */
const transientClasses: ReadonlySet<string> = new Set([
  "selected",
  "group-selected",
  "dragging",
  "imported-card-pending",
  "inheritance-decedent-highlight",
  "inheritance-candidate-highlight",
  "next-succession-candidate-highlight",
  "inheritance-post-death-name-red",
  "succession-post-death-name-red",
  "card-list-visible-border",
]);

/** The class list as it is kept. "person" and "open-editor" are added where they are missing and stay where they are. */
export function normalizePersistentCardClassName(className: string): string {
  const classes = className.split(/\s+/).filter((name) => name !== "" && !transientClasses.has(name));
  if (!classes.includes("person")) classes.unshift("person");
  if (!classes.includes("open-editor")) classes.push("open-editor");
  return [...new Set(classes)].join(" ");
}

/** A card as an entry of a project file, or anything near it, tells it. It may still lack an ID of its own. */
export function normalizeStoredCardState(item: {
  readonly stateId?: unknown;
  readonly className?: unknown;
  readonly style?: unknown;
  readonly dataset?: unknown;
}): Card {
  const style = isRecord(item.style) ? item.style : {};
  const dataset = mapRecord(isRecord(item.dataset) ? item.dataset : {}, textOf);
  return {
    stateId: textOf(item.stateId).trim() || (dataset.cardStateId ?? "").trim(),
    className: normalizePersistentCardClassName(textOf(item.className)),
    style: { left: textOf(style.left), top: textOf(style.top), width: textOf(style.width), height: "" },
    dataset,
  };
}

/** Gives each card a state ID that no other has: the first one keeps it, repeated and missing ones get new numbers. */
export function withOwnStateIds(cards: readonly Card[]): readonly Card[] {
  let number = cards.reduce((highest, card) => Math.max(highest, numberAtEnd(card.stateId)), 0);
  const taken = new Set([""]);
  return cards.map((card) => {
    let { stateId } = card;
    if (taken.has(stateId)) {
      number += 1;
      stateId = `cardstate-${String(number).padStart(4, "0")}`;
    }
    taken.add(stateId);
    if (stateId === card.stateId && stateId === card.dataset.cardStateId) return card;
    return { ...card, stateId, dataset: { ...card.dataset, cardStateId: stateId } };
  });
}

/** A card's own minimum height as a CSS text, or empty when it follows the standard. */
export function ownMinHeight({ dataset }: Pick<Card, "dataset">): string {
  const height = numberOf(dataset.cardMinHeight) ?? 0;
  return height > 0 ? `${Math.round(height)}px` : "";
}

/** Longer numbers than a program could count up to are left out: adding one would not change them. */
function numberAtEnd(stateId: string): number {
  return Number(/(?<!\d)\d{1,15}$/.exec(stateId)?.[0] ?? 0);
}
