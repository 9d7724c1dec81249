/*
 * Collects functions of the person modules under the global-style names by which they are called
 * from outside.
 */
import { currentDocument } from "../document/store";
import { canonicalRelationRows, relationSignature, sameRelationValue } from "./canonical";
import { highestUsedNumber } from "./person-ids";
import { relationReadCounts } from "./relations";
import { isMisplacedSpecialRelation, isSpecialRelationId, isSpouseKosekiOnlyRow } from "./stored-rows";

export const personNames = {
  // Reads the current document at each call, so the number follows later changes; the other
  // entries hand on their functions as they are.
  zkComputeMaxUsedLedgerNumber: () => highestUsedNumber(currentDocument()),
  __zkCanonicalRelationRowsV4: canonicalRelationRows,
  __zkRelationSignatureV4: relationSignature,
  __zkSameRelationValueV4: sameRelationValue,
  __zkIsOldLawSpecialRelationReservedId: isSpecialRelationId,
  __zkIsOldLawSpecialRelationLeak: isMisplacedSpecialRelation,
  __zkIsSpouseKosekiOnlyRow: isSpouseKosekiOnlyRow,
  __zkGetRelationReadCacheStats: relationReadCounts,
};
