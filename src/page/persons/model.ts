import type { CardData, OpenRecord } from "../document/types";

/** Read-only view of one card. */
export interface Person {
  /** The person ID, such as "L0001". */
  readonly id: string;
  readonly name: string;
  readonly sex: Sex;
  readonly isDecedent: boolean;
  /** Every other text of the card. */
  readonly data: CardData;
  readonly spouseEntries: readonly SpouseEntry[];
  readonly children: readonly ChildEntry[];
  readonly parents: readonly ParentEntry[];
  readonly marriageEntries: readonly MarriageEntry[];
  readonly adoptionEntries: readonly AdoptionEntry[];
  readonly kosekiEntries: readonly KosekiEntry[];
  readonly honsekiHistoryEntries: readonly HonsekiHistoryEntry[];
}

export type Sex = "男" | "女" | "不明";

/** What all rows have in common. Dates are Japanese date texts, absent texts are empty. */
interface Row {
  /** The person whom the row names; empty: nobody. */
  readonly personId: string;
  readonly name: string;
  /** The object as it stands in the file, with the fields that only old or foreign code knows. */
  readonly stored: OpenRecord;
}

/** 戸籍情報メモ, and the registers before (前) and after (後) an event: 本籍 and 戸主・筆頭者. */
interface RegisterTexts {
  readonly memo: string;
  readonly prevHonseki: string;
  readonly prevHeadName: string;
  readonly nextHonseki: string;
  readonly nextHeadName: string;
}

interface MarriageDates {
  readonly marriageDate: string;
  readonly divorceDate: string;
  /** The date is printed on the card. */
  readonly marriageDateEnabled: boolean;
  readonly divorceDateEnabled: boolean;
}

interface AdoptionDates {
  readonly adoptionDate: string;
  readonly dissolutionDate: string;
  /** The date is printed on the card. */
  readonly adoptionDateEnabled: boolean;
  readonly dissolutionDateEnabled: boolean;
}

/** Whether the dates of this row are shared with the other card, and where the row came from. */
interface SharedRow {
  readonly dateSyncEnabled: boolean;
  /** Made from the other person's card, not entered on this one. */
  readonly reciprocalLink: boolean;
}

export interface SpouseEntry extends Row, RegisterTexts, MarriageDates, SharedRow {
  readonly status: "current" | "former";
  readonly next2Honseki: string;
  readonly next2HeadName: string;
}

export interface ChildEntry extends Row, RegisterTexts, AdoptionDates, SharedRow {
  /** 続柄: 子, 長男 … */
  readonly relation: string;
  /** 子区分: 嫡出子, 養子（普通） … */
  readonly status: string;
  /** "1": the user said that the spouse is not the other parent. */
  readonly noSpouseCoParent: "" | "1";
  /** "1": the spouse adopted too, "0": this person alone; empty: not answered. */
  readonly spouseJointAdoption: "" | "0" | "1";
  /** The link is presumed from a marriage, not entered. */
  readonly autoLinkedFromSpouse: boolean;
}

export interface ParentEntry extends Row, RegisterTexts, AdoptionDates, SharedRow {
  /** 親区分: 父, 母（非嫡出）, 養父（普通） … */
  readonly relation: string;
  readonly autoLinkedFromSpouse: boolean;
}

export interface MarriageEntry extends Row, RegisterTexts, MarriageDates {}

export interface AdoptionEntry extends Row, RegisterTexts, AdoptionDates {
  readonly adoptionRole: "" | "adoptee" | "adopter";
  /** Absent in most files; absent means on. */
  readonly dateSyncEnabled: boolean;
}

export interface KosekiEntry extends Row {
  readonly kosekiDate: string;
  readonly kosekiMemo: string;
  readonly honseki: string;
  readonly headName: string;
}

export interface HonsekiHistoryEntry extends Row, RegisterTexts {
  readonly transferDate: string;
}

/** The lists of a card and the rows that they hold. */
export interface RowLists {
  readonly spouseEntries: SpouseEntry;
  readonly children: ChildEntry;
  readonly parents: ParentEntry;
  readonly marriageEntries: MarriageEntry;
  readonly adoptionEntries: AdoptionEntry;
  readonly kosekiEntries: KosekiEntry;
  readonly honsekiHistoryEntries: HonsekiHistoryEntry;
}

export type RowList = keyof RowLists;

/** A sort value YYYYMMDD; unknown is +Infinity. */
export type Day = number;

/** Who belongs to whom: one index for all persons of a document, with the rows of both sides. */
export interface Relations {
  /** In canvas order. */
  readonly persons: readonly Person[];
  readonly decedent: Person | undefined;
  person(id: string): Person | undefined;
  /** Merged rows of both sides, each with the other person's present name. */
  spousesOf(id: string): readonly SpouseEntry[];
  childrenOf(id: string): readonly ChildEntry[];
  parentsOf(id: string): readonly ParentEntry[];
  /** What the two cards record about each other, a's row first. */
  marriageRows(a: string, b: string): readonly SpouseEntry[];
  readonly marriages: readonly Marriage[];
  readonly parentLinks: readonly ParentLink[];
}

export interface Marriage {
  readonly a: string;
  readonly b: string;
  readonly rowOnA?: SpouseEntry;
  readonly rowOnB?: SpouseEntry;
}

export interface ParentLink {
  readonly parentId: string;
  readonly childId: string;
  readonly rowOnParent?: ChildEntry;
  readonly rowOnChild?: ParentEntry;
}
