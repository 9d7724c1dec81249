/*
 * Pins down how stored references to a person behave when he is deleted, when cards without an
 * owner are pruned, when IDs are translated and when a name changes. Each case builds a small
 * project with `familyDocument`, runs one operation on it and reads the result back from the JSON
 * texts in the card datasets. Cleaning up and removing the card are separate steps, with the
 * cleanup first. Where nothing should change, `toBe` demands the very same object, not just an
 * equal one.
 */
import { describe, expect, test } from "vitest";
import { findCard, removeCards } from "../document/cards";
import type { ProjectDocument } from "../document/types";
import { nextPersonIds } from "./person-ids";
import { withoutReferencesTo as cleanUp } from "./reference-cleanup";
import { collectPersonIds, refreshPersonName, translatePersonIds } from "./references";
import { relationsOf } from "./relations";
import { familyDocument } from "./testing/family";

const data = (document: ProjectDocument, id: string) => findCard(document, id)!.dataset;
/**
 * A missing attribute reads as an empty list, but an empty text would make `JSON.parse` throw.
 */
const rows = (document: ProjectDocument, id: string, list: string) => JSON.parse(data(document, id)[list] ?? "[]");
const shifted = { dx: 1, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 };

describe("deleting a person", () => {
  // L1000 stands here once as a grandchild and once as the parent of L0004, so both entries must
  // go and only L0005 is left.
  const special = {
    id: "olsr-1",
    type: "step",
    childId: "L0001",
    specialParentId: "L0002",
    grandchildren: [{ childId: "L1000" }, { childId: "L0004", parentId: "L1000" }, { childId: "L0005" }],
  };
  // L10000 begins with the same characters as L1000 and stands beside it in layout keys, hidden
  // keys and requests. A cleanup that compared by prefix or substring would take both.
  const before = {
    ...familyDocument({
      L0001: {
        spouses: ["L0002", ["L1000", { marriageDate: "昭和45年1月1日", marriageDateEnabled: true }]],
        children: ["L0004", "L0005"],
        data: {
          extraDateLines: '[{"label":"婚姻","value":"昭和45年1月1日"}]',
          kosekiEntries: '[{"kosekiMemo":"認知","headPersonId":"L1000"}]',
          oldLawSpecialRelations: JSON.stringify([special, { ...special, connectingParentId: "L1000" }]),
          oldLawReceiveEnabled: "1",
          oldLawReceiveType: "katoku",
          oldLawFromLedgerId: "L1000",
          oldLawFromName: "L1000",
        },
      },
      L0002: { data: { children: '[{"name":"L1000","memo":"氏名だけ"}]' } },
      L0004: { data: { disinheritanceScoped: '{"L1000|auto":"1"}' } },
      L0005: { data: { disinheritanceScoped: '{"L1000|death":"1","L0001|auto":"1"}' } },
      L1000: {},
      L10000: {},
    }),
    relationshipLayout: {
      bundleHorizontalOffsets: { "bundle:L0001+L1000": 4, "bundle:L0001+L10000": 5 },
      relationshipLineOffsets: { "marriage:L0001↔L1000": shifted, "marriage:L0001↔L10000": shifted },
    },
    hiddenRelationshipKeys: ["bundle:L0001+L0002:child:L1000", "bundle:L0001+L0002:child:L10000"],
    kosekiRequestRows: [{ ledgerId: "L1000" }, { ledgerId: "L10000" }, { ledgerId: "" }],
  };
  // Runs once while the tests are being collected, and the tests below share `before` and `after`,
  // so none of them may change either. The fixed date makes `checkedAt` predictable.
  const { document: after, status } = cleanUp(before, { deletedIds: ["L1000"], checkedAt: new Date(0) });

  test("takes away everything that names him, and nothing else", () => {
    expect(rows(after, "L0001", "spouseEntries")).toMatchObject([{ ledgerId: "L0002" }]);
    // This line names nobody by ID. It goes because its label and date are those of the marriage
    // to L1000.
    expect(rows(after, "L0001", "extraDateLines")).toEqual([]);
    // The entry itself stays, as it holds a memo of its own; just the ID of the head is taken out.
    expect(rows(after, "L0001", "kosekiEntries")).toEqual([{ kosekiMemo: "認知" }]);
    // Two records went in and one comes out: the copy with L1000 as `connectingParentId` is
    // dropped whole, while the other merely loses two of its three grandchildren.
    expect(rows(after, "L0001", "oldLawSpecialRelations")).toEqual([
      { ...special, grandchildren: [{ childId: "L0005" }] },
    ]);
    // The ID alone decides, but the switch, the type and the name are emptied along with it.
    const designation = { oldLawReceiveEnabled: "", oldLawReceiveType: "", oldLawFromLedgerId: "", oldLawFromName: "" };
    expect(data(after, "L0001")).toMatchObject({ ...designation, oldLawKoshu: "1" });
    // When the last flag goes, the text becomes empty rather than `{}`; `scopedFlags` reads both
    // as no flags.
    expect(data(after, "L0004").disinheritanceScoped).toBe("");
    expect(data(after, "L0005").disinheritanceScoped).toBe('{"L0001|auto":"1"}');
    expect(after.relationshipLayout).toEqual({
      bundleHorizontalOffsets: { "bundle:L0001+L10000": 5 },
      relationshipLineOffsets: { "marriage:L0001↔L10000": shifted },
    });
    expect(after.hiddenRelationshipKeys).toEqual(["bundle:L0001+L0002:child:L10000"]);
    // A request with an empty ID names nobody and must not be mistaken for one of the deleted
    // person.
    expect(after.kosekiRequestRows).toEqual([{ ledgerId: "L10000" }, { ledgerId: "" }]);
  });

  test("leaves rows that only have his name, and his own card", () => {
    // The row on L0002 has "L1000" as a name without an ID, and a name is no reference. His own
    // card is left for `removeCards`.
    expect(findCard(after, "L0002")).toBe(findCard(before, "L0002"));
    expect(findCard(after, "L1000")).toBe(findCard(before, "L1000"));
  });

  test("reports what was done", () => {
    // The three cards are L0001, L0004 and L0005. The two references are one spouse row and one
    // special record; removed grandchildren, flags, line keys and requests are not counted.
    expect(status).toEqual({
      checkedAt: "1970-01-01T00:00:00.000Z",
      mode: "card-delete-cleanup",
      deletedPersonIds: ["L1000"],
      updatedCardCount: 3,
      removedReferenceCount: 2,
      removedByField: { spouseEntries: 1, oldLawSpecialRelations: 1 },
      writeBack: true,
    });
  });

  test("frees his number without leaving anything for the next who gets it", () => {
    const highest = familyDocument({
      L0001: { children: ["L0012"], data: { disinheritanceScoped: '{"L0012|auto":"1"}' } },
    });
    // `collectPersonIds` also reads the heads of flag keys, so a leftover "L0012|auto" would keep
    // L0012 among the known IDs after the card is gone.
    const left = removeCards(cleanUp(highest, { deletedIds: ["L0012"] }).document, new Set(["L0012"]));
    expect(nextPersonIds(left, 1)).toEqual(["L0002"]);
    expect([...collectPersonIds(left.cards)]).toEqual(["L0001"]);
  });
});

// A spouse row with nothing but a date went altogether above. This one also names a register, so
// it stays and loses the person instead.
test("the registers of a marriage stay without the partner, as after 解除; the card prints none of its dates", () => {
  const register = { marriageDate: "昭和45年1月1日", nextHeadName: "山田太郎", nextHonseki: "丸の内" };
  const row = { ...register, status: "former", marriageDateEnabled: true } as const;
  const before = familyDocument({
    太郎: { spouse: ["みつ", row], data: { extraDateLines: '[{"label":"婚姻","value":"昭和45年1月1日"}]' } },
  });
  const { document: after, status } = cleanUp(before, { deletedIds: ["みつ"] });
  const { spouseEntries } = relationsOf(after).person("太郎")!;
  // The status falls back from "former" to "current" and the date is switched off, although its
  // text stays in the row.
  const none = { personId: "", name: "", status: "current", marriageDateEnabled: false, reciprocalLink: false };
  expect(spouseEntries).toMatchObject([{ ...register, ...none }]);
  expect(JSON.stringify(rows(after, "太郎", "spouseEntries"))).not.toContain("みつ");
  expect(rows(after, "太郎", "extraDateLines")).toEqual([]);
  // The row was emptied, not removed, so the card counts as updated while no reference counts as
  // removed.
  expect(status).toMatchObject({ updatedCardCount: 1, removedReferenceCount: 0 });
});

test("pruning takes rows of persons without a card, but leaves lines, requests and 廃除", () => {
  const before: ProjectDocument = {
    ...familyDocument({
      L0001: {
        spouse: "L0002",
        data: { parents: '[{"ledgerId":"L0009"}]', disinheritanceScoped: '{"L0009|auto":"1"}' },
      },
    }),
    hiddenRelationshipKeys: ["parent-child:L0009→L0001"],
    kosekiRequestRows: [{ ledgerId: "L0009" }],
  };
  const { document: after, status } = cleanUp(before, { pruneMissing: true });
  // L0009 has no card. Just the `parents` row goes; the flag, the hidden line and the request that
  // name him stay as they were.
  expect(after).toEqual({
    ...before,
    cards: [{ ...before.cards[0], dataset: { ...data(before, "L0001"), parents: "[]" } }, before.cards[1]],
  });
  expect(status).toMatchObject({ mode: "load-orphan-cleanup", removedByField: { parents: 1 } });
  // A second run finds nothing to prune and must hand back the same object.
  expect(cleanUp(after, { pruneMissing: true }).document).toBe(after);
});

test("translating IDs reaches every place, and replaces each ID once", () => {
  const { cards } = familyDocument({
    L0001: {
      spouse: "L0002",
      data: {
        oldLawFromLedgerId: "L0002",
        disinheritanceScoped: '{"L0002|auto":"1"}',
        oldLawSpecialRelations: '[{"childId":"L0001","grandchildren":[{"childId":"L0002"}]}]',
        独自: '[{"誰":["L0002","L00020"]}]',
        memo: "L0002",
      },
    },
  });
  // The new ID of one person is the old ID of the other. Replacing one after the other would turn
  // L0001 into L0002 and then into L0003.
  const ids = new Map([
    ["L0001", "L0002"],
    ["L0002", "L0003"],
  ]);
  const [first, second] = translatePersonIds(cards, ids).map((card) => card.dataset);
  // The unknown field 独自 is translated because its text begins with a bracket. L00020 stays
  // because whole strings are looked up, and `memo` because it is plain text in a field that holds
  // no ID.
  expect(first).toMatchObject({
    ledgerId: "L0002",
    oldLawFromLedgerId: "L0003",
    disinheritanceScoped: '{"L0003|auto":"1"}',
    oldLawSpecialRelations: '[{"childId":"L0002","grandchildren":[{"childId":"L0003"}]}]',
    独自: '[{"誰":["L0003","L00020"]}]',
    memo: "L0002",
  });
  expect(JSON.parse(first!.spouseEntries!)).toMatchObject([{ spouseId: "L0003", ledgerId: "L0003" }]);
  expect(second!.ledgerId).toBe("L0003");
  expect(JSON.parse(second!.spouseEntries!)).toMatchObject([{ ledgerId: "L0002" }]);
});

test("a new name reaches every row that names the person, and only those", () => {
  const before: ProjectDocument = {
    ...familyDocument({
      L0001: { name: "山田花子" },
      L0002: {
        spouse: ["L0001", { name: "花子" }],
        data: {
          marriageEntries: '[{"partnerLedgerId":"L0001","partnerName":"花子"}]',
          parents: '[{"name":"花子"}]',
          oldLawFromLedgerId: "L0001",
        },
      },
      L0003: { name: "花子" },
    }),
  };
  // Rows are matched by ID, so 花子 in `parents`, which has none, keeps her name even though the
  // text is the same.
  const after = refreshPersonName(before, "L0001");
  expect(rows(after, "L0002", "spouseEntries")).toMatchObject([{ name: "山田花子" }]);
  expect(rows(after, "L0002", "marriageEntries")).toEqual([{ partnerLedgerId: "L0001", partnerName: "山田花子" }]);
  expect(rows(after, "L0002", "parents")).toEqual([{ name: "花子" }]);
  // The fixture had no `oldLawFromName`; beside a matching single ID the name is written even
  // where none stood. In rows, `renamed` changes only name fields that are already filled.
  expect(data(after, "L0002").oldLawFromName).toBe("山田花子");
  expect(findCard(after, "L0003")).toBe(findCard(before, "L0003"));
  // `refreshPersonName` rebuilds the card objects on each run, so this rests on `updateCards`
  // recognising equal contents.
  expect(refreshPersonName(after, "L0001")).toBe(after);
});
