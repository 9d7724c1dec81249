import { rememberFor } from "#shared/remember";
import type { ProjectDocument } from "./types";

/**
 * A function of the document that computes once for each input object and keeps the result as long as that object lives.
 * `read` picks the part that the result depends on, so a change elsewhere costs nothing.
 */
export function derived<Input extends object, Result>(
  read: (document: ProjectDocument) => Input,
  compute: (input: Input) => Result,
): (document: ProjectDocument) => Result {
  const remembered = rememberFor(compute);
  return (document) => remembered(read(document));
}
