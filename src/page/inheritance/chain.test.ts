import { expect, test } from "vitest";
import { formatForm2Fraction, parseForm2FractionText } from "../heirs/law/fractions";
import { inheritance } from "../heirs/testing/family";
import type { Chain } from "./calculation";
import { findOpenStage, isBatchDone, nextStage, startChain, withNextBatch } from "./chain";
import { withSharesFromRoot } from "./shares-from-root";

function follow(when: string, family: string) {
  const { document, relations, decedentId, options } = inheritance(when, family);
  const { newLawFor } = options;
  const nameOf = (id = "") => relations.person(id)?.name;
  let chain: Chain = startChain(decedentId);
  while (!isBatchDone(chain)) chain = nextStage(document, chain, newLawFor!);
  const stages = withSharesFromRoot(document, chain.done, newLawFor!).map((stage) => {
    const { ledgerId, estateBasis, order, subOrder, inheritedShareFromRoot } = stage;
    const share = parseForm2FractionText(inheritedShareFromRoot);
    const basis = estateBasis === "death" ? " 死亡時" : "";
    return `${nameOf(ledgerId)}${basis} ${order}${subOrder ? `-${subOrder}` : ""} ${share ? formatForm2Fraction(share) : inheritedShareFromRoot}`;
  });
  return { stages, chain, open: nameOf(findOpenStage(document, chain, newLawFor!)?.ledgerId) };
}

test.each(
  `
1990-1-1 | 故+花子†2000-1-1 > 一郎†2005-1-1, 和子; 一郎+良子 > 健, 恵 | 故 1 1, 花子 2-1 1/2, 一郎 2-2 1/2
1990-1-1 | 故×母†2005-1-1(1980-1-1) > 甲†1995-1-1, 乙†2010-1-1; 乙 > 丙†2015-1-1; 丙 > 丁 | 故 1 1, 甲 2-1 1/2, 乙 2-2 1, 母 3 1/2, 丙 3 1
`
    .split("\n")
    .filter(Boolean),
)("%s", (line) => {
  const [when = "", family = "", stages = ""] = line.split("|").map((part) => part.trim());
  expect(follow(when, family).stages.join(", ")).toBe(stages);
});
