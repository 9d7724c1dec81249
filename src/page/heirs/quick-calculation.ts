/*
 * Keeps finished rows under a text key made of the arguments, in a map belonging to the relations.
 */
import { rememberFor } from "#shared/remember";
import type { Relations } from "../persons/model";
import type { BuildOptions, Form2Row } from "./law/types";
import { buildForm2Rows } from "./rows";

/** `buildForm2Rows`, which answers the same question about the same persons from memory. */
export function rememberedForm2Rows(
  relations: Relations,
  decedentId: string,
  order: number,
  options: BuildOptions = {},
): readonly Form2Row[] {
  const known = rowsByRequest(relations);
  // JSON writes every Set as an empty object, so without the replacer requests with different sets
  // would share one key and get each other's rows.
  const request = JSON.stringify([decedentId, order, options], (_, value) =>
    value instanceof Set ? [...value] : value,
  );
  const rows = known.get(request) ?? buildForm2Rows(relations, decedentId, order, options);
  known.set(request, rows);
  return rows;
}

const rowsByRequest = rememberFor((_: Relations) => new Map<string, readonly Form2Row[]>());
