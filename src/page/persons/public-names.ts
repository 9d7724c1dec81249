import { currentDocument } from "../document/store";
import { canonicalRelationRows, relationSignature, sameRelationValue } from "./canonical";
import { highestUsedNumber } from "./person-ids";
import { getRelationReadCacheStats } from "./relations";
import {
  isOldLawSpecialRelationLeakedIntoSpouseEntries,
  isOldLawSpecialRelationReservedId,
  isSpouseKosekiOnlyRow,
} from "./stored-rows";

export const personNames = {
  zkComputeMaxUsedLedgerNumber: () => highestUsedNumber(currentDocument()),
  __zkCanonicalRelationRowsV4: canonicalRelationRows,
  __zkRelationSignatureV4: relationSignature,
  __zkSameRelationValueV4: sameRelationValue,
  __zkIsOldLawSpecialRelationReservedId: isOldLawSpecialRelationReservedId,
  __zkIsOldLawSpecialRelationLeak: isOldLawSpecialRelationLeakedIntoSpouseEntries,
  __zkIsSpouseKosekiOnlyRow: isSpouseKosekiOnlyRow,
  __zkGetRelationReadCacheStats: getRelationReadCacheStats,
};
