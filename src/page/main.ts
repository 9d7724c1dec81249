import "./base/look.css";
import "./frame.css";
import "./canvas/canvas.css";
import { installAnnotations, pressAnnotation } from "./annotations/install";
import { handleDeleteObjectsKey } from "./annotations/palette/keys";
import { command } from "./base/commands";
import { byId } from "./base/elements";
import { loadWindowsEudcFont } from "./base/external-font";
import { restoreJapaneseInput } from "./base/ime-restore";
import { listenToKeys } from "./base/keys";
import { publishLevels } from "./base/levels";
import { settleInProgramWindow } from "./base/program-window";
import { showCards } from "./canvas/card-elements";
import { installCardGrips } from "./canvas/card-grip";
import { followDisplaySettings } from "./canvas/card-style";
import { handleDeleteKey, withoutMissingPersons } from "./canvas/delete-cards";
import { installPersonList } from "./canvas/person-list/person-list";
import { followPointer } from "./canvas/placement";
import { installPresses } from "./canvas/press";
import { installCardSizeDialog } from "./canvas/settings/card-size-dialog";
import { createFaceSettings, createFontSettings } from "./canvas/settings/display-settings";
import { installPaperSettings } from "./canvas/settings/paper-settings";
import { showSurface } from "./canvas/surface";
import { installView } from "./canvas/view";
import { registerReadStep } from "./document/project-file";
import { handleUndoKey } from "./document/undo-key";
import { installEditor } from "./editor/dialog/dialog";
import { openEditor } from "./editor/session";
import { autoLayoutFamilyTree } from "./layout/arrange";
import { handlePickerKey } from "./lines/deletion/delete-dialogs";
import { handleDeleteLineKey, installRelationshipDelete } from "./lines/deletion/delete-relation";
import { showLines } from "./lines/drawing";
import { toggleLightweightMode } from "./lines/lightweight";
import { recordDrawings } from "./lines/performance-status";
import { followPointerOverLines, pressLine } from "./lines/press";
import { putPersonsInOrder } from "./persons/reading";
import { installImport } from "./project/import";
import { installOpening } from "./project/open";
import { installProjectFolder } from "./project/project-folder";
import { showRecoveryScreen } from "./project/recovery-screen";
import { saveProject } from "./project/save";
import { initializeDataProtection } from "./project/start";
import { createStorageSettings } from "./project/storage-status";
import { installUndoButton, installUndoSteps } from "./project/undo";
import { publishNames } from "./public-names";
import { addPerson, centerGuides, handleEscapeKey, paletteToMiddle, selectAll, waitForDrag } from "./shortcuts";

registerReadStep(putPersonsInOrder);
registerReadStep(withoutMissingPersons);

publishLevels();
publishNames();

showSurface();
followDisplaySettings();
showCards(byId("mainCanvas"), byId("pageCenterGuideLayer"));
showLines();
recordDrawings();
installAnnotations();

installView();
installPresses({ pressAnnotation, pressLine, openEditor });
installCardGrips();
followPointer();
followPointerOverLines();

installPersonList(openEditor);
installEditor();
restoreJapaneseInput();

installUndoButton();
installUndoSteps();
installOpening();
installImport();
command("saveFileBtn", saveProject);
command("recoveryBtn", () => showRecoveryScreen(false));
installProjectFolder();

command("autoLayoutBtn", autoLayoutFamilyTree);
installCardSizeDialog();
installPaperSettings({ above: [createFontSettings()], below: [createStorageSettings(), createFaceSettings()] });
installRelationshipDelete();
command("zkLightweightButton", toggleLightweightMode);

// The order decides who takes a key that several could take.
listenToKeys(
  [
    centerGuides.press,
    waitForDrag,
    paletteToMiddle.press,
    selectAll.press,
    addPerson.press,
    handleUndoKey,
    handleDeleteLineKey,
    handleDeleteObjectsKey,
    handleDeleteKey,
    handlePickerKey,
    handleEscapeKey,
  ],
  [centerGuides.release, paletteToMiddle.release, selectAll.release, addPerson.release],
);

settleInProgramWindow();
void loadWindowsEudcFont();
void initializeDataProtection();
