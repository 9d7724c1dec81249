import { isRecord } from "#shared/fields";
import { readSections, writeSections } from "./sections";
import { currentDocument, replaceDocument } from "./store";
import type { OpenRecord, ProjectDocument } from "./types";
import { copyOf } from "./values";

export type CheckedState =
  { readonly ok: true; readonly document: ProjectDocument } | { readonly ok: false; readonly message: string };

export type SectionKey = Exclude<keyof ProjectDocument, "otherKeys">;

/** Both get what the general rules made of the key, and the whole document beside it. */
export interface SectionRules<Value> {
  readonly read?: (value: Value, document: ProjectDocument) => Value;
  readonly write?: (value: Value, document: ProjectDocument) => Value;
}

type Step = (document: ProjectDocument) => ProjectDocument;

const sectionReaders: Step[] = [];
const sectionWriters: Step[] = [];
const readSteps: Step[] = [];

/** Lets the feature that owns a key of the project file read or write it more finely. */
export function registerSection<Key extends SectionKey>(
  key: Key,
  { read, write }: SectionRules<ProjectDocument[Key]>,
): void {
  if (read) sectionReaders.push((document) => ({ ...document, [key]: read(document[key], document) }));
  if (write) sectionWriters.push((document) => ({ ...document, [key]: write(document[key], document) }));
}

/** Adds a step that puts a document in order after it was read and before anybody sees it. They run in the order in which they came. */
export function registerReadStep(step: Step): void {
  readSteps.push(step);
}

/** The open project as the record that a project file holds. It shares everything with the project, so only a text is to be made of it. */
export function projectRecord(savedAt = new Date()): OpenRecord {
  return writeSections(
    sectionWriters.reduce((result, write) => write(result), currentDocument()),
    savedAt,
  );
}

/** The same record for whoever may change it: a copy throughout. */
export function collectAppState(savedAt?: Date): OpenRecord {
  return copyOf(projectRecord(savedAt)) as OpenRecord;
}

/** Reads and checks everything without touching the open project. */
export function checkAppState(state: unknown): CheckedState {
  try {
    const file = copyOf(state);
    const read = isRecord(file) ? readSections(file, currentDocument()) : undefined;
    if (read !== undefined) {
      const steps = [...sectionReaders, ...readSteps];
      return { ok: true, document: steps.reduce((document, step) => step(document), read) };
    }
  } catch (error) {
    console.error("[project] the data could not be put in order", error);
  }
  return { ok: false, message: "読込データの形式が正しくありません。" };
}

/** Checks a state and makes it the open project. A refused one changes nothing. The undo history is left alone. */
export function restoreAppState(state: unknown): CheckedState {
  const checked = checkAppState(state);
  if (checked.ok) replaceDocument(checked.document);
  return checked;
}
