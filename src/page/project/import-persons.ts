import { isRecord } from "#shared/fields";
import { clamp } from "../base/numbers";
import { canvasSize, PITCH_X, PITCH_Y, type Place, type Size } from "../base/paper-geometry";
import { addCards, personIdOf, placeOf, placeStyle } from "../document/cards";
import { checkAppState } from "../document/project-file";
import { sanitizePaperCount } from "../document/sections";
import type { Card, OpenRecord, ProjectDocument } from "../document/types";
import { mapRecord, recordsOf, textOf } from "../document/values";
import { expectedRelation } from "../heirs/estimated-relations";
import { isDecedent } from "../persons/person";
import { nextPersonIds } from "../persons/person-ids";
import { withoutReferencesTo } from "../persons/reference-cleanup";
import { collectPersonIds, RELATION_LISTS, renamed, translatePersonIds } from "../persons/references";
import { withRelationWords } from "../persons/relation-words";
import { hasName } from "../persons/rows";
import { changeStoredRows, PERSON_ID_FIELDS, storedName, storedPersonId, storedText } from "../persons/stored-rows";

export type ImportResult =
  | { readonly ok: true; readonly document: ProjectDocument; readonly personIds: readonly string[] }
  | { readonly ok: false; readonly message: string };

/** So far right and down from their places in the file, so that nobody is covered exactly. The paper does not grow for that. */
const SHIFT = 48;

/**
 * The project with the persons of a file on top of its own, under new IDs, and with the sheets on which they stand there.
 * Their relations among each other come along. A name that is there already refuses them all. A file that cannot be read
 * is an error with a text for the user.
 */
export function importPersons(
  file: OpenRecord,
  project: ProjectDocument,
  sizesOf: (project: ProjectDocument, cards: readonly Card[]) => readonly Size[],
): ImportResult {
  const records = recordsOf(file.cards);
  if (records.length === 0) return { ok: false, message: "追加読込できる人物カードがありません。" };
  const idsInFile = new Set(records.map((record) => attributeOf(record, "ledgerId")));
  const checked = checkAppState({ cards: withNamesForStrangers(records, idsInFile) });
  if (!checked.ok) throw new Error("追加読込データの形式が正しくありません。");
  const source = withoutStrangers(checked.document);
  const message = refusalOf(source.cards, project.cards);
  if (message !== undefined) return { ok: false, message };

  const ids = newIds(source.cards, idsInFile, project);
  const { paper, shift } = roomFor(source.cards, sizesOf(project, source.cards), project);
  const hasDecedent = project.cards.some(({ dataset }) => isDecedent(dataset));
  const cards = translatePersonIds(source.cards, ids).map((card) =>
    moved(hasDecedent && isDecedent(card.dataset) ? withoutDecedentMarks(card) : card, shift),
  );
  const personIds = cards.map(personIdOf);
  const document = addCards({ ...project, paper }, cards);
  // There is one decedent now, and to him the others are nobody's wife or child.
  const bringsDecedent = !hasDecedent && cards.some(({ dataset }) => isDecedent(dataset));
  const others = hasDecedent ? personIds : bringsDecedent ? project.cards.map(personIdOf) : [];
  return { ok: true, personIds, document: withRelationWords(document, others, expectedRelation) };
}

/**
 * Where no ID names anybody in the file, but the name beside it does, only the name stays, written as on that person's
 * card: reading finds him by it.
 */
function withNamesForStrangers(records: readonly OpenRecord[], idsInFile: ReadonlySet<string>): readonly OpenRecord[] {
  const names = new Map(records.map((record) => attributeOf(record, "name")).map((name) => [comparable(name), name]));
  names.delete("");
  const nameInFile = (id: string, name: string) =>
    id !== "" && idsInFile.has(id) ? undefined : names.get(comparable(name));
  return records.map((record) => {
    if (!isRecord(record.dataset)) return record;
    let dataset = mapRecord(record.dataset, textOf);
    for (const list of RELATION_LISTS) {
      dataset = changeStoredRows(dataset, list, (row) => {
        const name = nameInFile(storedPersonId(list, row), storedName(row));
        if (name === undefined) return row;
        const left = Object.entries(row).filter(([field]) => !PERSON_ID_FIELDS[list].includes(field));
        return renamed(Object.fromEntries(left), name);
      });
    }
    const from = nameInFile(storedText(dataset.oldLawFromLedgerId), storedText(dataset.oldLawFromName));
    return {
      ...record,
      dataset: from === undefined ? dataset : { ...dataset, oldLawFromLedgerId: "", oldLawFromName: from },
    };
  });
}

/** Whoever is named but not in the file would be somebody else here. */
function withoutStrangers(source: ProjectDocument): ProjectDocument {
  const present = new Set(source.cards.map(personIdOf));
  const deletedIds = [...collectPersonIds(source.cards)].filter((id) => !present.has(id));
  return withoutReferencesTo(source, { deletedIds }).document;
}

function refusalOf(added: readonly Card[], present: readonly Card[]): string | undefined {
  const names = added.map(({ dataset }) => comparable(dataset.name));
  const known = new Set(present.map(({ dataset }) => comparable(dataset.name)));
  const refuse = (reason: string, card: Card) =>
    `${reason}、追加読込を中止しました。\n氏名：${card.dataset.name?.trim()}\n誤接続防止のため、氏名を変更してから読み込んでください。`;

  const repeated = added.find((_, index) => names[index] !== "" && names.indexOf(names[index]!) < index);
  if (repeated !== undefined) return refuse("追加読込ファイル内に同じ氏名のカードが複数あるため", repeated);
  const namesake = added.find((_, index) => names[index] !== "" && known.has(names[index]!));
  return namesake && refuse("既存カードと同じ氏名のカードが含まれているため", namesake);
}

/** All white space counts as the same; empty where nobody is named. */
function comparable(text = ""): string {
  const name = text.replace(/\s+/g, " ").trim();
  return hasName({ name }) ? name : "";
}

/** By old ID. Persons to whom the file itself gives one are numbered first. */
function newIds(
  cards: readonly Card[],
  idsInFile: ReadonlySet<string>,
  project: ProjectDocument,
): ReadonlyMap<string, string> {
  const oldIds = cards.map(personIdOf);
  const inOrder = [...oldIds.filter((id) => idsInFile.has(id)), ...oldIds.filter((id) => !idsInFile.has(id))];
  const free = nextPersonIds(project, inOrder.length);
  return new Map(inOrder.map((id, index) => [id, free[index]!]));
}

function attributeOf({ dataset }: OpenRecord, name: string): string {
  return isRecord(dataset) ? textOf(dataset[name]).trim() : "";
}

/** The paper with all sheets that these cards reach, and how far right and down they can stand on it. */
function roomFor(cards: readonly Card[], sizes: readonly Size[], { paper, cards: present }: ProjectDocument) {
  const right = Math.max(...cards.map((card, index) => placeOf(card).left + sizes[index]!.width));
  const bottom = Math.max(...cards.map((card, index) => placeOf(card).top + sizes[index]!.height));
  const cols = Math.max(paper.cols, sanitizePaperCount(Math.ceil(right / PITCH_X)));
  const rows = Math.max(paper.rows, sanitizePaperCount(Math.ceil(bottom / PITCH_Y)));
  const { width, height } = canvasSize({ cols, rows });
  const most = present.length > 0 ? SHIFT : 0;
  const shift = { left: clamp(width - right, 0, most), top: clamp(height - bottom, 0, most) };
  return { paper: { ...paper, cols, rows }, shift };
}

function moved(card: Card, shift: Place): Card {
  const { left, top } = placeOf(card);
  const place = placeStyle({ left: Math.max(0, left + shift.left), top: Math.max(0, top + shift.top) });
  return { ...card, style: { ...card.style, ...place } };
}

/**
 * The chart keeps its own decedent. Being the head of a house went with that role. What the card shows of an address is
 * his 最後の住所 while he is the decedent, and `address` from then on.
 */
function withoutDecedentMarks(card: Card): Card {
  const { relation, displayRelation, oldLawKoshu, lastAddress = "", hideLastAddress } = card.dataset;
  const { lastAddressBreakAt, addressBreakAt = "" } = card.dataset;
  const without = (value: string | undefined, mark: string) => (value?.trim() === mark ? "" : (value ?? ""));
  return {
    ...card,
    dataset: {
      ...card.dataset,
      isDecedent: "",
      relation: without(relation, "被相続人"),
      displayRelation: without(displayRelation, "被相続人"),
      oldLawKoshu: without(oldLawKoshu, "1"),
      ...(lastAddress.trim() !== "" && {
        address: hideLastAddress === "1" ? "" : lastAddress.trim(),
        addressBreakAt: lastAddressBreakAt || addressBreakAt,
      }),
    },
  };
}
