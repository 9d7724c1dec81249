/*
 * Asks `kinOf` who is reached from a person, up or down, and compares the generation, the
 * neighbour on the way and any obstacle. Sketched families cover the choice between lines; a
 * family with full rows covers descendants who stayed in the house.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { inheritance } from "../testing/family";
import { kinOf } from "./descent";

/**
 * `admitsDoubtful` is left out and so counts as false, which is why undated adoptions show up as
 * `dateMissing`.
 */
const stageOn = (day: number, decedentId: string) =>
  ({ day, decedentId, period: day < 19470503 ? "old_civil_code" : "current" }) as const;

// An answer reads: generation, neighbour, then the obstacle's kind, adoptee and `below`. 前, born
// in 1985, precedes the adoption of 1990, so the obstacle begins at generation 2 and 孫 at 3 has
// `below` 1. Upwards it is met only on the step to 故, hence 0.
test.each([
  // Up and down the same lines count.
  ["故 > 養子(養1990-1-1); 養子 > 前*1985-1-1, 後*1995-1-1", "故 ↓ 後", "2 養子"],
  ["故 > 養子(養1990-1-1); 養子 > 前*1985-1-1, 後*1995-1-1", "後 ↑ 故", "2 養子"],
  ["故 > 養子(養1990-1-1); 養子 > 前*1985-1-1; 前 > 孫*1992-1-1", "故 ↓ 孫", "3 前 madeTooLate 養子 1"],
  ["故 > 養子(養1990-1-1); 養子 > 前*1985-1-1; 前 > 孫*1992-1-1", "孫 ↑ 故", "3 養子 madeTooLate 養子 0"],
  ["故 > 養子(養1990-1-1 離2000-1-1); 養子 > 孫*1995-1-1", "故 ↓ 孫", "2 養子 dissolved 養子 1"],
  ["故 > 養子(養2020-1-2); 養子 > 孫", "故 ↓ 養子", "1 故 notYetEffective 養子 0"],
  ["故 > 養子(養); 養子 > 孫*1995-1-1", "故 ↓ 孫", "2 養子 dateMissing 養子 0"],
  // A line without an obstacle wins, then one that only lacks a date, then the nearest.
  ["故 > 娘, 婿(養1990-1-1); 婿+娘 > 孫*1985-1-1", "故 ↓ 孫", "2 娘"],
  ["故 > 孫(養1990-1-1 離2000-1-1), 子; 子 > 孫", "故 ↓ 孫", "2 子"],
  ["故 > 甲(養1990-1-1), 乙(養); 甲・女 > 孫*1985-1-1; 乙 > 孫", "故 ↓ 孫", "2 乙 dateMissing 乙 0"],
  // By birth and by adoption one person stands on two lines.
  ["故 > 子; 子 > 孫*1960-1-1; 故 > 孫(養1990-1-1); 孫 > 曾孫*1985-1-1", "故 ↓ 曾孫", "3 孫"],
  ["故 > 子; 子 > 孫*1960-1-1; 故 > 孫(養1990-1-1); 孫 > 曾孫*1985-1-1", "曾孫 ↑ 故", "3 子"],
  // Circles end.
  ["故 > 子; 子 > 故", "故 ↓ 故", "–"],
  ["故 > 甲; 甲 > 乙; 乙 > 甲", "故 ↓ 乙", "2 甲"],
])("in %s, %s: %s", (line, question, expected) => {
  const { relations, decedentId, id } = inheritance("2020-1-1", line);
  const [from = "", arrow, to = ""] = question.split(" ");
  const kin = kinOf(relations, stageOn(20200101, decedentId), id(from), arrow === "↓" ? "down" : "up").get(id(to));
  const nameOf = (personId: string) => relations.person(personId)?.name;
  const { generation, through = "", obstacle } = kin ?? {};
  const way = obstacle ? ` ${obstacle.kind} ${nameOf(obstacle.adopteeId)} ${obstacle.below}` : "";
  expect(kin ? `${generation} ${nameOf(through)}${way}` : "–").toBe(expected);
});

test("who stayed in the house under the old law keeps the relatives whom the adoptee lost, upwards too", () => {
  // The adoption runs from 1920 to 1930 and 孫 is born in 1921, so his birth falls within it and
  // raises no obstacle of its own.
  const adopted = { status: "養子（普通）", adoptionDate: "大正9年1月1日", dissolutionDate: "昭和5年1月1日" };
  const relations = family({
    養父: { children: [["養子", adopted]] },
    養子: { children: ["孫"], data: { oldLawDissolvedAdoptionRep: "1" } },
    孫: { birth: "大正10年1月1日" },
  });
  const isRelated = (day: number, from: string, direction: "up" | "down", to: string) => {
    const kin = kinOf(relations, stageOn(day, "養父"), from, direction).get(to);
    // Being in the map is not enough, as `kinOf` also lists persons behind an obstacle.
    return kin !== undefined && kin.obstacle === undefined;
  };
  const answersOn = (day: number) => [
    isRelated(day, "養父", "down", "養子"),
    isRelated(day, "養父", "down", "孫"),
    isRelated(day, "養子", "up", "養父"),
    isRelated(day, "孫", "up", "養父"),
  ];
  // In 1940 the ended adoption bars only 養子 himself, in both directions. From 19470503 `stageOn`
  // gives another period, the mark no longer counts, and 孫 is barred too.
  expect(answersOn(19400101)).toEqual([false, true, false, true]);
  expect(answersOn(19470503)).toEqual([false, false, false, false]);
});
