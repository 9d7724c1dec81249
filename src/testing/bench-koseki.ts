/*
 * Measures the listing of registers and the drawing of the request table on a chart whose cards
 * have first been given register data. The preparation is done once for a project, and the
 * returned function holds the work to be repeated.
 */
import { personIdOf } from "../page/document/cards";
import { replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { closeKosekiDialog, openKosekiDialog } from "../page/koseki/dialog";
import { listRegisters } from "../page/koseki/register-list";
import { withNewRequest } from "../page/koseki/request-rows";
import { storedRowsOf } from "../page/persons/stored-rows";

/** 戸籍情報 with a register for most persons, and a request for each. */
export const benchKoseki = {
  "list all registers": (project: ProjectDocument) => {
    const { cards } = withRegisters(project);
    return () => listRegisters(cards, {});
  },
  "draw the request table": (project: ProjectDocument) => {
    // The persons come from the plain project, the requests go into the one with registers. That
    // fits because withRegisters keeps the cards and their order and replaces only two lists in
    // each dataset.
    replaceDocument(
      project.cards.reduce((next, card) => withNewRequest(next, personIdOf(card)), withRegisters(project)),
    );
    return () => {
      openKosekiDialog("requests");
      document.body.getBoundingClientRect();
      closeKosekiDialog();
    };
  },
};

/** Everybody was born into a register, and each marriage begins another one. */
function withRegisters(project: ProjectDocument): ProjectDocument {
  const cards = project.cards.map((card, index) => {
    const { name = "" } = card.dataset;
    // Of three neighbours the first two share a place: indexes 0 and 1 get number 1, index 2 gets
    // 2, indexes 3 and 4 get 3.
    const place = `東京都千代田区丸の内${Math.floor(index / 1.5) + 1}番地`;
    const spouseEntries = storedRowsOf(card.dataset, "spouseEntries").map((row) => ({
      ...row,
      prevHeadName: `${name}の父`,
      prevHonseki: place,
      nextHeadName: name,
      nextHonseki: `${place}の2`,
    }));
    const kosekiEntries = [{ headName: `${name}の父`, honseki: place }];
    // The lists are kept in the dataset as JSON texts, not as arrays.
    const lists = { spouseEntries: JSON.stringify(spouseEntries), kosekiEntries: JSON.stringify(kosekiEntries) };
    return { ...card, dataset: { ...card.dataset, ...lists } };
  });
  return { ...project, cards };
}
