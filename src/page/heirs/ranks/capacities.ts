/*
 * Words the capacities in which one heir inherits, so that double ones can be shown. Both exported
 * functions make one label for each line and leave it to `twoOrMore` to decide whether there is
 * anything to say.
 */
import type { Relations } from "../../persons/model";
import type { SiblingBranch } from "../law/types";

/** 二重の相続資格 of a descendant, by his lines; undefined for somebody with one capacity. */
export function descendantCapacities(
  relations: Relations,
  paths: readonly (readonly string[])[],
): readonly string[] | undefined {
  return twoOrMore(
    paths.map((path) => {
      // The person just above the heir: for a path of 子 and 孫 that is 子. A path of one has nobody
      // there, so the heir is a child himself.
      const representedId = path.at(-2);
      return representedId === undefined ? "被相続人の子" : representing(relations.person(representedId)?.name);
    }),
  );
}

export function siblingCapacities(branches: readonly SiblingBranch[]): readonly string[] | undefined {
  return twoOrMore(
    branches.map(({ generation, branchName }) => (generation === 1 ? "被相続人の兄弟姉妹" : representing(branchName))),
  );
}

function representing(name = ""): string {
  return `${name || "被代襲者"}の代襲相続人`;
}

function twoOrMore(labels: readonly string[]): readonly string[] | undefined {
  const distinct = [...new Set(labels)];
  return distinct.length > 1 ? distinct : undefined;
}
