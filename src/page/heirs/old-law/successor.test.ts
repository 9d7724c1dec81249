/*
 * Runs `headshipSuccession` on families written as one line, with a decedent who dies on 1940-1-1.
 * The table compares the status, the reasons and the notices of the candidates; the last test
 * looks at each candidate's own status.
 */
import { expect, test } from "vitest";
import { inheritance } from "../testing/family";
import { headshipSuccession } from "./successor";

// The fourth column holds notices, which leave the status valid. Birth on 1940-1-2, one day late,
// is still accepted, but a year later it is not. A divorce on the day of the 入夫婚姻 brings a notice,
// one on the day after does not.
test.each<[string, string, string[], string[]?]>([
  ["故[戸] > 子", "none", []],
  ["故[戸] > 子*1920-1-1; 家督 子", "valid", []],
  ["故[戸] > 子; 家督 子←父", "none", []],
  ["故[戸] > 子; 家督 故", "none", []],
  ["故 > 子; 家督 子", "needs_confirmation", ["戸主設定と家督相続設定の不一致"]],
  [
    "故 > 長男, 二男†同; 家督 長男; 家督 二男",
    "needs_confirmation",
    ["戸主設定と家督相続設定の不一致", "複数指定", "同日で"],
  ],
  ["故[戸] > 子*1940-1-2; 家督 子", "valid", []],
  ["故[戸] > 子*1941-1-2; 家督 子", "needs_confirmation", ["出生年月日"]],
  ["故[戸] > 子†1939-12-31; 家督 子", "needs_confirmation", ["より前に死亡"]],
  ["夫+故[戸][入1921-4-1]; 家督 夫", "valid", []],
  ["夫×故[戸][入1921-4-1](1921-4-2); 家督 夫", "valid", []],
  ["夫×故[戸][入1921-4-1](1921-4-1); 家督 夫", "valid", [], ["離婚年月日が入夫婚姻年月日以前"]],
  ["夫・故[戸][入1921-4-1]; 家督 夫", "needs_confirmation", ["配偶者関係"]],
  ["故[戸][不明][入1921-4-1]+夫; 家督 夫", "needs_confirmation", ["女戸主"], ["（入夫）は男性である"]],
  ["故[戸][入離1925-4-1] > 子; 家督 子", "valid", [], ["指定家督相続人の制度"]],
  ["故[戸][入離1925-4-1]×妻; 家督 妻", "valid", [], ["当然に前の女戸主が", "指定家督相続人の制度"]],
])("%s: %s", (line, status, reasons, notices = []) => {
  const { relations, decedentId } = inheritance("1940-1-1", line);
  const assessment = headshipSuccession(relations, decedentId);
  expect(assessment.status).toBe(status);
  expect(assessment.reasons).toEqual(reasons.map((text) => expect.stringContaining(text)));
  const said = assessment.candidateAssessments.flatMap((candidate) => candidate.notices);
  expect(said).toEqual(notices.map((text) => expect.stringContaining(text)));
});

test("of two successors each is judged by himself", () => {
  const { relations, decedentId } = inheritance("1940-1-1", "故[戸] > 長男, 二男†同; 家督 長男; 家督 二男");
  const { candidateAssessments } = headshipSuccession(relations, decedentId);
  // 長男 stays valid although the succession as a whole needs confirmation.
  expect(candidateAssessments.map((candidate) => candidate.status)).toEqual(["valid", "needs_confirmation"]);
});
