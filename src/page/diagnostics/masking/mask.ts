import { getOrCompute } from "#shared/remember";
import { createPlaces } from "./addresses";
import { hasSeveralWords, isHarmless, isTechnical, TOKENS } from "./harmless";
import type { Area, Treatment } from "./keys";
import { isOwnLabel } from "./labels";
import { createFinder, createFold, createLabels, type KnownText, partsOf } from "./names";
import { inTexts, joined, redacted } from "./pieces";
import { type Place, walk } from "./walk";

export const MASK_VERSION = "mask-v2-allowlist";

/** How many different ones were replaced; of pictures, how many there were. */
export interface MaskCounts {
  readonly names: number;
  readonly prefectures: number;
  readonly municipalities: number;
  readonly places: number;
  readonly images: number;
}

/**
 * A copy of a report about the program that tells of no client: names become 人物A, 人物B, places invented ones, and other
 * texts ●, unless their look shows that they are harmless. The first labels go to `seedNames`. What stood for what is forgotten.
 */
export function maskReportObject(
  report: unknown,
  seedNames: readonly string[] = [],
): { readonly result: unknown; readonly stats: MaskCounts } {
  const fold = createFold();
  const labels = createLabels(fold);
  const places = createPlaces();
  const names = new Set<string>();
  const readings = new Set<string>();
  const ids = new Map<string, string>();
  let images = 0;

  const nameOf = (text: string) => {
    if (text.trim() === "" || MEANS_NOBODY.has(text.trim())) return text;
    names.add(text.trim());
    return labels.labelOf(text);
  };
  const registerOf = (text: string) => {
    const [head = "", ...rest] = text.split("__");
    return rest.length === 0 ? nameOf(head) : `${nameOf(head)}__${places.addressOf(rest.join("__"))}`;
  };
  const idOf = (text: string) =>
    text.trim() === "" || isTechnical([{ text }])
      ? text
      : getOrCompute(ids, text.trim(), () => `masked-${ids.size + 1}`);

  /** What can be masked without knowing the whole report. */
  const replaced = (text: string, treatment: Treatment): string | undefined => {
    switch (treatment) {
      case "name":
        return nameOf(text);
      case "address":
        return places.addressOf(text);
      case "register":
        return registerOf(text);
      case "id":
        return idOf(text);
      default:
        return undefined;
    }
  };

  for (const name of seedNames) nameOf(name);
  walk(report, {
    text(text, { treatment }) {
      if (isImage(text)) images += 1;
      else if (treatment === "hidden") readings.add(text);
      else replaced(text, treatment);
      return text;
    },
    key: (key) => key,
  });

  const isSearched = (text: string) => !isHarmless([{ text }]) && !isTechnical([{ text }]);
  const nameToFind = (text: string): KnownText => ({ text, mask: () => labels.labelOf(text) });
  const namesOfWords = [...names].filter(hasSeveralWords).map(nameToFind);
  const known: readonly KnownText[] = [
    ...namesOfWords,
    ...[...names].filter(isSearched).map(nameToFind),
    ...[...places.known()]
      .filter(([text]) => isSearched(text))
      .map(([text, invented]) => ({ text, mask: () => invented })),
  ];
  const find = createFinder(known, fold);
  const findNamesOfWords = createFinder(namesOfWords, fold);
  const findWithParts = createFinder([...known, ...partsOf(names, readings)], fold);

  /** Lines and flags are stored under keys that name persons by ID. */
  const withMaskedIds = (text: string) =>
    ids.size === 0 ? text : text.replace(TOKENS, (token) => ids.get(token) ?? token);

  const masked = (text: string, { area, treatment }: Place): string => {
    if (isImage(text)) return BLANK_PICTURE;
    switch (treatment) {
      case "open":
        return text;
      case "hidden":
        return redacted(text);
      case "control":
        return CONTROL.test(text) ? text : masked(text, { area, treatment: "unknown" });
      case "label":
        return isOwnLabel(text) ? text : masked(text, { area, treatment: "unknown" });
      case "message":
        return ids.get(text.trim()) ?? joined(find(text));
      case "finding":
        return joined(inTexts(places.inSentence(text), findWithParts));
      case "typed":
      case "unknown": {
        const isUnknown = treatment === "unknown";
        const withIds = isUnknown ? withMaskedIds(text) : text;
        if (isUnknown && isTechnical([{ text: withIds }])) return withIds;
        if (isHarmless([{ text }])) return joined(findNamesOfWords(text));
        const pieces = inTexts(places.inSentence(text), find);
        const mayPass = isHarmless(pieces) || (isUnknown && isTechnical(pieces));
        return mayPass ? joined(pieces) : redacted(text);
      }
      default:
        return replaced(text, treatment)!;
    }
  };
  const remembered = new Map<string, string>();
  const result = walk(report, {
    text: (text, place) =>
      getOrCompute(remembered, `${place.area} ${place.treatment} ${text}`, () => masked(text, place)),
    key: (key, area) =>
      FIELD.test(key) ? key : masked(key, { area, treatment: isOfProgram(area) ? "message" : "unknown" }),
  });
  return { result, stats: { names: labels.count(), ...places.counts(), images } };
}

function isOfProgram(area: Area): boolean {
  return area === "result" || area === "times";
}

/** The calculation reads them as a missing name, so it has to find them again. */
const MEANS_NOBODY = new Set(["氏名未入力", "未選択", "(無名)"]);

/** The name of a field, and not of a person by which a map is ordered. */
const FIELD = /^_?[a-z][A-Za-z0-9]*$/;

/** The ID of a control, or what the log says of one. A memo's field has names there, which "__" joins. */
const CONTROL = /^(?:#?[A-Za-z][A-Za-z\d]*(?:[-_][A-Za-z\d]+)*|[a-z]+\(値は非記録\))$/;

const BLANK_PICTURE =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR42mNgAAIAAAUAAen63NgAAAAASUVORK5CYII=";

function isImage(text: string): boolean {
  return text.length > 32 && /^\s*data:|;base64,/i.test(text);
}
