import "./base/look.css";
import "./frame.css";
import "./canvas/canvas.css";
import { byId, element } from "./base/elements";
import { listenToKeys } from "./base/keys";
import { publishLevels } from "./base/levels";
import { showCards } from "./canvas/card-elements";
import { followDisplaySettings } from "./canvas/card-style";
import { handleUndoKey } from "./document/undo-key";
import { installUndoButton, installUndoSteps } from "./project/undo";
import { publishNames } from "./public-names";
import { centerGuides, handleEscapeKey, paletteToMiddle, selectAll } from "./shortcuts";

publishLevels();
publishNames();

followDisplaySettings();
showCards(byId("mainCanvas"), byId("pageCenterGuideLayer"), (card) =>
  element("div", { class: "meta" }, card.dataset.name ?? ""),
);

installUndoButton();
installUndoSteps();

// The order decides who takes a key that several could take.
listenToKeys(
  [centerGuides.press, paletteToMiddle.press, selectAll.press, handleUndoKey, handleEscapeKey],
  [centerGuides.release, paletteToMiddle.release, selectAll.release],
);

const { lifecycleBridge } = window;
lifecycleBridge?.onPrepareClose?.(() => lifecycleBridge.closeReady?.());
