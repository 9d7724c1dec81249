import { fileURLToPath } from "node:url";
import { launchBrowser, openOnly } from "../backend/platform/browser";
import { checkAppState, projectRecord, registerReadStep } from "../page/document/project-file";
import { replaceDocument } from "../page/document/store";
import { openDraft } from "../page/editor/draft";
import { savePerson } from "../page/editor/save/save-person";
import { buildForm2Rows } from "../page/heirs/rows";
import { putPersonsInOrder } from "../page/persons/reading";
import { relationsOf } from "../page/persons/relations";
import { benchDrag } from "./bench-drag";
import { benchFiles } from "./bench-files";
import { benchPersonIndex } from "./bench-person-index";
import { time } from "./timing";

registerReadStep(putPersonsInOrder);

// What needs no page. Operations on what the user sees stand in bench.page.ts.
await time({
  "write the text of a project file": (document) => {
    replaceDocument(document);
    return () => JSON.stringify(projectRecord());
  },
  "read the text of a project file": (document) => {
    replaceDocument(document);
    const text = JSON.stringify(projectRecord());
    return () => checkAppState(JSON.parse(text));
  },
  "save a person with changed relations": (document) => {
    const draft = openDraft(document, "L0003")!;
    const children = draft.children.map((row) => ({ ...row, memo: "変更" }));
    return () => savePerson(document, { ...draft, children }, () => 0);
  },
  "find out who is related to whom": (document) => () =>
    relationsOf({ ...document, cards: document.cards.map((card) => ({ ...card, dataset: { ...card.dataset } })) }),
  "work out one inheritance": (document) => () => buildForm2Rows({ ...relationsOf(document) }, "L0001", 1),
  "work out the inheritances of fifty persons": (document) => () => {
    const relations = { ...relationsOf(document) };
    for (const { id } of relations.persons.slice(0, 50)) buildForm2Rows(relations, id, 1);
  },
});
await benchFiles();
await benchPersonIndex();

const browser = await launchBrowser({ headless: true });
try {
  const page = await browser.newPage();
  page.on("console", (message) => console.log(message.text()));
  await openOnly(page, fileURLToPath(new URL("index.html", import.meta.url)));
  await page.evaluate("runBench()");
  await benchDrag(page);
} finally {
  await browser.close();
}
