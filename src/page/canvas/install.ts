/*
 * Brings the canvas to life in one call: first the steps that run when a project is read or
 * changed, then the drawing of paper and cards, then pointer and view, and last the person list
 * and the dialogs. The caller supplies the actions for presses and one part of the settings.
 */
import "./canvas.css";
import { byId } from "../base/elements";
import { registerReadStep } from "../document/project-file";
import { registerChangeStep } from "../document/store";
import { cardSize, showCards } from "./card-elements";
import { installCardGrips } from "./card-grip";
import { followDisplaySettings, withLetterWidth } from "./card-style";
import { withoutMissingPersons } from "./delete-cards";
import { withMasksOnCards } from "./masks/masks";
import { followPendingPersons } from "./pending-group";
import { installPersonList } from "./person-list/person-list";
import { followSuccessionWindows } from "./person-list/succession-windows";
import { followPointer } from "./placement";
import { type CanvasPresses, installPresses } from "./press";
import { installCardSizeDialog } from "./settings/card-size-dialog";
import { createFaceSettings, createFontSettings } from "./settings/display-settings";
import { installPaperSettings } from "./settings/paper-settings";
import { showSurface } from "./surface";
import { installView } from "./view";

interface CanvasActions extends CanvasPresses {
  /** The part of the dialog 設定 that says where the project is kept. */
  readonly storageSettings: HTMLElement;
}

/** Paper and cards, the person list beside them, and the dialogs for their look. */
export function installCanvas({ storageSettings, ...presses }: CanvasActions): void {
  // Reading a project thereby drops references to persons who have no card in it.
  registerReadStep(withoutMissingPersons);
  registerChangeStep(withLetterWidth);
  // Unlike its neighbours this step needs the size of cards on the page, so `cardSize` is handed
  // in.
  registerChangeStep((now, before) => withMasksOnCards(now, before, cardSize));
  // The last mask can have gone with its card.
  registerChangeStep(withLetterWidth);

  showSurface();
  followDisplaySettings();
  showCards(byId("mainCanvas"), byId("pageCenterGuideLayer"));
  followPendingPersons();

  installView();
  // These are the caller's actions without `storageSettings`; the person list below shares their
  // `openEditor`.
  installPresses(presses);
  installCardGrips();
  followPointer();

  installPersonList(presses.openEditor);
  followSuccessionWindows();
  installCardSizeDialog();
  installPaperSettings({ above: [createFontSettings()], below: [storageSettings, createFaceSettings()] });
}
