/*
 * Runs random sequences of editing commands on a made-up family chart and checks after each
 * command that masks still hide what they hid and hide nothing that was free. openMasked builds
 * the chart from seeded random numbers, look takes a snapshot of the texts and the masks on them,
 * and faults compares the snapshots from before and after a command. They all work on the page's
 * one current document, so a look has to come before the command and another after its dialogs are
 * closed. A project object that was seen before must give an equal snapshot again.
 */
import { beforeAll, expect, test } from "vitest";
import { moveCardText } from "../../annotations/card-tools";
import { toggleAllSelected } from "../../annotations/select-all";
import { closeAllDialogs } from "../../base/dialogs";
import { byId, textsIn } from "../../base/elements";
import { type Box, isTouching, type Point } from "../../base/paper-geometry";
import { pointsBox } from "../../base/polygon";
import { personIdOf, placeOf, updateCards } from "../../document/cards";
import { clearSelection, selectCard } from "../../document/selection";
import { changeDocument, clearUndo, currentDocument, performUndo } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import { pointsOf } from "../../document/values";
import type { BasicFields } from "../../editor/fields";
import { changeDraft, openEditor, saveEditor } from "../../editor/session";
import { autoLayoutFamilyTree } from "../../layout/arrange";
import { randomNumbers } from "../../layout/testing/made-up-family";
import { relationshipLines } from "../../lines/chart-lines";
import { withoutRelation } from "../../lines/deletion/end-relation";
import { relationOfLine } from "../../lines/deletion/relation-of-line";
import { openFamily } from "../../lines/testing/lines";
import { withPrintedDates } from "../../persons/printed-dates";
import { relationsOf } from "../../persons/relations";
import { startPage } from "../../testing/start-page";
import { cardElement, cardSize } from "../card-elements";
import { deletePersonCardsFromCanvas } from "../delete-cards";
import { textsOn } from "../face-texts";
import { ALL_POINTS, coveredPoints, coveredTexts } from "./covered-text";

beforeAll(startPage);

const HOME = "上田市国分123番地";
const FAR = "東京都世田谷区桜新町二丁目三十四番五十六号";

/** A family with all that cards can say, and masks on a whole card and on a name or an address of others. */
function openMasked(random: () => number): void {
  const marriage = { marriageDate: "昭和40年5月6日", marriageDateEnabled: true };
  const children = ["一郎", "春子", "三郎"];
  // The same address stands in several fields, so the letters alone do not tell one text from
  // another.
  const homes = { lastAddress: HOME, regAddress: HOME, honseki: HOME };
  openFamily(
    {
      太郎: { sex: "男", decedent: true, death: "令和2年2月2日", spouse: ["花子", marriage], children, data: homes },
      花子: { sex: "女", children, data: { address: HOME, honseki: HOME, memo: "要確認", memoShow: "1" } },
      一郎: { sex: "男", birth: "昭和41年7月8日", spouse: ["夏子", marriage], data: { address: FAR } },
      春子: { sex: "女", data: { honseki: FAR, memo: "遠方", memoShow: "1", memoMoveUp: "1" } },
    },
    { 太郎: [120, 40], 花子: [460, 40], 一郎: [20, 440], 春子: [340, 440], 三郎: [660, 440], 夏子: [20, 840] },
    { paper: { ...currentDocument().paper, cols: 2, rows: 2 } },
  );
  changeDocument((project) => updateCards(project, project.cards.map(withPrintedDates)));
  const project = currentDocument();
  // Of the six people placed above, the first after shuffling is covered as a whole, the next two
  // get no mask of their own, and the other three get one on a single text.
  const [whole, ...others] = project.cards.toSorted(() => random() - 0.5);
  const boxes = others.slice(2).map((card) => {
    const texts = textsOn(card, project).filter(({ kind }) => ["name", "住所", "本籍"].includes(kind));
    // The random index needs at least one text of these kinds on the card; from an empty list it
    // would give undefined.
    return pointsBox(texts[Math.floor(random() * texts.length)]!.characters.flatMap(cornersOf));
  });
  const items = [{ ...placeOf(whole!), ...cardSize(personIdOf(whole!)) }, ...boxes].map((box, index) => ({
    id: `ann-${index + 1}`,
    type: "mask",
    points: cornersOf(box),
  }));
  changeDocument((now) => ({ ...now, annotations: { items, nextId: items.length + 1 } }));
  // Otherwise 元に戻す could step back to a project without these masks.
  clearUndo();
}

/** In whole px, from the top left clockwise. */
function cornersOf({ left, top, width, height }: Box): readonly Point[] {
  // Rounding outwards keeps the outline from cutting into what it has to cover: left 10.4 and
  // width 20.2 give 10 and 31.
  const [x1, y1, x2, y2] = [Math.floor(left), Math.floor(top), Math.ceil(left + width), Math.ceil(top + height)];
  return [
    { x: x1, y: y1 },
    { x: x2, y: y1 },
    { x: x2, y: y2 },
    { x: x1, y: y2 },
  ];
}

/** A text of a card, and the masks that lie on it. */
interface Seen {
  /**
   * Person and kind without the wording, so that a text that was edited is still found in an
   * earlier look.
   */
  readonly key: string;
  readonly personId: string;
  /** Whether no other card lies on this one: what hides one hides the other too. */
  readonly isAlone: boolean;
  readonly isHidden: boolean;
  /**
   * A mask is listed as soon as it covers one point of a seen character, so it can stand here
   * although the text is not hidden.
   */
  readonly masks: readonly unknown[];
}

interface Look {
  readonly masks: readonly unknown[];
  readonly texts: readonly Seen[];
}

/**
 * Judges each text by the places that textsOn gives, then has the characters measured in the page
 * confirm what it found hidden. The cards have to be drawn by then, as an element is needed for
 * each of them.
 */
function look(): Look {
  const project = currentDocument();
  const masks = project.annotations!.items.map(({ id, points }) => ({ id, points: pointsOf(points) }));
  const outlines = masks.map(({ points }) => points);
  const boxes = project.cards.map((card) => ({ ...placeOf(card), ...cardSize(personIdOf(card)) }));
  const texts = project.cards.flatMap((card, index) => {
    const personId = personIdOf(card);
    const box = boxes[index]!;
    const drawn = cardElement(personId)!;
    const covered = coveredTexts(drawn, box, outlines);
    const missing = textsIn(drawn).flatMap(({ data }, text) =>
      covered[text]!.map(({ from, to }) => data.slice(from, to)),
    );
    // Boxes are compared by identity to leave out the card's own one; another card at the same
    // place is a different object and is still tested.
    const isAlone = boxes.every((other) => other === box || !isTouching(other, box));
    return textsOn(card, project).map(({ kind, characters }) => {
      const seen = characters.filter(({ width }) => width > 0);
      const pointsUnder = (mask: readonly Point[]) => seen.map((character) => coveredPoints(mask, character));
      // ALL_POINTS is 9, so at least 5 points of each seen character must lie under one and the
      // same mask, while hides needs just one point. Where no character is seen, the condition
      // holds and the text counts as hidden.
      const isHidden = seen.every((character) =>
        outlines.some((mask) => coveredPoints(mask, character) > ALL_POINTS / 2),
      );
      // The search goes over the whole card, so it does not matter in how many nodes a text is
      // drawn.
      if (isHidden) expect(missing.join("")).toContain(characters.map(({ text }) => text).join(""));
      const touching = masks.filter(({ points }) => pointsUnder(points).some((count) => count > 0));
      return { key: `${personId} ${kind}`, personId, isAlone, isHidden, masks: touching.map(({ id }) => id) };
    });
  });
  return { masks: masks.map(({ id }) => id), texts };
}

/**
 * What came out from under masks, and what was lost under a mask that still has something to hide on the same card. On cards that
 * lie on each other, only what was masked at the `start` has to stay hidden when they part.
 */
function faults(before: Look, now: Look, start: Look): readonly string[] {
  const masked = new Set(start.texts.filter(({ isHidden }) => isHidden).map(({ key }) => key));
  const left = new Set(now.texts.map(({ key }) => key));
  // A new mask always counts as in use. An old one does only if it lay on a text of this person
  // that is still there; once those are gone, what it covers is not held against it.
  const isInUse = (mask: unknown, personId: string) =>
    !before.masks.includes(mask) ||
    before.texts.some((text) => text.personId === personId && left.has(text.key) && text.masks.includes(mask));
  // A text that the earlier look does not have is not judged: `old` is undefined then, and neither
  // condition holds.
  return now.texts.flatMap(({ key, personId, isAlone, isHidden, masks }) => {
    const old = before.texts.find((text) => text.key === key);
    if (old?.isHidden && (old.isAlone || masked.has(key))) return isHidden ? [] : `${key} came out`;
    // The card has to be alone both before and now, since on overlapping cards a mask for one also
    // lies on the other.
    const wasFree = old?.isAlone && old.masks.length === 0;
    return wasFree && isAlone && masks.some((mask) => isInUse(mask, personId)) ? `${key} is lost` : [];
  });
}

/** Moves all cards and masks with the pointer. */
async function dragAll(personId: string, dx: number, dy: number): Promise<void> {
  // The toggle has to start from an empty selection, whatever the last command left selected.
  clearSelection();
  toggleAllSelected();
  // The card's element is looked up for each event, so one that was drawn anew in between still
  // receives the next event.
  const send = (type: string, x: number, y: number, buttons: number) => {
    const event = { bubbles: true, cancelable: true, pointerId: 1, buttons, clientX: 600 + x, clientY: 400 + y };
    cardElement(personId)!.dispatchEvent(new PointerEvent(type, event));
  };
  send("pointerdown", 0, 0, 1);
  send("pointermove", dx, dy, 1);
  send("pointerup", dx, dy, 0);
  clearSelection();
}

function enter(id: string, value: string): void {
  const field = document.getElementById(id) as HTMLInputElement;
  // Setting a value from code fires no event, so the two that typing would cause are sent by hand.
  field.value = value;
  for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
}

test("whatever commands follow each other, masks hide what they hid and nothing else", async () => {
  for (let seed = 1; seed <= 5; seed += 1) {
    // The chart, the masks and the commands all draw from this one sequence, so one more or one
    // fewer call changes everything that follows it.
    const random = randomNumbers(seed);
    const one = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
    const person = () => personIdOf(one(currentDocument().cards));
    const edit = (fields: Partial<BasicFields>) => {
      openEditor(person());
      changeDraft((draft) => ({ ...draft, fields: { ...draft.fields, ...fields } }));
      saveEditor();
    };
    const commands: Readonly<Record<string, () => unknown>> = {
      name: () => edit({ name: one(["山田四郎", "山田太郎左衛門尉忠興", "林"]) }),
      address: () => edit({ lastAddress: one([HOME, FAR, "松本市1番地", ""]) }),
      honseki: () => edit({ honseki: one([HOME, FAR, ""]), honsekiBreakAt: one(["", "4"]) }),
      "not shown": () => edit({ hideLastAddress: one(["1", ""]), hideHonseki: one(["1", ""]) }),
      dates: () => edit({ birth: one(["昭和50年1月1日", ""]), death: one(["令和5年6月1日", ""]) }),
      memo: () => edit({ memo: one(["要確認", "一\n二", ""]), memoShow: "1", memoMoveUp: one(["0", "1", "5"]) }),
      // At three cards the command does nothing, so person() still finds somebody to pick.
      削除: () => currentDocument().cards.length > 3 && deletePersonCardsFromCanvas([person()], { skipConfirm: true }),
      線削除: () => {
        // Where the chart has no line left, `one` gives undefined, hence the optional access.
        const relation = relationOfLine(relationsOf(currentDocument()), one(relationshipLines())?.key ?? "");
        if (relation !== undefined) changeDocument((project) => withoutRelation(project, relation));
      },
      文字下: () => {
        selectCard(person());
        // Seven separate changes of 2 make 14, and the masks have to keep up with each of them.
        for (let press = 0; press < 7; press += 1) moveCardText(0, 2);
      },
      文字サイズ: () => enter("paperFontSize", one(["9pt", "10.5pt", "12pt", "14pt"])),
      一行で表示: () => byId("inlineRelationNameToggle").click(),
      余白: () => {
        byId("openPaperSettings").click();
        enter("marginLeftMm", one(["0", "20"]));
        byId("applyPaperSettings").click();
      },
      カード幅: () => {
        selectCard(one(["", person()]));
        byId("openCardWidthModal").click();
        enter("personCardWidthRange", one(["180", "210", "300"]));
      },
      整列: autoLayoutFamilyTree,
      // Each shift lies between -300 and 300, so from 600, 400 the pointer stays between 300 and
      // 900 across and between 100 and 700 down.
      全選択: () => dragAll(person(), Math.round(600 * random()) - 300, Math.round(600 * random()) - 300),
      元に戻す: performUndo,
    };
    openMasked(random);
    const start = look();
    // The key is the project object itself, not its content. A command that changes nothing keeps
    // the object, and undo can bring an earlier one back.
    const looks = new Map<ProjectDocument, Look>();
    // The seed stands first, so the message of a failed check says which run it was and which
    // commands led there.
    const log: string[] = [`${seed}`];
    for (let step = 0; step < 25; step += 1) {
      const before = look();
      looks.set(currentDocument(), before);
      const name = one(Object.keys(commands));
      log.push(name);
      await commands[name]!();
      closeAllDialogs();
      const now = look();
      // A project that comes back has the masks that it had.
      const known = looks.get(currentDocument());
      // A known project has to match its old look in full, with the ids of its masks; a new one is
      // only searched for faults.
      if (known !== undefined) expect(now).toEqual(known);
      else expect(faults(before, now, start), log.join(", ")).toEqual([]);
    }
  }
});
