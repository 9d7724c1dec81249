/*
 * Turns the state of special relations into remarks for the row of one person; it returns texts
 * and changes nobody's share. `ledgerNotesFor` goes through all relations that no ordinary row
 * replaces and collects what concerns the given person, as a party to the relation or as a
 * possible representative. `iezukiNotes` starts from a status that was determined elsewhere and
 * words its mode. Both paths read the user's choices through `decisionOn`, so that a descendant
 * without an entry is pending in either.
 */
import type { Day, Relations } from "../../persons/model";
import type { HouseBornStepchild } from "../descent/house-born-stepchild";
import {
  biologicalChildrenOf,
  collectRelations,
  type Decision,
  endOf,
  isLeftToReview,
  isSpecialRelationActive,
  isSuperseded,
  type SpecialRelation,
} from "../descent/special-relations";
import { OLD_CIVIL_CODE_END } from "../law/law-periods";
import { hadDiedBefore, outlived } from "../law/life";
import type { SpecialRelationType } from "../law/types";

/*
 * 確認事項 that tell why a 継子, a 庶子 or one of their descendants was counted or not. Who died on the day of the inheritance is
 * dead here.
 */

type IsDisinherited = (id: string) => boolean;

/** What form 2 says of 継親子 and 嫡母庶子 in the row of a person, under the old civil code. */
export function ledgerNotesFor(
  relations: Relations,
  id: string,
  decedentId: string,
  day: Day,
  isDisinherited: IsDisinherited,
): readonly string[] {
  const notes = collectRelations(relations)
    .filter((relation) => !isSuperseded(relations, relation, day))
    .flatMap((relation) => {
      const { childId, specialParentId } = relation;
      // Only a relation to this decedent that is active on the day can lead to representation. The
      // notes for the two parties do not depend on it.
      const isInEstate = specialParentId === decedentId && isSpecialRelationActive(relation, day);
      return [
        ...partyNotes(relations, relation, id),
        ...(isInEstate && isDisinherited(childId) && id === childId
          ? [`廃除のため本人は相続人にならないが、${nameOf(relations, specialParentId)}からの代襲を判定`]
          : []),
        ...(isInEstate && (isDisinherited(childId) || hadDiedBefore(relations, childId, day))
          ? representationNotes(relations, relation, id, day)
          : []),
      ];
    });
  // One person can be reached through several relations and get the same text twice, so duplicates
  // are dropped before the prefix is added.
  return [...new Set(notes)].map((note) => `嫡母庶子・継親子関係：${note}`);
}

/** What form 2 says of a 家附の継子 in his row. */
export function iezukiNotes(
  relations: Relations,
  { row, mode }: HouseBornStepchild,
  day: Day,
  isDisinherited: IsDisinherited,
): readonly string[] {
  const parent = nameOf(relations, row.specialParentId);
  // The entries are functions, so that only the text for the given mode is built. `terminated`,
  // for instance, reads a date and a cause that mean nothing in the other modes.
  const notes = {
    heir: () => heirNotes(relations, row, parent, day, isDisinherited(row.childId)),
    claim: () => [
      "家附の継子：応急措置法施行中（昭和22年5月3日〜同年12月31日）に開始した相続のため、相続人にはなりません。民法附則26条2項の財産分配請求権として検討してください（相続分には算入していません）",
    ],
    terminated: () => {
      const { date, cause } = row.iezuki.termination;
      const reason = CHANGES_OF_SURNAME.get(cause) ?? "氏の変更";
      return [
        `家附の継子：${parent}が${date}に${reason}により氏を改めているため、民法附則26条3項により本条の適用がありません（算入していません）`,
      ];
    },
    pending: () => ["家附の継子：該当の判断または終了の入力が要確認のため、相続人候補に算入していません"],
  }[mode]();
  // Without an end the value is Infinity and the relation counts as lasting. An end on 1947-05-02
  // is within the old code and adds the warning, one on 1947-05-03 is not. The warning is for the
  // modes heir and claim, since the others do not count him anyway.
  const hadEnded = (endOf(row.termination) ?? Infinity) <= OLD_CIVIL_CODE_END;
  if (!hadEnded || (mode !== "heir" && mode !== "claim")) return notes;
  return [
    ...notes,
    "家附の継子：継親子関係が応急措置法施行前に終了した設定になっています。民法附則26条は応急措置法施行の際に関係があることを前提とするため、設定内容をご確認ください",
  ];
}

export const TYPE_LABEL: Readonly<Record<SpecialRelationType, string>> = {
  step: "継親子",
  legitimate_mother: "嫡母庶子",
};

/**
 * A cause that is not listed here, such as an empty one, is worded as 氏の変更 by the caller.
 */
const CHANGES_OF_SURNAME = new Map([
  ["divorce", "離婚"],
  ["marriage_cancel", "婚姻の取消"],
  ["adoption_dissolution", "離縁"],
  ["adoption_cancel", "縁組の取消"],
  ["other", "その他"],
]);

/** These stand in the rows of the two persons whoever the decedent is. */
function partyNotes(relations: Relations, relation: SpecialRelation, id: string): readonly string[] {
  const { type, childId, specialParentId } = relation;
  const otherId = id === childId ? specialParentId : childId;
  if (id !== childId && id !== specialParentId) return [];
  return [`${TYPE_LABEL[type]}（${nameOf(relations, otherId)}）${isLeftToReview(relation) ? "・要確認" : ""}`];
}

/** For the child who does not inherit himself, and for the descendants who may represent him. */
function representationNotes(relations: Relations, relation: SpecialRelation, id: string, day: Day): readonly string[] {
  const { childId, specialParentId } = relation;
  const parent = nameOf(relations, specialParentId);
  const isAlive = (personId: string) => outlived(relations, personId, day);
  // Walks from the child to the grandchildren, and to the great-grandchildren only below a
  // grandchild who is applied and did not outlive the decedent. The walk covers everybody, but a
  // note is made just for the person whose row is being written. An excluded descendant gives
  // nothing, and his children are not visited.
  const notesBelow = (parentId: string, label: "孫" | "曾孫"): readonly string[] =>
    biologicalChildrenOf(relations, parentId).flatMap((personId) => {
      const state = decisionOn(relation, personId);
      if (state === "apply") {
        // The walk ends with the 曾孫. If he is dead too, the user is told to look for a 玄孫 himself.
        const hint = label === "曾孫" && !isAlive(personId) ? "・相続開始前に死亡（玄孫の有無を要確認）" : "";
        return [
          ...(personId === id ? [`${parent}の${label}として適用${hint}`] : []),
          ...(label === "孫" && !isAlive(personId) ? notesBelow(personId, "曾孫") : []),
        ];
      }
      // An undecided descendant who is dead gets no note, because he could not represent anybody
      // himself.
      const isOpen = state === "pending" && isAlive(personId) && personId === id;
      return isOpen ? [`${parent}の${label}として要確認（利用者の判断待ち）・代襲に算入していない`] : [];
    });

  // Counts children of the 継子 only, living and undecided. Of 適用, 未定 and 除外 with one entry each for
  // the first and the last, 未定 remains and the note says 1人.
  const open = biologicalChildrenOf(relations, childId).filter(
    (personId) => decisionOn(relation, personId) === "pending" && isAlive(personId),
  );
  return [
    ...notesBelow(childId, "孫"),
    ...(id === childId && open.length > 0 ? [`孫への代襲適用が要確認（${open.length}人）`] : []),
  ];
}

function heirNotes(
  relations: Relations,
  relation: SpecialRelation,
  parent: string,
  day: Day,
  isDisinherited: boolean,
): readonly string[] {
  const { childId } = relation;
  // Whoever died on the day itself did not outlive it and is dead here. Death is also named before
  // disinheritance when both are true.
  const isDead = !outlived(relations, childId, day);
  if (!isDead && !isDisinherited) {
    return [`家附の継子（民法附則26条1項）：${parent}の家附の継子として、嫡出子と同一の相続分で算入しています`];
  }
  const decisions = biologicalChildrenOf(relations, childId).map((id) => decisionOn(relation, id));
  const open = decisions.filter((state) => state === "pending").length;
  const cause = isDead ? "相続開始以前に死亡しています" : "廃除されています";
  // One applied child is enough for representation; those still undecided are reported in a second
  // note.
  const outcome = decisions.includes("apply")
    ? "継親子関係の発生後に出生した直系卑属が代襲します（昭32.12.14民甲2371号回答）"
    : "代襲する直系卑属の指定がないため、相続人候補に算入していません・要確認";
  return [
    `家附の継子（民法附則26条1項）：${parent}の家附の継子ですが、本人は${cause}。${outcome}`,
    ...(open > 0 ? [`家附の継子：孫への代襲適用が要確認（${open}人）。代襲に算入していません`] : []),
  ];
}

/** What the user decided on a descendant, be he a grandchild or a great-grandchild of the special parent. */
function decisionOn({ grandchildren }: SpecialRelation, id: string): Decision {
  // No entry means that the user has not decided yet, which must not be read as a refusal.
  return grandchildren.find((entry) => entry.childId === id)?.state ?? "pending";
}

export function nameOf(relations: Relations, id: string): string {
  // `||` also replaces an empty name, which `??` would let through.
  return relations.person(id)?.name || "氏名未入力";
}
