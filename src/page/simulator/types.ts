import type { ShareFraction, SpecialAdoptionEffect } from "../heirs/law/types";
import type { ColumnKey } from "./columns";
import type { DatePick, EraKey, IsoDate } from "./dates";
import type { Cause, InheritanceForm, SimulatorLawKey } from "./laws";
import type { Category, Relation, RelationGroup } from "./relations";

export type InheritanceRight =
  "" | "house-heir" | "legal-heir" | "legal-heir-fetus" | "estate-heir" | "estate-heir-fetus";

/** Empty is not set, which counts as "none". The last two renounce one of two qualifications. */
export type Loss =
  "" | "none" | "disqualified" | "excluded" | "renounced" | "renounced-primary" | "renounced-secondary";

/** A second ground to inherit. "substitute": in the place of the person whom the row names. */
export type SecondRelation = "" | "substitute" | "sibling-full" | "sibling-half";

/** What the user sets for a person and what a change of law can take away. */
export interface Qualification {
  readonly relation: Relation;
  readonly secondRelation: SecondRelation;
  readonly loss: Loss;
  /** The ID of the person whom this one represents. */
  readonly subject: string;
}

/** A line of the table. Texts alone: nothing in it is shared with the chart. */
export interface SimulatorRow extends Qualification {
  readonly id: string;
  /** From the chart until the user chooses a relation. */
  readonly category: Category;
  /** What the chart makes of somebody for whom the user has chosen no relation. Only the guides go by it. */
  readonly recordedRelation: Relation | "";
  /** The IDs of those whom he might represent then. */
  readonly recordedParents: readonly string[];
  readonly name: string;
  /** How the name is read. Only the search looks at it. */
  readonly kana: string;
  /** 続柄表記. No rule reads it. */
  readonly label: string;
  readonly birth: IsoDate;
  /** The era in which the date was written, for years that two eras share. */
  readonly birthEraKey: EraKey | "";
  readonly death: IsoDate;
  readonly deathEraKey: EraKey | "";
  /** "10:00" or "10:00:00". */
  readonly deathTime: string;
  /** Of the adoption between this person and the decedent. */
  readonly adoptionDate: IsoDate;
  readonly dissolutionDate: IsoDate;
  /** What is told of that adoption if a special one by others ended it; empty for any other. */
  readonly endedAdoption: string;
  readonly specialAdoptionState: SpecialAdoptionEffect["state"] | "";
  readonly specialAdoptionMessage: string;
  readonly inheritanceRight: InheritanceRight;
  /** Those that he had under other forms and has again when one of them comes back. */
  readonly otherRights: readonly InheritanceRight[];
  readonly lossDate: IsoDate;
  /** He represents although he was born before the adoption of whom he represents. */
  readonly substitutionException: boolean;
  /** Made here, not taken from the chart. */
  readonly added: boolean;
  /** What waits for a law that offers it again. */
  readonly saved: Partial<Qualification>;
}

export interface Settings {
  readonly law: SimulatorLawKey;
  readonly form: InheritanceForm;
  readonly cause: Cause;
  /** 相続発生年月日 */
  readonly start: IsoDate;
  /** The decedent's time of death. */
  readonly decedentTime: string;
}

/** What the rules look at. */
export interface SimulatorCase {
  readonly today: IsoDate;
  readonly rows: readonly SimulatorRow[];
  /** Absent: nobody with a usable date of death is loaded, and nothing is calculated. */
  readonly decedent?: Decedent | undefined;
  readonly settings: Settings;
  /** Whose row the user changed last; empty after every other change. */
  readonly lastAdjustedGroup: RelationGroup | "";
}

export interface Decedent {
  readonly name: string;
  readonly death: IsoDate;
}

/** Something to tell the user. */
export interface Message {
  readonly text: string;
  /** The columns of the table in which he can do something about it, the one to look at first. */
  readonly column?: ColumnKey | readonly ColumnKey[];
}

/** Everything that the window shows. */
export interface Simulation extends SimulatorCase {
  /** As loaded from the chart. リセット starts from these again. */
  readonly baseRows: readonly SimulatorRow[];
  /** By row ID. Absent: not calculated. Who is missing in it inherits nothing. */
  readonly shares?: ReadonlyMap<string, ShareFraction> | undefined;
  readonly status: string;
  readonly badge: CalcState;
  /** The candidates whom the window proposes next; empty: nobody. */
  readonly guide: string;
  /** The number of the last person added. */
  readonly addedCounter: number;
  readonly addition?: Addition | undefined;
  readonly dateEditor?: DateEditor | undefined;
  readonly search: string;
  /** Rows of その他 are shown. */
  readonly otherVisible: boolean;
  readonly columns: readonly ColumnKey[];
  /** The column to look at after the last calculation: another object each time. */
  readonly columnInView?: { readonly key: ColumnKey } | undefined;
}

export type CalcState =
  "未計算" | "設定変更あり" | "計算済み" | "要確認（数次相続あり）" | "要確認（候補者なし）" | "要確認";

/** A person who is being entered. No rule and no list knows him yet. */
export interface Addition {
  readonly row: SimulatorRow;
  readonly birth: DatePick;
  readonly death: DatePick;
}

export type RowDate = "adoptionDate" | "dissolutionDate" | "lossDate";

export interface DateEditor {
  readonly rowId: string;
  readonly field: RowDate;
  readonly pick: DatePick;
}
