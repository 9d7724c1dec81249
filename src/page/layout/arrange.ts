import { showAlert, showConfirm } from "../base/messages";
import { canvasSize, clampCanvasCard, type PageCounts } from "../base/paper-geometry";
import { cardSize } from "../canvas/card-elements";
import { finalizePendingImport } from "../canvas/pending-group";
import { isCardPinned } from "../canvas/pins";
import { personIdOf, placeOf, placeStyle, updateCards } from "../document/cards";
import { changeSelection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import { timed } from "../document/timed";
import type { Card, ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import { type Arrangement, arrange } from "./arrangement";
import type { CardBox } from "./boxes";

/** So many sheets a project has at most, across and down. */
const MOST_SHEETS = 10;

/**
 * 整列: arranges the whole chart around the decedent's family. When every card stands right already, nothing changes. Paper
 * that is too small grows if the user agrees; otherwise every card stays where it is. What needs no question is done at
 * once.
 */
export async function autoLayoutFamilyTree(): Promise<void> {
  finalizePendingImport();
  changeSelection((now) => ({ ...now, line: "" }));
  const arrangement = timed("auto-layout", () => {
    const found = arrangementOf(currentDocument());
    if (!isLarger(found.sheets, currentDocument().paper))
      changeDocument((project) => withArrangedCards(project, found));
    return found;
  });
  const { paper } = currentDocument();
  if (isLarger(arrangement.sheets, paper)) {
    const { cols, rows } = paperFor(arrangement, paper);
    const question = `用紙に収まりません。用紙を横${cols}枚 × 縦${rows}枚に増やして整列しますか？`;
    if (!(await showConfirm(question))) return;
    timed("auto-layout", () => changeDocument((project) => withArrangedCards(project)));
  }
  if (Math.max(arrangement.sheets.cols, arrangement.sheets.rows) > MOST_SHEETS) {
    await showAlert("用紙の上限（10枚 × 10枚）に収まらない人物カードが、端で重なっています。");
  }
}

/** Whether the cards need more sheets than there are and the paper can still grow. */
function isLarger({ cols, rows }: PageCounts, paper: PageCounts): boolean {
  return Math.min(cols, MOST_SHEETS) > paper.cols || Math.min(rows, MOST_SHEETS) > paper.rows;
}

/** Paper never loses sheets. */
function paperFor({ sheets }: Arrangement, paper: PageCounts): PageCounts {
  return {
    cols: Math.max(paper.cols, Math.min(sheets.cols, MOST_SHEETS)),
    rows: Math.max(paper.rows, Math.min(sheets.rows, MOST_SHEETS)),
  };
}

function arrangementOf(project: ProjectDocument): Arrangement {
  const boxes = new Map(project.cards.map((card) => [personIdOf(card), boxOf(card)]));
  return arrange(relationsOf(project), boxes, project.paper.margins);
}

/** The project with all cards in their places, on paper that has grown as far as it takes and can. */
function withArrangedCards(project: ProjectDocument, arrangement = arrangementOf(project)): ProjectDocument {
  const sheets = paperFor(arrangement, project.paper);
  const canvas = canvasSize(sheets);
  const paper = isLarger(arrangement.sheets, project.paper) ? { ...project.paper, ...sheets } : project.paper;
  return updateCards(
    paper === project.paper ? project : { ...project, paper },
    [...arrangement.places].map(([personId, place]) => ({
      personId,
      style: placeStyle(clampCanvasCard(place, cardSize(personId), canvas)),
    })),
  );
}

function boxOf(card: Card): CardBox {
  return { ...placeOf(card), ...cardSize(personIdOf(card)), isPinned: isCardPinned(card) };
}
