import { isRecord } from "#shared/fields";
import type { Place, Size } from "../base/paper-geometry";
import { addCards, placeStyle } from "../document/cards";
import { selectCard } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import type { Card, CardData, ProjectDocument } from "../document/types";
import { textOf } from "../document/values";
import { newPersonData } from "../persons/person";
import { nextPersonIds } from "../persons/person-ids";
import { newCardSize } from "./card-size";
import { placeAtPointer, placeForNewCard } from "./placement";
import { scrollToCard } from "./show-card";

/** Adds a person, blank but for the data given, at a free place; selects the card and shows it. Gives the new person's ID. */
export function addNewCanvasCard(data: CardData = {}): string {
  const personId = addCard(data, placeForNewCard);
  scrollToCard(personId, "nearest");
  return personId;
}

/** Adds a blank person under the pointer. Quick repeats stand beside each other. */
export function addCardAtPointer(): void {
  const now = performance.now();
  repeats = now - lastAdded <= QUICK_MS ? repeats + 1 : 0;
  lastAdded = now;
  const shift = Math.min(repeats, 8) * 18;
  addCard({}, (project, size) => placeAtPointer(project, size, shift));
}

/** Adds a person found in the index of all projects; the memo says where the person comes from. Nothing for what is no record. */
export function importPersonFromIndexRecord(record: unknown): string | undefined {
  if (!isRecord(record)) return undefined;
  const text = (field: string) => textOf(record[field]).trim();
  const caseName = text("caseName") === "" ? "" : ` ／ 元案件名：${text("caseName")}`;
  const origin = `【人物索引から取込】元案件ID：${text("caseId")} ／ 元人物ID：${text("personId")}${caseName}`;
  const fields = ["name", "kana", "birth", "death", "address", "honseki", "regAddress"];
  return addNewCanvasCard({
    ...Object.fromEntries(fields.map((field) => [field, text(field)])),
    sex: text("sex") || "不明",
    kosekiObtained: record.kosekiObtained === true ? "1" : "",
    memo: text("memo") === "" ? origin : `${text("memo")}\n${origin}`,
  });
}

const QUICK_MS = 1400;
let lastAdded = -Infinity;
let repeats = 0;

function addCard(data: CardData, placeFor: (project: ProjectDocument, card: Size) => Place): string {
  const project = currentDocument();
  const [personId] = nextPersonIds(project, 1) as [string];
  const dataset = { ...newPersonData({ id: personId }), ...data };
  const place = placeFor(project, newCardSize(project, dataset));
  const card: Card = { stateId: "", className: "", style: { ...placeStyle(place), width: "", height: "" }, dataset };
  changeDocument((now) => ({
    ...addCards(now, [card]),
    counters: { newCardCounter: now.counters.newCardCounter + 1 },
  }));
  selectCard(personId);
  return personId;
}
