import { PERSON_INDEX_PROGRESS_DEFAULTS } from "#shared/person-index";
import type { SelectOption } from "../base/select-options";

let options = optionsOf(PERSON_INDEX_PROGRESS_DEFAULTS);

/** From now on the words of these cases are offered beside the usual ones. */
export function offerWordsOf(cases: readonly { readonly progress: string }[]): void {
  const words = cases.map(({ progress }) => progress.trim()).filter((word) => word !== "");
  options = optionsOf([...new Set([...PERSON_INDEX_PROGRESS_DEFAULTS, ...words])]);
}

/** What a field 進捗 offers. The present word is always there, so that a look at a case never changes it. */
export function progressOptions(present: string): readonly SelectOption[] {
  const isOffered = options.some(({ value }) => value === present);
  return isOffered ? options : [...options, { value: present, label: present }];
}

function optionsOf(words: readonly string[]): readonly SelectOption[] {
  return [{ value: "", label: "（未設定）" }, ...words.map((word) => ({ value: word, label: word }))];
}
