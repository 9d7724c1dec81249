/*
 * Plays a user who enters the facts of a house in random order, with corrections, until none is
 * left to tell. It starts from a copy of the true document with these fields blanked. Each round
 * opens one card, enters or clears some facts, saves, and carries the saved document into the next
 * round. `untold` steers the loop and is updated only after the save.
 */
import type { ProjectDocument } from "../../document/types";
import { relationsOf } from "../../persons/relations";
import { openDraft } from "../draft";
import { giverOptions, withReceiveType } from "../givers";
import { savePerson } from "../save/save-person";
import { withoutData } from "./facts";
import { TODAY } from "./save";

const HOUSE = ["death", "oldLawKoshu", "retirement", "nyufuMarriage", "nyufuDivorce", "oldLawFromLedgerId"] as const;
const DESIGNATION = ["oldLawReceiveEnabled", "oldLawReceiveType", "oldLawFromName"];

/**
 * Enters card by card what `truth` says of a house: who died when, was 戸主, retired, married as 入夫 and received by 家督相続. Some
 * of it is taken back and entered again. A 家督相続 that 保存 calls missing is entered later.
 */
export function enterHouse(truth: ProjectDocument, random: () => number): ProjectDocument {
  const happens = (probability: number) => random() < probability;
  const { persons, person } = relationsOf(truth);
  const facts = persons.flatMap(({ id, data }) => HOUSE.filter((field) => data[field]).map((field) => ({ id, field })));
  // Holds the same objects as `facts`, so `has` works by identity.
  const untold = new Set(facts);
  let document = withoutData(truth, [...HOUSE, ...HOUSE.map((field) => `${field}Enabled`), ...DESIGNATION]);
  while (untold.size > 0) {
    // Drawing a fact rather than a person favours cards with much left to tell.
    const { id } = [...untold][Math.floor(random() * untold.size)]!;
    const { data } = person(id)!;
    const touched = facts.filter((fact) => fact.id === id && happens(untold.has(fact) ? 0.7 : 0.1));
    let draft = openDraft(document, id)!;
    for (const fact of touched) {
      const isEntered = untold.has(fact);
      if (fact.field === "oldLawFromLedgerId") {
        // The type goes in first, so that the givers are looked up for a draft that has it.
        draft = withReceiveType(document, draft, isEntered ? "katoku" : "");
        const giver = giverOptions(document, draft).find(({ value }) => value === data.oldLawFromLedgerId);
        const chosen = { oldLawFromLedgerId: giver?.value ?? "", oldLawFromName: giver?.name ?? "" };
        draft = { ...draft, fields: { ...draft.fields, ...chosen } };
      } else {
        const flag = `${fact.field}Enabled`;
        // The flag is set only where the draft has such a field.
        const ticked = flag in draft.fields ? { [flag]: isEntered ? "1" : "" } : {};
        draft = { ...draft, fields: { ...draft.fields, ...ticked, [fact.field]: isEntered ? data[fact.field]! : "" } };
      }
    }
    const result = savePerson(document, draft, TODAY);
    if (!result.ok) throw result.error ?? new Error(result.message);
    document = result.document;
    // An entered fact leaves `untold` unless the save reports the 家督相続 as missing; one that was
    // taken back returns to it.
    for (const fact of touched) {
      const isMissing = fact.field === "oldLawFromLedgerId" && result.message.includes("家督相続");
      if (!untold.has(fact)) untold.add(fact);
      else if (!isMissing) untold.delete(fact);
    }
  }
  return document;
}
