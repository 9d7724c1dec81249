/*
 * Checks that the order in which a family is entered does not change what is known of it. A line
 * of text becomes a document through `inheritance`; `enterFamily` or `enterHouse` then enters the
 * same facts again in an order drawn from a seed, and both documents must give the same result.
 * For families that is `said`, the relations and the heirs; for houses it is the rows of form 2.
 * The decedent is looked up by the same id in both documents, so entering must keep the ids.
 */
import { expect, test } from "vitest";
import type { ProjectDocument } from "../document/types";
import { buildForm2Rows } from "../heirs/rows";
import { heirsIn, inheritance } from "../heirs/testing/family";
import { randomNumbers } from "../layout/testing/made-up-family";
import { relationsOf } from "../persons/relations";
import { fieldsOf } from "./draft-rows";
import { enterHouse } from "./testing/house-typist";
import { enterFamily } from "./testing/typist";

/** How often each family is entered, every time in another order. */
const ROUNDS = 20;

/** Families as `heirs/testing/family-line` explains them. */
const FAMILIES = `
故+妻 > 子
故+妻 > 子1, 子2, 子3
故+妻(1950-4-1) > 子; 子+嫁(1980-4-1) > 孫
故×前妻(1955-4-1) > 子1; 故+妻(1960-4-1) > 子2
故×前妻 > 子1; 故×後妻 > 子2
故~先妻† > 子1; 故+妻 > 子2
故×前妻 > 子; 後夫+前妻 > 連子
父+母 > 故, 兄, 妹
父+母 > 故, 兄; 父×前妻 > 姉
父×母 > 故, 兄; 父+継母 > 弟; 継父+母 > 妹
祖父+祖母 > 父, 叔父; 父+母 > 故
父+母 > 故, 兄†; 兄+嫂 > 甥, 姪; 故+妻
故・女 > 子
故・女 > 子1, 子2(否)
故+妻 > 子1; 故・女 > 子2
故×前妻 > 子1; 故+妻 > 子2; 故・女 > 子3(否)
男・母 > 故; 継父+母 > 弟
故[不明] > 子1, 子2
故[不明] > 子1, 子2(否); 子1+嫁 > 孫
故+妻 > 養子(養1960-1-1)
故+妻 > 養子(養1960-1-1 離1970-1-1)
故+妻 > 養子1(養1960-1-1 離1970-1-1), 養子2(養1960-1-1 離1970-1-1)
故+妻 > 養子(養1960-1-1 離1970-1-1); 父+母 > 養子
故×前妻; 故+妻 > 養子(養1960-1-1)
故×前妻; 故+妻 > 養子1(養1960-1-1 離1970-1-1), 養子2(養1961-1-1)
故 > 養子1(養1960-1-1), 養子2(養1960-1-1 離1970-1-1)
故+妻; 故 > 連子(養1960-1-1); 前夫×妻 > 連子
故+妻 > 子; 故 > 連子(養1960-1-1 離1970-1-1); 前夫×妻 > 連子
故+妻; 故 > 連子1(養1960-1-1), 連子2(養1960-1-1); 妻 > 連子1, 連子2
故+妻; 故 > 子; 妻 > 子(養1960-1-1)
父+母 > 姉, 故; 養父+養母 > 故(養1950-1-1)
父+母 > 姉, 故; 養父+養母 > 故(養1950-1-1 離1960-1-1)
養父+養母 > 故(養1950-1-1), 娘; 故+娘 > 子
父+母 > 子; 故+妻 > 子(特1990-1-1)
父+母 > 子1, 子2; 故+妻 > 子1(特1990-1-1 離1995-1-1)
`;

test.each([...FAMILIES.trim().split("\n").entries()])("%i: %s", (place, line) => {
  const { document, decedentId } = inheritance("2020-1-1", line);
  const expected = said(document, decedentId);
  // Each family has seeds of its own: the one at place 2 runs from 40 to 59. A seed always gives
  // the same order, so a failure can be repeated.
  for (let seed = place * ROUNDS; seed < (place + 1) * ROUNDS; seed += 1) {
    const entered = enterFamily(document, randomNumbers(seed));
    // The seed stands on both sides so that a failing comparison shows which one it was.
    expect([seed, said(entered, decedentId)]).toEqual([seed, expected]);
  }
});

/** The day of the inheritance, and the house. */
const HOUSES = `
1930-1-1 | 故[戸]+妻 > 長男, 二男; 家督 長男
1940-1-1 | 故[戸][隠1930-4-1]+妻 > 子, 娘; 家督 子
1940-1-1 | 故[戸][隠1930-4-1] > 長男, 二男
1920-1-1 | 故[戸] > 子[隠1930-1-1]; 子 > 孫1, 孫2; 家督 子; 家督 孫1←子
1930-1-1 | 故[戸] > 父[隠1940-4-1]†1940-4-1; 父 > 子; 家督 父; 家督 子←父
1935-1-1 | 父[戸][隠1930-1-1]†1940-1-1 > 故, 弟, 妹; 家督 弟←父
1940-1-1 | 祖父†1935-1-1[戸][隠1910-1-1]+祖母† > 父[隠1930-1-1], 故; 父 > 孫; 家督 父←祖父; 家督 孫←父
1920-1-1 | 祖父†1910-1-1[戸] > 故, 叔父; 故 > 長男†1945-1-1, 二男; 長男 > 孫; 家督 故←祖父; 家督 長男; 家督 孫←長男
1955-1-1 | 故[戸][隠1930-4-1] > 長男†1950-1-1, 二男; 家督 長男
1940-1-1 | 夫+故[戸][入1921-4-1] > 長男, 二男; 家督 夫
1940-1-1 | 夫[入離1925-4-1]×故[戸][入1921-4-1](1925-4-1) > 長男; 家督 夫; 家督 故←夫; 家督 長男
1940-1-1 | 父†+母† > 故, 兄[戸]
`;

test.each(HOUSES.trim().split("\n"))("%s", (line) => {
  // The first part is the day of the inheritance and the second the family, with the succession to
  // the house after it.
  const [day = "", house = ""] = line.split("|");
  const { document, decedentId } = inheritance(day, house);
  // Warnings are compared along with share and reason, so an order of entry that only adds a
  // warning fails too.
  const result = (of: ProjectDocument) =>
    buildForm2Rows(relationsOf(of), decedentId, 1).map(({ name, legalShare, reasonText, warnings }) =>
      [name, legalShare, reasonText, ...warnings].join(" "),
    );
  const expected = result(document);
  for (let seed = 1; seed <= ROUNDS; seed += 1) {
    expect([seed, result(enterHouse(document, randomNumbers(seed)))]).toEqual([seed, expected]);
  }
});

/** What the cards say of relations, and who inherits. */
function said(document: ProjectDocument, decedentId: string) {
  const relations = relationsOf(document);
  const name = (id: string) => relations.person(id)!.name;
  // Joins the fields in the order of `WORDS`. An absent or empty one becomes an empty array, which
  // `flatMap` drops, so a row that lacks a date and one that has it empty read the same.
  const text = (row: object | undefined) => WORDS.flatMap((word) => fieldsOf(row)[word] || []).join(" ");
  const marriages = relations.marriages.map(
    ({ a, b, rowOnA, rowOnB }) => `${name(a)} + ${name(b)}: ${text(rowOnA)} / ${text(rowOnB)}`,
  );
  const links = relations.parentLinks.map(({ parentId, childId, rowOnParent, rowOnChild }) => {
    // Of a parent of unknown sex 親区分 says more than the line does.
    const isVague = relations.person(parentId)!.sex === "不明";
    // Blanked in a copy, so that the row in the document stays as it is.
    const onChild = isVague ? { ...rowOnChild, relation: "" } : rowOnChild;
    return `${name(parentId)} > ${name(childId)}: ${text(rowOnParent)} / ${text(onChild)}`;
  });
  // The lines are sorted because marriages and links may come in another order when they were
  // entered in another order. They hold names instead of ids, which makes a difference readable.
  return {
    rows: [...marriages, ...links].toSorted(),
    heirs: heirsIn(buildForm2Rows(relations, decedentId, 1)),
  };
}

/**
 * Only these fields of the rows are compared; a difference in another one, such as a memo, would
 * not show here.
 */
const WORDS = ["status", "relation", "marriageDate", "divorceDate", "adoptionDate", "dissolutionDate"];
