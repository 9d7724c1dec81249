/*
 * These tests run buildForm2Rows on small families and compare the words of one row. Most cases
 * are lines of two text tables, which casesIn cuts into arguments and rowOf turns into a row by
 * way of the inheritance helper. The first table fixes relation and reason, the second the
 * warnings. The last test builds its family directly, to set date texts the tables do not use.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { buildForm2Rows } from "../rows";
import { inheritance } from "../testing/family";

/**
 * The cells are the date, the family, the name of the person looked at, the expected relation and
 * the expected reason. Lines without a bar, such as the headings, are skipped, so a heading must
 * not contain one. Slashes belong to the reason here and do not separate anything.
 */
const REASONS = `
// Since 1947: what follows from ranks and dates.
2000-1-1 | 故+妻 > 子                        | 妻   | 配偶者   | 配偶者であるため
2000-1-1 | 故 > 子†[廃]; 子 > 孫              | 子   | 子       | 廃除があるため
2000-1-1 | 故 > 子†[廃]; 子 > 孫              | 孫   | 孫       | 代襲相続候補であるため
2000-1-1 | 故 > 子; 子 > 孫                   | 孫   | 孫       | 代襲が発生しないため
2000-1-1 | 父+母† > 故, 兄; 故 > 子           | 父   | 父       | 先順位の直系卑属が存在するため
2000-1-1 | 父+母† > 故, 兄; 故 > 子           | 兄   | 兄弟姉妹 | 先順位の相続人が存在するため
2000-1-1 | 父+母† > 故, 兄                    | 兄   | 兄弟姉妹 | 直系尊属が存在するため
2000-1-1 | 父+母† > 故, 兄; 兄 > 甥; 故 > 子  | 甥   | 甥姪     | 死亡した兄弟姉妹がいないか、代襲が発生しないため
2000-1-1 | 故×先妻                            | 先妻 | 前配偶者 | 前配偶者のため対象外
2000-1-1 | 故×先妻†                           | 先妻 | 前配偶者 | 被相続人より先に死亡しているため
2000-1-1 | 故 > 子; 他人†+知人                | 他人 | その他   | 法定相続人に当たらないため
2000-1-1 | 故 > 子, 娘†同                     | 子   | 子       | 同日死亡者がいて相続人と相続分が確定しないため
2000-1-1 | 故 > 氏名未入力, 娘†同             | 氏名未入力 | 子 | 氏名が未入力のため

// What is special about a person comes first.
2000-1-1 | 故 > 子†同[推]                     | 子   | 子       | 被相続人と同時死亡と推定されるため相続しません（民法32条の2）
2000-1-1 | 故 > 子†同                         | 子   | 子       | 被相続人と同日死亡で死亡の前後が不明なため、相続人候補への自動算入を保留しています
2000-1-1 | 故 > 子(否)                        | 子   | その他   | 非嫡出子（認知なし）のため、父の相続人候補には自動算入していません
2000-1-1 | 故 > 亡子†; 亡子 > 孫; 故 > 孫(養) | 孫   | 子       | 民法887条・901条：亡子の代襲相続人と被相続人の子の双方にあたるため
1947-6-1 | 父†+母† > 故, 兄†, 姉; 兄 > 甥     | 甥   | 甥姪     | 応急措置法期：兄弟姉妹の代襲相続は認められていません
1960-1-1 | 父†+母† > 故, 兄†; 兄 > 甥†; 甥 > 又甥 | 又甥 | その他 | 死亡した兄弟姉妹兄の直系卑属として代襲相続候補であるため
1950-1-1 | 故+後妻; 後妻 > 連子; 故≈家 連子(後妻) | 連子 | 家附の継子 | 民法附則26条1項：家附の継子として嫡出である子と同一の権利義務を有するため

// Under the old law.
1940-1-1 | 故[戸][隠1930-4-1] > 子; 家督 子   | 子   | 子・家督相続人 | 家督相続（隠居）による / 家督相続対象財産を単独承継
1940-1-1 | 故[戸] > 子, 娘; 家督 子; 家督 娘  | 娘   | 子・家督相続人 | 家督相続（死亡）による / 入力条件・戸籍の確認が必要です
1940-1-1 | 故+妻 > 子                         | 子   | 子・遺産相続人 | 遺産相続による / 子であるため
1940-1-1 | 故+妻 > 子                         | 妻   | 配偶者   | 旧民法遺産相続では先順位の直系卑属が相続人になるため
1940-1-1 | 父†+母† > 故, 兄; 故+妻            | 妻   | 配偶者・遺産相続人 | 遺産相続による / 先順位不在の配偶者であるため
1940-1-1 | 父†+母† > 故, 兄; 故+妻            | 兄   | 兄弟姉妹 | 旧民法遺産相続では兄弟姉妹・甥姪は相続人になりません
1940-1-1 | 父†+母† > 故, 兄[戸]               | 兄   | 戸主・遺産相続人 | 遺産相続による / 先順位不在の戸主であるため
1940-1-1 | 故 > 子, 娘†同                     | 子   | 子・遺産相続人 | 遺産相続による / 同日死亡者がいて相続人と相続分が確定しないため
1940-1-1 | 故+後妻; 後妻 > 連子; 故≈継 連子(後妻) | 連子 | 継子・遺産相続人 | 遺産相続による / 継子であるため
1940-1-1 | 父†+母† > 故; 継父+母; 継父≈継 故(母) | 継父 | 継親・遺産相続人 | 遺産相続による / 先順位不在の継親であるため
`;

// The whole table line is the first argument, so %s makes it the title of the test and a failure
// shows its case at once.
test.each(casesIn(REASONS))("%s", (_, when, people, name, relation, reason) => {
  const row = rowOf(when, people, name);
  // A name that matches no row gives two undefined values, so the comparison fails instead of
  // throwing.
  expect([row?.relationToDecedent, row?.reasonText]).toEqual([relation, reason]);
});

/** The beginnings of all 確認事項 of a row, in their order. */
const WARNINGS = `
1940-1-1 新法 | 故[戸] > 子                        | 故   | 民法附則第25条第2項により新民法適用
1940-1-1 | 故+後妻; 後妻 > 連子[不明]†同; 故≈継 連子(後妻) | 連子 | 嫡母庶子・継親子関係：継親子（故） / 性別未入力 / 被相続人と同日死亡です / 故と死亡年月日が同じです
2000-1-1 | 故~妻                                  | 妻   | 配偶者・婚姻情報の区分が「前」に設定されています / 離婚年月日が未入力のため、死別
1940-1-1 | 夫~故[戸][入1921-4-1]; 家督 夫         | 夫   | 配偶者・婚姻情報の区分が「前」に設定されています / 前戸主の留保財産
1940-1-1 | 故[戸] > 子*1941-1-1; 家督 子           | 子   | 家督相続人の出生年月日が家督相続の基準日より後です
2000-1-1 | 故 > 子(養1980-1-1 離1990-1-1)         | 子   | 被相続人死亡前に離縁済みのため
2000-1-1 | 故 > 娘†, 婿†(養1990-1-1); 婿+娘 > 孫*1985-1-1 | 孫 | 娘を通じて被相続人の直系卑属にあたるため / 二重の相続資格：娘の代襲相続人と婿の代襲相続人の双方
2000-1-1 | 父†+母† > 故, 兄†, 弟(養1970-1-1 離1990-1-1); 兄 > 弟 | 弟 | 被相続人の親との養子縁組が離縁により終了しているため
2000-1-1 | 父†+母† > 故, 兄†, 弟(養2001-1-1); 兄 > 弟 | 弟 | 被相続人の親との養子縁組が相続開始より後のため
2000-1-1 | 父†+母† > 妻, 妹, 故(養1980-1-1); 故+妻 | 妻  | 配偶者と兄弟姉妹の資格を併有しますが
`;

test.each(casesIn(WARNINGS))("%s", (_, when, people, name, beginnings) => {
  // Each part becomes a pattern tied to the start of a warning. The text is not escaped, so ASCII
  // brackets or other pattern signs in the table would be read as such; the full-width brackets
  // used now are plain characters.
  const expected = beginnings.split(" / ").map((text) => expect.stringMatching(`^${text}`));
  // Comparing whole arrays also fixes number and order: one extra warning, or two that change
  // places, fails the case.
  expect(rowOf(when, people, name)?.warnings).toEqual(expected);
});

test("dates that cannot be right are called out", () => {
  // 昭和60年 is 1985 and 平成2年 is 1990, so the marriage follows the divorce and the note on remarriage
  // is due although the status is current.
  const marriage = { status: "current", divorceDate: "昭和60年1月1日", marriageDate: "平成2年1月1日" } as const;
  const relations = family({
    故: { sex: "男", decedent: true, death: "平成12年1月1日", spouses: [["妻", marriage]], children: ["子"] },
    妻: { sex: "女" },
    子: { sex: "男", death: "平成11年" },
  });
  // Rows are expected in the order in which the family is written, so the decedent's row is passed
  // over first.
  const [, wife, child] = buildForm2Rows(relations, "", 1);
  expect(wife?.warnings[0]).toMatch("離婚（昭和60年1月1日）の後に婚姻（平成2年1月1日）が入力されています。");
  // 平成11年 lacks month and day and counts as unreadable. The child must stay a candidate with this
  // as the only warning, so an incomplete date of death does not exclude anybody by itself.
  expect(child).toMatchObject({ candidate: "候補", warnings: ["死亡年月日を年月日まで正しく入力してください"] });
});

/**
 * Always returns six values, with empty text for missing cells. The warnings table has four cells,
 * so its expected texts arrive in the fifth place and the sixth is left unused.
 */
function casesIn(text: string) {
  const lines = text.split("\n").filter((line) => line.includes("|"));
  return lines.map((line) => {
    const [when = "", people = "", name = "", ...texts] = line.split("|").map((part) => part.trim());
    // as const makes this a tuple, which lets test.each type its parameters one by one.
    return [line, when, people, name, texts[0] ?? "", texts[1] ?? ""] as const;
  });
}

function rowOf(when: string, people: string, name: string | undefined) {
  // The date cell is passed on whole, because it may carry more than a date, as in 1940-1-1 新法.
  const { relations, decedentId, options } = inheritance(when, people);
  // The first row with the name is taken, so names within a family should differ.
  return buildForm2Rows(relations, decedentId, 1, options).find((row) => row.name === name);
}
