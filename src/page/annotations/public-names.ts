/*
 * Gathers the state readers, restorers, geometry helpers and key handlers of the annotations and
 * pictures under long double-underscored names. The object does no work of its own: every entry
 * but one hands on a function from another module, so callers reach the same code as the modules
 * do.
 */
import {
  annotationSnapshot,
  imagePreviewItems,
  imageSnapshot,
  paletteState,
  previewItems,
  restoreAnnotations,
  restoreImages,
} from "./handed-out";
import { wavePath, wavePoints } from "./line-shapes";
import { deselectImage, handlePaletteKey, paletteToMiddle, selectAll } from "./palette/keys";
import { restorePaletteToVisibleCenter } from "./palette/window";

export const annotationNames = {
  // A getter, so that each read asks anew. Spreading this object into another would run it once
  // and keep only that result.
  get __annotationPaletteState() {
    return paletteState();
  },
  __getAnnotationPaletteState: annotationSnapshot,
  __restoreAnnotationPaletteState: restoreAnnotations,
  __getAnnotationPreviewItems: previewItems,
  __buildAnnotationWavePoints: wavePoints,
  __annotationWavePathD: wavePath,
  __restoreAnnotationPaletteToVisibleCenter: restorePaletteToVisibleCenter,
  __handleAnnotationPaletteGlobalKeydown: handlePaletteKey,
  __handlePaletteShortcutGlobalKeydown: paletteToMiddle.press,
  __handlePaletteShortcutGlobalKeyup: paletteToMiddle.release,
  __handleSelectAllCardsGlobalKeydown: selectAll.press,
  __handleSelectAllCardsGlobalKeyup: selectAll.release,

  __getRasterizedImageState: imageSnapshot,
  __restoreRasterizedImageState: restoreImages,
  __getRasterizedImagePreviewItems: imagePreviewItems,
  __clearRasterizedImageSelection: deselectImage,
};
