import { currentDraft } from "../editor/session";

// TODO: the editor's session is about to answer this itself.
export function hasUnsavedInput(): boolean {
  const draft = currentDraft();
  return draft !== undefined && JSON.stringify(draft.fields) !== JSON.stringify(draft.opened.fields);
}
