import "./base/look.css";
import "./frame.css";
import "./canvas/canvas.css";
import { byId, element } from "./base/elements";
import { listenToKeys } from "./base/keys";
import { publishLevels } from "./base/levels";
import { showCards } from "./canvas/card-elements";
import { followDisplaySettings } from "./canvas/card-style";
import { installPaperSettings } from "./canvas/paper-settings";
import { installPresses } from "./canvas/press";
import { showSurface } from "./canvas/surface";
import { installView } from "./canvas/view";
import { registerReadStep } from "./document/project-file";
import { handleUndoKey } from "./document/undo-key";
import { readPersons } from "./persons/reading";
import { installProjectFolder } from "./project/project-folder";
import { installUndoButton, installUndoSteps } from "./project/undo";
import { publishNames } from "./public-names";
import { centerGuides, handleEscapeKey, paletteToMiddle, selectAll } from "./shortcuts";

registerReadStep(readPersons);

publishLevels();
publishNames();

showSurface();
followDisplaySettings();
showCards(byId("mainCanvas"), byId("pageCenterGuideLayer"), (card) =>
  element("div", { class: "meta" }, card.dataset.name ?? ""),
);

installView();
installPresses(() => {});
installPaperSettings({ above: [], below: [] });

installUndoButton();
installUndoSteps();
installProjectFolder();

// The order decides who takes a key that several could take.
listenToKeys(
  [centerGuides.press, paletteToMiddle.press, selectAll.press, handleUndoKey, handleEscapeKey],
  [centerGuides.release, paletteToMiddle.release, selectAll.release],
);

const { lifecycleBridge } = window;
lifecycleBridge?.onPrepareClose?.(() => lifecycleBridge.closeReady?.());
