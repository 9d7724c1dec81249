import { updateCards } from "../document/cards";
import { changeDocument } from "../document/store";
import type { CardData, ProjectDocument } from "../document/types";
import { deathDayKey, recordedOldMarks, withScopedFlag } from "../heirs/law/flags";
import { relationsOf } from "../persons/relations";
import { shownCalculation, stageKey } from "./calculation";

/** Records whether 廃除 keeps a person out of the inheritance on display, or of the first one when nothing is calculated. */
export function setDisinheritance(personId: string, on: boolean): void {
  changeDocument((before) => {
    const document = withRecordedFlags(before);
    const relations = relationsOf(document);
    const scope = stageKey(
      shownCalculation()?.shown ?? { ledgerId: relations.decedent?.id ?? "", estateBasis: "auto" },
    );
    const record = withScopedFlag(dataOf(document, personId), "disinheritanceScoped", scope, on);
    // The user has looked at the mark that an older file had.
    const dataset = record ? { ...record, disinheritance: "", zkFlagsMigrated: "" } : { disinheritance: on ? "1" : "" };
    return updateCards(document, [{ personId, dataset }]);
  });
}

/** Records 同時死亡の推定 for everybody who died on the person's day. Without a readable date it concerns this person alone. */
export function setSameDeath(personId: string, on: boolean): void {
  changeDocument((before) => {
    const document = withRecordedFlags(before);
    const relations = relationsOf(document);
    const day = deathDayKey(relations, personId);
    if (day === "") return updateCards(document, [{ personId, dataset: { sameDeathPresumption: on ? "1" : "" } }]);
    const sameDay = relations.persons.filter(({ id }) => deathDayKey(relations, id) === day);
    return updateCards(
      document,
      sameDay.map(({ id, data }) => ({
        personId: id,
        dataset: { ...withScopedFlag(data, "sameDeathScoped", day, on), sameDeathPresumption: "" },
      })),
    );
  });
}

/** The marks of older files as records, which hold for one inheritance or one day. */
export function withRecordedFlags(document: ProjectDocument): ProjectDocument {
  return updateCards(document, recordedOldMarks(relationsOf(document)));
}

/** Without any 廃除 and 同時死亡の推定. */
export function withoutFlags(document: ProjectDocument): ProjectDocument {
  const patches = relationsOf(document).persons.map(({ id, data }) => ({
    personId: id,
    dataset: Object.fromEntries(FLAGS.filter((name) => (data[name] ?? "") !== "").map((name) => [name, ""])),
  }));
  return updateCards(document, patches);
}

const FLAGS = ["disinheritance", "disinheritanceScoped", "sameDeathPresumption", "sameDeathScoped", "zkFlagsMigrated"];

function dataOf(document: ProjectDocument, personId: string): CardData {
  return relationsOf(document).person(personId)?.data ?? {};
}
