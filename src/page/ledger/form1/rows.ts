/*
 * Turns the persons of a project into the plain rows that form 1 displays. `form1Rows` joins the
 * texts of the card, the names and relations of spouses, children and parents, the standing under
 * the old civil code, and the estimated relation to the decedent. That last column also depends on
 * the judged rows, so finished lists are remembered by the relations and by the `judged` array.
 * The rows are shared between callers and have to stay unchanged.
 */
import { rememberFor } from "#shared/remember";
import { outlivesDivorce } from "../../heirs/descent/relation-words";
import { knownRelation } from "../../heirs/estimated-relations";
import { olderLawPeriodAt } from "../../heirs/law/law-periods";
import { dayOfDeathOf } from "../../heirs/law/life";
import type { Form2Row } from "../../heirs/law/types";
import { handoverOf } from "../../heirs/old-law/handover";
import { hasHappened } from "../../heirs/old-law/house-head";
import { receivedSelection } from "../../heirs/old-law/receive-selection";
import { hasNamedSuccessor } from "../../heirs/old-law/successor";
import { currentSpouseRow, formatSpouseSummary, isFormerSpouseAt } from "../../persons/marriages";
import type { Day, Person, Relations } from "../../persons/model";
import { addressOf, relationLabelOf } from "../../persons/person";
import { derivePrimaryRelation } from "../../persons/relation-words";
import { adoptionSummaries } from "./adoptions";

/** One person as form 1 shows him. */
export interface Form1Row {
  /**
   * Counts from 1 over all persons, not over the page on display.
   */
  readonly no: number;
  readonly decedent: boolean;
  readonly id: string;
  readonly name: string;
  readonly kana: string;
  readonly sex: string;
  /** As the user typed it. */
  readonly displayRelation: string;
  readonly estimatedRelation: string;
  readonly birth: string;
  readonly death: string;
  readonly oldLawApplicable: "対象" | "";
  readonly oldLawClassification: string;
  readonly honseki: string;
  readonly address: string;
  readonly regAddress: string;
  readonly kosekiObtained: boolean;
  /**
   * The present spouse's name alone; `spouseSummary` also covers former ones, as in 現：長男 / 前：父.
   */
  readonly spouse: string;
  readonly spouseSummary: string;
  readonly children: readonly { readonly name: string; readonly relation: string; readonly status: string }[];
  readonly parents: readonly { readonly name: string; readonly relation: string }[];
  readonly adoptionRelations: string;
  readonly memo: string;
}

/**
 * Two fields are enough to estimate a relation, so a caller can hand over shorter objects than
 * whole rows of form 2.
 */
type Judged = readonly Pick<Form2Row, "ledgerId" | "relationToDecedent">[];

/** A row for every person in canvas order. `judged` holds the rows of the first inheritance while that is on display. */
export function form1Rows(relations: Relations, judged: Judged): readonly Form1Row[] {
  const known = rowsByJudgment(relations);
  let rows = known.get(judged);
  if (rows === undefined) {
    // Determined once, as it is the same for every row. Without a decedent the result is not used,
    // because `estimatedRelation` returns before it gets that far.
    const day = dayOfDeathOf(relations, relations.decedent?.id ?? "");
    rows = relations.persons.map((person, place) => ({
      no: place + 1,
      ...describe(relations, person),
      estimatedRelation: estimatedRelation(relations, judged, day, person),
    }));
    known.set(judged, rows);
  }
  return rows;
}

/**
 * Found by the identity of the `judged` array, not by its contents: an equal array built anew
 * makes the rows be computed again. The map is weak, so it does not keep arrays alive that nobody
 * else holds.
 */
const rowsByJudgment = rememberFor((_: Relations) => new WeakMap<Judged, readonly Form1Row[]>());

function describe(relations: Relations, person: Person): Omit<Form1Row, "no" | "estimatedRelation"> {
  const { id, data } = person;
  // A field that the card lacks and one holding just blanks both come out as an empty text.
  const text = (field: string) => data[field]?.trim() ?? "";
  const decedent = relations.decedent?.id === id;
  const spouses = relations.spousesOf(id);
  return {
    decedent,
    id,
    name: person.name,
    kana: text("kana"),
    sex: text("sex"),
    displayRelation: relationLabelOf(data),
    birth: text("birth"),
    death: text("death"),
    ...oldLawColumns(relations, person),
    honseki: text("honseki"),
    address: addressOf(data),
    regAddress: text("regAddress"),
    kosekiObtained: data.kosekiObtained === "1",
    spouse: currentSpouseRow(spouses)?.name ?? "",
    spouseSummary: formatSpouseSummary(spouses),
    children: relations.childrenOf(id).map(withSomeName),
    parents: relations.parentsOf(id).map(withSomeName),
    adoptionRelations: adoptionSummaries(relations).get(id) ?? "",
    memo: text("memo"),
  };
}

/** A row whose person is not on the chart may have his ID alone. */
function withSomeName<Row extends { readonly name: string; readonly personId: string }>(row: Row): Row {
  // Makes a copy, since the row belongs to `relations` and other code reads it too.
  return row.name === "" ? { ...row, name: row.personId } : row;
}

/** A relative who was married to the decedent besides says both. */
function estimatedRelation(relations: Relations, judged: Judged, day: Day, { id, data }: Person): string {
  const decedentId = relations.decedent?.id;
  // With nobody to relate to, the relation comes from the person's own rows, and failing that from
  // what was typed on the card.
  if (decedentId === undefined) return derivePrimaryRelation(relations, id) || (data.relation?.trim() ?? "");
  const relation = knownRelation(relations, id, judged).trim();
  const isFormerSpouse = isFormerSpouseAt(relations, id, decedentId, day);
  // A judged text can contain the words already, as 子（前配偶者） does, and then stays as it is.
  if (!isFormerSpouse || relation.includes(FORMER_SPOUSE)) return relation;
  // A child remains a child after the divorce and becomes 子（前配偶者）. A relation that rested on the
  // marriage is replaced by 前配偶者 altogether.
  return outlivesDivorce(relation) ? `${relation}（${FORMER_SPOUSE}）` : FORMER_SPOUSE;
}

const FORMER_SPOUSE = "前配偶者";

/** Whether the old civil code governs an inheritance from this person, and as what he stood in his house. */
function oldLawColumns(relations: Relations, { id, data }: Person) {
  const handover = handoverOf(relations, id);
  const hasHandedOver = handover.event !== undefined;
  // A death in the period is enough, and so is a recorded handover, whatever the date of death.
  const isUnderOldLaw = olderLawPeriodAt(data.death ?? "") === "old_civil_code" || hasHandedOver;
  // The mark as house head is tested first and wins over a selected receipt of the katoku kind.
  const position =
    data.oldLawKoshu === "1" ? "戸主" : receivedSelection(data).type === "katoku" ? "戸主（家督承継）" : "戸主以外";
  const events = [
    hasHappened(data, "nyufuMarriage") && "入夫婚姻",
    hasHappened(data, "retirement") && "隠居",
    hasHappened(data, "nyufuDivorce") && "入夫の離婚",
  ];
  // Whoever was never house head and is not said to have handed anything over has nothing to confirm.
  const isConcerned = handover.isHouseHead || hasNamedSuccessor(relations, id) || events.some(Boolean);
  // Entries that do not apply are `false` and drop out before joining. Someone not marked as house
  // head who retired, with the handover unconfirmed, gives 戸主以外, 隠居 and 要確認, joined to
  // 戸主以外・隠居・要確認.
  const parts = [
    isUnderOldLaw && position,
    ...events,
    isConcerned && hasHandedOver && handover.status === "needs_confirmation" && "要確認",
  ];
  return {
    oldLawApplicable: isUnderOldLaw ? ("対象" as const) : ("" as const),
    oldLawClassification: parts.filter(Boolean).join("・"),
  };
}
