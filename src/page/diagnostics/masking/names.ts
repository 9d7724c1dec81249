import { withPlainLetters } from "#shared/letter-forms";
import { getOrCompute } from "#shared/remember";
import { normalizePersonSearchText } from "#shared/search-text";
import { groupBy } from "../../base/group-by";
import { isHarmless, isTechnical } from "./harmless";
import { numeral, type Piece, redacted } from "./pieces";

const LETTERS = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];

/** A character with the marks that belong to it. */
const CHARACTER = /[^\p{M}\uff9e\uff9f][\p{M}\uff9e\uff9f]*|[\p{M}\uff9e\uff9f]+/gu;

/** A text as far as it matters for finding a name in it, and where each unit of that stands in the original. */
interface Folded {
  readonly text: string;
  readonly starts: readonly number[];
  readonly ends: readonly number[];
}

export type Fold = (text: string) => Folded;

/** Widths, scripts, blanks and twin forms do not matter: ﾔﾏﾀﾞ is やまだ, 髙橋　花子 is 高橋花子. */
export function createFold(): Fold {
  const known = new Map<string, string>();
  const foldCharacter = (character: string) =>
    withPlainLetters(normalizePersonSearchText(character).replace(/[\p{M}\p{Cf}]/gu, ""));
  return (text) => {
    let result = "";
    const starts: number[] = [];
    const ends: number[] = [];
    for (const { 0: character, index } of text.matchAll(CHARACTER)) {
      const folded = getOrCompute(known, character, () => foldCharacter(character));
      result += folded;
      for (let unit = 0; unit < folded.length; unit += 1) {
        starts.push(index);
        ends.push(index + character.length);
      }
    }
    return { text: result, starts, ends };
  };
}

/** Gives each name a label, 人物A for the first. The same name in another spelling has the same one. */
export function createLabels(fold: Fold) {
  const labels = new Map<string, string>();
  return {
    labelOf(name: string): string {
      const text = name.trim();
      // It comes from a report that was masked before.
      if (/^人物[A-Z]{1,3}$/.test(text)) return text;
      return getOrCompute(labels, fold(text).text || text, () => `人物${numeral(labels.size, LETTERS)}`);
    },
    count: () => labels.size,
  };
}

/** A text to be found in others. */
export interface KnownText {
  readonly text: string;
  readonly mask: (found: string) => string;
  /** Only before さん and the like: a text so short would be found in other words. */
  readonly beforeTitle?: boolean;
}

const TITLE = /^\s*(さん|様|氏|家)/;

/**
 * What a sentence may say in place of a name: 山田 or 太郎, and also 林 before さん, or the reading. Words that the
 * program uses itself are none.
 */
export function partsOf(names: Iterable<string>, readings: Iterable<string>): readonly KnownText[] {
  const parts = [...names].flatMap((name) => {
    const words = name.trim().split(/\s+/);
    if (/\p{Script=Latin}/u.test(name)) return words;
    const characters = [...words.join("")];
    return characters.flatMap((_, place) => [characters.slice(0, place).join(""), characters.slice(place).join("")]);
  });
  const sounds = [...readings].flatMap((reading) => [reading.trim(), ...reading.trim().split(/\s+/)]);
  return [
    ...[...new Set(parts)].map((text) => ({ text, mask: redacted, beforeTitle: [...text].length < 2 })),
    ...sounds.map((text) => ({ text, mask: redacted, beforeTitle: [...text].length < 4 })),
  ].filter(({ text, beforeTitle }) => !isHarmless([{ text }], !beforeTitle) && !isTechnical([{ text }]));
}

/** Masks all known texts in a text, the longest first. Of two that are the same, the earlier one in the list counts. */
export function createFinder(known: readonly KnownText[], fold: Fold): (text: string) => readonly Piece[] {
  const entries = new Map<string, KnownText & { readonly folded: string }>();
  for (const each of known) {
    const folded = fold(each.text).text;
    const earlier = entries.get(folded);
    if (folded !== "" && (earlier === undefined || (earlier.beforeTitle && !each.beforeTitle))) {
      entries.set(folded, { ...each, folded });
    }
  }
  if (entries.size === 0) return (text) => [{ text }];
  const longestFirst = [...entries.values()].sort((a, b) => b.folded.length - a.folded.length);
  const byBeginning = groupBy(longestFirst, ({ folded }) => folded.slice(0, 2));

  return (text) => {
    const { text: folded, starts, ends } = fold(text);
    const pieces: Piece[] = [];
    let done = 0;
    for (let place = 0; place < folded.length; place += 1) {
      const candidates = [folded.slice(place, place + 2), folded[place]!].flatMap((key) => byBeginning.get(key) ?? []);
      const found = candidates.find((candidate) => {
        if (!folded.startsWith(candidate.folded, place)) return false;
        const end = ends[place + candidate.folded.length - 1]!;
        if (candidate.beforeTitle && !TITLE.test(text.slice(end))) return false;
        return !isInsideLatinWord(text, starts[place]!, end);
      });
      if (found === undefined) continue;
      const [start, end] = [Math.max(done, starts[place]!), ends[place + found.folded.length - 1]!];
      if (start > done) pieces.push({ text: text.slice(done, start) });
      pieces.push({ masked: found.mask(text.slice(start, end)) });
      done = end;
      place += found.folded.length - 1;
    }
    if (done < text.length) pieces.push({ text: text.slice(done) });
    return pieces;
  };
}

/** Kim is not found in Kimono. */
function isInsideLatinWord(text: string, start: number, end: number): boolean {
  return (
    /\p{Script=Latin}{2}/u.test(text.slice(Math.max(0, start - 1), start + 1)) ||
    /\p{Script=Latin}{2}/u.test(text.slice(end - 1, end + 1))
  );
}
