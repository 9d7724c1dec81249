/*
 * Gathers into one flat object what the judgment and the texts need to know of a person, so that
 * later steps need not search the relations for it again. The word for his relation comes first,
 * because the kinship class, the sibling's weight and the note on adoptions build on it. Places
 * found earlier for the stage are looked up, not computed anew. What depends on the law is taken
 * on the day of the stage, while the fields of the form mostly repeat what is recorded. Family
 * groups are computed through a cache, since the same ones serve each row.
 */
import { rememberFor } from "#shared/remember";
import { familyGroups } from "../../persons/family-groups";
import { kinshipClassOf, relationsToDecedent } from "../../persons/kinship";
import {
  currentSpouseRow,
  isDivorcedAt,
  isFormerSpouseAt,
  lacksDivorceDateBetween,
  marriageStatus,
  remarriageBetween,
} from "../../persons/marriages";
import type { Person, Relations } from "../../persons/model";
import { hasDied } from "../../persons/person";
import { childStatusOptions } from "../../persons/vocabulary";
import { hadAdoptionEnded, hasLeftOtherAdopter, leavesDescendantsInHouse } from "../descent/adoptions";
import { kinOf } from "../descent/descent";
import { linksInStage, without } from "../descent/legal-links";
import { legitimacyNoticeFor } from "../descent/legitimacy";
import { outlivesDivorce, relationWords } from "../descent/relation-words";
import { storedLink } from "../descent/stored-links";
import { hasScopedFlag, isDisinherited, isSameDeathPresumed } from "../law/flags";
import {
  dayOfDeathOf,
  diedOn,
  diedOnDay,
  isBornTooLate,
  isDeathImpossible,
  isDivorceImpossible,
  outlived,
} from "../law/life";
import { isUnrecognizedLink } from "../law/recognition";
import type { BloodDoubt, PersonFields, Places, RowFacts, Stage } from "../law/types";
import { specialRelationFacts } from "../old-law/special-relation-facts";
import { halvesHalfBlood, kinBelowParents, siblingBlood, weightOfSibling, whyNoSibling } from "../ranks/siblings";
import { adoptionNote } from "./adoption-note";
import { familyFields } from "./family-fields";

/** Everything that judgment and texts know of a person. `no` is his place in canvas order. */
export function factsOf(relations: Relations, stage: Stage, places: Places, person: Person, no: number): RowFacts {
  const { id, data } = person;
  const { decedentId, day } = stage;
  const isFormerSpouse = isFormerSpouseAt(relations, id, decedentId, day);
  const words = wordsOf(relations, stage, places, id, isFormerSpouse);
  const { relation } = words;
  const special = specialRelationFacts(relations, stage, id);
  const descendant = places.descendants.get(id);
  // Being born to the house outweighs the word of relation when the class is chosen, whether the
  // person himself or the one whose line he stands in brings it about.
  const isHouseBorn = special.isHouseBornHeir || descendant?.iezukiRepresentationOf !== undefined;
  const fields = fieldsOf(relations, stage, person, no, isHouseBorn ? "直系姻族" : kinshipClassOf(relation));
  const isAdoptionEnded = hadAdoptionEnded(relations, decedentId, id, day);
  const sibling = places.siblings.get(id);
  // Somebody without a stored link to the decedent is no unrecognized child, so the check below
  // asks for the link first.
  const link = storedLink(relations, decedentId, id);
  const facts = {
    fields,
    isFormerSpouse,
    isAlive: outlived(relations, id, day),
    isUnrecognizedChild: link !== undefined && isUnrecognizedLink(relations, link),
    isAdoptionEnded,
    specialAdoption: places.specialAdoptions.get(id),
    bloodDoubt: bloodDoubt(relations, stage, sibling?.branchKey),

    descendant,
    ascendant: places.ascendants.get(id),
    sibling,
    estate: places.estate.get(id),
    note: adoptionNote(relations, stage, places, id, words.lostSibling),
    isBornTooLate: isBornTooLateToInherit(relations, stage, id),

    isDeathImpossible: isDeathImpossible(relations, id),
    isUnconfirmedSpouse: relation === "配偶者" && currentSpouseRow(relations.spousesOf(decedentId)) === undefined,
    spouseStatus: marriageStatus(relations, decedentId, id),
    lacksDivorceDate: lacksDivorceDateBetween(relations, decedentId, id),
    isDivorced: isDivorcedAt(relations, decedentId, id, day),
    isDivorceImpossible: isDivorceImpossible(relations, decedentId, id),
    remarriage: remarriageBetween(relations, decedentId, id),
    hasParents: relations.parentsOf(id).length > 0,
    legitimacyNotice: legitimacyNoticeFor(relations, id),
    hasLeftOtherAdopter: hasLeftOtherAdopter(relations, decedentId, id, day),
    isAdoptionMarkIgnored:
      data.oldLawDissolvedAdoptionRep?.trim() === "1" &&
      isAdoptionEnded &&
      !leavesDescendantsInHouse(relations, stage, id),
    isDisinheritanceMigrated:
      data.zkFlagsMigrated?.trim() === "1" && (fields.disinheritance || hasScopedFlag(data, "disinheritanceScoped")),
    sameDeathPartners: sameDeathPartners(relations, id),
  };
  // This writes into `facts`, which was made just above and is held by nobody else. Where names
  // coincide, `words` wins over `facts`, and `special` over both.
  return Object.assign(facts, words, special);
}

type Words = Pick<RowFacts, "rawRelation" | "relation" | "lostSibling" | "siblingWeight">;

/** What the person is to the decedent on the day of the stage, when adoptions may be over and half blood matters. */
function wordsOf(relations: Relations, stage: Stage, places: Places, id: string, isFormerSpouse: boolean): Words {
  // Without a decedent there is nobody to be related to, so the word stays empty.
  const rawRelation =
    stage.decedentId === "" ? "" : (relationWords(relations, stage.decedentId, stage.day).get(id) ?? "");
  const words = { rawRelation, siblingWeight: 0 };
  // A divorced spouse may also be a relative by a word that outlasts the divorce. Then that word
  // goes on to the steps below instead of 前配偶者.
  if (isFormerSpouse && !outlivesDivorce(rawRelation)) return { ...words, relation: "前配偶者" };
  // Whoever died on the same day is included because he may have been an heir in another capacity.
  // For all others the word keeps the ended adoption, so that it still shows what they once were.
  const mayInherit = places.heirs.has(id) || diedOnDay(relations, id, stage.day);
  const relation = mayInherit ? wordWithoutEndedAdoption(relations, stage, id, rawRelation) : rawRelation;
  if (!relation.endsWith("兄弟姉妹")) return { ...words, relation };
  const lostSibling = whyNoSibling(relations, stage, id);
  // He has a recorded parent in common with the decedent, yet is no sibling on the day. He may
  // still stand in a sibling's line as a descendant, and then he is called 甥姪. The weight stays 0
  // either way.
  if (lostSibling !== undefined) {
    const otherWord = isFormerSpouse ? "前配偶者" : "その他";
    return { ...words, relation: places.siblings.has(id) ? "甥姪" : otherWord, lostSibling };
  }
  // The word follows the blood in every period, the weight only where the law halves. With one
  // shared parent he is 半血兄弟姉妹 throughout, but weighs 1 under "current" and 2 in a period without
  // halving.
  const isHalf = siblingBlood(relations, stage, id).weight === 1;
  const siblingWeight = weightOfSibling(relations, stage, id);
  return { ...words, relation: isHalf ? "半血兄弟姉妹" : "兄弟姉妹", siblingWeight };
}

/** Whom the decedent had once adopted, and who inherits all the same, does so as what he is without that adoption. */
function wordWithoutEndedAdoption(relations: Relations, stage: Stage, id: string, word: string): string {
  const { decedentId, day } = stage;
  if (!hadAdoptionEnded(relations, decedentId, id, day)) return word;
  // Only the link between these two is taken out, and the words are worked out again from the
  // rest. An adopted nephew thus becomes a nephew again, while other adoptions go on counting.
  const links = without(linksInStage(relations, stage), [{ parentId: decedentId, childId: id }]);
  const otherWord = relationsToDecedent(links, decedentId, day).get(id) ?? "その他";
  // If nothing else ties him to the decedent, the word of the ended adoption is kept rather than
  // replaced by 其の他 or left empty.
  return otherWord === "その他" ? word : otherWord;
}

function fieldsOf(relations: Relations, stage: Stage, person: Person, no: number, kinshipClass: string): PersonFields {
  const { id, name, data } = person;
  const text = (field: string) => data[field]?.trim() ?? "";
  const isDecedent = id === stage.decedentId;
  const diedSameDay = !isDecedent && diedOnDay(relations, id, stage.day);
  const isPresumed = isSameDeathPresumed(relations, id);
  // `disinheritance` is read as if the stage respected it, so the mark shows under each law, and
  // the judgment asks the stage itself. A death on the same day sets exactly one of two fields:
  // `sameDeathAsDecedent` without the presumption, `sameDeathPresumedForDecedent` with it. The
  // decedent has neither, though he did die that day.
  const own = {
    no,
    ledgerId: id,
    target: familyOf(relations, stage.decedentId).has(id),
    name,
    kana: text("kana"),
    sex: text("sex"),
    birth: text("birth"),
    death: text("death"),
    lifeStatus: hasDied(data) ? "死亡" : "存命",
    decedent: isDecedent,
    kinshipClass,
    statusLabel: statusLabel(relations, stage.decedentId, id),
    disinheritance: isDisinherited(relations, { ...stage, respectDisinheritance: true }, id),
    sameDeathPresumption: isPresumed,
    sameDeathAsDecedent: diedSameDay && !isPresumed,
    sameDeathPresumedForDecedent: diedSameDay && isPresumed,
    sameDeathSelectable: !isDecedent && sameDeathPartners(relations, id).length > 0,
  } as const;
  // Many times faster than spreading among so many fields.
  return Object.assign(own, familyFields(relations, person));
}

function familyOf(relations: Relations, decedentId: string): ReadonlySet<string> {
  return familiesByMember(relations).get(decedentId) ?? new Set();
}

/**
 * Each member points to the one set of his family, so asking whether somebody is a target costs
 * two lookups per row instead of a walk through the groups.
 */
const familiesByMember = rememberFor((relations: Relations) => {
  const families = familyGroups(relations).map((group) => new Set(group.map((person) => person.id)));
  return new Map(families.flatMap((family) => [...family].map((id) => [id, family] as const)));
});

/** 子区分 as both cards know it. */
function statusLabel(relations: Relations, decedentId: string, id: string): string {
  // A status counts only if both cards have the link, and only if it is among the options.
  // Anything else gives an empty label, so later checks on the label can rely on its wording.
  const { rowOnParent, rowOnChild } = storedLink(relations, decedentId, id) ?? {};
  const status = (rowOnChild && rowOnParent?.status) ?? "";
  return childStatusOptions("不明", "不明").some((option) => option.value === status) ? status : "";
}

/** Persons are told apart by ID: father and son may bear one name. */
function sameDeathPartners(relations: Relations, id: string): readonly string[] {
  // Partners without a name are left out. As `sameDeathSelectable` asks for the length of this
  // list, they do not make the presumption selectable either.
  return diedOn(relations, dayOfDeathOf(relations, id))
    .filter((other) => other !== id)
    .map((other) => relations.person(other)?.name ?? "")
    .filter((name) => name !== "");
}

/** Whether only the late birth keeps the place from a sibling, or from a descendant whose line is open down to him. */
function isBornTooLateToInherit(relations: Relations, stage: Stage, id: string): boolean {
  const { decedentId, day } = stage;
  if (!isBornTooLate(relations, id, day)) return false;
  // Strangers have no entry and so no `through`. They and those with a blocked way are tried as
  // siblings, where only generation 1 counts, not the children of siblings.
  const { through, obstacle } = kinOf(relations, stage, decedentId, "down").get(id) ?? {};
  if (through === undefined || obstacle !== undefined) {
    const asSibling = kinBelowParents(relations, stage).map((kin) => kin.get(id));
    return asSibling.some((kin) => kin?.generation === 1 && kin.obstacle === undefined);
  }
  // A child of the decedent needs no opening. A grandchild does: while his parent lives and is not
  // disinherited, he would get nothing even if born in time, so the late birth is not the reason.
  return through === decedentId || isDisinherited(relations, stage, through) || !outlived(relations, through, day);
}

/**
 * The caller passes the key of the branch, not the person's own ID. For a niece the doubt
 * therefore concerns the blood of the dead sibling whom she represents, since her share hangs on
 * it.
 */
function bloodDoubt(relations: Relations, stage: Stage, siblingId: string | undefined): BloodDoubt {
  if (siblingId === undefined || !halvesHalfBlood(stage.period)) return "";
  return siblingBlood(relations, stage, siblingId).doubt;
}
