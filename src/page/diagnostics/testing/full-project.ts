/*
 * Builds a project file as a plain object, with a family of six, rows in its lists, drawn objects,
 * images and memos. `fullProject` lays blank fields under the data of each person in `FAMILY`, so
 * that a text nobody filled in is there as an empty one and a caller can find and fill it. Lists
 * and special relations go into a card's data as JSON texts, because these data hold nothing but
 * texts.
 */
import { LINE_TYPES, TEXT_KINDS } from "../../annotations/item";
import { startDocument } from "../../document/start";
import type { OpenRecord } from "../../document/types";
import { readFields } from "../../editor/fields";
import { recordOf } from "../../editor/special-relations/record";
import { readRequestRows } from "../../koseki/request-rows";
import type { RowList } from "../../persons/model";
import { newPersonData } from "../../persons/person";
import { newRow } from "../../persons/rows";

/** Who is linked to whom, and what makes an inheritance of it: the grandchild of a dead brother inherits, for a reason that names the brother. */
const FAMILY: readonly (OpenRecord & { readonly rows: Partial<Record<RowList, readonly OpenRecord[]>> })[] = [
  {
    ...{ ledgerId: "L0001", isDecedent: "1", relation: "被相続人", death: "昭和40年1月1日" },
    rows: { spouseEntries: [{ ledgerId: "L0002", status: "current" }] },
  },
  { ledgerId: "L0002", death: "昭和60年1月1日", rows: {} },
  { ledgerId: "L0003", death: "昭和20年1月1日", rows: { children: [childRow("L0001"), childRow("L0004")] } },
  { ledgerId: "L0004", death: "昭和30年1月1日", rows: { children: [childRow("L0005")] } },
  { ledgerId: "L0005", death: "昭和35年1月1日", rows: { children: [childRow("L0006")] } },
  { ledgerId: "L0006", death: "昭和60年1月1日", rows: {} },
];

/**
 * The links run from L0003 to L0001 and L0004, from L0004 to L0005 and from L0005 to L0006. When
 * L0001 dies in 昭和40, L0003, L0004 and L0005 are dead already, while L0002 and L0006 live until
 * 昭和60.
 */
function childRow(ledgerId: string): OpenRecord {
  return { ledgerId, relation: "長男", status: "嫡出子" };
}

/**
 * Rows in `FAMILY` reach a card only through the lists named here; those of another list would be
 * dropped without a word.
 */
const LISTS: readonly RowList[] = [
  ...(["spouseEntries", "children", "parents", "marriageEntries", "adoptionEntries", "kosekiEntries"] as const),
  "honsekiHistoryEntries",
];

/** A project file that has everything a project can have. What nobody filled in is an empty text. */
export function fullProject(): OpenRecord {
  // The order of the spreads matters: `data` comes last, so that its ledgerId and death win over
  // the blank fields. Each list starts with one blank row. The spouseEntries of L0001 thus have
  // two rows, one for L0099 and one for L0002, whose own ledgerId replaces the blank row's.
  const cards = FAMILY.map(({ rows, ...data }, index) => ({
    stateId: `cardstate-${index + 1}`,
    index,
    className: "",
    style: { left: "", top: "", width: "", height: "" },
    dataset: {
      ...readFields({}),
      ...newPersonData({ id: "" }),
      ...Object.fromEntries(
        LISTS.map((list) => [
          list,
          JSON.stringify([blankRow(list), ...(rows[list] ?? []).map((row) => ({ ...blankRow(list), ...row }))]),
        ]),
      ),
      extraDateLines: JSON.stringify([{ label: "", value: "", sortKey: 1, sequence: 0 }]),
      oldLawSpecialRelations: JSON.stringify([specialRelation()]),
      oldLawPopupReasons: JSON.stringify([""]),
      laterAttribute: "",
      ...data,
    },
  }));
  // What all drawn objects share. The type, and for lines the lineType, is laid over it for each
  // kind.
  const object = { id: "", text: "", stampType: "", lineType: "", x: 1, y: 2, w: 30, h: 20, fontSize: 12 };
  // Keys that are not named below come from the start document. The images use the numbers 1 and
  // 2, so their nextId is 3.
  return {
    ...startDocument,
    version: "",
    display: { ...startDocument.display, personCardFontFamily: "" },
    annotations: {
      items: [
        ...TEXT_KINDS.map((type) => ({ ...object, type })),
        ...LINE_TYPES.map((lineType) => ({ ...object, type: "line", lineType })),
        { ...object, type: "mask", points: [{ x: 0, y: 0 }] },
      ],
      ...{ nextId: 1, paletteLeft: "", paletteTop: "" },
    },
    rasterizedImages: { nextId: 3, items: ["zk-image-1", "zk-image-2"].map((id) => ({ ...object, id, src: "" })) },
    relationshipLayout: { bundleHorizontalOffsets: { "bundle:L0001+L0002": 4 }, relationshipLineOffsets: {} },
    hiddenRelationshipKeys: ["", "parent-child:L0001→L0003"],
    kosekiInfoMemos: { 甲__乙: "", 丙__丁: "" },
    kosekiRequestRows: readRequestRows([{ ledgerId: "L0001" }, { ledgerId: "" }]),
    cards,
    laterSection: { title: "", byName: { 甲: "", 乙: [""] }, stored: JSON.stringify({ contact: "" }) },
  };
}

/** Of somebody who is not on the chart, so that his name leads to nobody else. */
function blankRow(list: RowList): OpenRecord {
  // Rows in `FAMILY` name their person by ledgerId, so personId is taken out and ledgerId put in.
  const { stored, personId, ...fields } = newRow(list, { personId: "" });
  return { ...fields, ledgerId: "L0099", partnerName: "" };
}

function specialRelation(): OpenRecord {
  const end = { date: "", cause: "" };
  // The fixed time gives the same record on each call. L0004 is the parent of L0005 in `FAMILY`
  // too, so the relation fits the chart.
  return recordOf(
    {
      ...{ type: "step", childId: "L0005", specialParentId: "L0002", connectingParentId: "L0004", startDate: "" },
      ...{ sameHouseHonseki: "", sameHouseHead: "", end },
      houseBorn: { state: "pending", headEntryCause: "", end },
      grandchildren: [],
    },
    undefined,
    new Date(0),
  );
}
