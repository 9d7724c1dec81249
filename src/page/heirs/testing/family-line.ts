/*
 * A family in one line. 故 is the decedent; every other word is a person. Families are separated by semicolons.
 *
 *   A+B  A×B  A~B  A・B   married; divorced; 前 without a divorce date; never married. The man stands left. A date after
 *                         the couple, as in A+B(1992-4-1), is that of the marriage or the divorce.
 *   > a, b                their children. One parent alone may stand left: a man, unless he or she stands right in a couple.
 *   †  †同  †後  †1990-4-1   died before the day, on it, after it; on that day
 *   *1985-2-10            born
 *   (否)                  after a child: not recognised
 *   (養1950-1-1 離1960-1-1)  adopted, and the adoption ended
 *   (特2000-4-1)          specially adopted. Dates of adoptions may be left out
 *   [廃] [推] [不明]        廃除 in this inheritance; 同時死亡の推定; sex not known
 *   [戸] [隠1930-4-1] [入1921-4-1] [入離1925-4-1]   house head, 隠居, 入夫婚姻, 入夫の離婚
 *   家督 長男  家督 長男←父    received the headship from 故, or from another
 *   故≈継 連子(妻)  ≈嫡  ≈家   継親子, 嫡母庶子 and 家附の継子, with the connecting parent
 */

export interface FamilyLine {
  /** The signs after each person's name, wherever he is mentioned; in the order of the first mention. */
  readonly people: ReadonlyMap<string, readonly string[]>;
  readonly families: readonly ParentsAndChildren[];
  readonly headships: readonly { readonly heir: string; readonly giver: string }[];
  readonly specialRelations: readonly SpecialRelationLine[];
}

export interface ParentsAndChildren {
  readonly left: string;
  readonly right?: string;
  readonly tie?: Tie;
  /** Of the marriage, or of the divorce. */
  readonly date?: string;
  readonly children: readonly ChildLine[];
}

export type Tie = "+" | "×" | "~" | "・";

export interface ChildLine {
  readonly name: string;
  readonly kind?: "否" | "養" | "特";
  readonly adopted?: string;
  readonly ended?: string;
}

export interface SpecialRelationLine {
  readonly parent: string;
  readonly kind: "継" | "嫡" | "家";
  readonly child: string;
  readonly connecting: string;
}

/** An unknown sign is an error, so that a slip cannot pass as a test. */
export function readFamilyLine(line: string): FamilyLine {
  const people = new Map<string, string[]>();
  const families: ParentsAndChildren[] = [];
  const headships: { heir: string; giver: string }[] = [];
  const specialRelations: SpecialRelationLine[] = [];

  const mention = (name = "", signs = ""): string => {
    const known = people.get(name) ?? [];
    people.set(name, [...known, ...(signs.match(SIGNS) ?? [])]);
    return name;
  };
  const childOf = (text: string): ChildLine => {
    const { name, signs, kind, adopted, ended } = match(CHILD, text, line);
    return { name: mention(name, signs), kind: kind as ChildLine["kind"], adopted, ended };
  };

  for (const part of line.split(";").map((text) => text.trim())) {
    if (part.startsWith("家督 ")) {
      const { heir, giver = "故" } = match(HEADSHIP, part, line);
      headships.push({ heir: mention(heir), giver: mention(giver) });
    } else if (part.includes("≈")) {
      const { parent, kind, child, connecting } = match(SPECIAL_RELATION, part, line);
      specialRelations.push({
        parent: mention(parent),
        kind: kind as SpecialRelationLine["kind"],
        child: mention(child),
        connecting: mention(connecting),
      });
    } else {
      const [, parents = "", children] = /^([^>]*)(?:>(.*))?$/.exec(part) ?? [];
      const { left, leftSigns, tie, right, rightSigns, date } = match(PARENTS, parents, line);
      families.push({
        left: mention(left, leftSigns),
        right: right && mention(right, rightSigns),
        tie: tie as Tie | undefined,
        date,
        children: children?.split(",").map(childOf) ?? [],
      });
    }
  }
  return { people, families, headships, specialRelations };
}

const DATE = String.raw`\d+-\d+-\d+`;
const NAME = String.raw`[^\s†*()[\]+×~・>,;←≈|-]+`;
const SIGN = String.raw`†(?:同|後|${DATE})?|\*${DATE}|\[(?:廃|推|不明|戸|(?:隠|入離|入)${DATE})\]`;
const SIGNS = new RegExp(SIGN, "g");

const PARENTS = new RegExp(
  `^(?<left>${NAME})(?<leftSigns>(?:${SIGN})*)` +
    `(?:(?<tie>[+×~・])(?<right>${NAME})(?<rightSigns>(?:${SIGN})*)(?:\\((?<date>${DATE})\\))?)?$`,
);
const CHILD = new RegExp(
  `^(?<name>${NAME})(?<signs>(?:${SIGN})*)` +
    `(?:\\((?<kind>否|養|特)(?<adopted>${DATE})?(?: ?離(?<ended>${DATE}))?\\))?$`,
);
const HEADSHIP = new RegExp(`^家督 (?<heir>${NAME})(?:←(?<giver>${NAME}))?$`);
const SPECIAL_RELATION = new RegExp(
  `^(?<parent>${NAME})≈(?<kind>継|嫡|家) (?<child>${NAME})\\((?<connecting>${NAME})\\)$`,
);

function match(shape: RegExp, text: string, line: string): Readonly<Record<string, string | undefined>> {
  const groups = shape.exec(text.trim())?.groups;
  if (groups === undefined) throw new Error(`Not understood: "${text.trim()}" in "${line}"`);
  return groups;
}
