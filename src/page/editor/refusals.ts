import type { ProjectDocument } from "../document/types";
import type { Draft } from "./draft";
import { type UnclearRelations, unclearRelations } from "./save/unclear-relations";

/** Why 保存 stores nothing. */
export interface Refusal extends Partial<UnclearRelations> {
  readonly message: string;
  /** What the dialog shows from then on; absent: what it showed. */
  readonly draft?: Draft;
}

/** The first reason that applies, or undefined when the person can be saved. */
export function refusalOf(document: ProjectDocument, draft: Draft): Refusal | undefined {
  return unclearRelations(document, draft);
}
