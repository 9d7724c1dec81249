/*
 * Draws the persons of the current document as buttons and keeps them in step with the document,
 * the selection, the shown inheritance and the search field. A redraw computes fresh items,
 * compares them with those in the module's map, reuses the buttons, and then sets the selection
 * mark and hides whom the search does not find. Clicks only change the selection; the mark comes
 * back through the selection listener. The map, the marked button and the search flag exist once
 * per module, so they serve a single list.
 */
import "./person-list.css";
import { command } from "../../base/commands";
import { byId, element } from "../../base/elements";
import { personData } from "../../document/cards";
import { onSelectionChange, selectCard, selection } from "../../document/selection";
import { currentDocument, onDocumentChange } from "../../document/store";
import { addNewCanvasCard } from "../add-card";
import { onInheritanceChange, shownInheritance } from "../inheritance-value";
import { scrollToCard } from "../show-card";
import { type CardListItem, cardListItems, findListedPersons } from "./person-list-items";
import { nextSuccessionTexts, successionHint, successionLines } from "./succession-texts";
import { toggleDetail } from "./succession-windows";

/** Shows the persons of the chart beside it, and what a calculation says of them. */
export function installPersonList(openEditor: (personId: string) => void): void {
  const search = byId("cardSearchInput", HTMLInputElement);
  let typing = 0;
  // Each keystroke restarts the delay, so the search runs once, 150 ms after the last one.
  search.addEventListener("input", () => {
    clearTimeout(typing);
    typing = window.setTimeout(find, 150);
  });
  // Enter, or the button that empties the field.
  search.addEventListener("search", () => {
    // Drops a search that is still waiting, or it would run a second time after this one.
    clearTimeout(typing);
    find();
  });

  command("addCardFromList", () => {
    // Emptied before the card is added, so that a redraw caused by the new card no longer meets a
    // query that would hide it.
    search.value = "";
    openEditor(addNewCanvasCard());
  });

  const list = byId("cardListWrap");
  // Listening on the container serves buttons that are added later too. A click between the
  // buttons finds no person and does nothing.
  list.addEventListener("click", (event) => {
    const personId = personUnder(event);
    if (personId === undefined) return;
    selectCard(personId);
    scrollToCard(personId, "nearest");
  });
  list.addEventListener("dblclick", (event) => {
    const personId = personUnder(event);
    if (personId !== undefined) openEditor(personId);
  });

  const toggle = byId("btnNextSuccessionToggle");
  const detail = byId("cardNextSuccessionDetail");
  toggle.addEventListener("click", () => toggleDetail(toggle, detail));

  drawList();
  drawBanners();
  // A redraw reads the search field, so a restore empties it first. Other changes redraw only if
  // the person data is a different object, which spares the list work when nothing it shows has
  // changed.
  onDocumentChange((now, before, why) => {
    if (why === "restore") search.value = "";
    if (why === "restore" || personData(now) !== personData(before)) drawList();
  });
  onSelectionChange(markSelected);
  onInheritanceChange(() => {
    drawList();
    drawBanners();
  });
}

interface Drawn {
  /**
   * The item is what the button was last written from; the next redraw compares against it.
   */
  readonly button: HTMLButtonElement;
  readonly item: CardListItem;
}

/** By person ID, in the order of the list. */
let drawn: ReadonlyMap<string, Drawn> = new Map();
/**
 * The button that bears the mark now, so that moving the mark touches two buttons at most.
 */
let active: HTMLElement | undefined;

/** Whether the list was drawn for a search. */
let isSearching = false;

function find(): void {
  // Between two queries the same persons stay drawn and only their visibility changes. Going from
  // no query to a query, or back, can change who belongs in the list, from the candidates of a
  // stage to everybody, so that needs a redraw.
  if (isSearching === (searchText() !== "")) showFound();
  else drawList();
}

function searchText(): string {
  return byId("cardSearchInput", HTMLInputElement).value.trim();
}

/** Only what changed is touched. */
function drawList(): void {
  const list = byId("cardListWrap");
  isSearching = searchText() !== "";
  const before = drawn;
  drawn = new Map(
    cardListItems(currentDocument(), shownInheritance(), { isSearching }).map((item) => {
      const old = before.get(item.personId);
      // Handing back the old entry leaves the button unwritten. A person whose item differs gets
      // new content in the same button, which keeps its place and its mark.
      if (old !== undefined && isSame(old.item, item)) return [item.personId, old];
      const button = old?.button ?? element("button", { type: "button", class: "card-list-item" });
      write(button, item);
      return [item.personId, { button, item }];
    }),
  );
  // Departed buttons go first; left in place, they would stand between neighbours and cause
  // needless moves.
  for (const [personId, { button }] of before) if (!drawn.has(personId)) button.remove();
  let next: Element | null = null;
  // Works from the end, so the right-hand neighbour is already in place when a button is checked.
  // With 1, 2 in the page and 2, 1 wanted, button 1 moves to the end, and button 2 then already
  // has the right neighbour and stays.
  for (const { button } of [...drawn.values()].reverse()) {
    if (button.parentElement !== list || button.nextElementSibling !== next) list.insertBefore(button, next);
    next = button;
  }
  // Both read the new map, so they come after it is filled and the buttons are placed.
  markSelected();
  showFound();
}

function write(button: HTMLButtonElement, item: CardListItem): void {
  const { personId, name, kana, stage, relation, candidate, legalShare } = item;
  Object.assign(button.dataset, { name, relation, candidate, legalShare, kana });
  Object.assign(button.dataset, { ledgerId: personId, cardLedgerId: personId });
  button.title = [
    name,
    `カナ:${kana}`,
    `関係値（${stage}）:${relation}`,
    `判定候補（${stage}）:${candidate}`,
    `法定相続分（${stage}）:${legalShare}`,
  ].join(" / ");
  button.replaceChildren(
    element("strong", {}, name),
    element("span", {}, `推定続柄（${stage}）：${relation}`),
    element("span", { class: candidate === "候補" && "is-candidate-ok" }, `判定候補（${stage}）：${candidate}`),
    element("span", {}, `法定相続分（${stage}）：${legalShare}`),
  );
}

/**
 * Comparing with === is enough because every field is a string. The stage label is one of them, so
 * a new label rewrites every button.
 */
function isSame(a: CardListItem, b: CardListItem): boolean {
  return (Object.keys(a) as (keyof CardListItem)[]).every((field) => a[field] === b[field]);
}

function markSelected(): void {
  // With nothing selected, or a selected person who is not listed, there is no button, and the old
  // mark is just taken away.
  const button = drawn.get(selection().focus)?.button;
  if (button === active) return;
  active?.classList.remove("active");
  button?.classList.add("active");
  active = button;
}

/** Shows whom the search finds, or in their place why the list is empty. */
function showFound(): void {
  const query = searchText();
  const items = [...drawn.values()].map(({ item }) => item);
  const found = findListedPersons(currentDocument(), items, query);
  // An empty query finds every listed person, so this also brings back the buttons that an earlier
  // search hid.
  for (const [personId, { button }] of drawn) button.hidden = !found.has(personId);
  byId("cardListWrap").hidden = found.size === 0;
  const empty = byId("cardListEmpty");
  empty.hidden = found.size > 0;
  empty.textContent = query === "" ? emptyText() : "検索条件に一致する人物はありません。";
}

function emptyText(): string {
  const { stage } = shownInheritance();
  return stage === undefined ? "キャンバス上の人物カードがここに表示されます。" : successionHint(stage);
}

function drawBanners(): void {
  const value = shownInheritance();
  const hint = byId("cardSuccessionHint");
  const lines = successionLines(value);
  hint.hidden = lines.length === 0;
  hint.classList.toggle("bulk-complete", value.bulkStatus?.mode === "complete");
  // Stands for every mode other than complete, so also for a calculation that is paused or needs
  // checking. Without a bulk calculation neither class is set.
  hint.classList.toggle("bulk-partial", value.bulkStatus !== undefined && value.bulkStatus.mode !== "complete");
  hint.replaceChildren(...lines.map((line) => element("div", {}, line)));

  const texts = nextSuccessionTexts(value);
  const detail = byId("cardNextSuccessionDetail");
  byId("cardNextSuccessionBanner").hidden = texts === undefined;
  byId("cardNextSuccessionCount").textContent = texts?.count ?? "";
  detail.replaceChildren(...(texts?.items ?? []).map((text) => element("div", {}, text)));
  // Closed only when the banner goes, so a list that the user opened stays open while new values
  // arrive, and the next banner starts closed.
  if (texts === undefined) toggleDetail(byId("btnNextSuccessionToggle"), detail, false);
}

function personUnder(event: MouseEvent): string | undefined {
  // The target is often a name or line inside the button, so the search climbs to the button
  // itself.
  return (event.target as Element).closest<HTMLElement>(".card-list-item")?.dataset.cardLedgerId;
}
