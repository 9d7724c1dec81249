/*
 * Collects the functions for hiding relationships, deleting the selected one and switching the
 * lightweight mode under prefixed names; each entry is the imported function itself, without a
 * wrapper.
 */
import { deleteSelectedRelationship } from "./deletion/delete-relation";
import { isRelationshipHiddenByKey, setRelationshipHiddenByKey } from "./hidden";
import { isLightweightModeActive, toggleLightweightMode } from "./lightweight";

export const lineNames = {
  __setRelationshipHiddenByKey: setRelationshipHiddenByKey,
  __isRelationshipHiddenByKey: isRelationshipHiddenByKey,
  __zkDeleteSelectedRelationshipSafely: deleteSelectedRelationship,
  __zkToggleLightweightMode: toggleLightweightMode,
  __zkIsLightweightModeActive: isLightweightModeActive,
};
