/*
 * Plays a user who fills in the simulator from a family written in one line. The text becomes a
 * chart, the chart is loaded through the same payload and actions as in the simulator, and law and
 * form are adjusted to the signs of the decedent. Then the steps listed for the form run in order,
 * with a calculation after each, until somebody suitable inherits. Each step takes a simulation
 * and returns the next one, so the relations set by earlier steps remain.
 */
import { inheritance } from "../../heirs/testing/family";
import { readFamilyLine } from "../../heirs/testing/family-line";
import { isAdoptive } from "../../persons/rows";
import type { RowChange } from "../actions";
import { changeForm, changeLaw, changeRowField, startSimulation } from "../actions";
import { chartPayload } from "../from-chart";
import type { InheritanceForm } from "../laws";
import { loadZelkora } from "../load";
import { isRelationOffered } from "../options";
import type { Relation } from "../relations";
import { rowById } from "../rows";
import { calculate } from "../rules/calculate";
import type { Simulation } from "../types";

/**
 * Fixed, so that results do not depend on the day of the run.
 */
const TODAY = "2026-01-01";

/** "2020-1-1 | 故+妻 > 子", with all that the engine's tests read from it. */
export function inheritanceOf(text: string) {
  const [when = "", family = ""] = text.split(" | ");
  return { ...inheritance(when, family), line: readFamilyLine(family) };
}

/**
 * The simulation after a careful user had the chart before him: he sets the spouse and the descendants first, and the next
 * rank while nobody inherits. The shares stand under the persons' names.
 */
export function setAsLinked(text: string): Simulation {
  const user = inheritanceOf(text);
  const answer = chartPayload(user.document);
  if (!answer.ok) throw new Error(answer.error);
  let simulation = loadZelkora(startSimulation(TODAY), TODAY, answer.payload).simulation;
  // Has to precede the tests of settings.law below, which must see the changed law.
  if (user.options.newLawFor?.size) simulation = changeLaw(simulation, "pre1962");
  const signs = user.line.people.get("故") ?? [];
  const handover = signs.map((sign) => /^\[[隠入](\d+)-(\d+)-(\d+)\]$/.exec(sign)).find((found) => found !== null);
  if (user.options.estateBasis === "auto" && handover !== undefined) {
    // The first element of the match is the whole sign and is dropped; the rest is padded to an
    // ISO date. "[隠1940-3-5]" gives "1940-03-05".
    const start = handover
      .slice(1)
      .map((part) => part.padStart(2, "0"))
      .join("-");
    // The four settings change together. Without "as const" the law, form and cause would widen to
    // plain strings and no longer fit Settings.
    const settings = { ...simulation.settings, start, law: "old", form: "house", cause: "retirement" } as const;
    simulation = { ...simulation, settings };
  } else if (simulation.settings.law === "old" && (!signs.includes("[戸]") || handover !== undefined)) {
    // Under the old law the loaded form stays only for a decedent who has the sign [戸] and no
    // handover.
    simulation = changeForm(simulation, "estate");
  }

  const { form } = simulation.settings;
  for (const rank of RANKS[form]) {
    simulation = calculate(rank(simulation, user));
    const heirs = [...(simulation.shares?.keys() ?? [])].map((heir) => rowById(simulation.rows, heir)!);
    // Under the legal form a spouse shares with blood relatives, so a spouse alone does not end
    // the search: with a wife and a brother, the first step gives only her a share, and the loop
    // goes on to the siblings. Under the estate form the spouse is a rank and ends it.
    if (heirs.some((row) => row.relation !== "spouse" || form === "estate")) break;
  }
  // Shares are keyed by row ID until here. Names must differ within a family, since two heirs of
  // one name would fall into a single entry.
  const names = new Map(simulation.rows.map((row) => [row.id, row.name]));
  const shares = [...(simulation.shares ?? [])].map(([heir, share]) => [names.get(heir)!, share] as const);
  return { ...simulation, shares: new Map(shares) };
}

type User = ReturnType<typeof inheritanceOf>;

type Rank = (simulation: Simulation, user: User) => Simulation;

/**
 * The order is that in which the ranks inherit. Spouse and descendants are one step under the
 * legal form because they inherit together, but two under the estate form.
 */
const RANKS: Readonly<Record<InheritanceForm, readonly Rank[]>> = {
  house: [successor],
  estate: [descendants, spouses, ascendants, houseHeads],
  legal: [(simulation, user) => descendants(spouses(simulation), user), ascendants, siblings],
};

/**
 * Leaves the simulation as it is if the person has no row or the law does not offer the relation.
 * A relation already chosen is kept, and a further one becomes the second qualification: an
 * adopted child who is also reached as a grandchild gets "substitute" and that parent as subject.
 * The tests read the row as it was before the changes, and a subject once set is not replaced.
 */
function set(simulation: Simulation, personId: string, relation: Relation, subject = ""): Simulation {
  const row = rowById(simulation.rows, personId);
  if (row === undefined || !isRelationOffered(simulation.settings, relation)) return simulation;
  const change = (to: Simulation, field: RowChange["field"], value: string) =>
    changeRowField(to, personId, { field, value });
  let next = simulation;
  if (row.relation === "other") next = change(next, "relation", relation);
  else if (subject !== "" && row.subject === "") next = change(next, "secondRelation", "substitute");
  else if (relation.startsWith("sibling")) next = change(next, "secondRelation", relation);
  if (subject !== "" && row.subject === "") next = change(next, "subject", subject);
  return change(next, "inheritanceRight", `${simulation.settings.form}-heir`);
}

function spouses(simulation: Simulation): Simulation {
  const found = simulation.rows.filter((row) => row.category === "配偶者");
  return found.reduce((next, row) => set(next, row.id, "spouse"), simulation);
}

function descendants(simulation: Simulation, user: User): Simulation {
  const { relations, decedentId, line, id } = user;
  let next = simulation;
  for (const row of relations.childrenOf(decedentId)) {
    if (row.status.includes("認知なし")) continue;
    // The first match wins, so a status with 特別 is decided before isAdoptive is asked.
    const relation = row.status.includes("特別")
      ? "special-adopted-child"
      : isAdoptive(row)
        ? "adopted-child"
        : row.status.startsWith("非嫡出子")
          ? "nonmarital-child"
          : "child";
    next = set(next, row.personId, relation);
  }
  for (const { kind, child } of line.specialRelations) {
    const isOld = simulation.settings.law === "old";
    if (isOld) next = set(next, id(child), kind === "嫡" ? "old-shoshi" : "old-stepchild");
    else if (kind === "家") next = set(next, id(child), "house-attached-stepchild");
  }
  // Read from the rows and not from childrenOf, so that the stepchildren set just above also start
  // a line. The spouse, who may already be set, must not.
  const below = next.rows.filter((row) => row.relation !== "other" && row.relation !== "spouse").map((row) => row.id);
  next = setBelow(next, user, below, ["grandchild", "great-grandchild"]);
  for (const [name, signs] of line.people) {
    if (signs.includes("[廃]")) next = changeRowField(next, id(name), { field: "loss", value: "excluded" });
  }
  return next;
}

function setBelow(
  simulation: Simulation,
  { relations }: User,
  parents: readonly string[],
  [first, further]: readonly [Relation, Relation],
): Simulation {
  let next = simulation;
  const queue = parents.map((parent) => ({ parent, relation: first }));
  const seen = new Set<string>();
  // The loop also visits what is pushed while it runs, so it works down generation by generation.
  // Expanding each parent once keeps somebody reached by two ways from being queued without end.
  // The children of the starting persons get the first relation, everybody below them the further
  // one.
  for (const { parent, relation } of queue) {
    if (seen.has(parent)) continue;
    seen.add(parent);
    for (const { personId } of relations.childrenOf(parent)) {
      next = set(next, personId, relation, parent);
      queue.push({ parent: personId, relation: further });
    }
  }
  return next;
}

function ascendants(simulation: Simulation, { relations, decedentId }: User): Simulation {
  let next = simulation;
  let generation = [decedentId];
  for (let step = 1; generation.length > 0 && step < 5; step += 1) {
    const rows = generation.flatMap((person) => relations.parentsOf(person));
    for (const row of rows) {
      const relation = step > 1 ? "grandparent" : isAdoptive(row) ? "adoptive-parent" : "parent";
      next = set(next, row.personId, relation);
    }
    // A trial calculation, of which only the answer is used. It has to stop at the nearest
    // generation with an heir, because all those above the parents are entered as "grandparent"
    // and could not be told apart by nearness. At most four generations are tried.
    if (rows.some((row) => (calculate(next).shares ?? new Map()).has(row.personId))) break;
    generation = rows.map((row) => row.personId);
  }
  return next;
}

function siblings(simulation: Simulation, user: User): Simulation {
  const { relations, decedentId } = user;
  const found = relations.parentsOf(decedentId).flatMap(({ personId }) => relations.childrenOf(personId));
  // A child of both parents is found twice, and so is the decedent. With one full brother the list
  // is decedent, brother, decedent, brother, and only the brother remains.
  const ids = [...new Set(found.map((row) => row.personId))].filter((person) => person !== decedentId);
  const next = ids.reduce((known, person) => {
    const isHalf = rowById(known.rows, person)?.label.startsWith("半血");
    return set(known, person, isHalf ? "sibling-half" : "sibling-full");
  }, simulation);
  return setBelow(next, user, ids, ["nephew-niece", "collateral-descendant"]);
}

function houseHeads(simulation: Simulation, { line, id }: User): Simulation {
  const heads = [...line.people].filter(([, signs]) => signs.includes("[戸]"));
  return heads.reduce((next, [name]) => set(next, id(name), "household-head"), simulation);
}

/**
 * Gives the right alone and leaves the relation untouched. If no headship passes from 故, nothing
 * changes.
 */
function successor(simulation: Simulation, { line, id }: User): Simulation {
  const heir = line.headships.find(({ giver }) => giver === "故")?.heir;
  if (heir === undefined) return simulation;
  return changeRowField(simulation, id(heir), { field: "inheritanceRight", value: "house-heir" });
}
