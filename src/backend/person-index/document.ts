import { fieldsOf, isRecord } from "#shared/fields";
import {
  PERSON_INDEX_CASE_ID_MAX,
  type PersonIndexRecord,
  type StoredPersonIndexRecord,
  trimIndexText,
} from "#shared/person-index";
import { type PersonIndexCaseInfo, sanitizeCaseInfo } from "./case-info";

const PERSON_INDEX_DATA_FORMAT = "zelkora-person-index-v1";

/** The registered persons of all cases. It never changes: a change makes a new document that shares the rest with the old. */
export interface PersonIndexData {
  readonly format: typeof PERSON_INDEX_DATA_FORMAT;
  readonly version: number;
  readonly createdAt: string;
  /** Empty until the index is saved for the first time. */
  readonly updatedAt: string;
  /** By `personIndexRecordKey`, in the order in which the keys first came. */
  readonly records: ReadonlyMap<string, StoredPersonIndexRecord>;
  /** What the records cannot carry, by case ID. Not every case has an entry. */
  readonly cases: ReadonlyMap<string, PersonIndexCaseInfo>;
  /** The memo that all cases share. */
  readonly globalMemo: string;
}

/** What all persons of one registration have in common, each text within its limit. */
interface RegistrationContext {
  readonly caseId: string;
  readonly caseName: string;
  readonly sourceFileName: string;
  readonly sourceFilePath: string;
  readonly nowIso: string;
}

export function createEmptyPersonIndex(createdAt: string): PersonIndexData {
  return {
    format: PERSON_INDEX_DATA_FORMAT,
    version: 1,
    createdAt,
    updatedAt: "",
    records: new Map(),
    cases: new Map(),
    globalMemo: "",
  };
}

/** Reads what `writePersonIndex` wrote, and throws when the text is something else. */
export function readPersonIndex(text: string): PersonIndexData {
  const content: unknown = JSON.parse(text || "{}");
  const { format, records, cases, globalMemo } = fieldsOf(content);
  if (format !== PERSON_INDEX_DATA_FORMAT || !isRecord(records)) {
    throw new Error("案件情報ファイルの形式が正しくありません。");
  }
  return {
    ...(content as PersonIndexData),
    records: new Map(Object.entries(records).map(([key, record]) => [key, fieldsOf(record)])),
    cases: new Map(Object.entries(fieldsOf(cases)).map(([caseId, info]) => [caseId, sanitizeCaseInfo(info)])),
    globalMemo: typeof globalMemo === "string" ? globalMemo : "",
  };
}

export function writePersonIndex(index: PersonIndexData): string {
  const { records, cases } = index;
  return JSON.stringify({ ...index, records: Object.fromEntries(records), cases: Object.fromEntries(cases) });
}

/** Each person of a case has one record. */
export function personIndexRecordKey(caseId: unknown, personId: unknown): string {
  return `${limitedCaseId(caseId)}\u001f${limitedPersonId(personId)}`;
}

/** The case to which a record belongs. Records of imported files may have blanks around their ID. */
export function caseIdOf(record: StoredPersonIndexRecord): string {
  return limitedCaseId(record.caseId);
}

export function limitedCaseId(caseId: unknown): string {
  return trimIndexText(caseId, PERSON_INDEX_CASE_ID_MAX);
}

export function limitedPersonId(personId: unknown): string {
  return trimIndexText(personId, 180);
}

/** When a record was last changed, in milliseconds. One that names no time is older than all others. */
export function updateTimeOf(record: StoredPersonIndexRecord): number {
  return Date.parse(trimIndexText(record.updatedAt)) || 0;
}

/** The record of a person who is registered now; undefined for one without an ID. */
export function sanitizePersonIndexRecord(
  source: unknown,
  { caseId, caseName, sourceFileName, sourceFilePath, nowIso }: RegistrationContext,
): PersonIndexRecord | undefined {
  const person = fieldsOf(source);
  const personId = limitedPersonId(person.personId) || limitedPersonId(person.id);
  if (personId === "") return undefined;
  return {
    recordKey: personIndexRecordKey(caseId, personId),
    caseId,
    caseName,
    personId,
    decedent: Boolean(person.decedent),
    name: trimIndexText(person.name, 500),
    kana: trimIndexText(person.kana, 500),
    sex: trimIndexText(person.sex, 80),
    displayRelation: trimIndexText(person.displayRelation, 300),
    birth: trimIndexText(person.birth, 300),
    death: trimIndexText(person.death, 300),
    address: trimIndexText(person.address, 2000),
    honseki: trimIndexText(person.honseki, 2000),
    regAddress: trimIndexText(person.regAddress, 2000),
    kosekiObtained: Boolean(person.kosekiObtained),
    memo: trimIndexText(person.memo),
    sourceFileName,
    sourceFilePath,
    createdAt: nowIso,
    updatedAt: nowIso,
  };
}
