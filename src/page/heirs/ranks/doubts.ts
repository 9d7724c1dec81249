import type { Relations } from "../../persons/model";
import { type Kin, kinOf, nearest } from "../descent/descent";
import { hasLinksInDoubt } from "../descent/legal-links";
import { shareText } from "../law/fractions";
import type { CheckReason, Places, Stage } from "../law/types";
import { sharesOf } from "./shares";
import { kinBelowParents } from "./siblings";

/*
 * What missing data could change. The search for heirs runs a second time as if all of it were in favour of those whom it
 * concerns; whoever then inherits otherwise than before is undecided.
 */

/** Whether anything is missing that could tell who is related to the decedent. */
export function lacksData(relations: Relations, stage: Stage): boolean {
  const { decedentId } = stage;
  const maps = [
    kinOf(relations, stage, decedentId, "down"),
    kinOf(relations, stage, decedentId, "up"),
    ...kinBelowParents(relations, stage),
  ];
  return hasLinksInDoubt(relations, stage.day) || maps.some((map) => [...map.values()].some(lacksDate));
}

/** Compares both searches. Nobody's share is certain while somebody is undecided; a hold for another reason stays. */
export function findDoubts(
  relations: Relations,
  stage: Stage,
  places: Places,
  withThem: Places,
): Pick<Places, "doubts" | "hold"> {
  const claims = claimsIn(relations, stage, places);
  const possibleClaims = claimsIn(relations, stage, withThem);
  const undecided = [...withThem.heirs].filter((id) => possibleClaims.get(id) !== claims.get(id));
  // Of the others only the share is open.
  const newcomers = undecided.filter((id) => !places.heirs.has(id));
  const names = (newcomers.length > 0 ? newcomers : undecided).map((id) => relations.person(id)?.name || id);
  const hold = places.hold ?? (names.length === 0 ? undefined : { cause: "undecided", names });
  const isAscendantHeld = hold?.cause === "undecided" && isAscendantsTurn(stage, places);
  return {
    doubts: new Map([
      ...(isAscendantHeld ? ascendantsInDoubt(relations, stage, withThem) : []),
      ...siblingsInDoubt(relations, stage, places, withThem),
      ...descendantsInDoubt(relations, stage, places, withThem),
    ]),
    ...(hold && { hold }),
  };
}

type Doubt = readonly [id: string, reason: CheckReason];

/** Who is a descendant if the dates say so. They may be missing on the line of a parent whom he does not represent. */
function descendantsInDoubt(relations: Relations, stage: Stage, places: Places, withThem: Places): readonly Doubt[] {
  const map = stage.road === "isan" ? "estate" : "descendants";
  const kin = kinOf(relations, stage, stage.decedentId, "down");
  return [...withThem[map]].flatMap(([id, { lines = [] }]): readonly Doubt[] => {
    if (places[map].has(id) || !lacksDate(kin.get(id))) return [];
    const parents = lines.map((line) => line.at(-2));
    return [[id, parents.includes(kin.get(id)!.through) ? "check.adoptionDates" : "check.otherLineDate"]];
  });
}

function siblingsInDoubt(relations: Relations, stage: Stage, places: Places, withThem: Places): readonly Doubt[] {
  const maps = kinBelowParents(relations, stage);
  return [...withThem.siblings.keys()]
    .filter((id) => !places.siblings.has(id) && maps.some((kin) => lacksDate(kin.get(id))))
    .map((id) => [id, "check.adoptionDates"]);
}

function ascendantsInDoubt(relations: Relations, stage: Stage, withThem: Places): readonly Doubt[] {
  const kin = kinOf(relations, stage, stage.decedentId, "up");
  return [...nearest(withThem.ascendants).keys()]
    .filter((id) => lacksDate(kin.get(id)))
    .map((id) => [id, "check.ascendantDates"]);
}

/** Whether nobody inherits for certain who comes before the ascendants. */
function isAscendantsTurn({ road }: Stage, { rank }: Places): boolean {
  return rank === 0 || rank >= (road === "isan" ? 3 : 2);
}

function lacksDate(kin: Kin | undefined): boolean {
  return kin?.obstacle?.kind === "dateMissing";
}

/** In which rank each heir inherits and how much, to compare. */
function claimsIn(relations: Relations, stage: Stage, places: Places): ReadonlyMap<string, string> {
  const shares = sharesOf(relations, stage, places, [...places.heirs]);
  return new Map(
    [...shares].map(([id, share]) => [id, `${places.rank} ${share === undefined ? "?" : shareText(share)}`]),
  );
}
