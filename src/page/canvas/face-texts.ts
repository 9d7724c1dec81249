import { charactersOf } from "../base/characters";
import { textsIn } from "../base/elements";
import type { Box } from "../base/paper-geometry";
import { placeOf } from "../document/cards";
import type { Card, ProjectDocument } from "../document/types";
import { numberOf } from "../document/values";
import { type CardFaceLine, cardFaceLines } from "../persons/card-face";
import { shownCopyOf, whileLaidOut } from "./card-size";

/** What a card's face says in one place: a label, or all that stands beside it. */
export interface FaceText {
  /** What it is about. Where it changes, another text of this kind takes its place. */
  readonly kind: string;
  /** What its line says beside the label, which tells several lines of one kind apart. */
  readonly line: string;
  readonly characters: readonly Character[];
}

/** A character in its place on the canvas. One that the card's edge cuts off has no width, unless its text begins with it. */
export interface Character extends Box {
  readonly text: string;
  /** So far it reaches into the lines above and below. Where fonts leave room, nothing is seen there. */
  readonly overlap: number;
}

/** So far from the left edge of its card a text begins at most, behind its label. */
const TEXT_START = 120;

/**
 * A card's box with the room above and beside it in which a text can begin: one that was shifted out of the card, or for which
 * the card is too narrow. No reader sees it there, but it can come back.
 */
export function boxWithText({ dataset }: Card, { left, top, width, height }: Box): Box {
  const above = Math.max(0, -(numberOf(dataset.textOffsetTop) ?? 0));
  const start = TEXT_START + Math.max(0, numberOf(dataset.textOffsetLeft) ?? 0);
  return { left, top: top - above, width: Math.max(width, start), height: height + above };
}

/** The texts on a card's face as a project draws it, from top to bottom. */
export function textsOn(card: Card, project: ProjectDocument): readonly FaceText[] {
  const copy = shownCopyOf(card, project);
  return whileLaidOut([copy], () => readTexts(copy, card, project.display.inlineRelationName));
}

function readTexts(copy: HTMLElement, card: Card, isInline: boolean): readonly FaceText[] {
  const face = copy.firstElementChild!;
  const { left, top, right } = copy.getBoundingClientRect();
  const place = placeOf(card);
  const lineHeight = Number.parseFloat(getComputedStyle(copy).lineHeight);
  const read = (text: Text) =>
    charactersIn(text, right).map((character) => ({
      ...character,
      left: place.left + character.left - left,
      top: place.top + character.top - top,
      overlap: Math.max(0, (character.height - lineHeight) / 2),
    }));
  return cardFaceLines(card.dataset, isInline)
    .flatMap((line, row) => textsOfLine(line, textsIn(face.children[row]!).map(read), card.dataset.name))
    .filter(({ characters }) => characters.length > 0);
}

interface PlacedCharacter extends Character {
  /** Its place in the text. */
  readonly from: number;
}

function textsOfLine(
  { form, label, values, part }: CardFaceLine,
  [first = [], ...others]: readonly (readonly PlacedCharacter[])[],
  name = "",
): readonly FaceText[] {
  const line = values.join("");
  if (part === "name") {
    // The relation can stand before it.
    const start = line.length - name.length;
    return [
      { kind: "relation", line: "", characters: first.filter(({ from }) => from < start) },
      { kind: "name", line: "", characters: first.filter(({ from }) => from >= start) },
    ];
  }
  if (form === "name-only" || form === "label-only") {
    return [{ kind: part ?? "relation", line: "", characters: first }];
  }
  const kind = label.replace(/^最後の/, "");
  return [
    { kind: `${kind} label`, line, characters: first },
    { kind, line, characters: others.flat() },
  ];
}

/** In their places on the screen, as far as they are seen beside the edge at `right`. */
function charactersIn(text: Text, right: number): readonly Omit<PlacedCharacter, "overlap">[] {
  const characters = charactersOf(text);
  const isSeen = (index: number) => {
    const { rect } = characters[index]!;
    return index === 0 || rect.left + rect.width / 2 <= right;
  };
  return characters.map(({ from, to, rect: { left, top, width, height } }, index) => {
    // The last one takes along what is seen of the next.
    const isLast = index + 1 < characters.length && !isSeen(index + 1);
    const seen = isLast ? Math.max(width, right - left) : width;
    return { text: text.data.slice(from, to), from, left, top, width: isSeen(index) ? seen : 0, height };
  });
}
