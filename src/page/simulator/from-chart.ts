/*
 * Reads a chart document and returns it as plain texts for the simulator: one decedent, the other
 * persons in display order, and warnings. It refuses unless there is exactly one decedent with a
 * date of death; other troubles only add a warning or leave a field empty. Legal effects are asked
 * for as of the day of death, while adoption dates are first gathered from the rows of both cards
 * and then settled person by person. The kinship word gives the distance, and also the category
 * where no relation is recorded.
 */
import type { ProjectDocument } from "../document/types";
import { recordsOf } from "../document/values";
import { adoptionBetween } from "../heirs/descent/adoptions";
import { specialAdoptionsAt, specialAdoptionText } from "../heirs/descent/special-adoption";
import { specialAdoptionEffects, unrecognizedRelatives } from "../heirs/descent/special-adoption-effects";
import { commonRelationWords } from "../heirs/estimated-relations";
import { dayOfDeathOf, isDeathImpossible } from "../heirs/law/life";
import type { SpecialAdoptionEffect } from "../heirs/law/types";
import { isDescendantWord, kinshipClassOf } from "../persons/kinship";
import type { Person, Relations } from "../persons/model";
import { relationLabelOf } from "../persons/person";
import { relationsOf } from "../persons/relations";
import { isAdoptive, isAdoptiveLink } from "../persons/rows";
import { storedPersonId, storedText } from "../persons/stored-rows";
import { readStoredList } from "../persons/strict-reading";
import { recordedRelations } from "./recorded-relations";
import { type Category, categoryForRelation, type Relation } from "./relations";
import { categoryRank } from "./rows";

/** What the window takes from a chart: texts alone, with dates as the cards have them. */
export interface SimulatorLoadPayload {
  readonly decedent: { readonly id: string; readonly name: string; readonly death: string };
  readonly members: readonly SimulatorMember[];
  readonly warnings: readonly string[];
}

export interface SimulatorMember {
  readonly id: string;
  readonly name: string;
  readonly kana: string;
  readonly label: string;
  readonly category: Category;
  /** What he is to the decedent, empty for somebody who cannot inherit, and the IDs of his parents, with spaces between them. */
  readonly recordedRelation: Relation | "";
  readonly recordedParents: string;
  readonly birth: string;
  readonly death: string;
  /**
   * These two dates concern only an adoption between this person and the decedent, in either
   * direction. Adoptions by others do not appear here.
   */
  readonly adoptionDate: string;
  readonly dissolutionDate: string;
  /** What is told of that adoption if a special one by others ended it. */
  readonly endedAdoption: string;
  /** What became of the tie by blood: also "severed" where a father did not recognise his child. */
  readonly specialAdoptionState: SpecialAdoptionEffect["state"] | "";
  readonly specialAdoptionMessage: string;
}

/** Everybody on the chart but the decedent, the nearest of each category first. */
export function chartPayload(
  document: ProjectDocument,
): { readonly ok: true; readonly payload: SimulatorLoadPayload } | { readonly ok: false; readonly error: string } {
  const relations = relationsOf(document);
  // Taking two is enough: a second one shows that the choice is not unique.
  const [decedent, another] = relations.persons.filter((person) => person.isDecedent);
  const refused = (error: string) => ({ ok: false, error }) as const;
  if (decedent === undefined) return refused("本体側で被相続人を設定してから「呼び込む」を押してください。");
  if (another !== undefined) {
    return refused("本体側の被相続人が複数設定されています。1人だけ設定してから「呼び込む」を押してください。");
  }
  // Only emptiness is checked here. The text goes on as the card has it, and whether it can be
  // read or lies in the supported period is decided on loading.
  const death = decedent.data.death?.trim() ?? "";
  if (death === "") {
    return refused("被相続人の死亡年月日が未設定です。本体側で設定してから「呼び込む」を押してください。");
  }

  // Without words a person is still loaded: his label falls back to 不明 unless the card has one,
  // and his category to その他 unless a relation is recorded.
  const words = commonRelationWords(relations) ?? {};
  const day = dayOfDeathOf(relations, decedent.id);
  const effects = specialAdoptionEffects(relations, decedent.id, day);
  const unrecognized = unrecognizedRelatives(relations, decedent.id, day);
  // Keyed like the adoptions below, adopter first. Only adoptions by an earlier adopter are kept,
  // as these are the ones that a special adoption ended.
  const endedAdoptions = new Map(
    specialAdoptionsAt(relations, day)
      .filter(({ isEarlierAdopter }) => isEarlierAdopter)
      .map((ended) => [keyOf(ended.parentId, ended.childId), specialAdoptionText(ended)]),
  );
  const recordedById = recordedRelations(relations, decedent.id);
  const adoptions = adoptionsWith(relations, decedent);
  // Warnings on the whole chart come first. The map below adds those of single persons while it
  // runs, in chart order and before the sorting.
  const warnings = [...unreadableLists(relations), ...rowsWithoutPerson(relations), ...impossibleDeaths(relations)];
  const members = relations.persons
    .filter((person) => person !== decedent)
    .map((person) => {
      // Cuts off everything from the first "・", so 子・家督相続人 is classed and measured as 子. The label
      // below uses the uncut word.
      const word = (words[person.id] ?? "").replace(/・.*/, "");
      const { adoptionDate, dissolutionDate, warning } = directAdoption(relations, decedent, person, adoptions);
      if (warning !== undefined) warnings.push(`${person.name || person.id}：${warning}`);
      const { birth = "", death: deathText = "" } = person.data;
      // A missing recognition takes precedence over the effect of a special adoption, so the
      // message names the missing recognition.
      const effect = unrecognized.has(person.id) ? NOT_RECOGNIZED : effects.get(person.id);
      const recorded = recordedById.get(person.id);
      const member: SimulatorMember = {
        id: person.id,
        name: person.name,
        kana: person.data.kana?.trim() ?? "",
        label: relationLabelOf(person.data) || words[person.id] || "不明",
        category: recorded === undefined ? categoryOf(word) : categoryForRelation(recorded.relation),
        recordedRelation: recorded?.relation ?? "",
        recordedParents: recorded?.parents.join(" ") ?? "",
        birth: birth.trim(),
        death: deathText.trim(),
        adoptionDate,
        dissolutionDate,
        endedAdoption:
          endedAdoptions.get(keyOf(decedent.id, person.id)) ?? endedAdoptions.get(keyOf(person.id, decedent.id)) ?? "",
        specialAdoptionState: effect?.state ?? "",
        specialAdoptionMessage: effect?.message ?? "",
      };
      // The distance travels beside the member only for the sorting and is dropped afterwards.
      // Persons equal in category and distance keep their order on the chart, since toSorted is
      // stable.
      return { member, distance: distanceOf(word) };
    })
    .toSorted((a, b) => categoryRank(a.member.category) - categoryRank(b.member.category) || a.distance - b.distance)
    .map(({ member }) => member);
  const { id, name } = decedent;
  // The same text can arise for two persons, for example with equal names; the set keeps it once,
  // in its first place.
  return { ok: true, payload: { decedent: { id, name, death }, members, warnings: [...new Set(warnings)] } };
}

/**
 * Borrows the state of a tie cut by special adoption, so the calculation leaves this person out in
 * the same way and shows the message as the reason.
 */
const NOT_RECOGNIZED: SpecialAdoptionEffect = {
  state: "severed",
  message:
    "父子関係の認知がないため、相続人に算入していません。認知がある場合は、本体側で子区分を変更し、呼び込み直してください。",
};

/**
 * Only 直系血族 needs a second look, because the simulator separates descendants from ascendants.
 * Anything outside the three classes tested becomes その他.
 */
function categoryOf(word: string): Category {
  const kinship = kinshipClassOf(word);
  if (kinship === "配偶者" || kinship === "傍系血族") return kinship;
  if (kinship !== "直系血族") return "その他";
  return isDescendantWord(word) ? "直系卑属" : "直系尊属";
}

/** In generations; a former spouse comes first among その他. */
function distanceOf(word: string): number {
  // An explicit generation wins: 第5世代 gives 5.
  const generation = /第(\d+)世代/.exec(word)?.[1];
  if (generation !== undefined) return Number(generation);
  if (word.includes("配偶者")) return 0;
  // The order of the tests matters, because longer words contain shorter ones: 曾孫 must give 3 and
  // 玄孫 4 before the 孫 in them gives 2, and 祖母 must give 2 before its 母 gives 1. A word that
  // matches nothing gets 99 and comes last.
  if (word.includes("曾")) return 3;
  if (word.includes("玄孫")) return 4;
  if (/[孫甥姪]|祖[父母]/.test(word)) return 2;
  return /[子父母親兄弟姉妹]/.test(word) ? 1 : 99;
}

/** The date texts that rows on both cards have for one adoption. */
interface AdoptionTexts {
  /**
   * As a set, the same text on both cards counts once, so a size above 1 means that the rows
   * disagree. Texts are compared, not days.
   */
  readonly adoptionDate: Set<string>;
  readonly dissolutionDate: Set<string>;
}

/** "adopter>adoptee" */
type Adoptions = ReadonlyMap<string, AdoptionTexts>;

/**
 * The direction is part of the key: 故>子 and 子>故 are two different adoptions.
 */
const keyOf = (parent: string, child: string) => `${parent}>${child}`;

/** All adoptions between the decedent and others. Rows that do not say who adopted follow the direction that is known. */
function adoptionsWith(relations: Relations, decedent: Person): Adoptions {
  const adoptions = new Map<string, AdoptionTexts>();
  const add = (key: string, row: { readonly adoptionDate: string; readonly dissolutionDate: string } | undefined) => {
    // The key is entered even when the row is missing or has no dates, because its presence alone
    // records that the adoption in this direction is known.
    const texts = adoptions.get(key) ?? { adoptionDate: new Set(), dissolutionDate: new Set() };
    adoptions.set(key, texts);
    for (const field of ["adoptionDate", "dissolutionDate"] as const) {
      if (row !== undefined && row[field] !== "") texts[field].add(row[field]);
    }
  };
  // Links must come before the entries below: they establish the directions that an entry without
  // a role relies on.
  for (const link of relations.parentLinks) {
    const { parentId, childId, rowOnParent, rowOnChild } = link;
    if ((parentId !== decedent.id && childId !== decedent.id) || !isAdoptiveLink(link)) continue;
    add(keyOf(parentId, childId), rowOnParent);
    add(keyOf(parentId, childId), rowOnChild);
  }
  for (const { id, adoptionEntries } of relations.persons) {
    for (const row of adoptionEntries) {
      // Left out are entries that name nobody, name the person himself, or have the decedent at
      // neither end.
      if (row.personId === "" || row.personId === id || (id !== decedent.id && row.personId !== decedent.id)) continue;
      const [asAdopter, asAdoptee] = [keyOf(id, row.personId), keyOf(row.personId, id)];
      if (row.adoptionRole === "adopter") add(asAdopter, row);
      else if (row.adoptionRole === "adoptee") add(asAdoptee, row);
      else {
        // Without a role the row counts only if exactly one direction is known by now. If the
        // decedent's row lists 子 as adopted, an entry on the card of 子 joins 故>子; with no
        // direction or both, its dates are not used.
        const known = [asAdopter, asAdoptee].filter((key) => adoptions.has(key));
        if (known.length === 1) add(known[0]!, row);
      }
    }
  }
  return adoptions;
}

/** The dates of an adoption between the decedent and a person, with what keeps them from being certain. */
function directAdoption(
  relations: Relations,
  decedent: Person,
  person: Person,
  adoptions: Adoptions,
): { readonly adoptionDate: string; readonly dissolutionDate: string; readonly warning?: string } {
  const none = { adoptionDate: "", dissolutionDate: "" };
  const ends = [
    [decedent.id, person.id],
    [person.id, decedent.id],
  ] as const;
  // The person may be adopter or adoptee, so both directions are tried. Finding both leaves the
  // dates empty with a warning, as one pair of fields cannot hold two adoptions.
  const [known, another] = ends.filter(([parent, child]) => adoptions.has(keyOf(parent, child)));
  if (known === undefined) return none;
  if (another !== undefined) {
    return { ...none, warning: "被相続人との縁組方向を一意に確定できないため、縁組年月日を空欄にしました。" };
  }
  const texts = adoptions.get(keyOf(...known))!;
  // Old files may have the dates elsewhere on the card.
  const engine = adoptionBetween(relations, ...known);
  // No text in the rows falls back to the engine's date, one text is taken, and two or more give
  // an empty field. With Heisei 2 on one card and Heisei 3 on the other, the adoption date is
  // empty, while a dissolution that both give alike remains.
  const date = (field: keyof AdoptionTexts) => {
    const [first = engine[field], second] = texts[field];
    return second === undefined ? first : "";
  };
  // Judged by the sizes and not by an empty result, since a date that nobody entered is no
  // dispute.
  const isDisputed = texts.adoptionDate.size > 1 || texts.dissolutionDate.size > 1;
  return {
    adoptionDate: date("adoptionDate"),
    dissolutionDate: date("dissolutionDate"),
    ...(isDisputed && {
      warning: "同じ人物ID間で縁組・離縁年月日が一致しないため、該当年月日を空欄にしました。",
    }),
  };
}

/**
 * The keys are the names of the stored lists on a card, the values what the warnings call them.
 */
const LISTS = { children: "子情報", parents: "親情報", adoptionEntries: "縁組情報" } as const;

/**
 * A list with a fault is reported for itself; the person's other lists are checked independently.
 */
function unreadableLists({ persons }: Relations): string[] {
  return Object.entries(LISTS).flatMap(([list, label]) =>
    persons
      .filter(({ data }) => readStoredList(data[list]).fault !== undefined)
      .map(({ id }) => `${id}の${label}を読み取れなかったため、その欄は連携対象外にしました。`),
  );
}

/** Adoptions with a date whose row names nobody by ID. */
function rowsWithoutPerson({ persons }: Relations): string[] {
  // Counts stored rows, not adoptions: one row among children and one among parents give 2, even
  // if they mean the same pair.
  const count = (list: keyof typeof LISTS) =>
    persons
      .flatMap(({ data }) => recordsOf(readStoredList(data[list]).rows))
      .filter((row) => {
        // Entries in adoptionEntries are adoptions by their place. Rows among children and parents
        // must say so in their status or relation.
        const isAdoption =
          list === "adoptionEntries" ||
          isAdoptive({ status: storedText(row.status), relation: storedText(row.relation) });
        const hasDate = storedText(row.adoptionDate) !== "" || storedText(row.dissolutionDate) !== "";
        // A row without a date is not reported, because there is no date that could have been
        // carried over.
        return isAdoption && hasDate && storedPersonId(list, row) === "";
      }).length;
  const [links, entries] = [count("children") + count("parents"), count("adoptionEntries")];
  return [
    ...(links > 0 ? [`人物IDが未設定の養親子情報${links}件は、年月日を自動連携していません。`] : []),
    ...(entries > 0 ? [`相手方IDが未設定の縁組情報${entries}件は、年月日を自動連携していません。`] : []),
  ];
}

/** The chart leaves open what depends on them; here they count as they stand. */
function impossibleDeaths(relations: Relations): string[] {
  // Only warns: the death stays in the payload as entered. The decedent himself is checked as
  // well.
  return relations.persons
    .filter(({ id }) => isDeathImpossible(relations, id))
    .map(({ id, name }) => `${name || id}：死亡年月日が本人または子の出生年月日より前になっています。`);
}
