/*
 * Binds the rules on persons, adoption and old-law succession to the open project and gathers them
 * in one record of names. The rule makers are handed the function currentDocument itself, not a
 * document read at load time. Some entries hand out a whole rule object, others single functions
 * picked from one.
 */
import { currentDocument } from "../../document/store";
import { acceptedNewLaw } from "../../inheritance/calculation";
import { ensureLayoutStatus } from "../common-model/arrangement";
import { ensureLineStatus } from "../common-model/lines";
import { getCommonContext } from "../inspection/common-context";
import { adoptionRules, relationWordRules, specialAdoptionRules } from "./inheritance";
import { houseHeadRules, specialRelationRules } from "./old-law";

const timeText = () => new Date().toISOString();

/**
 * Freezing fixes the properties of this object only; what its functions return is not frozen by
 * it.
 */
const commonModel = Object.freeze({
  stage: "2C",
  readOnly: true,
  writeBack: false,
  // Document and time are read anew at each call, so a result belongs to the moment of asking.
  getCommonContext: () => getCommonContext(currentDocument(), timeText()),
  ensureLineStatus: () => ensureLineStatus(),
});
const layoutStatus = () => ensureLayoutStatus();
/**
 * Gets the clock as a function giving milliseconds, whereas getCommonContext above takes a
 * finished ISO text.
 */
const relationWords = relationWordRules(currentDocument, Date.now);

const adoptions = adoptionRules(currentDocument);
const specialAdoptions = specialAdoptionRules(currentDocument);
const specialRelations = specialRelationRules(currentDocument);
const houseHeads = houseHeadRules(currentDocument, acceptedNewLaw);

/** What other programs may ask of persons and inheritance: the rules, bound to the open project and to the clock. */
export const ruleNames = {
  __zelkoraStage2C: commonModel,
  __zkStage2CEnsureStatus: commonModel.ensureLineStatus,
  __zkStage2DEnsureStatus: layoutStatus,
  __zelkoraStage2E: relationWords,
  __zkStage2EEnsureStatus: relationWords.ensureKinshipStatus,

  __zkGetKatokuTransferEventInfo: houseHeads.getKatokuTransferEventInfo,
  __zkHasLifetimeKatokuTransferBeforeDeath: houseHeads.hasLifetimeKatokuTransferBeforeDeath,
  __zkGetKatokuSuccessionAssessment: houseHeads.getKatokuSuccessionAssessment,
  __zkOldLawSelectionTargetsDecedent: houseHeads.oldLawSelectionTargetsDecedent,
  __oldLawSpecialRelations: specialRelations,
  __zkOldLawAdoptionRelation: adoptions,
  __zelkoraSpecialAdoptionAssessmentApi: specialAdoptions,
};
