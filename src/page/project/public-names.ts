/*
 * Gathers project functions and state under fixed global-style names.
 */
import { isAutoSaveRunning } from "./autosave";
import { refreshProjectFolderPath } from "./project-folder";
import { currentProjectPath, lastLoadStatus } from "./session";

export const projectNames = {
  __zkRefreshProjectFolderPath: refreshProjectFolderPath,
  __zkIsAutoSaveRunning: isAutoSaveRunning,

  // A getter, so that a read gives the path of that moment.
  get __zelkoraCurrentProjectPath() {
    return currentProjectPath();
  },
  get __zkStage4A6V4LoadRelationBaselineStatus() {
    return lastLoadStatus();
  },
};
