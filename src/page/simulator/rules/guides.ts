import { hasSecondQualification } from "../options";
import { type RelationGroup, relationInfo } from "../relations";
import { displayName, rowById } from "../rows";
import type { SimulatorCase, SimulatorRow } from "../types";
import {
  ascendantCandidates,
  type Candidates,
  descendantCandidates,
  houseHeadCandidates,
  representativeCandidates,
  siblingCandidates,
  spouseCandidates,
} from "./candidates";
import { hasLostRight, lifeAtStart, standingOf } from "./qualification";
import { isRecordedOnly, withRecordedRelations, withRecordedSubjects } from "./recorded";
import { withRenouncersAsHeirs } from "./renunciation";
import { bloodRelatives, estateHeirs } from "./shares";

/** Who should be given a right next, and as what. */
export interface Guide {
  readonly label: string;
  readonly candidates: readonly SimulatorRow[];
}

interface OpenGuide extends Guide {
  /** Whether a blood relative inherits already. */
  readonly hasHeir: boolean;
}

/**
 * Who leaves open what the heirs set so far inherit: whoever comes before or beside them by the chart, while the user has not
 * said what he is to the decedent, and whoever represents somebody with 相続欠格 or 相続人廃除: until that was set, there was no
 * right to give him. As long as no blood relative inherits, even if only because all those set have renounced, everybody counts
 * who could.
 */
export function openGuide(simulation: SimulatorCase): OpenGuide | undefined {
  const { form } = simulation.settings;
  if (form === "house") return undefined;
  const known = withRecordedSubjects(withRecordedRelations(simulation));
  const { rank, branches } = rankOfHeirs(known);
  const heirs = branches.flatMap(({ lines }) => lines.map((line) => rowById(known.rows, line.at(-1)!)!));
  const hasHeir = heirs.some(({ loss }) => loss !== "renounced");
  const sources = sourcesUpTo(form, rank || undefined);
  const losers = new Set(known.rows.filter(hasLostRight).map(({ id }) => id));
  const guide = firstGuide(known, sources, (row) => !hasHeir || isRecordedOnly(row) || losers.has(row.subject));
  return guide && { ...guide, hasHeir };
}

/** Who comes before or beside the statutory heirs by the relation that the user chose, but was given no right. */
export function heirsWithoutRight(simulation: SimulatorCase): readonly SimulatorRow[] {
  const known = withRecordedSubjects(simulation);
  const sources = sourcesUpTo("legal", rankOfHeirs(known).rank);
  const ids = new Set(sources.flatMap(([, find]) => find(known)).map((row) => row.id));
  return simulation.rows.filter((row) => ids.has(row.id));
}

/** The line that shows whom to look at next; empty for nobody. */
export function guideText(simulation: SimulatorCase, guide = currentGuide(simulation)): string {
  return guide === undefined ? "" : `次の候補：${guide.label}　${guide.candidates.map(displayName).join("、")}`;
}

/**
 * The candidates whom the window proposes while the user sets one person after the other. As long as nobody inherits, they
 * depend on whom he changed last.
 */
function currentGuide(simulation: SimulatorCase): Guide | undefined {
  const open = simulation.lastAdjustedGroup === "" ? undefined : openGuide(simulation);
  if (open?.candidates.some(isRecordedOnly)) return open;
  return nextGuide(simulation) ?? (open?.hasHeir ? open : undefined);
}

/** To whom the right passes when nobody has it in the ranks set so far. They are asked from the one changed last. */
function nextGuide(simulation: SimulatorCase): Guide | undefined {
  const { settings, lastAdjustedGroup } = simulation;
  if (settings.form === "house" || lastAdjustedGroup === "") return undefined;
  const { rank } = rankOfHeirs(simulation);
  const ranks = RANKS[settings.form].slice(0, rank === 0 ? undefined : rank - 1);
  const sources = ranks
    .filter(({ after }) => after.includes(lastAdjustedGroup))
    .map(({ candidates, nextLabel }): Source => {
      const [label, find] = candidates.at(-1)!;
      return [nextLabel ?? label, find];
    });
  return firstGuide(simulation, sources);
}

/** Whether anybody could be a statutory heir, had he the right, or may be one by a death that nobody can order. */
export function hasLegalCandidate(simulation: SimulatorCase): boolean {
  return simulation.rows.some((row) => {
    const isPossible = (qualification: "primary" | "secondary") =>
      standingOf(simulation, row, qualification) === "heir" || lifeAtStart(simulation, row) === "unknown";
    const isLegalRelation = relationInfo(row.relation).legalHeir.length > 0;
    return (
      (isLegalRelation && isPossible("primary")) ||
      (hasSecondQualification(simulation.settings, row) && isPossible("secondary"))
    );
  });
}

/** The rank that inherits; 0 for none, and for a spouse alone where the spouse stands beside all ranks. */
function rankOfHeirs(simulation: SimulatorCase) {
  if (simulation.settings.form === "estate") return estateHeirs(simulation);
  return bloodRelatives(withRenouncersAsHeirs(simulation));
}

type Source = readonly [label: string, find: Candidates];

interface Rank {
  readonly candidates: readonly Source[];
  /** What the last of them are called when the right passes to them from a rank before. */
  readonly nextLabel?: string;
  /** After a change in which groups that is proposed. */
  readonly after: readonly RelationGroup[];
}

const SPOUSE: Source = ["配偶者", spouseCandidates];
const REPRESENTATIVES: Source = ["代襲相続人候補", representativeCandidates];

const RANKS: Readonly<Record<"legal" | "estate", readonly Rank[]>> = {
  legal: [
    { candidates: [["第一順位・直系卑属", descendantCandidates], REPRESENTATIVES], after: ["descendant"] },
    {
      candidates: [["第二順位・直系尊属", ascendantCandidates]],
      nextLabel: "次順位・直系尊属",
      after: ["descendant"],
    },
    {
      candidates: [["第三順位・兄弟姉妹等", siblingCandidates]],
      nextLabel: "次順位・兄弟姉妹等",
      after: ["descendant", "ascendant"],
    },
  ],
  estate: [
    { candidates: [["直系卑属", descendantCandidates], REPRESENTATIVES], after: ["descendant"] },
    { candidates: [["次順位・配偶者", spouseCandidates]], after: ["descendant"] },
    { candidates: [["次順位・直系尊属", ascendantCandidates]], after: ["descendant", "spouse"] },
    {
      candidates: [["第三順位・戸主", houseHeadCandidates]],
      after: ["descendant", "spouse", "ascendant", "sibling", "other"],
    },
  ],
};

function sourcesUpTo(form: "legal" | "estate", rank: number | undefined): readonly Source[] {
  const sources = RANKS[form].slice(0, rank).flatMap(({ candidates }) => candidates);
  return form === "legal" ? [SPOUSE, ...sources] : sources;
}

function firstGuide(
  simulation: SimulatorCase,
  sources: readonly Source[],
  isMeant: (row: SimulatorRow) => boolean = () => true,
): Guide | undefined {
  for (const [label, find] of sources) {
    const candidates = find(simulation).filter(isMeant);
    if (candidates.length > 0) return { label, candidates };
  }
  return undefined;
}
