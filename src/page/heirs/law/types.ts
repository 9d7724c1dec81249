import type { Day } from "../../persons/model";

/** The law by the day on which an inheritance starts. */
export type PeriodKey = "old_civil_code" | "emergency_law" | "postwar_1948_1980" | "current";

/**
 * "death": what a former house head left when he died. "headship": what he had until he retired, while nobody is named who
 * succeeded him. "auto": every other inheritance, a hand-over to a named successor too.
 */
export type EstateBasis = "auto" | "death" | "headship";

/** An exact share in lowest terms. */
export interface ShareFraction {
  readonly n: bigint;
  readonly d: bigint;
}

/** "3/6", "1", or a word: なし, 要確認, 未計算. */
export type LegalShareText = string;

/** What `buildForm2Rows` can be asked for beside decedent and order. */
export interface BuildOptions {
  readonly estateBasis?: EstateBasis;
  /** The decedents for whom 附則25条2項 was accepted. */
  readonly newLawFor?: ReadonlySet<string>;
  /** False: who would inherit without any 廃除. */
  readonly respectDisinheritance?: boolean;
  /** Lists all persons and judges nobody. */
  readonly deferJudgment?: boolean;
  /** Announces only the order of next inheritances, whatever the number of persons. */
  readonly skipNextSuccessionDepth?: boolean;
  /** Names the heirs of next inheritances, whatever the number of persons. */
  readonly forceDeepSuccessionInfo?: boolean;
}

// The stage: which inheritance it is.

/** Made once by `openStage`. No rule picks a day, a period or a basis by itself. */
export interface Stage {
  /** Empty: there is no decedent. */
  readonly decedentId: string;
  /** 1 for the first inheritance of a chain, at most 200. */
  readonly order: number;
  readonly estateBasis: EstateBasis;
  /** The whole set, since the look-ahead visits other estates. */
  readonly newLawFor: ReadonlySet<string>;
  /** The start of the inheritance. */
  readonly day: Day;
  readonly dayText: string;
  /** "postwar_1948_1980" under 附則25条2項, while `day` stays the date of death. */
  readonly period: PeriodKey;
  readonly road: Road;
  readonly handover: KatokuTransferEventInfo;
  readonly succession: KatokuSuccessionAssessment;
  readonly respectDisinheritance: boolean;
  /**
   * Only while `findHeirs` tries out whether doubtful persons matter: links that a special adoption may have ended count, and
   * a missing date keeps nobody from descending from an adopter.
   */
  readonly admitsDoubtful?: boolean;
  /** The same for those who may have died before: they are passed over like somebody who is disinherited. */
  readonly passesOver?: ReadonlySet<string>;
}

/**
 * "katoku": successors to the headship are designated. "isan": an estate under the old law. "undesignated": a house head
 * under the old law without a successor. "modern": everything else.
 */
export type Road = "katoku" | "isan" | "undesignated" | "modern";

export type KatokuCause = "death" | "retirement" | "nyufu_marriage" | "nyufu_divorce";

export interface KatokuEvent {
  readonly type: KatokuCause;
  /** 死亡, 隠居, 入夫婚姻 or 入夫の離婚. */
  readonly label: string;
  readonly dateText: string;
  readonly sortValue: Day;
}

/** How and when a house head handed the headship over. A record that needs confirmation can still have an event. */
export interface KatokuTransferEventInfo {
  readonly status: "valid" | "needs_confirmation";
  /** The earliest of `events`; the next four fields are its own, or empty. */
  readonly event?: KatokuEvent;
  readonly cause: KatokuCause | "";
  readonly causeLabel: string;
  readonly dateText: string;
  readonly referenceSort: Day;
  readonly events: readonly KatokuEvent[];
  readonly issues: readonly string[];
  readonly notes: readonly string[];
  readonly isHouseHead: boolean;
  readonly houseHeadReason: string;
}

export interface KatokuSuccessionAssessment {
  /** "none": nobody is designated. */
  readonly status: "none" | "valid" | "needs_confirmation";
  readonly eventInfo: KatokuTransferEventInfo;
  readonly reasons: readonly string[];
  /** One for each designated person, in canvas order. */
  readonly candidateAssessments: readonly KatokuCandidateAssessment[];
}

export interface KatokuCandidateAssessment {
  readonly personId: string;
  readonly status: "valid" | "needs_confirmation";
  /** They stop a result. */
  readonly reasons: readonly string[];
  /** They are only shown. */
  readonly notices: readonly string[];
}

// The places: who would inherit in which capacity. Keys of all maps are person IDs.

/** What `findHeirs` finds. The first three maps are always there; `estate` is empty on other roads than "isan". */
export interface Places {
  readonly descendants: ReadonlyMap<string, DescendantPlace>;
  readonly ascendants: ReadonlyMap<string, AscendantPlace>;
  readonly siblings: ReadonlyMap<string, SiblingPlace>;
  readonly estate: ReadonlyMap<string, EstatePlace>;
  /**
   * Who stands in the rank that inherits: the nearest ascendants, all descendants or siblings with a place, whoever is
   * designated to succeed to the headship. The spouse inherits beside them since 1947 and is not among them.
   */
  readonly heirs: ReadonlySet<string>;
  /** Who inherits if somebody among `heirs`, of whom nobody knows whether he outlived the day, did not. */
  readonly substitutes: ReadonlySet<string>;
  /** The rank of the last of them, or of who inherits for certain: 1 descendants, 2 ascendants, 3 siblings or nobody. */
  readonly lastRank: 1 | 2 | 3;
  /** Adoptees whose descendants can represent them although the adoption had ended. */
  readonly representedAdoptees: ReadonlySet<string>;
  /**
   * The rank that inherits; 0: none. 1 descendants, 2 ascendants, 3 siblings; on the road "isan" 1 descendants,
   * 2 spouse, 3 ascendants, 4 house head.
   */
  readonly rank: 0 | OldLawRank;
  /** Who would have a place if missing dates were in his favour, and which dates these are. */
  readonly doubts: ReadonlyMap<string, CheckReason>;
  readonly specialAdoptions: ReadonlyMap<string, SpecialAdoptionEffect>;
  readonly hold?: Hold;
}

/** What `findEstateHeirs` finds for a stage on the road "isan". */
export type EstateHeirs = Pick<Places, "estate" | "representedAdoptees">;

/** One line from the decedent down to an heir. */
export interface DescendantPath {
  /** The child at the head of the line; the heir himself when he is that child. */
  readonly branchKey: string;
  /** His name, or his ID when he has none. */
  readonly branchName: string;
  /** 1 for a child: the length of `path`. */
  readonly generation: number;
  /** From the head of the line down to the heir, both included. */
  readonly path: readonly string[];
  /** The line runs through a person who died on the same day, so nobody can tell whether it counts. */
  readonly pendingSameDeath: boolean;
  /** That person's name. */
  readonly pendingSameDeathName: string;
}

/** The fields are those of the first line, but the person is pending as soon as one of his lines is. */
export interface DescendantPlace extends DescendantPath {
  /** Two or more: the person inherits in each of these capacities. */
  readonly paths: readonly DescendantPath[];
  /** All ways down to the person, which divide the estate. Father and mother in one line are two ways, but one capacity. */
  readonly lines: readonly (readonly string[])[];
  /** The name of the 家附の継子 whom the person represents. */
  readonly iezukiRepresentationOf?: string;
}

export interface AscendantPlace {
  /** 1 for a parent. */
  readonly generation: number;
}

export interface SiblingBranch {
  /** The sibling who is, or whom a descendant represents. */
  readonly branchKey: string;
  readonly branchName: string;
  /** 1 for half blood where the law halves it, else 2. */
  readonly weight: number;
  /** 1 for a sibling, 2 for 甥姪. */
  readonly generation: number;
  readonly pendingSameDeath: boolean;
  readonly pendingSameDeathName: string;
}

/** The fields are those of the nearest line, but the person is pending as soon as one of his lines is. */
export interface SiblingPlace extends SiblingBranch {
  readonly branches: readonly SiblingBranch[];
  /** All ways from a sibling down to the person, which divide the estate. */
  readonly lines: readonly (readonly string[])[];
}

/** An heir of an estate under the old law. */
export interface EstatePlace {
  readonly rank: OldLawRank;
  /** Of the whole estate. Missing when the data cannot tell, as with several house heads. */
  readonly share?: ShareFraction;
  /** Of a descendant: all ways from the decedent's child down to him. */
  readonly lines?: readonly (readonly string[])[];
}

export type OldLawRank = 1 | 2 | 3 | 4;

/** What an adoption means for a person's place, where that needs saying. */
export interface AdoptionNote {
  /** Why it makes no relative of him. */
  readonly out?: OutReason;
  /** Which dates are missing to say whether it does. */
  readonly doubt?: CheckReason;
  /** The name of the parent through whom he represents an adoptee who came after him; empty when that parent has none. */
  readonly countedThrough?: string;
}

/** Why somebody is no sibling on the day. */
export type LostSibling = "out.siblingAdoptionEnded" | "out.siblingAdoptionLater" | "out.decedentsAdoptionEnded";

/** Why nobody's share in the stage can be settled. */
export interface Hold {
  /**
   * A death on the same day, a person who is undecided himself, a decedent without a readable day of death, or a rule that
   * failed: "failedRow" for one person, "failure" for all.
   */
  readonly cause: "sameDay" | "undecided" | "unknownDay" | "failedRow" | "failure";
  readonly names: readonly string[];
}

// The row: what form 2 says of one person. Facts come first, then the judgment, then the texts.

/** 候補 inherits, 対象外 does not, 要確認 is left to the user, 未計算 was not judged. */
export type Candidate = "候補" | "対象外" | "要確認" | "未計算";

export interface Form2Row extends PersonFields, Judgment, StageFields, RowTexts {
  readonly legalShare: LegalShareText;
  readonly nextSuccessionInfo?: NextSuccessionInfo;
}

export interface RowTexts {
  /** As shown: 子・家督相続人, 家附の継子, 子（前配偶者）. */
  readonly relationToDecedent: string;
  readonly reason: ReasonCode;
  readonly reasonText: string;
  readonly warnings: readonly string[];
  /** Those of `warnings` that explain the whole calculation, and no person. */
  readonly notesOnStage: readonly string[];
}

/** What does not depend on any judgment. */
export interface PersonFields {
  /** The place in canvas order, from 1. */
  readonly no: number;
  readonly ledgerId: string;
  /** The person belongs to the decedent's family group. */
  readonly target: boolean;
  readonly name: string;
  readonly kana: string;
  readonly sex: string;
  readonly birth: string;
  readonly death: string;
  readonly lifeStatus: "死亡" | "存命";
  readonly decedent: boolean;
  readonly kinshipClass: string;
  readonly spouse: string;
  readonly spouseSummary: string;
  readonly father: string;
  readonly mother: string;
  readonly adoptiveFather: string;
  readonly adoptiveMother: string;
  readonly childCount: number;
  readonly childSummary: string;
  readonly siblingCount: number;
  readonly siblingSummary: string;
  readonly halfSiblingNamesSummary: string;
  /** 子区分 in the decedent's own row for the person. */
  readonly statusLabel: string;
  /** As recorded, whether or not it counts. */
  readonly disinheritance: boolean;
  readonly sameDeathPresumption: boolean;
  /** Died on the same day, and nothing is presumed. */
  readonly sameDeathAsDecedent: boolean;
  /** Died on the same day, and 同時死亡 is presumed. */
  readonly sameDeathPresumedForDecedent: boolean;
  /** Form 2 offers 同時死亡の推定. */
  readonly sameDeathSelectable: boolean;
}

/** The same on all rows of a stage. */
export interface StageFields {
  readonly inheritanceReferenceDate: string;
  readonly inheritanceReferenceSort: Day;
  readonly inheritanceLawPeriodKey: PeriodKey;
  readonly supplement25NewLawApplied: boolean;
  readonly katokuCause: KatokuCause | "";
  readonly katokuCauseLabel: string;
}

export interface Judgment {
  readonly candidate: Candidate;
  /** The 廃除 concerns this person: siblings cannot be disinherited. */
  readonly disinheritanceApplied: boolean;
  /** 1 descendants and the successor to the headship, 2 ascendants, 3 siblings, 0 everybody else. */
  readonly rankCategory: 0 | 1 | 2 | 3;
  readonly branchKey: string;
  /** One way from the decedent's child down to an heir of rank 1 for each of his capacities; the first is the main one. */
  readonly descendantPathList?: readonly (readonly string[])[];
  /** Two or more capacities. */
  readonly descendantCapacityLabels?: readonly string[];
  readonly siblingBranchList?: readonly SiblingBranch[];
  readonly siblingCapacityLabels?: readonly string[];
  readonly siblingWeight: number;
  readonly ascendantGeneration: number;
  readonly oldLawDesignatedInheritanceType: "" | "katoku" | "isan";
  readonly oldLawIsanRank: 0 | OldLawRank;
}

/** What the judgment hands to the texts. */
export interface Verdict {
  readonly judgment: Judgment;
  /** What decided where it was not the ordinary order of ranks: an ended adoption, a note or a rank of the old law. */
  readonly decidedBy?: OutReason | CheckReason;
  readonly warnings: readonly string[];
  readonly notesOnStage: readonly string[];
}

export interface NextSuccessionInfo {
  /** Of the next inheritance: 2 to 200. */
  readonly order: number;
  readonly heirNames: readonly string[];
  /** Who inherits there is not settled. */
  readonly isOpen?: true;
  /** The heirs were not looked for, so that large charts stay fast. */
  readonly freezeSafe?: true;
}

/** All that judgment and texts know of one person. */
export interface RowFacts {
  readonly fields: PersonFields;
  /** The word of `relationWords`. */
  readonly rawRelation: string;
  /** The word on the stage's day, by which the person is judged: 半血兄弟姉妹, 前配偶者, or その他 when an adoption had ended. */
  readonly relation: string;
  readonly isFormerSpouse: boolean;
  readonly isAlive: boolean;
  readonly isUnrecognizedChild: boolean;
  /** An adoption between the decedent and the person had ended. */
  readonly isAdoptionEnded: boolean;
  readonly lostSibling?: LostSibling;
  readonly specialAdoption?: SpecialAdoptionEffect;
  /** 0 for everybody who is no sibling; 2 for all siblings where the law does not halve half blood. */
  readonly siblingWeight: number;
  readonly bloodDoubt: BloodDoubt;

  readonly descendant?: DescendantPlace;
  readonly ascendant?: AscendantPlace;
  readonly sibling?: SiblingPlace;
  readonly estate?: EstatePlace;
  readonly note: AdoptionNote;
  /** He would have a place, had he not been born more than 300 days after the start. */
  readonly isBornTooLate: boolean;

  /** The person inherits as 家附の継子. */
  readonly isHouseBornHeir: boolean;
  readonly specialRelations: SpecialRelationFacts;
  /** Sentences on 継親子, 嫡母庶子 and 家附の継子, in their order. */
  readonly specialRelationNotes: readonly string[];

  /** The date of death cannot be true, so it decides nothing. */
  readonly isDeathImpossible: boolean;
  /** 配偶者 although the decedent has no current spouse. */
  readonly isUnconfirmedSpouse: boolean;
  readonly spouseStatus: "" | "current" | "former";
  /** 前 without a divorce date. */
  readonly lacksDivorceDate: boolean;
  /** A divorce date ended the marriage by the stage's day. */
  readonly isDivorced: boolean;
  /** The divorce lies after the death of one of the two. */
  readonly isDivorceImpossible: boolean;
  readonly remarriage?: { readonly divorceText: string; readonly marriageText: string };
  readonly hasParents: boolean;
  /** The parents' cards disagree on 嫡出; empty when they do not. */
  readonly legitimacyNotice: string;
  /** The decedent's spouse had adopted him too, and only that adoption has an end. */
  readonly hasLeftOtherAdopter: boolean;
  /** The mark 離縁後も養家に残った子 is set but has no effect in this stage. */
  readonly isAdoptionMarkIgnored: boolean;
  /** The 廃除 comes from an older file and was taken to mean the first inheritance. */
  readonly isDisinheritanceMigrated: boolean;
  /** Names of others who died on the person's day of death. */
  readonly sameDeathPartners: readonly string[];
}

/** Why full or half blood is not certain; empty when it is, or does not matter. */
export type BloodDoubt = "" | "noSharedParent" | "unregisteredParent";

/** What a special adoption did to the relation between a person and the decedent. */
export interface SpecialAdoptionEffect {
  readonly state: "preserved" | "severed" | "review";
  readonly message: string;
  /** The relation existed by an ordinary adoption that the special one ended. */
  readonly isEarlierAdopter?: true;
}

export type SpecialRelationType = "step" | "legitimate_mother";

/** How 継親子 and 嫡母庶子 tie a person to the decedent in a stage under the old law. */
export interface SpecialRelationFacts {
  /** The person is the decedent's 継子 or 庶子. */
  readonly asChild?: SpecialRelationType;
  /** The person is the decedent's 継親 or 嫡母. */
  readonly asParent?: SpecialRelationType;
  readonly asGrandchild?: { readonly type: SpecialRelationType; readonly generation: 2 | 3 };
}

/** Why a person inherits, does not, or has to be checked. Several codes may share one sentence. */
export type ReasonCode = HeirReason | OutReason | CheckReason | "deferred";

export type HeirReason =
  | "heir.spouse"
  | "heir.child"
  | "heir.representative"
  | "heir.ascendant"
  | "heir.sibling"
  | "heir.halfSibling"
  | "heir.nephew"
  | "heir.siblingsDescendant"
  | "heir.other"
  | "heir.headship"
  | "heir.oldEstate"
  | "heir.twoClaims"
  | "heir.houseBorn"
  | "heir.houseBornRepresentative";

export type OutReason =
  | "out.decedent"
  | "out.disinherited"
  | "out.sameDay"
  | "out.diedTogether"
  | "out.deadBefore"
  | "out.notRepresented"
  | "out.nearerDescendant"
  | "out.nearerHeir"
  | "out.nearerAscendant"
  | "out.noSiblingRepresented"
  | "out.formerSpouse"
  | "out.affinity"
  | "out.noHeir"
  | "out.unrecognized"
  | "out.specialAdoption"
  | "out.oldEstateSibling"
  | "out.oldEstateRank"
  | "out.emergencyLawNephew"
  // Adoptions, as `AdoptionNote` has them.
  | "out.adoptionEnded"
  | "out.adoptionLater"
  | "out.ascendantsAdoptionEnded"
  | "out.ascendantsAdoptionAfterBirth"
  | LostSibling
  | "out.fathersAdoptionEnded"
  | "out.mothersAdoptionEnded"
  | "out.parentsAdoptionEnded"
  | "out.ancestorsAdoptionEnded"
  | "out.bornBeforeAdoption";

export type CheckReason =
  | "check.noDecedent"
  | "check.noName"
  | "check.noSex"
  | "check.sameDay"
  | "check.sameDayInStage"
  | "check.undecidedInStage"
  | "check.unclear"
  | "check.specialAdoption"
  | "check.otherLineDate"
  | "check.adoptionDates"
  | "check.ascendantDates"
  | "check.headship"
  | "check.oldEstate"
  | "check.failure";
