import { byId } from "../page/base/elements";
import { changeDocument, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { closeKosekiDialog, openKosekiDialog } from "../page/koseki/dialog";
import { listRegisters } from "../page/koseki/register-list";
import { withNewRequest } from "../page/koseki/request-rows";
import { storedRowsOf } from "../page/persons/stored-rows";
import { time } from "./timing";

/** Prints how long 戸籍情報 takes with a register for most persons, and a request for each. */
export async function benchKoseki(): Promise<void> {
  await time({
    "list all registers": (chart) => {
      const { cards } = withRegisters(chart);
      return () => listRegisters(cards, {});
    },
    "draw the request table": (chart) => {
      replaceDocument(withRegisters(chart));
      for (const { dataset } of chart.cards) changeDocument((document) => withNewRequest(document, dataset.ledgerId!));
      openKosekiDialog("requests");
      return () => {
        byId("btnKosekiInfoTab2").click();
        document.body.getBoundingClientRect();
      };
    },
  });
  closeKosekiDialog();
}

/** Everybody was born into a register, and each marriage begins another one. */
function withRegisters(chart: ProjectDocument): ProjectDocument {
  const cards = chart.cards.map((card, index) => {
    const { name = "" } = card.dataset;
    const place = `東京都千代田区丸の内${Math.floor(index / 1.5) + 1}番地`;
    const spouseEntries = storedRowsOf(card.dataset, "spouseEntries").map((row) => ({
      ...row,
      ...{ prevHeadName: `${name}の父`, prevHonseki: place, nextHeadName: name, nextHonseki: `${place}の2` },
    }));
    const kosekiEntries = [{ headName: `${name}の父`, honseki: place }];
    const lists = { spouseEntries: JSON.stringify(spouseEntries), kosekiEntries: JSON.stringify(kosekiEntries) };
    return { ...card, dataset: { ...card.dataset, ...lists } };
  });
  return { ...chart, cards };
}
