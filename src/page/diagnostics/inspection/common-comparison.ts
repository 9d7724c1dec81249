import { personIdOf } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import type { Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { withRows } from "../../persons/rows";
import { buildCommonRowsForPerson, getCommonContext } from "./common-context";
import type { CommonRelationshipModel } from "./common-model";

/** What a feature reads off the relations, as lists of texts that can be compared. */
type Plan = Readonly<Record<string, readonly string[]>>;

/**
 * Whether the rows that follow from the common model alone would give the same plan as those on the cards. It is for the
 * diagnostics: nothing is ever drawn or arranged from them. `at` is the time that the result bears.
 */
export function compareWithCommonRows(
  document: ProjectDocument,
  what: string,
  planOf: (relations: Relations) => Plan,
  at: string,
) {
  const { usable, reason, model } = getCommonContext(document, at);
  const legacyPlan = usable ? planOf(relationsOf(document)) : null;
  const commonPlan = usable ? planOf(relationsOf(withCommonRows(document, model))) : null;
  const mismatches = legacyPlan && commonPlan ? differences(legacyPlan, commonPlan) : [];
  const agrees = usable && mismatches.length === 0;
  return {
    checkedAt: at,
    mode: agrees ? "common-model" : "legacy-fallback",
    label: agrees ? "共通データ参照中" : "従来方式へ退避",
    commonModelUsable: usable,
    matchesLegacyPlan: agrees,
    mismatchCount: mismatches.length,
    reason: mismatches.length === 0 ? reason : `従来方式との${what}プラン不一致が${mismatches.length}区分あります。`,
    source: model.schemaVersion,
    legacyPlan,
    commonPlan,
    mismatches,
  };
}

/** The card with the relations that the common model has. */
export function commonCard(card: Card, model: CommonRelationshipModel): Card {
  const { spouseEntries, children, parents } = buildCommonRowsForPerson(model, personIdOf(card));
  return withRows(withRows(withRows(card, "spouseEntries", spouseEntries), "children", children), "parents", parents);
}

function withCommonRows(document: ProjectDocument, model: CommonRelationshipModel): ProjectDocument {
  return { ...document, cards: document.cards.map((card) => commonCard(card, model)) };
}

function differences(legacyPlan: Plan, commonPlan: Plan) {
  return Object.entries(legacyPlan).flatMap(([category, legacy]) => {
    const common = commonPlan[category]!;
    if (legacy.join("\n") === common.join("\n")) return [];
    const [legacyTexts, commonTexts] = [new Set(legacy), new Set(common)];
    return {
      category,
      legacyOnly: legacy.filter((text) => !commonTexts.has(text)),
      commonOnly: common.filter((text) => !legacyTexts.has(text)),
    };
  });
}
