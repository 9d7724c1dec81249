import type { OpenRecord } from "../../document/types";

/** What a child's card has after its 継親子 was saved: confirmed and never ended, unless `fields` say otherwise. */
export function specialRelationData(...records: readonly OpenRecord[]): { readonly oldLawSpecialRelations: string } {
  const rows = records.map((fields, place) => ({
    id: `olsr-test-${place}`,
    version: 2,
    type: "step",
    connectingParentId: "",
    confirmed: true,
    startDate: "",
    termination: NO_END,
    iezuki: { state: "pending", headEntryCause: "", termination: NO_END },
    grandchildren: [],
    ...fields,
  }));
  return { oldLawSpecialRelations: JSON.stringify(rows) };
}

const NO_END = { enabled: false, date: "", cause: "", confirmed: false };
