/*
 * Builds the head of the request table and returns its element, the controls for the caller to
 * attach handlers to, and two methods that fill it. Title, choices and the text of the add button
 * are empty until showPersons runs, and the chips until showStatus does. Nothing here reads the
 * document or listens to events.
 */
import type { KosekiStatus } from "#shared/person-index";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { REQUEST_STATES, type RequestPerson } from "./request-rows";

/** What stands above the request lines: whose lines they are, how far the requests are, and two buttons. */
export function createRequestHead() {
  const title = element("h3");
  const filter = element("select", { id: "kreqIdFilterSelect" });
  const note = element("span", { class: "hint" });
  const add = button("", { id: "kreqAddBtn", class: "btn primary" });
  const csv = button("CSV出力", { id: "kreqCsvBtn" });
  // One chip for each state in the order of REQUEST_STATES; showStatus finds them again by index.
  const chips = REQUEST_STATES.map(([status]) => element("span", { class: `chip ${status}` }));

  const headline = element(
    "div",
    { class: "koseki-headline" },
    title,
    element("span", { class: "hint" }, "表示対象IDを選ぶと、そのID専用の整理表として編集できます。"),
    element("span", { class: "kreq-badge" }, "🔒 氏名・生年月日・死亡年月日・続柄表記は人物カードから自動反映"),
  );
  const label = element("label", { for: filter.id }, "表示対象ID");
  const status = element(
    "div",
    { class: "kreq-status", role: "group", "aria-label": "必要戸籍請求整理表の取得状況" },
    element("strong", {}, "取得状況"),
    ...chips,
  );
  return {
    element: element(
      "div",
      { class: "kreq-head" },
      headline,
      element("div", { class: "kreq-filter" }, label, filter, note),
      element("div", { class: "kreq-tools" }, status, element("div", { class: "button-row" }, add, csv)),
    ),
    filter,
    add,
    csv,
    showPersons(persons: readonly RequestPerson[], shownPersonId: string): void {
      // Undefined for the empty ID of 全員, and also for an ID that has no person in the list. Both
      // show the general texts and disable the add button.
      const shown = persons.find(({ ledgerId }) => ledgerId === shownPersonId);
      title.textContent = ["必要戸籍請求整理表", ...(shown ? [shownPersonId] : [])].join("\u3000");
      const options = persons.map((person) => new Option(personText(person), person.ledgerId));
      filter.replaceChildren(new Option("全員", ""), ...options);
      // Must follow the replacing of the options, since a select can only take a value that one of
      // its options has.
      filter.value = shownPersonId;
      note.textContent = shown
        ? `現在は「${personText(shown)}」だけを表示しています。空行追加もこのIDに紐づきます。`
        : "全員分を表示しています。空行追加は表示対象IDを選択してから行います。";
      add.textContent = shown ? "＋ このIDに空行を追加" : "IDを選択して空行追加";
      add.title = shown ? "" : "表示対象IDを選択してから追加してください";
      add.disabled = shown === undefined;
    },
    showStatus(counts: KosekiStatus): void {
      for (const [index, [status, word]] of REQUEST_STATES.entries())
        chips[index]!.textContent = `${word}：${counts[status]}件`;
    },
  };
}

/**
 * The ID stands alone when there is no name, without a trailing blank.
 */
function personText({ ledgerId, name }: RequestPerson): string {
  return name === "" ? ledgerId : `${ledgerId}\u3000${name}`;
}
