/*
 * Turns the rank of an heir and his special relations into the words for what he is and why he
 * inherits. For descendants and ascendants a special relation goes before the general one, which
 * is kept when there is none.
 */
import type { RowFacts, SpecialRelationType } from "../law/types";

interface HeirWords {
  /** What the heir is to the decedent. */
  readonly relation: string;
  readonly reason: string;
}

/** What an heir of an estate under the old law is called, and why he inherits. */
export function estateHeirWords({ estate, relation, specialRelations }: RowFacts): HeirWords {
  const { asChild, asGrandchild, asParent } = specialRelations;
  switch (estate?.rank) {
    case 1:
      if (asChild !== undefined) return CHILD[asChild];
      if (asGrandchild !== undefined) return grandchildWords(asGrandchild.type, asGrandchild.generation);
      // Here a relation other than exactly 子 is worded as inheritance by representation.
      return { relation, reason: relation === "子" ? "子であるため" : "代襲相続候補であるため" };
    case 2:
      return { relation, reason: "先順位不在の配偶者であるため" };
    case 3:
      if (asParent === undefined) return { relation, reason: "先順位不在の直系尊属であるため" };
      return { relation: PARENT[asParent], reason: `先順位不在の${PARENT[asParent]}であるため` };
    // Rank 4, and also a row without an estate entry, whose rank is undefined.
    default:
      return { relation: "戸主", reason: "先順位不在の戸主であるため" };
  }
}

const CHILD: Readonly<Record<SpecialRelationType, HeirWords>> = {
  legitimate_mother: { relation: "庶子（嫡母庶子関係）", reason: "嫡母庶子関係の庶子であるため" },
  step: { relation: "継子", reason: "継子であるため" },
};

const PARENT: Readonly<Record<SpecialRelationType, string>> = { legitimate_mother: "嫡母", step: "継親" };

/**
 * For "step" and generation 2 the relation reads 継子を通じた孫.
 */
function grandchildWords(type: SpecialRelationType, generation: 2 | 3): HeirWords {
  const child = type === "step" ? "継子" : "庶子";
  return {
    relation: `${child}を通じた${generation === 2 ? "孫" : "曾孫"}`,
    reason: `${child}を通じた${PARENT[type]}の孫として代襲相続候補であるため`,
  };
}
