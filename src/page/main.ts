/*
 * Starts the page as a sequence of calls that run once when the module is loaded. First come the
 * read step, the levels and the public names, then each part is installed, then the keys are
 * connected, and last come the program window, the font and data protection. Where one part needs
 * a function of another, it is handed over here as an argument.
 */
import "./base/look.css";
import "./frame.css";
import "./canvas/canvas.css";
import { installAnnotations, pressAnnotation } from "./annotations/install";
import { handleDeleteObjectsKey, handleEscapeKey, paletteToMiddle, selectAll } from "./annotations/palette/keys";
import { loadWindowsEudcFont } from "./base/external-font";
import { restoreJapaneseInput } from "./base/ime-restore";
import { listenToKeys } from "./base/keys";
import { publishLevels } from "./base/levels";
import { settleInProgramWindow } from "./base/program-window";
import { handleDeleteKey } from "./canvas/delete-cards";
import { installCanvas } from "./canvas/install";
import { addPerson, centerGuides, waitForDrag } from "./canvas/shortcuts";
import { handleUndoKey } from "./canvas/undo";
import { installDiagnostics } from "./diagnostics/install";
import { registerReadStep } from "./document/project-file";
import { installEditor } from "./editor/install";
import { openEditor } from "./editor/session";
import { installInheritance } from "./inheritance/install";
import { installKoseki } from "./koseki/install";
import { installLayout } from "./layout/install";
import { installLedger } from "./ledger/install";
import { handlePickerKey } from "./lines/deletion/delete-dialogs";
import { handleDeleteLineKey } from "./lines/deletion/delete-relation";
import { installLines } from "./lines/install";
import { pressLine } from "./lines/press";
import { installOutput } from "./output/install";
import { openPersonIndexCaseListDialog } from "./person-index/case-list-dialog";
import { openPersonIndexRegisterDialog } from "./person-index/register-dialog";
import { putPersonsInOrder } from "./persons/reading";
import { isAutoSaveRunning } from "./project/autosave";
import { installProject } from "./project/install";
import { initializeDataProtection } from "./project/start";
import { createStorageSettings } from "./project/storage-status";
import { publishNames } from "./public-names";
import { installSimulator } from "./simulator/install";

// Stands before all installing and before data protection starts, so the step is in place before
// anything here could read a project.
registerReadStep(putPersonsInOrder);
publishLevels();
publishNames();

// The canvas gets the press handlers of annotations and lines and the opener of the editor from
// here. The storage settings are created first, since arguments are evaluated before the call.
installCanvas({ pressAnnotation, pressLine, openEditor, storageSettings: createStorageSettings() });
installAnnotations();
// The function itself is handed over, not its answer, so the state can be asked for when it
// matters instead of being fixed at the start.
installLines({ isAutoSaveRunning });
installLayout();
installProject();
installEditor();
installKoseki();
installInheritance();
installLedger({ register: openPersonIndexRegisterDialog, listCases: openPersonIndexCaseListDialog });
installOutput();
installSimulator();
installDiagnostics();
restoreJapaneseInput();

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
// Neither this nor the next call is awaited. The page can be used while they run, and nothing
// above may count on their being done.
void loadWindowsEudcFont();
void initializeDataProtection();
