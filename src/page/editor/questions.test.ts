/*
 * Checks which question follows a change in a row of spouses, parents or children, and what either
 * answer makes of the family. `ask` applies inputs to a new draft, finds the row concerned and
 * hands the change to `questionAfter`. A question brings its own draft, in which the proposal may
 * already be filled in, and its `yes` and `no` turn a draft into the answered one. The parents
 * expected after an answer are mostly read from the persons after `save`, since an answer given on
 * one card has to reach the others.
 */
import { describe, expect, test } from "vitest";
import type { Sex } from "../persons/model";
import { type Family, familyDocument } from "../persons/testing/family";
import type { Draft } from "./draft";
import { addRow, chooseParentRelation, choosePerson, releasePerson } from "./draft-changes";
import { questionAfter, type RowChange } from "./questions";
import { type Input, row, save, typed } from "./testing/save";

type List = RowChange["list"];

/** What is asked after the last change, which was made in the row for `of`, and who is a parent after each answer. */
function ask(
  family: Family,
  id: string,
  [list, what, of]: readonly [List, RowChange["what"], string],
  ...inputs: Input[]
) {
  const document = familyDocument(family);
  const draft = typed(document, id, ...inputs);
  // The row is looked up after all inputs have run. An empty `of` finds the first row that names
  // nobody, and a person in no row makes the test throw.
  const { key } = draft[list].find(({ personId }) => personId === of)!;
  const question = questionAfter(document, draft, { list, what, key });
  return {
    draft,
    question,
    // Both answers start from the same document and the question's draft, so one `ask` can serve
    // for はい and いいえ. `childId` is needed when the parent is edited and there are several
    // children.
    parentsAfter(answer: "yes" | "no", childId = "子"): readonly string[] {
      const answered = save(document, id, () => question![answer](question!.draft));
      return answered.person(childId).parents.map(({ personId, relation }) => `${personId} ${relation}`);
    },
  };
}

/** Chooses a person in one of the rows that are there. */
function choose(list: List, place: number, personId: string, changed: object = {}): Input {
  // Fills a row that is already there, counted from 0, and ignores the document: no relation or
  // status is worked out. `changed` is spread first, so it cannot replace the person. The name
  // becomes the bare ID, and a question that says 山田太郎 must have taken that from the person's
  // card.
  return (draft) => ({
    ...draft,
    [list]: draft[list].map((of, index) => (index === place ? { ...of, ...changed, personId, name: personId } : of)),
  });
}

/**
 * The child is linked to neither of them, so each test makes the link itself. His birth date
 * appears in the messages and is compared with the age of a proposed parent.
 */
const couple: Family = {
  夫: { name: "山田太郎", sex: "男", spouse: "妻" },
  妻: { name: "山田花子", sex: "女" },
  子: { name: "山田一郎", sex: "男", birth: "昭和50年1月1日" },
};
const former = { status: "former" } as const;

describe("when a parent is chosen", () => {
  const father = ["parents", "person", "夫"] as const;

  test("his current spouse is shown as the other one, and stays or goes", () => {
    const { question, parentsAfter } = ask(couple, "子", father, choose("parents", 0, "夫"));
    expect(question?.message).toBe(
      "選択した親：山田太郎（夫）\n現配偶者：山田花子（妻）\n\n現配偶者を、もう一方の親として設定しますか？",
    );
    // The wife is already in the second row while the question is being asked; いいえ has to take her
    // out again.
    expect(question?.draft.parents).toMatchObject([{ personId: "夫" }, { personId: "妻", relation: "母" }]);
    expect([parentsAfter("yes"), parentsAfter("no")]).toEqual([["夫 父", "妻 母"], ["夫 父"]]);
  });

  // The IDs do not tell the sex here, the two columns do. In the second case 妻 is male and becomes
  // 父, which turns 夫, whose sex is unknown, into 母.
  test.each<[string, Sex, Sex, readonly string[]]>([
    ["the wife of unknown sex is the mother", "男", "不明", ["夫 父", "妻 母"]],
    ["who was chosen first makes room for the father", "不明", "男", ["夫 母", "妻 父"]],
    ["both unknown are father and mother", "不明", "不明", ["夫 父", "妻 母"]],
  ])("%s", (_, sex, spouseSex, expected) => {
    const family: Family = { 夫: { sex, spouse: "妻" }, 妻: { sex: spouseSex }, 子: {} };
    // `choosePerson` gets the document and can look at the person, which `choose` does not do.
    const chosen: Input = (draft, document) => choosePerson(document, draft, "parents", draft.parents[0]!.key, "夫");
    const { question, draft, parentsAfter } = ask(family, "子", father, chosen);
    expect(parentsAfter("yes")).toEqual(expected);
    const refused = question!.no(question!.draft).parents;
    // いいえ brings back both rows as they were before the proposal, with the refusal marked on the
    // chosen parent's row.
    expect(refused).toEqual([{ ...draft.parents[0], isSpouseNoParent: true }, draft.parents[1]]);
  });

  test("いいえ is remembered when the father is saved with another child", () => {
    const { question, draft } = ask(couple, "子", father, choose("parents", 0, "夫"));
    // `no` is given the draft from before the proposal here, so the refusal must not depend on the
    // wife standing in a row.
    const saved = save(familyDocument({ ...couple, 弟: {} }), "子", () => question!.no(draft));
    const { person } = save(saved.document, "夫", row("children", "弟"));
    // Saving the father fills in his wife as the other parent of 弟, about whom nothing was
    // answered. 子 keeps one parent because his refusal was stored.
    expect([person("子").parents.length, person("弟").parents.length]).toEqual([1, 2]);
  });

  test("a third row proposes into the first", () => {
    const { question } = ask(couple, "子", father, row("parents", "夫"));
    // The first two rows were still empty, so the wife goes into the first and the father stays in
    // the third.
    expect(question?.draft.parents.map(({ personId }) => personId)).toEqual(["妻", "", "夫"]);
  });

  // The wife is proposed only if a row is free for her, she is in none yet, and she is the one
  // current spouse. In the last case she is born in 昭和60年, ten years after the child.
  test.each<[string, Family, Input[]]>([
    ["the other row is taken", { ...couple, 他人: {} }, [choose("parents", 1, "他人")]],
    ["she is in a third row", couple, [row("parents", "妻")]],
    ["the marriage is over", { ...couple, 夫: { spouse: ["妻", former] } }, []],
    ["there are two", { ...couple, 夫: { spouses: ["妻", "他人"] } }, []],
    ["she is younger than the child", { ...couple, 妻: { birth: "昭和60年1月1日" } }, []],
  ])("nothing is asked when %s", (_, family, inputs) => {
    // The extra inputs run after the father is chosen, and the question is worked out once, from
    // the final draft.
    expect(ask(family, "子", father, choose("parents", 0, "夫"), ...inputs).question).toBeUndefined();
  });
});

describe("when a child is chosen", () => {
  const child = ["children", "person", "子"] as const;

  // A former wife does not make it unclear who is meant; only current spouses count.
  test.each<[string, Family]>([
    ["beside one spouse", couple],
    ["and a former one", { ...couple, 夫: { name: "山田太郎", sex: "男", spouses: [["前妻", former], "妻"] } }],
  ])("はい makes the current spouse the other parent, いいえ nobody: %s", (_, family) => {
    const { question, parentsAfter } = ask(family, "夫", child, choose("children", 0, "子"));
    expect(question?.message).toBe(
      "選択した子：山田一郎（子）（昭和50年1月1日生）\n\n現配偶者を、この子のもう一方の親として設定しますか？\n\n現配偶者：山田花子（妻）",
    );
    expect([parentsAfter("yes"), parentsAfter("no")]).toEqual([["夫 父", "妻 母"], ["夫 父"]]);
  });

  test("it is asked once: the answer comes back with a child who is taken out and chosen again", () => {
    const { question, draft } = ask(couple, "夫", child, choose("children", 0, "子"));
    // Continues from the earlier draft and ignores the new one. The same row key is used for
    // taking the child out and choosing him again, so the answer has to survive in that row.
    const chosenAgain: Input = (_, document) => {
      const { key } = draft.children[0]!;
      const released = releasePerson(question!.no(draft), "children", key);
      return choosePerson(document, released, "children", key, "子");
    };
    expect(ask(couple, "夫", child, chosenAgain).question).toBeUndefined();
    // The refusal still works in the save: an array must match in length too, so 夫 is the only
    // parent.
    expect(save(couple, "夫", chosenAgain).person("子").parents).toMatchObject([{ personId: "夫" }]);
  });

  // The second wife exists only as a row of the draft, which shows that the unsaved rows count and
  // not just the document.
  test.each<[string, Family, Input[]]>([
    ["he has a mother", { ...couple, 母: { sex: "女", children: ["子"] } }, []],
    ["there is no current spouse", { ...couple, 夫: { spouse: ["妻", former] } }, []],
    ["there are two", { ...couple, 他人: {} }, [row("spouseEntries", "他人")]],
    ["he was born outside the marriage", couple, [row("children", "子", { status: "非嫡出子（認知あり）" })]],
    ["the answer is known", couple, [row("children", "子", { noSpouseCoParent: "1" })]],
  ])("nothing is asked when %s", (_, family, inputs) => {
    expect(ask(family, "夫", child, choose("children", 0, "子"), ...inputs).question).toBeUndefined();
  });
});

describe("when a spouse is chosen", () => {
  const wife = ["spouseEntries", "person", "妻"] as const;
  // 二女 has a mother and 養女 is adopted, which leaves 長女 and 三女 as the children to ask about.
  const widower: Family = {
    夫: { sex: "男", children: ["長女", "二女", ["養女", { status: "養女（普通）" }], "三女"] },
    母: { sex: "女", children: ["二女"] },
    妻: { sex: "女" },
  };

  test("one question is about all children without another parent", () => {
    const { question, parentsAfter } = ask(widower, "夫", wife, choose("spouseEntries", 0, "妻"));
    expect(question?.message).toContain("選択した子：長女（長女）\n選択した子：三女（三女）\n\n");
    const children = ["長女", "二女", "養女", "三女"];
    // はい gives the wife to the two children named in the message and leaves the others alone.
    expect(children.map((id) => parentsAfter("yes", id).some((parent) => parent.startsWith("妻")))).toEqual([
      true,
      false,
      false,
      true,
    ]);
    expect(parentsAfter("no", "長女")).toEqual(["夫 父"]);
  });

  test("an answer was for that spouse: who is chosen in her place is asked about, she herself is not again", () => {
    const family: Family = { ...widower, 後妻: {} };
    const first = ask(family, "夫", wife, choose("spouseEntries", 0, "妻"));
    // Puts another spouse, or the same one again, into the first row of the answered draft.
    const askAgain = (answered: Draft, of: string) =>
      ask(family, "夫", ["spouseEntries", "person", of], () => answered, choose("spouseEntries", 0, of)).question;
    for (const answer of ["yes", "no"] as const) {
      const answered = first.question![answer](first.draft);
      // The same holds after はい and いいえ: the answer silences the question for 妻 but not for 後妻
      // while nothing has been saved.
      expect([askAgain(answered, "後妻"), askAgain(answered, "妻")]).toEqual([expect.anything(), undefined]);
    }
  });

  test("いいえ is forgotten with a spouse who was chosen by mistake, else it holds for later ones too", () => {
    const family: Family = { ...widower, 後妻: {} };
    const { question, draft } = ask(family, "夫", wife, choose("spouseEntries", 0, "妻"));
    const askLater = (...inputs: Input[]) => {
      const { document } = save(family, "夫", () => question!.no(draft), ...inputs);
      // Opened anew from the saved document, so only what the save has stored can keep the
      // question away.
      const later = typed(document, "夫", choose("spouseEntries", 0, "後妻"));
      return questionAfter(document, later, {
        list: "spouseEntries",
        what: "person",
        key: later.spouseEntries[0]!.key,
      });
    };
    // 妻 was released before the save. She is then no current spouse, and a refusal about her is
    // not written to the children.
    expect(askLater((now) => releasePerson(now, "spouseEntries", now.spouseEntries[0]!.key))).toBeDefined();
    // Here she was still the spouse when saved, so the refusal was stored with the children and
    // also covers 後妻.
    expect(askLater()).toBeUndefined();
  });

  test("はい also holds when that marriage ends and another one follows", () => {
    const family: Family = { ...widower, 後妻: {} };
    const first = ask(family, "夫", wife, choose("spouseEntries", 0, "妻"));
    // The order matters: はい is given while 妻 is the current spouse, and only then does her
    // marriage end and 後妻 get a row of her own.
    const remarried: Input[] = [
      () => first.question!.yes(first.draft),
      row("spouseEntries", "妻", former),
      row("spouseEntries", "後妻"),
    ];
    expect(ask(family, "夫", ["spouseEntries", "person", "後妻"], ...remarried).question).toBeUndefined();
  });

  test("nothing is asked of a former one, nor when another row names nobody any more", () => {
    expect(ask(widower, "夫", wife, choose("spouseEntries", 0, "妻", former)).question).toBeUndefined();
    const married = { ...widower, 夫: { ...widower.夫, spouse: "妻" } };
    const addBlank: Input = (draft) => addRow(draft, "spouseEntries");
    // The empty `of` points at the added row. Without a person in it nothing is asked, although 妻
    // in the row above is a current spouse with children who lack another parent.
    expect(ask(married, "夫", ["spouseEntries", "person", ""], addBlank).question).toBeUndefined();
  });
});

describe("when a child becomes adopted", () => {
  const kind = ["children", "kind", "子"] as const;
  const adopted = { status: "養子（普通）" };

  test("はい makes the only spouse an adoptive parent too", () => {
    const { question, parentsAfter } = ask(couple, "夫", kind, choose("children", 0, "子", adopted));
    expect(question?.message).toBe(
      "選択した子：山田一郎（子）（昭和50年1月1日生）\n身分：養子（普通）\n\n現配偶者とも縁組していますか？（夫婦共同縁組）\n\n現配偶者：山田花子（妻）\n\n「いいえ」の場合は、この人物だけの縁組（単独縁組）として登録します。",
    );
    // The wife's relation follows the kind of adoption, so she becomes 養母（普通） and not 母.
    expect([parentsAfter("yes"), parentsAfter("no")]).toEqual([
      ["夫 養父（普通）", "妻 養母（普通）"],
      ["夫 養父（普通）"],
    ]);
  });

  test("it is asked beside a former wife too, and whoever is adopted no more may have a mother", () => {
    const remarried: Family = { ...couple, 夫: { spouses: ["妻", ["前妻", former]] } };
    // A former wife beside the current one does not stop the question, as only one marriage is
    // current.
    const adopting = ask(remarried, "夫", kind, choose("children", 0, "子", adopted));
    expect(adopting.question?.message).toContain("夫婦共同縁組");
    // The same kind of change to a status that is no adoption leads to the other question, about
    // the second parent.
    const natural = ask(couple, "夫", kind, choose("children", 0, "子", { status: "嫡出子" }));
    expect(natural.question?.message).toContain("もう一方の親");
  });

  // The second case shows that a refusal of the wife as parent covers adoption too. In the third
  // she is a parent already, so there is nothing to add.
  test.each<[string, Family, Input[]]>([
    ["it is answered", couple, [row("children", "子", { spouseJointAdoption: "0" })]],
    ["she is no parent at all", couple, [row("children", "子", { noSpouseCoParent: "1" })]],
    ["she is the mother", { ...couple, 妻: { sex: "女", children: ["子"] } }, []],
  ])("nothing is asked when %s", (_, family, inputs) => {
    expect(ask(family, "夫", kind, choose("children", 0, "子", adopted), ...inputs).question).toBeUndefined();
  });
});

describe("when a parent becomes an adoptive one", () => {
  const kind = ["parents", "kind", "夫"] as const;
  const ADOPTED = "養父（普通）";
  const adoption = row("parents", "夫", { relation: ADOPTED, adoptionDate: "昭和60年4月1日" });
  // Enters the wife as 母 in this dialog, not yet saved. That is no obstacle to the question,
  // unlike a mother who was there when the dialog opened.
  const asMother = row("parents", "妻", { relation: "母" });

  // The last column is what いいえ leaves: the wife stays 母 if she had been entered and is absent if
  // she had not.
  test.each<[string, Input[], readonly string[]]>([
    ["chosen as 母 before", [asMother, adoption], ["妻 母", "夫 養父（普通）"]],
    ["in no row yet", [adoption], ["夫 養父（普通）"]],
  ])("はい makes his wife 養母 of the same kind and day, いいえ leaves her as she was: %s", (_, inputs, alone) => {
    const { question, parentsAfter } = ask(couple, "子", kind, ...inputs);
    expect(question?.message).toBe(
      "選択した親：山田太郎（夫）\n親区分：養父（普通）\n\n現配偶者とも縁組していますか？（夫婦共同縁組）\n\n現配偶者：山田花子（妻）\n\n「いいえ」の場合は、選択した親だけの縁組（単独縁組）として登録します。",
    );
    // Sorted on both sides, because the wife may stand before or after her husband depending on
    // the inputs.
    expect(parentsAfter("yes").toSorted()).toEqual(["夫 養父（普通）", "妻 養母（普通）"]);
    expect(parentsAfter("no").toSorted()).toEqual(alone.toSorted());
  });

  test("the day may be typed after the answer, even after a save, and the wife follows 普通 and 特別", () => {
    const { question } = ask(couple, "子", kind, row("parents", "夫", { relation: ADOPTED }));
    const first = save(
      couple,
      "子",
      () => question!.yes(question!.draft),
      (draft, document) => chooseParentRelation(document, draft, draft.parents.find(names("夫"))!.key, "養父（特別）"),
    );
    const { person } = save(first.document, "子", row("parents", "夫", { adoptionDate: "昭和60年4月1日" }));
    const ofChild = person("子").parents.map(({ relation, adoptionDate }) => `${relation} ${adoptionDate}`);
    // Only the father's row was given the day; the mother has it because the joint adoption was
    // saved with the first answer.
    expect(ofChild.toSorted()).toEqual(["養母（特別） 昭和60年4月1日", "養父（特別） 昭和60年4月1日"]);
    // The parents' own cards carry the same adoption from their side, as a child's status instead
    // of a parent's relation.
    expect(person("妻").children).toMatchObject([{ status: "養子（特別）", adoptionDate: "昭和60年4月1日" }]);
    expect(person("夫").children).toMatchObject([{ spouseJointAdoption: "1" }]);
  });

  test("a 婿養子 can be saved: his wife's mother is no mother of his", () => {
    // 子 is married to the couple's daughter, so 妻 is his wife's mother and, after はい, his adoptive
    // mother as well, beside 実母.
    const family: Family = { ...couple, 娘: { sex: "女", parents: ["夫", "妻"], spouse: "子" }, 実母: { sex: "女" } };
    const { parentsAfter } = ask(family, "子", kind, row("parents", "実母"), asMother, adoption);
    // はい turns the 母 entered for 妻 into 養母（普通）, so 実母 remains his only 母.
    expect(parentsAfter("yes").toSorted()).toEqual(["夫 養父（普通）", "妻 養母（普通）", "実母 母"].toSorted());
  });

  // In the first case the wife is his mother on the saved cards, whereas a 母 typed in this dialog
  // would still be asked about. The answer may also stand on the father's card, in his row for the
  // child, and counts there just as in the row for the father.
  test.each<[string, Family, Input[]]>([
    ["she was entered as his mother before", { ...couple, 妻: { sex: "女", children: ["子"] } }, []],
    ["she is 養母 already", couple, [row("parents", "妻", { relation: "養母（普通）" })]],
    ["she is no parent at all", couple, [row("parents", "夫", { isSpouseNoParent: true })]],
    ["it is answered", couple, [row("parents", "夫", { spouseJointAdoption: "0" })]],
    [
      "his own card has the answer",
      { ...couple, 夫: { ...couple.夫, children: [["子", { spouseJointAdoption: "0" }]] } },
      [],
    ],
    ["the marriage is over", { ...couple, 夫: { sex: "男", spouse: ["妻", former] } }, []],
  ])("nothing is asked when %s", (_, family, inputs) => {
    expect(ask(family, "子", kind, adoption, ...inputs).question).toBeUndefined();
  });
});

/**
 * A condition for `find` that picks the row of one person.
 */
function names(id: string) {
  return ({ personId }: { readonly personId: string }) => personId === id;
}
