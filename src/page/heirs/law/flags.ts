import type { CardPatch } from "../../document/cards";
import type { CardData } from "../../document/types";
import type { Relations } from "../../persons/model";
import { scopedFlags } from "../../persons/references";
import { dayOfDeathOf } from "./life";
import type { EstateBasis, Stage } from "./types";

/*
 * Two decisions of the user change who inherits. 廃除 is kept for each inheritance, so for each decedent and estate;
 * 同時死亡の推定 for each day of death, since it says something about deaths and not about one inheritance. Older files have
 * one mark per person instead, which counts wherever no decision is recorded. What they say of 相続放棄 has no effect.
 */

export type ScopedFlag = "disinheritanceScoped" | "sameDeathScoped";

type FlagScope = Pick<Stage, "decedentId" | "estateBasis" | "respectDisinheritance" | "passesOver">;

/** Whether 廃除 keeps a person out of this inheritance. */
export function isDisinherited(relations: Relations, stage: FlagScope, id: string): boolean {
  if (stage.passesOver?.has(id)) return true;
  if (!stage.respectDisinheritance) return false;
  const scope = inheritanceKey(stage.decedentId, stage.estateBasis);
  return isSet(relations, id, "disinheritanceScoped", scope, "disinheritance");
}

/** 同時死亡の推定 for the person's own day of death. It does not say who else died then. */
export function isSameDeathPresumed(relations: Relations, id: string): boolean {
  return isSet(relations, id, "sameDeathScoped", deathDayKey(relations, id), "sameDeathPresumption");
}

/** Names one inheritance: "L0012|auto". */
export function inheritanceKey(decedentId: string, estateBasis: EstateBasis): string {
  return decedentId === "" ? "" : `${decedentId}|${estateBasis}`;
}

/** The day of death as eight digits; empty without one. A record ends to count when the date is corrected. */
export function deathDayKey(relations: Relations, id: string): string {
  const death = dayOfDeathOf(relations, id);
  return death === Infinity ? "" : String(death);
}

/** The attribute as it has to be stored; undefined without a key, because then nothing can be recorded. */
export function withScopedFlag(
  data: CardData,
  flag: ScopedFlag,
  key: string,
  on: boolean,
): Readonly<Partial<Record<ScopedFlag, string>>> | undefined {
  if (key === "") return undefined;
  const { [key]: _, ...others } = scopedFlags(data[flag]);
  const records = on ? { ...others, [key]: "1" } : others;
  return { [flag]: Object.keys(records).length === 0 ? "" : JSON.stringify(records) };
}

export function hasScopedFlag(data: CardData, flag: ScopedFlag): boolean {
  return Object.values(scopedFlags(data[flag])).some(isOn);
}

/**
 * Turns the marks of older files into records: 廃除 becomes one for the first inheritance, which the user is then asked to
 * review. A mark stays, and goes on counting, where no record can be made of it.
 */
export function recordedOldMarks(relations: Relations): readonly CardPatch[] {
  const firstInheritance = inheritanceKey(relations.decedent?.id ?? "", "auto");
  return relations.persons.flatMap(({ id, data }) => {
    const disinheritance = isOn(data.disinheritance)
      ? withScopedFlag(data, "disinheritanceScoped", firstInheritance, true)
      : undefined;
    const sameDeath = isOn(data.sameDeathPresumption)
      ? withScopedFlag(data, "sameDeathScoped", deathDayKey(relations, id), true)
      : undefined;
    if (disinheritance === undefined && sameDeath === undefined) return [];
    const dataset = {
      ...(disinheritance && { ...disinheritance, disinheritance: "", zkFlagsMigrated: "1" }),
      ...(sameDeath && { ...sameDeath, sameDeathPresumption: "" }),
    };
    return { personId: id, dataset };
  });
}

/** A record decides, also one that says no; the older mark only counts without any. */
function isSet(
  relations: Relations,
  id: string,
  flag: ScopedFlag,
  key: string,
  olderMark: "disinheritance" | "sameDeathPresumption",
): boolean {
  const data = relations.person(id)?.data ?? {};
  const records = scopedFlags(data[flag]);
  return isOn(key !== "" && Object.hasOwn(records, key) ? records[key] : data[olderMark]);
}

function isOn(value: unknown): boolean {
  return String(value ?? "").trim() === "1";
}
