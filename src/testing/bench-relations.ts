/*
 * Gives `time` four operations on the chart's data. What comes before the inner function is
 * prepared once and not timed.
 */
import { openDraft } from "../page/editor/draft";
import { savePerson } from "../page/editor/save/save-person";
import { buildForm2Rows } from "../page/heirs/rows";
import { relationsOf } from "../page/persons/relations";
import { time } from "./timing";

/** Prints how long the rules take for relations, and for who inherits by them. */
export async function benchRelations(): Promise<void> {
  await time({
    "save a person with changed relations": (document) => {
      const draft = openDraft(document, "L0003")!;
      // L0003 has children to change in both charts: it is the first child of L0001, and 3 % 5 is
      // not 2, so `chart` gives it a family.
      const children = draft.children.map((row) => ({ ...row, memo: "変更" }));
      return () => savePerson(document, { ...draft, children }, new Date());
    },
    "find out who is related to whom": (document) => () =>
      relationsOf({ ...document, cards: document.cards.map((card) => ({ ...card, dataset: { ...card.dataset } })) }),
    "work out one inheritance": (document) => () => buildForm2Rows({ ...relationsOf(document) }, "L0001", 1),
    "work out the inheritances of fifty persons": (document) => () => {
      // Each run makes a new object of relations, which all fifty persons share.
      const relations = { ...relationsOf(document) };
      for (const { id } of relations.persons.slice(0, 50)) buildForm2Rows(relations, id, 1);
    },
  });
}
