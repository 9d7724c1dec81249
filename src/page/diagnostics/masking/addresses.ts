import { getOrCompute } from "#shared/remember";
import { numeral, type Piece, redacted } from "./pieces";

const STEMS = [..."甲乙丙丁戊己庚辛壬癸子丑寅卯辰巳午未申酉戌亥"];

const PREFECTURES = `
  北海道 青森県 岩手県 宮城県 秋田県 山形県 福島県 茨城県 栃木県 群馬県 埼玉県 千葉県 東京都 神奈川県 新潟県 富山県
  石川県 福井県 山梨県 長野県 岐阜県 静岡県 愛知県 三重県 滋賀県 京都府 大阪府 兵庫県 奈良県 和歌山県 鳥取県 島根県
  岡山県 広島県 山口県 徳島県 香川県 愛媛県 高知県 福岡県 佐賀県 長崎県 熊本県 大分県 宮崎県 鹿児島県 沖縄県
`
  .trim()
  .split(/\s+/);

const PREFECTURE = new RegExp(`^(?:${PREFECTURES.join("|")})`);
const MUNICIPALITY = /^([^\d０-９\s●]{1,5}?)([郡市区町村])/u;
/** What an address keeps: numbers, blanks, separators, the words for numbers of plots and houses, and what is masked already. */
const KEPT = /[\d０-９]+|\s+|[-‐–—－、，,。./／]+|大字|字|丁目|番地の|番地|番屋敷|番外|番|号|の|地番|〒|●+/;
/** Characters that only the user's computer knows. They are of use to whoever looks into their drawing. */
const OWN_CHARACTERS = /[\ue000-\uf8ff]/g;

/** No house number: a phone number (090-1234-5678, 03(1234)5678), a postal code, or a longer number of any kind. */
const OTHER_NUMBER = new RegExp(
  [
    "[\\d０-９](?:[-‐‑–—−－ー()（）.+\\s]{0,2}[\\d０-９]){9,}",
    "(?<=〒\\s*|^\\s*)[\\d０-９]{3}[-‐‑–—−－ー]?[\\d０-９]{4}(?![\\d０-９])",
    "[\\d０-９]{6,}",
  ].join("|"),
  "g",
);

/** Something in a sentence that looks like an address: from its prefecture on, or around one of its words. */
const ADDRESS_LIKE = (() => {
  const prefecture = `(?:${PREFECTURES.join("|")})`;
  const character = "[^\\s、。，,（）()「」『』]";
  const word = "(?:大字|丁目|番地|番屋敷|地番)";
  return new RegExp(
    `${prefecture}${character}{0,40}|(?:(?!${prefecture})${character}){1,20}?${word}${character}{0,12}`,
    "gu",
  );
})();

/** Invents places. A real one has the same invented one wherever it stands. */
export function createPlaces() {
  const prefectures = new Map<string, string>();
  const municipalities = new Map<string, string>();
  const places = new Map<string, string>();
  const addresses = new Map<string, string>();
  /** What to look for in other texts. */
  const known = new Map<string, string>();

  const inventPrefecture = (real: string) => {
    const ending = /[都府]$/.exec(real)?.[0] ?? "県";
    return getOrCompute(prefectures, real, () => {
      const before = [...prefectures.values()].filter((invented) => invented.endsWith(ending)).length;
      return numeral(before, STEMS) + ending;
    });
  };
  const inventIn = (invented: Map<string, string>, real: string) => {
    const ownCharacters = real.match(OWN_CHARACTERS)?.join("") ?? "";
    const stem = getOrCompute(invented, real.replace(OWN_CHARACTERS, ""), () => numeral(invented.size, STEMS));
    return ownCharacters + stem;
  };

  const invent = (address: string): string => {
    let rest = address.replace(OTHER_NUMBER, redacted);
    let result = "";
    const take = (real: string, invented: string) => {
      if (real.length > 1 && !known.has(real)) known.set(real, invented);
      result += invented;
      rest = rest.slice(real.length);
    };

    const [prefecture] = PREFECTURE.exec(rest) ?? [];
    if (prefecture !== undefined) take(prefecture, inventPrefecture(prefecture));
    for (let found = MUNICIPALITY.exec(rest); found !== null; found = MUNICIPALITY.exec(rest)) {
      take(found[0], inventIn(municipalities, found[1]!) + found[2]!);
    }
    while (rest !== "") {
      const kept = KEPT.exec(rest);
      const place = rest.slice(0, kept?.index);
      if (place !== "") take(place, `${inventIn(places, place)}地`);
      result += kept?.[0] ?? "";
      rest = rest.slice(kept?.[0].length ?? 0);
    }
    return result;
  };

  const addressOf = (address: string) =>
    address.trim() === "" ? address : getOrCompute(addresses, address, () => invent(address));

  return {
    addressOf,
    /** Masks what looks like an address in a sentence. */
    inSentence: (text: string): readonly Piece[] => {
      const pieces: Piece[] = [];
      let done = 0;
      for (const { 0: address, index } of text.matchAll(ADDRESS_LIKE)) {
        pieces.push({ text: text.slice(done, index) }, { masked: addressOf(address) });
        done = index + address.length;
      }
      return [...pieces, { text: text.slice(done) }];
    },
    known: (): ReadonlyMap<string, string> => known,
    counts: () => ({
      prefectures: prefectures.size,
      municipalities: municipalities.size,
      places: places.size,
    }),
  };
}
