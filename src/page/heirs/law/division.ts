import { groupBy } from "../../base/group-by";
import { reducedShare } from "./fractions";
import type { ShareFraction } from "./types";

/** Somebody's part of the estate. A person can have several. */
export type Part = readonly [id: string, share: ShareFraction];

/**
 * The parts of heirs who stand at the ends of `lines`, each leading from the decedent's child or sibling down to the heir: every
 * generation divides what came to its parent, by the weights of the children.
 */
export function divideDownLines(
  lines: readonly (readonly string[])[],
  estate: ShareFraction,
  decedentId: string,
  weigh: (parentId: string, childId: string) => bigint,
): readonly Part[] {
  const branches = [...groupBy(lines, ([childId]) => childId!)];
  const weights = branches.map(([childId]) => weigh(decedentId, childId));
  const total = sum(weights);
  return branches.flatMap(([childId, branch], place) => {
    const share = partOf(estate, weights[place]!, total);
    const below = branch.map((line) => line.slice(1));
    const isHeir = below.some((line) => line.length === 0);
    return isHeir ? [[childId, share] as const] : divideDownLines(below, share, childId, weigh);
  });
}

/** All parts of each person together. */
export function addUp(parts: readonly Part[]): ReadonlyMap<string, ShareFraction> {
  const shares = new Map<string, ShareFraction>();
  for (const [id, share] of parts) {
    const { n, d } = shares.get(id) ?? { n: 0n, d: 1n };
    shares.set(id, reducedShare(n * share.d + share.n * d, d * share.d));
  }
  return shares;
}

export function partOf({ n, d }: ShareFraction, weight: bigint, total: bigint): ShareFraction {
  return reducedShare(n * weight, d * total);
}

function sum(weights: readonly bigint[]): bigint {
  return weights.reduce((total, weight) => total + weight, 0n);
}
