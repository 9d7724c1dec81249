/*
 * Makes up families by arithmetic on a running number, which decides names, dates, adoptions and
 * who stays single. `chart` goes through a growing list of descendants and describes each one,
 * with partner and children, for `familyDocument`. It also notes the ids of each generation, from
 * which `inRows` gives the cards of the finished document their places.
 */
import { ERAS } from "../page/base/era-dates";
import { PAGE_HEIGHT, PAGE_WIDTH, type Place } from "../page/base/paper-geometry";
import { personIdOf, placeStyle } from "../page/document/cards";
import type { ProjectDocument } from "../page/document/types";
import type { Sex } from "../page/persons/model";
import { type FamilyMember, familyDocument } from "../page/persons/testing/family";

/**
 * A chart of so many persons, always the same for the same number: the families that descend from one couple, down to
 * the sixth generation with 1,000 persons. L0001 is the decedent and died in 1952. Up to 1,400 persons fit on the paper.
 */
export function chart(count: number): ProjectDocument {
  const family: Record<string, FamilyMember> = {};
  const rows: string[][] = [];
  let number = 0;
  const nextPerson = (sex: Sex, surname: string, birthYear: number, generation: number): Descendant => {
    number += 1;
    return { id: `L${String(number).padStart(4, "0")}`, number, sex, surname, birthYear, generation };
  };

  const descendants = [nextPerson("男", "山田", 1895, 0)];
  // The list grows while it is gone through: children are added at its end, so a whole generation
  // is done before the next begins. It ends because nobody is added once `count` is reached.
  for (const person of descendants) {
    const { sex, surname, birthYear, generation } = person;
    rows[generation] ??= [];
    rows[generation].push(person.id);
    // L0002, L0007, L0012 and so on would stay single, as would a person for whose partner no
    // number is left.
    if (number === count || person.number % 5 === 2) {
      family[person.id] = describe(person, surname);
      continue;
    }

    // The surname is picked before the number goes up: for L0001 it is still 1, which gives L0002
    // the surname 鈴木.
    const partner = nextPerson(sex === "男" ? "女" : "男", pick(SURNAMES, number), birthYear, generation);
    const familyName = sex === "男" ? surname : partner.surname;
    const children: Descendant[] = [];
    while (children.length < 5 && number < count) {
      const childSex = children.length % 2 === 0 ? "男" : "女";
      // The children of somebody born in 1895 are born in 1917, 1918 and so on up to 1921, sons
      // and daughters in turn.
      children.push(nextPerson(childSex, familyName, birthYear + 22 + children.length, generation + 1));
    }
    descendants.push(...children);
    rows[generation].push(partner.id);
    const links = children.map(childLink);
    // Both parents get the same links to the children.
    family[person.id] = { ...describe(person, familyName), spouse: marriage(person, partner), children: links };
    family[partner.id] = { ...describe(partner, familyName), children: links };
  }
  return inRows(familyDocument(family), rows);
}

/**
 * A person before it is described. Partners are of this type too, with the birth year and
 * generation of the descendant they marry.
 */
interface Descendant {
  readonly id: string;
  readonly number: number;
  readonly sex: Sex;
  readonly surname: string;
  readonly birthYear: number;
  readonly generation: number;
}

const LAST_YEAR = 2025;
const SURNAMES = ["佐藤", "鈴木", "高橋", "田中", "伊藤", "渡辺", "中村", "小林", "加藤", "吉田", "山本"];
const FIRST_HALVES = ["正", "清", "義", "和", "勝", "幸", "文", "春", "秋", "光", "信", "久", "静"];
const SECOND_HALVES = { 男: ["一", "雄", "夫", "男", "彦"], 女: ["子", "江", "美", "代", "枝"], 不明: [""] };

function describe({ number, sex, birthYear }: Descendant, surname: string): FamilyMember {
  // Gives an age from 50 to 89. For L0001 it is 1895 + 50 + 7 = 1952.
  const deathYear = birthYear + 50 + ((number * 7) % 40);
  return {
    name: `${surname}${pick(FIRST_HALVES, number)}${pick(SECOND_HALVES[sex], number)}`,
    sex,
    birth: dateText(birthYear, number),
    death: deathYear > LAST_YEAR ? "" : dateText(deathYear, number + 5),
    ...(number === 1 && { decedent: true }),
  };
}

/** Every ninth marriage was dissolved. */
function marriage({ birthYear }: Descendant, partner: Descendant): FamilyMember["spouse"] {
  // One year before the first child is born, at 22 years.
  const marriageDate = dateText(birthYear + 21, partner.number);
  if (partner.number % 9 !== 0) return [partner.id, { marriageDate }];
  return [partner.id, { marriageDate, status: "former", divorceDate: dateText(birthYear + 30, partner.number) }];
}

/** Every twelfth person is an adopted child. */
function childLink({ id, number, sex, birthYear }: Descendant, place: number) {
  // Sons and daughters alternate, so the five places give 長男, 長女, 二男, 二女 and 三男.
  const relation = `${["長", "長", "二", "二", "三"][place]}${sex}`;
  if (number % 12 !== 0) return [id, { relation }] as const;
  const status = sex === "男" ? "養子（普通）" : "養女（普通）";
  return [id, { relation, status, adoptionDate: dateText(birthYear + 10, number) }] as const;
}

function dateText(year: number, number: number): string {
  // A year in which the era changed counts for the new one: 1926 is 昭和1年.
  const era = ERAS.findLast(({ firstYear }) => firstYear <= year)!;
  // The day is at most 28, so it exists in every month.
  return `${era.name}${year - era.firstYear + 1}年${(number % 12) + 1}月${(number % 28) + 1}日`;
}

function pick(texts: readonly string[], number: number): string {
  return texts[number % texts.length]!;
}

/** Each generation begins a new row of cards, and the paper is as large as they need. */
function inRows(document: ProjectDocument, generations: readonly (readonly string[])[]): ProjectDocument {
  const places = new Map<string, Place>();
  let [right, bottom] = [0, 0];
  for (const persons of generations) {
    for (const [place, id] of persons.entries()) {
      const column = place % 31;
      // A row holds 31 cards. Column 0 comes at the start of a generation and again at its 32nd
      // card, and each time a row of 200 is added; the first has its cards at 50, the second at
      // 250.
      if (column === 0) bottom += 200;
      places.set(id, { left: 50 + column * 250, top: bottom - 150 });
      right = Math.max(right, 50 + (column + 1) * 250);
    }
  }
  return {
    ...document,
    paper: { ...document.paper, cols: Math.ceil(right / PAGE_WIDTH), rows: Math.ceil((bottom + 50) / PAGE_HEIGHT) },
    cards: document.cards.map((card) => {
      // Every person of the family has been entered in a generation, so a place is found for each
      // card.
      const place = places.get(personIdOf(card))!;
      return { ...card, style: { ...card.style, ...placeStyle(place) } };
    }),
  };
}
