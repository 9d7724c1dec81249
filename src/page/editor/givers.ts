import type { ProjectDocument } from "../document/types";
import type { WordOption } from "../persons/vocabulary";
import type { Draft } from "./draft";

export interface Giver extends WordOption {
  readonly name: string;
}

/** The choice of 財産を渡す人: `value` is the person ID, and the first option stands for nobody. */
export function giverOptions(_document: ProjectDocument, _draft: Draft): readonly Giver[] {
  return [];
}
