/*
 * Reads a project into persons, an inspection and the common model, and decides from their counts
 * whether that model may be relied on. The resulting context carries the model on to two uses:
 * rebuilding the relation rows of one person, and comparing kinship words person by person. The
 * rows come from relations grouped under each person's ID. A context that is not usable still
 * holds its model, but the word comparison then compares nobody and reports the fallback.
 */
import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import type { ProjectDocument } from "../../document/types";
import { kinshipClassOf } from "../../persons/kinship";
import type { Sex } from "../../persons/model";
import { newRow } from "../../persons/rows";
import { collectPersons, trimmed } from "../../persons/strict-reading";
import { buildReadOnlyRelationshipModel, type CommonRelationshipModel, compareRelationshipModel } from "./common-model";
import { inspectPersons } from "./inspection";

export type CommonContext = ReturnType<typeof getCommonContext>;

/** Inspection and common model of a project, and whether its data is clean enough to compute from the model. `at` is the time that they bear. */
export function getCommonContext(document: ProjectDocument, at: string) {
  // One time goes to all three reports, and the model and the comparison are left unfrozen.
  const options = { at, freezeResult: false };
  const persons = collectPersons(document.cards);
  const inspection = inspectPersons(persons, options);
  const model = buildReadOnlyRelationshipModel(persons, options);
  const comparison = compareRelationshipModel(model, inspection, options);
  // The order is the priority: the first count above zero gives the reason and the later ones are
  // not mentioned. With 1 error and 2 warnings the text names 1 error.
  const problem = [
    { count: inspection.summary.errorCount, what: "ID・人物関係検査にエラー" },
    { count: inspection.summary.warningCount, what: "ID・人物関係検査に警告" },
    { count: model.summary.unresolvedRelationCount, what: "共通人物関係データに未解決参照" },
    { count: comparison.mismatchCount, what: "既存検査との不一致" },
  ].find(({ count }) => count > 0);
  const reason = problem === undefined ? "" : `${problem.what}が${problem.count}件あります。`;
  return { persons, inspection, model, comparison, usable: problem === undefined, reason };
}

/** The rows of a person that follow from the common model alone, sorted by ID. No card's own words (長男) are in them. */
export function buildCommonRowsForPerson(model: CommonRelationshipModel, id: string) {
  const { marriages, asParent, asChild } = relationsByPerson(model);
  // Both ends of a relation were resolved to persons of the model, so the lookup by ID finds one.
  const whom = (personId: string) => ({ personId, name: model.personsById[personId]!.name, reciprocalLink: true });
  // A link that one card calls adoptive and the other biological is "mixed" and gets the adoptive
  // words.
  const isAdoptive = (link: { readonly relationType: string }) => ["adoptive", "mixed"].includes(link.relationType);

  const spouseEntries = (marriages.get(id) ?? []).map(({ partnerId, declarations }) => {
    // The person's own card decides the dates. If it has no row, the first declaration from the
    // other card stands in; a relation has at least one.
    const own = declarations.find((row) => row.sourceLedgerId === id) ?? declarations[0]!;
    const { dateSyncEnabled, marriageDate, divorceDate } = own;
    // One "former" on either card ends the marriage for both, and a blank status counts as
    // current.
    const status = declarations.some((row) => row.status === "former") ? "former" : "current";
    return newRow("spouseEntries", { ...whom(partnerId), status, dateSyncEnabled, marriageDate, divorceDate });
  });
  const children = (asParent.get(id) ?? []).map((link) => {
    // An "unknown" link is worded like a biological one.
    const status = isAdoptive(link) ? "養子（普通）" : "嫡出子";
    return newRow("children", { ...whom(link.childId), relation: "子", status });
  });
  const parents = (asChild.get(id) ?? []).map((link) => {
    const words = isAdoptive(link) ? ADOPTIVE_PARENTS : PARENTS;
    // The model keeps sex as free text, so a blank or unfamiliar value falls through to the
    // neutral word, 親 or 養親.
    const relation = words[model.personsById[link.parentId]!.sex as Sex] ?? words.不明;
    return newRow("parents", { ...whom(link.parentId), relation });
  });
  return { spouseEntries, children, parents };
}

const PARENTS = { 男: "父", 女: "母", 不明: "親" };
const ADOPTIVE_PARENTS = { 男: "養父（普通）", 女: "養母（普通）", 不明: "養親" };

/** The relations of a model are sorted by their keys, and so are those of each person by the other's ID. */
const relationsByPerson = rememberFor(({ spouseRelations, parentChildRelations }: CommonRelationshipModel) => ({
  marriages: groupBy(
    spouseRelations.flatMap(({ personId1, personId2, declarations }) => [
      { id: personId1, partnerId: personId2, declarations },
      { id: personId2, partnerId: personId1, declarations },
    ]),
    (marriage) => marriage.id,
  ),
  asParent: groupBy(parentChildRelations, (link) => link.parentId),
  asChild: groupBy(parentChildRelations, (link) => link.childId),
}));

/**
 * Compares the words from the common model (`recordedRelationWords`) with those of the heir engine, both by
 * person ID. Only when all agree are they the same computation.
 */
export function compareKinship(
  context: CommonContext,
  commonWords: Readonly<Record<string, string>>,
  engineWords: Readonly<Record<string, string>>,
  at: string,
) {
  // An unusable context compares nobody, so its counts stay at 0.
  const compared = context.usable ? context.persons : [];
  const pairs = compared.map((person) => {
    const ledgerId = trimmed(person.ledgerId);
    // The two defaults differ: a person missing from both lists gives "" against "不明" and counts
    // as a mismatch.
    const [legacy, common] = [engineWords[ledgerId] ?? "", commonWords[ledgerId] ?? "不明"];
    return { ledgerId, name: trimmed(person.name), legacy, common };
  });
  const relationMismatches = pairs.filter(({ legacy, common }) => legacy !== common);
  // The class is compared besides the word, so one person can appear in both lists. Two different
  // words of the same class appear in the first alone.
  const kinshipMismatches = pairs
    .map((pair) => ({ ...pair, legacy: kinshipClassOf(pair.legacy), common: kinshipClassOf(pair.common) }))
    .filter(({ legacy, common }) => legacy !== common);
  const mismatchCount = relationMismatches.length + kinshipMismatches.length;
  const agrees = context.usable && mismatchCount === 0;
  // No decedent and several decedents are both findings of the inspection, so a usable context has
  // one to find.
  const decedent = Object.values(context.model.personsById).find((person) => person.isDecedent);
  // Without mismatches the reason is the context's own, which is empty when it is usable and names
  // the problem when it is not.
  return {
    checkedAt: at,
    mode: agrees ? "common-model" : "legacy-fallback",
    label: agrees ? "共通データ参照中" : "従来方式へ退避",
    commonModelUsable: context.usable,
    comparedPersonCount: pairs.length,
    relationMismatchCount: relationMismatches.length,
    kinshipMismatchCount: kinshipMismatches.length,
    mismatchCount,
    reason: mismatchCount === 0 ? context.reason : `従来方式との続柄・親族区分不一致が合計${mismatchCount}件あります。`,
    relationshipWriteBack: false,
    inheritanceLogicChanged: false,
    relationMismatches,
    kinshipMismatches,
    ...(context.usable && { decedentLedgerId: decedent?.ledgerId }),
  };
}
