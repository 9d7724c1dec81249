import { normalizePersonSearchText } from "#shared/search-text";

/** Whether the target has all characters of the query in their order, with any others between them. */
export function isScatteredOver(query: string, target: string): boolean {
  if (query === "") return false;
  let place = 0;
  for (let i = 0; i < target.length && place < query.length; i += 1) if (target[i] === query[place]) place += 1;
  return place === query.length;
}

/** The edit distance. It stops counting once the distance is certain to exceed `bound`, and then gives `bound` + 1. */
export function editDistance(a: string, b: string, bound = 2): number {
  if (a === b) return 0;
  if (a === "" || b === "") return a.length + b.length;
  if (Math.abs(a.length - b.length) > bound) return bound + 1;
  let row = Array.from({ length: b.length + 1 }, (_, i) => i);
  for (let i = 1; i <= a.length; i += 1) {
    const next = [i];
    for (let j = 1; j <= b.length; j += 1) {
      const replaced = row[j - 1]! + (a[i - 1] === b[j - 1] ? 0 : 1);
      next.push(Math.min(replaced, row[j]! + 1, next[j - 1]! + 1));
    }
    if (Math.min(...next) > bound) return bound + 1;
    row = next;
  }
  return row[b.length]!;
}

/** The smallest distance of the query to any piece of the target that is about as long; more than `bound` is no match. */
export function nearestDistance(query: string, target: string, bound = 2): number {
  if (query === "" || target === "") return Infinity;
  if (target.includes(query)) return 0;
  let best = Infinity;
  const longest = Math.min(target.length, query.length + bound);
  for (let length = Math.max(1, query.length - bound); length <= longest; length += 1) {
    for (let start = 0; start + length <= target.length; start += 1) {
      const piece = target.slice(start, start + length);
      best = Math.min(best, editDistance(query, piece, bound));
    }
  }
  return best;
}

/** Whether the query is contained in a target, scattered over it or mistyped by a character or two. An empty one always matches. */
export function isFuzzyMatch(query: string, targets: readonly string[]): boolean {
  const wanted = normalizePersonSearchText(query);
  if (wanted === "") return true;
  const texts = targets.map(normalizePersonSearchText);
  if (texts.some((text) => text.includes(wanted))) return true;
  if (wanted.length === 1) return false;
  const bound = wanted.length <= 4 ? 1 : 2;
  return texts.some((text) => isScatteredOver(wanted, text) || nearestDistance(wanted, text, bound) <= bound);
}
