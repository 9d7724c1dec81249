import { parseFontSize, safeFontFamily } from "../base/card-font";
import type { ProjectDocument } from "./types";

/** The empty project: one blank person on one sheet. */
export const startDocument: ProjectDocument = {
  paper: { cols: 1, rows: 1, margins: { top: 0, bottom: 0, right: 0, left: 0 }, autoFitToMargins: true },
  display: {
    zoomScale: 1,
    personCardWidth: "",
    personCardHeight: "",
    personCardFontFamily: safeFontFamily(""),
    personCardFontSizePt: parseFontSize(""),
    inlineRelationName: false,
  },
  counters: { newCardCounter: 1 },
  annotations: null,
  rasterizedImages: { items: [], nextId: 1 },
  relationshipLayout: { bundleHorizontalOffsets: {}, relationshipLineOffsets: {} },
  hiddenRelationshipKeys: [],
  kosekiInfoMemos: {},
  kosekiRequestRows: [],
  cards: [
    {
      stateId: "cardstate-0001",
      className: "person open-editor",
      style: { left: "0px", top: "0px", width: "210px", height: "" },
      dataset: { ledgerId: "L0001", cardStateId: "cardstate-0001", sex: "不明" },
    },
  ],
  otherKeys: {},
};
