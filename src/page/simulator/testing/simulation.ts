import { shareText } from "../../heirs/law/fractions";
import { startSimulation } from "../actions";
import { formsOffered, type InheritanceForm, lawForStartDate, type SimulatorLawKey } from "../laws";
import { categoryForRelation, RELATIONS, type Relation } from "../relations";
import { loadedRow } from "../rows";
import { calculate } from "../rules/calculate";
import type { Loss, SecondRelation, Settings, Simulation, SimulatorRow } from "../types";

/*
 * A table in one line, "妻 spouse, 長女 child †2015-01-01, 孫 grandchild →長女". Everybody has the right that the form
 * requires, unless "-" takes it. With "?child" the user has said nothing yet, and only the chart makes him a child. After the
 * relation:
 *
 *   *2015-01-01  born           養2015-01-01  adopted            →長女       represents her
 *   †2015-01-01  died           離2015-01-01  adoption dissolved  →例外 長女  although born before her adoption
 *   @10:00:00    time of death  失2015-01-01  lost the right      +substitute  second qualification
 *   !renounced   loss           胎            has the right of a child not yet born
 */

/** Today is 2025-01-01. The decedent died on the day of the start; the rest of the settings can be changed. */
export function simulation(start: string, people: string, changes: Partial<Settings> = {}): Simulation {
  const empty = startSimulation("2025-01-01");
  const law: SimulatorLawKey = changes.law ?? lawForStartDate(start)!;
  const form = changes.form ?? formsOffered(law, "death")[0]!;
  const rows = people.split(",").map((person) => rowFrom(person.trim(), form));
  return {
    ...empty,
    baseRows: rows,
    rows,
    decedent: { name: "故", death: start },
    settings: { ...empty.settings, start, law, form, ...changes },
  };
}

/** "妻 1/2, 長男 1/2" */
export function sharesIn({ shares = new Map() }: Simulation): string {
  return [...shares].map(([id, share]) => `${id} ${shareText(share)}`).join(", ");
}

export function sharesOf(start: string, people: string, changes?: Partial<Settings>): string {
  return sharesIn(calculate(simulation(start, people, changes)));
}

function rowFrom(person: string, form: InheritanceForm): SimulatorRow {
  const [name = "", word = "", ...signs] = person.replace("→例外 ", "→ex:").split(/\s+/);
  const relation = word.replace("?", "");
  if (!Object.hasOwn(RELATIONS, relation)) throw new Error(`Not a relation: "${relation}" in "${person}"`);
  const known = relation as Relation;
  const right = `${form}-heir` as const;
  const fields = signs.map((sign): Partial<SimulatorRow> => {
    const rest = sign.slice(1);
    if (sign === "-") return { inheritanceRight: "" };
    if (sign === "胎" && right !== "house-heir") return { inheritanceRight: `${right}-fetus` };
    if (sign.startsWith("*")) return { birth: rest };
    if (sign.startsWith("†")) return { death: rest };
    if (sign.startsWith("@")) return { deathTime: rest };
    if (sign.startsWith("養")) return { adoptionDate: rest };
    if (sign.startsWith("離")) return { dissolutionDate: rest };
    if (sign.startsWith("失")) return { lossDate: rest };
    if (sign.startsWith("→ex:")) return { subject: sign.slice(4), substitutionException: true };
    if (sign.startsWith("→")) return { subject: rest };
    if (sign.startsWith("+")) return { secondRelation: rest as SecondRelation };
    if (sign.startsWith("!")) return { loss: rest as Loss };
    throw new Error(`Not understood: "${sign}" in "${person}"`);
  });
  const row = { id: name, name, relation: known, category: categoryForRelation(known), inheritanceRight: right };
  const given = loadedRow(Object.assign(row, ...fields));
  return relation === word
    ? given
    : { ...given, ...NOT_SET, recordedRelation: known, recordedParents: [given.subject] };
}

const NOT_SET = { relation: "other", inheritanceRight: "", subject: "" } as const;
