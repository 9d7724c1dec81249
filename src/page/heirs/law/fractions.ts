import type { LegalShareText, ShareFraction } from "./types";

export const WHOLE: ShareFraction = { n: 1n, d: 1n };

/** Beyond this no common denominator is shown: nobody could read it. */
const MAX_COMMON_DENOMINATOR = 10n ** 12n;

/** 1 for two zeros. */
function form2Gcd(a: bigint, b: bigint): bigint {
  let [x, y] = [absolute(a), absolute(b)];
  while (y !== 0n) [x, y] = [y, x % y];
  return x === 0n ? 1n : x;
}

function form2Lcm(a: bigint, b: bigint): bigint {
  return absolute(a / form2Gcd(a, b)) * absolute(b);
}

/** In lowest terms, the sign on the numerator. */
export function reducedShare(n: bigint, d: bigint): ShareFraction {
  const divisor = d < 0n ? -form2Gcd(n, d) : form2Gcd(n, d);
  return { n: n / divisor, d: d / divisor };
}

/** As it stands, not reduced. */
export function shareText({ n, d }: ShareFraction): LegalShareText {
  if (n === 0n) return "なし";
  return d === 1n ? String(n) : `${n}/${d}`;
}

/** In lowest terms; undefined for なし, 要確認 and everything else that is no number. */
export function readShare(text: LegalShareText): ShareFraction | undefined {
  const [, n, d = "1"] = /^(-?[0-9]+)(?:\s*\/\s*(-?[0-9]+))?$/.exec(text.trim()) ?? [];
  return n === undefined || BigInt(d) === 0n ? undefined : reducedShare(BigInt(n), BigInt(d));
}

/** The sum, not reduced (1/2 and 1/2 give 2/2); a side that is no number does not count. */
export function addShareTexts(left: LegalShareText, right: LegalShareText): LegalShareText {
  const [a, b] = [readShare(left), readShare(right)];
  if (a === undefined || b === undefined) return shareText(a ?? b ?? { n: 0n, d: 1n });
  if (a.d === b.d) return shareText({ n: a.n + b.n, d: a.d });
  return shareText({ n: a.n * b.d + b.n * a.d, d: a.d * b.d });
}

/** The product of both sides in lowest terms, not reduced again; なし unless both are numbers. */
export function multiplyShareTexts(left: LegalShareText, right: LegalShareText): LegalShareText {
  const [a, b] = [readShare(left), readShare(right)];
  return a === undefined || b === undefined ? "なし" : shareText({ n: a.n * b.n, d: a.d * b.d });
}

/** The shares of a stage as they are shown: each in lowest terms, then all over one denominator. Words stay. */
export function overOneDenominator(shares: ReadonlyMap<string, LegalShareText>): ReadonlyMap<string, LegalShareText> {
  const fractions = new Map<string, ShareFraction>();
  for (const [key, text] of shares) {
    const share = readShare(text);
    if (share !== undefined && share.n > 0n) fractions.set(key, share);
  }
  const common = commonDenominator([...fractions.values()]);
  const shown = ({ n, d }: ShareFraction) =>
    shareText(common === undefined ? { n, d } : { n: (n * common) / d, d: common });
  return new Map([...shares].map(([key, text]) => [key, fractions.has(key) ? shown(fractions.get(key)!) : text]));
}

export interface ShareTotalCheck {
  readonly ok: boolean;
  readonly totalText: string;
  readonly count: number;
}

/** Whether the heirs' shares make up the whole; undefined when there is nobody, or a share is no number. */
export function checkShareTotal(shares: readonly LegalShareText[]): ShareTotalCheck | undefined {
  const fractions = shares.map(readShare).filter((share) => share !== undefined);
  const common = commonDenominator(fractions);
  if (shares.length === 0 || fractions.length < shares.length || common === undefined) return undefined;
  const total = fractions.reduce((sum, { n, d }) => sum + (n * common) / d, 0n);
  const { n, d } = reducedShare(total, common);
  return { ok: n === d, totalText: d === 1n ? String(n) : `${total}/${common}`, count: shares.length };
}

function commonDenominator(fractions: readonly ShareFraction[]): bigint | undefined {
  const common = fractions.reduce((sum, { d }) => (sum > MAX_COMMON_DENOMINATOR ? sum : form2Lcm(sum, d)), 1n);
  return common > MAX_COMMON_DENOMINATOR ? undefined : common;
}

function absolute(value: bigint): bigint {
  return value < 0n ? -value : value;
}
