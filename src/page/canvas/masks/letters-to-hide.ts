import type { Point } from "../../base/paper-geometry";
import type { Character, FaceText } from "../face-texts";
import { ALL_POINTS, coveredPoints } from "./covered-text";

/** A character that is seen on the canvas. */
export interface Letter extends Character {
  /** What the text is about that it belongs to. */
  readonly kind: string;
  /** So many of its points a mask has to cover; none where it is free to be read. */
  readonly hidden: number;
}

/**
 * What is on a card now, and how much of it a mask has to hide: as much of each character as it hid before. A text that was
 * written in the place of a hidden one is hidden as a whole, and so is a new one between hidden texts. So is one that comes back
 * to the card, if the mask remembers a text of this kind.
 */
export function lettersUnder(
  mask: readonly Point[],
  before: readonly FaceText[],
  texts: readonly FaceText[],
  isRemembered: (kind: string) => boolean,
): readonly Letter[] {
  const sources = sourcesOf(before, texts);
  const known = texts.map((text, place) =>
    sources[place]!.length === 0 ? undefined : hiddenPoints(mask, sources[place]!, text),
  );
  const pointsBefore = before.map((text) => hiddenPoints(mask, [text], text));
  // Where the mask still hid one of several lines, another one is new.
  const isBack = (kind: string) =>
    isRemembered(kind) && before.every((text, place) => text.kind !== kind || isFree(pointsBefore[place]!));
  return texts.flatMap(({ kind, characters }, place) => {
    const points =
      known[place] ??
      characters.map(() => (isBack(kind) || isBetweenHidden(known, place, pointsBefore) ? ALL_POINTS : 0));
    return seenLetters(characters.map((character, index) => ({ ...character, kind, hidden: points[index]! })));
  });
}

/**
 * Without those that the card's edge cuts off. That one of them is hidden is kept by the last one before it, which is hidden
 * too.
 */
function seenLetters(letters: readonly Letter[]): readonly Letter[] {
  const seen: Letter[] = [];
  let isNextHidden = false;
  for (const letter of letters.toReversed()) {
    if (letter.width > 0) {
      seen.unshift(isNextHidden && letter.hidden === 0 ? { ...letter, hidden: ALL_POINTS } : letter);
      isNextHidden = false;
    } else isNextHidden ||= letter.hidden > 0;
  }
  return seen;
}

/** How many points of each character a mask has to cover, after the texts from which this one came. */
function hiddenPoints(mask: readonly Point[], sources: readonly FaceText[], text: FaceText): readonly number[] {
  const from = sources.flatMap(({ characters }) => characters);
  let last = 0;
  const points = from.map((character) => {
    // What the card's edge cuts off is hidden with what stands before it.
    if (character.width > 0) last = coveredPoints(mask, character);
    return last;
  });
  if (spelled(from) === spelled(text.characters)) return points;
  const whole = points.some((count) => count > 0) ? ALL_POINTS : 0;
  return text.characters.map(() => whole);
}

/**
 * Whether the nearest texts that were there before are hidden on both sides. Beside the last one stands the first. Where none of
 * them is left, it is whether the whole card was hidden.
 */
function isBetweenHidden(
  known: readonly (readonly number[] | undefined)[],
  place: number,
  before: readonly (readonly number[])[],
): boolean {
  const others = [...known.slice(place + 1), ...known.slice(0, place)].filter((points) => points !== undefined);
  const around = others.length > 0 ? [others[0]!, others.at(-1)!] : before;
  return around.length > 0 && around.every(isWhole);
}

function isWhole(points: readonly number[]): boolean {
  return points.every((count) => count > 0);
}

function isFree(points: readonly number[]): boolean {
  return points.every((count) => count === 0);
}

/**
 * For each text those from which it came: itself, or the one that it replaced. Where several lines of one kind changed and
 * their number too, it may have come from any of them.
 */
function sourcesOf(before: readonly FaceText[], now: readonly FaceText[]): readonly (readonly FaceText[])[] {
  const left = [...before];
  const same = now.map(({ kind, line }) => {
    const place = left.findIndex((text) => text.kind === kind && text.line === line);
    return place === -1 ? [] : left.splice(place, 1);
  });
  return now.map(({ kind }, place) => {
    if (same[place]!.length > 0) return same[place]!;
    const replaced = left.filter((text) => text.kind === kind);
    const replacing = [...now.keys()].filter((other) => now[other]!.kind === kind && same[other]!.length === 0);
    return replaced.length === replacing.length ? [replaced[replacing.indexOf(place)]!] : replaced;
  });
}

function spelled(characters: readonly Character[]): string {
  return characters.map(({ text }) => text).join("");
}
