/*
 * Draws one question with a select for each descendant to be decided on, and gives the answers
 * back as designations. The answers live in a map keyed by parent and child, apart from the rows,
 * which are built anew on each show. A caller first sets the answers with reset, then draws with
 * show for the chosen type and parent, and reads at the end. An answer about a grandchild draws
 * the box again, because it adds or removes the questions about that grandchild's own children.
 */
import { element } from "../../base/elements";
import { currentDocument } from "../../document/store";
import type { Decision, Designation } from "../../heirs/descent/special-relations";
import { relationsOf } from "../../persons/relations";
import { answerKey, type DescendantQuestion, descendantQuestions } from "./descendants";
import type { RelationInput } from "./record";

type Parties = Pick<RelationInput, "type" | "childId" | "specialParentId">;

const STATES: readonly (readonly [Decision, string])[] = [
  ["pending", "要確認"],
  ["apply", "適用する"],
  ["exclude", "適用しない"],
];

/** Asks of the child's descendants who counts as a grandchild or great-grandchild of the special parent. */
export function createDescendantBox() {
  const box = element("div", { id: "olsrGrandchildren" });
  let answers = new Map<string, Decision>();
  let shown: readonly DescendantQuestion[] = [];

  const show = (parties: Parties) => {
    // Without a type or a special parent no question can be worded. `shown` is then empty, so read
    // returns no designations although the map keeps its answers.
    const isAsked = parties.type !== "" && parties.specialParentId !== "";
    shown = isAsked ? descendantQuestions(relationsOf(currentDocument()), parties, answers) : [];
    const rows = shown.map((question) =>
      createRow(question, (state) => {
        // A great-grandchild's answer reaches only the map, while its entry in `shown` keeps the
        // state it was drawn with. That is why read looks the state up in the map.
        answers.set(answerKey(question), state);
        // Only a grandchild's answer decides who else is asked about.
        if (question.generation === 2) redraw(parties, question);
      }),
    );
    box.replaceChildren(
      ...(rows.length > 0 ? rows : [element("p", { class: "hint" }, isAsked ? NOBODY : CHOOSE_FIRST)]),
    );
  };
  // show replaces every row, also the select that was just used, which would lose the keyboard
  // focus. The new row of the same grandchild is looked up and focused instead; CSS.escape keeps
  // an unusual id from breaking the selector.
  const redraw = (parties: Parties, { childId }: DescendantQuestion) => {
    show(parties);
    box.querySelector<HTMLElement>(`[data-generation="2"][data-child-id="${CSS.escape(childId)}"] select`)?.focus();
  };

  return {
    element: box,
    show,
    /** Begins with these answers. */
    reset(designations: readonly Designation[]): void {
      // The whole map is replaced, so answers from an earlier opening do not carry over. The rows
      // change only with the next show.
      answers = new Map(designations.map((entry) => [answerKey(entry), entry.state]));
    },
    /** Only of those who are shown. */
    read: (): readonly Designation[] =>
      shown.map(({ childId, parentId }) => ({
        childId,
        parentId,
        state: answers.get(answerKey({ childId, parentId })) ?? "pending",
      })),
  };
}

const CHOOSE_FIRST = "関係種別と継親・嫡母を選択すると、孫の確認欄が表示されます。";
const NOBODY = "通常の子情報に登録された実子がいる場合、ここに個別の確認欄が表示されます。";

function createRow(question: DescendantQuestion, answer: (state: Decision) => void): HTMLElement {
  const { childId, parentId, generation, state } = question;
  const choices = STATES.map(([value, label]) => element("option", { value, selected: value === state }, label));
  const select = element("select", { class: "olsr-grandchild-state", "aria-label": question.question }, ...choices);
  select.addEventListener("change", () => answer(select.value as Decision));
  return element(
    "div",
    {
      class: "olsr-grandchild-row",
      "data-child-id": childId,
      "data-parent-id": parentId,
      "data-generation": generation,
    },
    element("div", {}, question.question, element("p", { class: "hint" }, question.guide)),
    select,
  );
}
