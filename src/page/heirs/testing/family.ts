import { ERAS } from "../../base/era-dates";
import { personIdOf } from "../../document/cards";
import type { ProjectDocument } from "../../document/types";
import type { ChildEntry, Relations, Sex, SpouseEntry } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { type Family, type FamilyMember, familyDocument, type Link } from "../../persons/testing/family";
import { readShare, shareText } from "../law/fractions";
import type { BuildOptions, EstateBasis, Form2Row } from "../law/types";
import { type ChildLine, type FamilyLine, type ParentsAndChildren, readFamilyLine } from "./family-line";
import { specialRelationData } from "./special-relation";

/*
 * Inheritances in one line: day, family, heirs, and where it matters reasons. `family-line` explains the signs of a family.
 *
 *   2020-1-1    | 故+妻 > 子1, 子2†; 子2 > 孫†後             | 妻 1/2, 子1 1/4, 孫 1/4
 *   1940-1-1 死 | 故[戸][隠1930-4-1]+妻 > 長男, 二男; 家督 長男 | 長男 1/2, 二男 1/2
 *   2010-1-1    | 故 > 養子†(養1990-1-1); 養子 > 孫*1985-1-1 | –                  | 孫: out.bornBeforeAdoption
 *
 * 故 dies on the day. After it 死 asks for the estate that a former house head left at his death, 新法 says that 附則25条2項
 * was accepted. Among the heirs ? is 要確認 and – nobody; whoever is not named must be 対象外.
 */

/** A family, and what is asked about it. */
export interface Inheritance {
  readonly document: ProjectDocument;
  readonly relations: Relations;
  readonly decedentId: string;
  readonly options: BuildOptions;
  /** The ID of a person; they count from L0001 in the order of mention. */
  id(name: string): string;
}

/** "1940-1-1 死" and a family. */
export function inheritance(when: string, family: string): Inheritance {
  const [day = "", ...marks] = when.trim().split(/\s+/);
  const slip = marks.find((mark) => mark !== "死" && mark !== "新法");
  if (slip !== undefined) throw new Error(`Not understood: "${slip}" in "${when}"`);
  const estateBasis = marks.includes("死") ? "death" : "auto";

  const line = readFamilyLine(family);
  const ids = new Map([...line.people.keys()].map((name, place) => [name, `L${String(place + 1).padStart(4, "0")}`]));
  const id = (name: string) => {
    if (!ids.has(name)) throw new Error(`Nobody is called "${name}" in "${family}"`);
    return ids.get(name)!;
  };
  const { cards, ...rest } = familyDocument(membersOf(line, partsOf(day), estateBasis, id));
  const document = { ...rest, cards: cards.toSorted((a, b) => (personIdOf(a) < personIdOf(b) ? -1 : 1)) };
  const options = { estateBasis, newLawFor: new Set(marks.includes("新法") ? [id("故")] : []) } as const;
  return { document, relations: relationsOf(document), decedentId: id("故"), options, id };
}

/** A whole line, with what `heirsIn` and `reasonsIn` must find. */
export function inheritanceCase(text: string) {
  const [when, family, heirs, reasons = "", ...rest] = text.split("|");
  if (when === undefined || family === undefined || heirs === undefined || rest.length > 0) {
    throw new Error(`Not "day | family | heirs": "${text}"`);
  }
  return {
    ...inheritance(when, family),
    heirs: readHeirs(heirs),
    reasons: pairsIn(reasons, /^(\S+):\s*([a-zA-Z.]+)$/),
  };
}

/** "妻 2/4, 子 ?" by name. Shares are compared by value, so they are reduced. */
export function readHeirs(text: string): Readonly<Record<string, string>> {
  const heirs = text.trim() === "–" ? {} : pairsIn(text, /^(\S+)\s+(\?|[0-9]+(?:\/[0-9]+)?)$/);
  return Object.fromEntries(Object.entries(heirs).map(([name, share]) => [name, reduced(share)]));
}

/** Everybody who is not 対象外, by name, in the form of `readHeirs`. */
export function heirsIn(rows: readonly Form2Row[]): Readonly<Record<string, string>> {
  const heirs = rows.filter((row) => row.candidate !== "対象外");
  return Object.fromEntries(heirs.map((row) => [row.name, reduced(row.legalShare.replace("要確認", "?"))]));
}

/** The reasons of these persons by name. */
export function reasonsIn(rows: readonly Form2Row[], names: readonly string[]): Readonly<Record<string, string>> {
  return Object.fromEntries(rows.filter((row) => names.includes(row.name)).map((row) => [row.name, row.reason]));
}

function pairsIn(text: string, shape: RegExp): Readonly<Record<string, string>> {
  const parts = text.split(",").map((part) => part.trim());
  return Object.fromEntries(
    parts.filter(Boolean).map((part) => {
      const [, name, value] = shape.exec(part) ?? [];
      if (name === undefined || value === undefined) throw new Error(`Not understood: "${part}" in "${text}"`);
      return [name, value];
    }),
  );
}

function reduced(share: string): string {
  const fraction = readShare(share);
  return fraction === undefined ? share : shareText(fraction);
}

type YearMonthDay = readonly [number, number, number];

function membersOf(
  line: FamilyLine,
  day: YearMonthDay,
  estateBasis: EstateBasis,
  id: (name: string) => string,
): Family {
  const { people, families, headships, specialRelations } = line;
  const women = new Set(families.map((family) => family.right));
  const sexOf = (name: string): Sex => {
    if (people.get(name)?.includes("[不明]")) return "不明";
    return women.has(name) ? "女" : "男";
  };
  const wrong = families.find(({ left, right }) => right !== undefined && women.has(left));
  if (wrong !== undefined) throw new Error(`${wrong.left} stands left and right in couples`);

  const memberOf = (name: string, signs: readonly string[]): FamilyMember => {
    const own = families.filter((family) => family.left === name || family.right === name);
    const received = headships.filter((headship) => headship.heir === name);
    const special = specialRelations.filter((relation) => relation.child === name);
    const unrecognizedBy = families.filter(
      ({ left, children }) =>
        sexOf(left) !== "女" && children.some((child) => child.name === name && child.kind === "否"),
    );
    return {
      name,
      sex: sexOf(name),
      ...(name === "故" && { decedent: true, death: eraText(day) }),
      ...Object.assign({}, ...signs.map((sign) => datesOf(sign, day))),
      spouses: own.flatMap((family) => (family.left === name ? marriageOf(family, day, id) : [])),
      children: own.flatMap((family) =>
        family.children.map(
          (child): Link<ChildEntry> => [
            id(child.name),
            linkOf(child, sexOf(name), sexOf(child.name), family.tie !== "・"),
          ],
        ),
      ),
      // The other rows of a child follow from those of his parents; this one also stands there for a father of unknown sex.
      parents: unrecognizedBy.map(({ left }) => [id(left), { relation: "父（認知なし）" }]),
      data: Object.assign(
        {},
        ...signs.map((sign) => dataOf(sign, day, `${id("故")}|${estateBasis}`)),
        ...received.map(({ giver }) => ({
          oldLawReceiveEnabled: "1",
          oldLawReceiveType: "katoku",
          oldLawFromLedgerId: id(giver),
          oldLawFromName: giver,
        })),
        special.length > 0 && specialRelationData(...special.map(recordOf)),
      ),
    };
  };

  const recordOf = ({ parent, kind, child, connecting }: FamilyLine["specialRelations"][number]) => ({
    type: kind === "嫡" ? "legitimate_mother" : "step",
    childId: id(child),
    specialParentId: id(parent),
    connectingParentId: id(connecting),
    ...(kind === "家" && { iezuki: { state: "apply" } }),
  });

  return Object.fromEntries([...people].map(([name, signs]) => [id(name), memberOf(name, signs)]));
}

function marriageOf(family: ParentsAndChildren, day: YearMonthDay, id: (name: string) => string): Link<SpouseEntry>[] {
  const { right, tie, date } = family;
  if (right === undefined || tie === "・") return [];
  const dateText = date === undefined ? "" : eraText(partsOf(date));
  if (tie === "+") return [[id(right), { status: "current", marriageDate: dateText }]];
  if (tie === "~") return [[id(right), { status: "former" }]];
  return [[id(right), { status: "former", divorceDate: dateText || eraText([day[0] - 30, 1, 1]) }]];
}

function linkOf(child: ChildLine, parent: Sex, sex: Sex, isMarital: boolean): Partial<ChildEntry> {
  const { kind, adopted, ended } = child;
  if (kind === "養" || kind === "特") {
    return {
      status: `${sex === "女" ? "養女" : "養子"}（${kind === "特" ? "特別" : "普通"}）`,
      adoptionDate: adopted === undefined ? "" : eraText(partsOf(adopted)),
      dissolutionDate: ended === undefined ? "" : eraText(partsOf(ended)),
    };
  }
  if (kind === undefined && isMarital) return { status: "嫡出子" };
  if (parent === "女") return { status: "非嫡出子" };
  return { status: kind === "否" ? "非嫡出子（認知なし）" : "非嫡出子（認知あり）" };
}

/** What a sign says of birth and death. */
function datesOf(sign: string, day: YearMonthDay): Pick<FamilyMember, "birth" | "death"> {
  const [year, month, date] = day;
  const rest = sign.slice(1);
  if (sign.startsWith("*")) return { birth: eraText(partsOf(rest)) };
  if (!sign.startsWith("†")) return {};
  const years = { "": year - 1, 同: year, 後: year + 1 }[rest];
  return { death: eraText(years === undefined ? partsOf(rest) : [years, month, date]) };
}

/** What a sign says in other attributes. */
function dataOf(sign: string, day: YearMonthDay, scope: string): Readonly<Record<string, string>> {
  if (sign === "[戸]") return { oldLawKoshu: "1" };
  if (sign === "[廃]") return { disinheritanceScoped: JSON.stringify({ [scope]: "1" }) };
  if (sign === "[推]") {
    const [year, month, date] = day;
    return { sameDeathScoped: JSON.stringify({ [year * 10000 + month * 100 + date]: "1" }) };
  }
  const [, event, date = ""] = /^\[(隠|入離|入)(.*)\]$/.exec(sign) ?? [];
  if (event === undefined) return {};
  const attribute = { 隠: "retirement", 入: "nyufuMarriage", 入離: "nyufuDivorce" }[event]!;
  return { [`${attribute}Enabled`]: "1", [attribute]: eraText(partsOf(date)) };
}

function partsOf(date: string): YearMonthDay {
  const [year, month, day, ...rest] = date.split("-").map(Number);
  if (!year || !month || !day || rest.length > 0) throw new Error(`Not a date: "${date}"`);
  return [year, month, day];
}

/** "昭和15年1月1日" */
function eraText([year, month, day]: YearMonthDay): string {
  const era = ERAS.findLast(({ firstYear }) => firstYear <= year)!;
  return `${era.name}${year - era.firstYear + 1}年${month}月${day}日`;
}
