import { startDrag } from "../base/drag";
import { byId } from "../base/elements";
import { clamp } from "../base/numbers";
import { findCard, placeOf, updateCards } from "../document/cards";
import { changeDocument, currentDocument } from "../document/store";
import { cardSize, showPulledSize } from "./card-elements";
import { ownWidth, PERSON_CARD_WIDTH_MAX, PERSON_CARD_WIDTH_MIN } from "./card-size";
import { personUnder } from "./press";
import { canvasPoint } from "./surface";

/** The side of the grip in canvas px, as the style sheet draws it. */
const GRIP = 14;

/** Lets the lower right corner of a card be pulled. The project keeps the width; the height is for the moment. */
export function installCardGrips(): void {
  // Ahead of the card, which the press selects as well but cannot drag: only one drag runs at a time.
  byId("mainCanvas").addEventListener(
    "pointerdown",
    (press) => {
      const personId = personUnder(press);
      if (press.button === 0 && personId !== undefined && isOnGrip(press, personId)) pullCard(press, personId);
    },
    true,
  );
}

function isOnGrip({ clientX, clientY }: PointerEvent, personId: string): boolean {
  const { x, y } = canvasPoint(clientX, clientY);
  const { left, top } = placeOf(findCard(currentDocument(), personId)!);
  const { width, height } = cardSize(personId);
  const fromCorner = [left + width - x, top + height - y];
  return fromCorner.every((distance) => distance >= 0 && distance <= GRIP);
}

function pullCard(press: PointerEvent, personId: string): void {
  const { zoomScale } = currentDocument().display;
  const size = cardSize(personId);
  const widthBefore = findCard(currentDocument(), personId)!.style.width;
  // A card that was made smaller with the whole chart may stay narrower than others.
  const narrowest = Math.min(PERSON_CARD_WIDTH_MIN, size.width);
  let [width, height] = [widthBefore, 0];

  startDrag(press, {
    kind: "card size",
    move({ dx, dy }) {
      const wanted = Math.round(size.width + dx / zoomScale);
      width = wanted === size.width ? widthBefore : `${clamp(wanted, narrowest, PERSON_CARD_WIDTH_MAX)}px`;
      height = size.height + dy / zoomScale;
      showPulledSize(personId, width, height);
    },
    end(moved) {
      if (!moved) return;
      if (width !== widthBefore) {
        // What follows the change asks how large the card was before.
        showPulledSize(personId, widthBefore, 0);
        changeDocument((project) => updateCards(project, [{ personId, ...ownWidth(width) }]));
      }
      showPulledSize(personId, width, height);
    },
    cancel() {
      showPulledSize(personId, widthBefore, 0);
    },
  });
}
