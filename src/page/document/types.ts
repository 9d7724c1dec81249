/** A person as the project keeps it. The element on the canvas is drawn from this, never read back. */
export interface Card {
  readonly stateId: string;
  /** Lasting classes only: "person … open-editor". */
  readonly className: string;
  readonly style: CardStyle;
  /** Name, sex, birth, `spouseEntries` and the like: texts, as in the file. */
  readonly dataset: CardData;
}

export type CardData = Readonly<Record<string, string>>;

export interface CardStyle {
  readonly left: string;
  readonly top: string;
  readonly width: string;
  /** Always empty: `cardMinHeight` is what a card knows of its height. */
  readonly height: "";
}

/** Everything that a project file keeps, as one value. It is never changed, only replaced. */
export interface ProjectDocument {
  readonly paper: PaperSettings;
  readonly display: DisplaySettings;
  readonly counters: { readonly newCardCounter: number };
  /** None: no annotations, the palette folded and docked. */
  readonly annotations: AnnotationState | null;
  readonly rasterizedImages: RasterizedImageState;
  readonly relationshipLayout: RelationshipLayout;
  /** Keys of hidden line parts, in the order in which they were hidden. */
  readonly hiddenRelationshipKeys: readonly string[];
  readonly kosekiInfoMemos: Readonly<Record<string, string>>;
  readonly kosekiRequestRows: readonly OpenRecord[];
  /** In canvas order, which is also the stacking order. */
  readonly cards: readonly Card[];
  /** Keys of the file that the program does not know; they are written back after the known ones. */
  readonly otherKeys: OpenRecord;
}

/** A record whose fields belong to a feature that reads them more finely. */
export type OpenRecord = Readonly<Record<string, unknown>>;

export interface PaperSettings {
  readonly cols: number;
  readonly rows: number;
  readonly margins: PaperMargins;
  readonly autoFitToMargins: boolean;
}

/** In millimetres, as stored: neither limited nor rounded. */
export interface PaperMargins {
  readonly top: number;
  readonly bottom: number;
  readonly right: number;
  readonly left: number;
}

export interface DisplaySettings {
  readonly zoomScale: number;
  /** CSS texts such as "210px"; empty means the standard size. */
  readonly personCardWidth: string;
  readonly personCardHeight: string;
  readonly personCardFontFamily: string;
  readonly personCardFontSizePt: number;
  /** How wide a kanji was, in px, where the chart got its first mask or this font. Only charts with masks have it. */
  readonly personCardLetterWidth?: number;
  /** Persons other than the decedent show relation and name on one line. */
  readonly inlineRelationName: boolean;
}

export interface AnnotationState {
  readonly items: readonly OpenRecord[];
  readonly [field: string]: unknown;
}

export interface RasterizedImageState {
  readonly items: readonly OpenRecord[];
  readonly nextId: number;
}

export interface RelationshipLayout {
  readonly bundleHorizontalOffsets: Readonly<Record<string, number>>;
  readonly relationshipLineOffsets: Readonly<Record<string, RelationshipLineOffset>>;
}

/** What the user shifted on one line, in whole canvas px. */
export interface RelationshipLineOffset {
  readonly dx: number;
  readonly dy: number;
  readonly elbowDx: number;
  readonly gapStart: number;
  readonly gapEnd: number;
}
