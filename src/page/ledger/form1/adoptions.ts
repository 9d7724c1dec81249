/*
 * Words each adoption among the parent links twice, once for the adopter and once for the adopted,
 * and joins the texts of each person; who has none is missing from the map.
 */
import { rememberFor } from "#shared/remember";
import { adoptionBetween } from "../../heirs/descent/adoptions";
import type { Relations } from "../../persons/model";

/** By person ID, whom a person adopted and who adopted him: "養子（普通）：花子（縁組 昭和40年3月1日）". */
export const adoptionSummaries = rememberFor((relations: Relations): ReadonlyMap<string, string> => {
  const parts = new Map<string, Set<string>>();
  const add = (id: string, word: string, otherId: string, dates: string) => {
    const name = relations.person(otherId)?.name ?? "";
    // Somebody without a name is left out, and the set keeps equal texts from appearing twice.
    if (name !== "") parts.set(id, (parts.get(id) ?? new Set()).add(`${word}：${name}${dates}`));
  };
  for (const { parentId, childId, rowOnParent, rowOnChild } of relations.parentLinks) {
    const adoption = adoptionBetween(relations, parentId, childId);
    const [status = "", relation = ""] = [rowOnParent?.status, rowOnChild?.relation];
    // Either row may be the only one to tell of the adoption. With no status but the relation
    // "養父", the parent gets the general "養子" and the child "養父".
    const [isAdopted, isAdoptive] = [/養[子女]/.test(status), /養[父母]/.test(relation)];
    if (!adoption.isAdoptive && !isAdopted && !isAdoptive) continue;
    add(parentId, isAdopted ? status : "養子", childId, datesOf(adoption));
    add(childId, isAdoptive ? relation : "養親", parentId, datesOf(adoption));
  }
  return new Map([...parts].map(([id, texts]) => [id, [...texts].join(" / ")]));
});

function datesOf({ adoptionDate, dissolutionDate }: ReturnType<typeof adoptionBetween>): string {
  const dates = [adoptionDate && `縁組 ${adoptionDate}`, dissolutionDate && `離縁 ${dissolutionDate}`].filter(Boolean);
  return dates.length === 0 ? "" : `（${dates.join("／")}）`;
}
