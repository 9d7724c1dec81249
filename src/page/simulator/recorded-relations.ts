/*
 * Works out from the chart what each possible heir is to the decedent on the day of death, as a
 * map by person ID. Spouses and special children are entered first, then descendants, ascendants
 * and collaterals by blood or adoption links. The order of these steps decides who is what,
 * because the later kin steps leave alone whoever is already in the map.
 */
import { groupBy } from "../base/group-by";
import { type Kin, kinOf, linkedOnDay, type Moment, nearest } from "../heirs/descent/descent";
import { iezukiStatusesForParent } from "../heirs/descent/house-born-stepchild";
import { linkWeight } from "../heirs/descent/link-weight";
import { relationWords } from "../heirs/descent/relation-words";
import { specialRelationsAt } from "../heirs/descent/special-relations";
import { lawPeriodOn } from "../heirs/law/law-periods";
import { dayOfDeathOf, hadDiedBefore } from "../heirs/law/life";
import { kinBelowParents } from "../heirs/ranks/siblings";
import type { Relations } from "../persons/model";
import type { Relation } from "./relations";

/** What the chart makes of a person, and his parents on the line that leads from the decedent or his parents down to him. */
export interface RecordedRelation {
  readonly relation: Relation;
  readonly parents: readonly string[];
}

/** Everybody who may inherit when the decedent dies, nobody further up than the nearest living ascendants. */
export function recordedRelations(relations: Relations, decedentId: string): ReadonlyMap<string, RecordedRelation> {
  const day = dayOfDeathOf(relations, decedentId);
  const period = lawPeriodOn(day) || "current";
  const moment: Moment = { decedentId, day, period, admitsDoubtful: true };
  const found = new Map<string, RecordedRelation>();
  const add = (kin: ReadonlyMap<string, Kin>, byGeneration: readonly Relation[]) => {
    // Kin with an obstacle go before the links are built, so they are neither listed nor named as
    // anybody's parent.
    const relatives = new Map([...kin].filter(([, { obstacle }]) => obstacle === undefined));
    const links = [...relatives.keys()].flatMap((parent) =>
      linkedOnDay(relations, moment, parent, "down").map((child) => ({ parent, child })),
    );
    const linksTo = groupBy(links, (link) => link.child);
    for (const [id, { generation }] of relatives) {
      if (found.has(id)) continue;
      const parents = linksTo.get(id)?.map((link) => link.parent) ?? [];
      // Generation 1 takes the first relation, and generations beyond the list take the last: a
      // descendant of generation 5 becomes a great-grandchild.
      found.set(id, { relation: byGeneration[generation - 1] ?? byGeneration.at(-1)!, parents });
    }
  };

  for (const [id, word] of relationWords(relations, decedentId, day)) {
    if (word === "配偶者") found.set(id, { relation: "spouse", parents: [] });
  }
  for (const { specialParentId, childId, type } of specialRelationsAt(relations, day)) {
    if (specialParentId !== decedentId) continue;
    found.set(childId, { relation: type === "step" ? "old-stepchild" : "old-shoshi", parents: [] });
  }
  // Runs after the special relations on purpose: a child found in both ends up as house-attached,
  // since set replaces the earlier entry.
  for (const { row, mode } of iezukiStatusesForParent(relations, decedentId, day)) {
    if (mode === "heir") found.set(row.childId, { relation: "house-attached-stepchild", parents: [] });
  }
  add(kinOf(relations, moment, decedentId, "down"), ["child", "grandchild", "great-grandchild"]);
  // Replacing the value of an existing key adds no entry to the map, so changing it during the
  // loop is harmless.
  for (const [id, { relation, parents }] of found) {
    const isNonMarital = relation === "child" && linkWeight(relations, decedentId, id) === 1n;
    if (isNonMarital) found.set(id, { relation: "nonmarital-child", parents });
  }
  const ascendants = [...kinOf(relations, moment, decedentId, "up")];
  // Parents are kept even if they died before the decedent; further up, only the living count, and
  // of them only the nearest.
  const parents = ascendants.filter(([, { generation }]) => generation === 1);
  const others = ascendants.filter(([id, kin]) => kin.generation > 1 && !hadDiedBefore(relations, id, day));
  add(new Map([...parents, ...nearest(new Map(others))]), ["parent", "grandparent"]);
  // Generations count from the parents here: 1 is a sibling, 2 a nephew or niece, 3 and more a
  // collateral descendant.
  for (const kin of kinBelowParents(relations, moment)) {
    add(kin, ["sibling-full", "nephew-niece", "collateral-descendant"]);
  }
  return found;
}
