import { fontSizeCss } from "../base/card-font";
import { element, textsIn } from "../base/elements";
import type { Box, Point } from "../base/paper-geometry";
import { findCard, personIdOf, placeOf } from "../document/cards";
import type { Card, ProjectDocument } from "../document/types";
import { cardFace } from "./card-face-view";
import { standardCardSize } from "./card-size";
import { charactersOf, hides } from "./covered-text";
import { fittedSpacing } from "./fit";

interface Letter extends Box {
  readonly character: string;
}

type Letters = readonly Letter[];

/**
 * Where those letters of a card are now that a mask hid before. A text that was written in the place of a hidden one is hidden
 * as a whole.
 */
export function lettersToHide(
  card: Card,
  mask: readonly Point[],
  before: ProjectDocument,
  now: ProjectDocument,
): Letters {
  const texts = textsOn(card, before);
  const textsNow = textsOn(findCard(now, personIdOf(card))!, now);
  const isHidden = (letter: Letter) => hides(mask, letter);
  const stillHidden = (from: Letters, to: Letters) => {
    if (spelled(from) === spelled(to)) return to.filter((_, index) => isHidden(from[index]!));
    return from.some(isHidden) ? to : [];
  };
  // The same texts can be parted in another way.
  if (spelled(texts.flat()) === spelled(textsNow.flat())) return stillHidden(texts.flat(), textsNow.flat());
  const sources = sourcesOf(texts.map(spelled), textsNow.map(spelled));
  return textsNow.flatMap((text, place) =>
    stillHidden(
      sources[place]!.flatMap((source) => texts[source]!),
      text,
    ),
  );
}

/**
 * For each text of a card the places of those from which it came: itself, or the one that it replaced. Where several changed
 * and their number too, it may have come from any of them.
 */
function sourcesOf(before: readonly string[], now: readonly string[]): readonly (readonly number[])[] {
  const places = [...before.keys()];
  const sources: (readonly number[])[] = [];
  let done = 0;
  const addChanged = (end: number, endNow: number) => {
    const changed = places.slice(done, end);
    const isPaired = changed.length === endNow - sources.length;
    const added = now.slice(sources.length, endNow);
    sources.push(...added.map((_, index) => (isPaired ? [changed[index]!] : changed)));
  };
  for (const [place, text] of before.entries()) {
    const placeNow = now.indexOf(text, sources.length);
    if (placeNow === -1) continue;
    addChanged(place, placeNow);
    sources.push([place]);
    done = place + 1;
  }
  addChanged(before.length, now.length);
  return sources;
}

function spelled(letters: Letters): string {
  return letters.map(({ character }) => character).join("");
}

/** The texts on a card's face, letter by letter, in their places on the canvas. */
function textsOn(card: Card, project: ProjectDocument): readonly Letters[] {
  const { inlineRelationName, personCardFontFamily, personCardFontSizePt } = project.display;
  const place = placeOf(card);
  const copy = element("div", { class: "person" }, cardFace(card.dataset, inlineRelationName));
  Object.assign(copy.style, {
    width: card.style.width || `${standardCardSize(project).width}px`,
    padding: fittedSpacing(card.dataset),
    fontFamily: personCardFontFamily,
    fontSize: fontSizeCss(personCardFontSizePt),
  });
  const measure = element("div", { class: "card-measure", "aria-hidden": "true" }, copy);
  document.body.append(measure);
  const corner = copy.getBoundingClientRect();
  const texts = textsIn(copy).map((text) =>
    charactersOf(text).map(({ from, to, rect: { left, top, width, height } }) => ({
      character: text.data.slice(from, to),
      left: place.left + left - corner.left,
      top: place.top + top - corner.top,
      width,
      height,
    })),
  );
  measure.remove();
  return texts.filter((text) => text.length > 0);
}
