import { rememberFor } from "#shared/remember";
import { estateLabel } from "../../canvas/person-list/succession-texts";
import { personData } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import { isSiblingWord } from "../../heirs/descent/relation-words";
import { overOneDenominator } from "../../heirs/law/fractions";
import type { Form2Row, LegalShareText } from "../../heirs/law/types";
import { isHandoverInLife } from "../../heirs/next-inheritance";
import { isEstateAtDeath } from "../../heirs/old-law/estate";
import type { CalculatedStage, Calculation } from "../../inheritance/calculation";
import { multiplyShares } from "../../inheritance/shares-from-root";
import { chainRows, openRows, stageRows } from "../../inheritance/stage-rows";
import { isAscendantWord, isDescendantWord } from "../../persons/kinship";
import { scopedFlags } from "../../persons/references";
import { relationsOf } from "../../persons/relations";

/** One inheritance of the chain with those who had a part in it. */
export interface Form3Block {
  readonly decedentLedgerId: string;
  readonly decedentName: string;
  readonly decedentBirth: string;
  /** Empty where the decedent handed the headship over in life. */
  readonly decedentDeath: string;
  readonly successionOrder: number;
  readonly subOrder: number;
  readonly estateBasis: CalculatedStage["estateBasis"];
  readonly isEstateAtDeath: boolean;
  readonly inheritedShareFromRoot: LegalShareText;
  readonly isOpen: boolean;
  readonly rows: readonly Form3Row[];
}

export interface Form3Row {
  readonly no: number;
  readonly ledgerId: string;
  readonly name: string;
  readonly relationToDecedent: string;
  readonly inheritanceState: InheritanceState;
  readonly legalShare: LegalShareText;
  /** The part of the first decedent's estate. */
  readonly legalShareFromRoot: LegalShareText;
  /** Both as they are shown: over one denominator in each block. */
  readonly legalShareDisplay: LegalShareText;
  readonly legalShareFromRootDisplay: LegalShareText;
  readonly warningText: string;
  readonly warnings: readonly string[];
}

export type InheritanceState = "承認" | "同時死亡" | "廃除" | "要確認";

/** Form 3 of a calculation: a block for each inheritance on the way, in that order. A block can be without rows. */
export function form3Blocks(document: ProjectDocument, calculation: Calculation): readonly Form3Block[] {
  const known = blocksByCalculation(calculation);
  let blocks = known.get(personData(document));
  if (blocks === undefined) {
    const relations = relationsOf(document);
    const hasDisinheritance = relations.persons.some(
      ({ data }) => data.disinheritance === "1" || Object.keys(scopedFlags(data.disinheritanceScoped)).length > 0,
    );
    blocks = calculation.stages
      .filter(({ ledgerId }) => relations.person(ledgerId) !== undefined)
      .map((stage) => blockOf(document, stage, hasDisinheritance));
    known.set(personData(document), blocks);
  }
  return blocks;
}

/** Whether the blocks were made already: a report does not make them. */
export function knownForm3Blocks(
  document: ProjectDocument,
  calculation: Calculation,
): readonly Form3Block[] | undefined {
  return blocksByCalculation(calculation).get(personData(document));
}

const blocksByCalculation = rememberFor((_: Calculation) => new WeakMap<object, readonly Form3Block[]>());

function blockOf(document: ProjectDocument, stage: CalculatedStage, hasDisinheritance: boolean): Form3Block {
  const relations = relationsOf(document);
  const { ledgerId, estateBasis, order, subOrder, inheritedShareFromRoot } = stage;
  const { name = "", data = {} } = relations.person(ledgerId) ?? {};
  const open = openRows(document, stage);
  return {
    decedentLedgerId: ledgerId,
    decedentName: name,
    decedentBirth: data.birth?.trim() ?? "",
    decedentDeath: isHandoverInLife(relations, stage) ? "" : (data.death?.trim() ?? ""),
    successionOrder: order,
    subOrder,
    estateBasis,
    isEstateAtDeath: isEstateAtDeath(relations, ledgerId, estateBasis),
    inheritedShareFromRoot,
    isOpen: open !== undefined,
    rows: withDisplayedShares(rowsOf(document, stage, hasDisinheritance, open ?? [])),
  };
}

type PlainRow = Omit<Form3Row, "legalShareDisplay" | "legalShareFromRootDisplay">;

/** Heirs whom a 廃除 keeps out stay in the list, in the place that they would have. */
function rowsOf(
  document: ProjectDocument,
  stage: CalculatedStage,
  hasDisinheritance: boolean,
  open: readonly Form2Row[],
): readonly PlainRow[] {
  const actual = chainRows(document, stage);
  const baseline = hasDisinheritance
    ? stageRows(document, stage, { respectDisinheritance: false, skipNextSuccessionDepth: true })
    : actual;
  const [actualById, baselineById] = [actual, baseline].map((rows) => new Map(rows.map((row) => [row.ledgerId, row])));
  const operativeRank = Math.min(...actual.filter(isHeir).map(({ rankCategory }) => rankCategory || Infinity));

  const listed = [
    ...baseline.filter(isListed),
    ...actual.filter(isListed),
    ...open,
    ...actual.filter((row) => isPresumedDead(row, operativeRank)),
  ];
  const ids = [...new Set(listed.map((row) => row.ledgerId))];
  return ids.map((id, place) => {
    const judged = actualById!.get(id)!;
    const shown = baselineById!.get(id) ?? judged;
    const state = stateOf(judged);
    const legalShare = state === "承認" ? judged.legalShare || "なし" : state === "要確認" ? "要確認" : "なし";
    return {
      no: place + 1,
      ledgerId: id,
      name: shown.name,
      relationToDecedent: shown.relationToDecedent.trim(),
      inheritanceState: state,
      legalShare,
      legalShareFromRoot: stage.order === 1 ? legalShare : multiplyShares(stage.inheritedShareFromRoot, legalShare),
      warningText: (judged.reasonText || shown.reasonText).trim(),
      warnings: [...new Set([shown, judged].flatMap(notesOnPerson))],
    };
  });
}

/** What explains the whole calculation stands in form 2 alone. */
function notesOnPerson({ warnings, notesOnStage }: Form2Row): readonly string[] {
  return warnings.filter((text) => !notesOnStage.includes(text));
}

function isHeir({ candidate, decedent }: Form2Row): boolean {
  return candidate === "候補" && !decedent;
}

function isListed(row: Form2Row): boolean {
  const isOpen = row.candidate === "要確認" && (row.sameDeathAsDecedent || row.warnings.length > 0);
  return !row.decedent && (isHeir(row) || isOpen);
}

/** Whoever is presumed to have died with the decedent is named where he would inherit: it explains who represents him. */
function isPresumedDead(
  { sameDeathPresumedForDecedent, decedent, relationToDecedent }: Form2Row,
  operativeRank: number,
) {
  if (!sameDeathPresumedForDecedent || decedent || relationToDecedent === "前配偶者") return false;
  if (relationToDecedent === "配偶者") return true;
  const rank = rankOf(relationToDecedent);
  return rank !== 0 && rank <= operativeRank;
}

function rankOf(word: string): number {
  if (word.startsWith("家附の継子") || isDescendantWord(word)) return 1;
  if (isAscendantWord(word)) return 2;
  return word === "甥姪" || isSiblingWord(word) ? 3 : 0;
}

/** No 廃除 keeps out whom the register names as successor to a headship. */
function stateOf(row: Form2Row): InheritanceState {
  if (row.candidate === "要確認") return "要確認";
  if (row.candidate === "候補") return "承認";
  if (row.sameDeathPresumedForDecedent) return "同時死亡";
  return row.disinheritanceApplied ? "廃除" : "承認";
}

function withDisplayedShares(rows: readonly PlainRow[]): readonly Form3Row[] {
  const shown = (share: "legalShare" | "legalShareFromRoot") =>
    overOneDenominator(new Map(rows.map((row) => [row.ledgerId, row[share]])));
  const [shares, sharesFromRoot] = [shown("legalShare"), shown("legalShareFromRoot")];
  return rows.map((row) => ({
    ...row,
    legalShareDisplay: shares.get(row.ledgerId) ?? row.legalShare,
    legalShareFromRootDisplay: sharesFromRoot.get(row.ledgerId) ?? row.legalShareFromRoot,
  }));
}

/** What a block without rows says instead of names. */
export function nobodyLabel({ isOpen }: Form3Block): string {
  return isOpen ? "（要確認）" : "（候補者なし）";
}

/** "2次相続", as the heads of the blocks say it. */
export function orderLabel({ successionOrder, isEstateAtDeath }: Form3Block): string {
  return `${successionOrder}次相続${estateLabel(isEstateAtDeath)}`;
}
