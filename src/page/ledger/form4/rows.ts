/*
 * Turns the blocks of form 3 into one row for each living heir. form4Rows gathers the accepted
 * heirs of all blocks, drops repeats and those who cannot stand in the list, and reads the rest
 * from the document. ageOf turns the birth text into full years as of the given day.
 */
import { calcFullYears, parseJapaneseDateText } from "../../base/era-dates";
import type { ProjectDocument } from "../../document/types";
import type { Calculation } from "../../inheritance/calculation";
import { addressOf, hasDied } from "../../persons/person";
import { relationsOf } from "../../persons/relations";
import { form3Blocks } from "../form3/blocks";

/** Somebody alive who has a part in an estate at the end of the chain. */
export interface Form4Row {
  readonly ledgerId: string;
  readonly name: string;
  readonly kana: string;
  /** In full years; undefined when no age can be told. */
  readonly age: number | undefined;
  readonly address: string;
  readonly honseki: string;
  readonly memo: string;
}

/** The living heirs, each where he first occurs. */
export function form4Rows(document: ProjectDocument, calculation: Calculation, today: Date): readonly Form4Row[] {
  const relations = relationsOf(document);
  const blocks = form3Blocks(document, calculation);
  const decedents = new Set(blocks.map((block) => block.decedentLedgerId));
  const heirs = blocks.flatMap(({ rows }) => rows).filter(({ inheritanceState }) => inheritanceState === "承認");
  // A Set keeps the order of insertion, so an heir of two estates stands where he was first met:
  // L2, L3, L2 gives L2, L3.
  return [...new Set(heirs.map((row) => row.ledgerId))].flatMap((ledgerId) => {
    const person = relations.person(ledgerId);
    const text = (field: string) => person?.data[field]?.trim() ?? "";
    // Who is the decedent of any block is left out, even if his own card tells of no death.
    if (person === undefined || person.name === "" || decedents.has(ledgerId) || hasDied(person.data)) return [];
    return {
      ledgerId,
      name: person.name,
      kana: text("kana"),
      age: ageOf(text("birth"), today),
      address: addressOf(person.data),
      honseki: text("honseki"),
      memo: person.data.form4Memo ?? "",
    };
  });
}

function ageOf(birth: string, today: Date): number | undefined {
  const { gregorian } = parseJapaneseDateText(birth);
  const age = gregorian && calcFullYears(gregorian, today);
  // An age of 200 or more counts as unknown: 199 stays, 200 becomes undefined.
  return age !== null && age < 200 ? age : undefined;
}
