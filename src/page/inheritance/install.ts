/*
 * Connects the two buttons with calculating and resetting, and draws the result again when the
 * calculation or the persons change. A new calculation is drawn at once; one that was only adapted
 * to changed persons waits for the next paint. The listeners share two flags for this, one for a
 * drawing that is due and one for a calculation that follows the persons.
 */
import { command } from "../base/commands";
import { byId } from "../base/elements";
import { painted } from "../base/painted";
import { showInheritance } from "../canvas/inheritance-value";
import { currentDocument, onDocumentChange } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import { syncActionButtons } from "./action";
import { calculateInheritance } from "./calculate";
import { type Calculation, onCalculationChange, setCalculation, shownCalculation } from "./calculation";
import { inheritanceInputs } from "./inputs";
import { resetCalculation } from "./reset";
import { inheritanceValue } from "./shown-value";

/** 相続計算 and 計算解除. Cards and person list follow the calculation and the persons. */
export function installInheritance(): void {
  const buttons = [byId("btnQuickInheritance"), byId("btnQuickInheritanceClear")];
  command("btnQuickInheritance", () => calculateInheritance());
  command("btnQuickInheritanceClear", () => resetCalculation());
  // What was typed before stays in its field.
  for (const button of buttons) button.addEventListener("mousedown", (event) => event.preventDefault());

  const show = () => showInheritance(inheritanceValue(currentDocument(), shownCalculation()));
  // A change of persons is drawn first, and several in a row are followed once.
  let isDue = false;
  const showLater = async () => {
    if (isDue) return;
    isDue = true;
    await painted();
    isDue = false;
    // isDue is cleared before this, so a change that comes during the drawing is followed by
    // another one.
    show();
  };
  const markButtons = (hasResult: boolean) => {
    for (const button of buttons) {
      button.classList.toggle("primary", hasResult);
      button.ariaPressed = String(hasResult);
    }
  };
  markButtons(false);

  let isFollowingPersons = false;
  onCalculationChange((calculation) => {
    markButtons(calculation !== undefined);
    syncActionButtons();
    // A calculation that ends is drawn at once even while persons are followed.
    if (!isFollowingPersons || calculation === undefined) show();
  });

  onDocumentChange((now, before, why) => {
    const calculation = shownCalculation();
    if (why === "restore") setCalculation(undefined);
    else if (calculation !== undefined && inheritanceInputs(now) !== inheritanceInputs(before)) {
      // The flag holds only during setCalculation, so the listener above has to run within that
      // call; otherwise it would draw before the changed persons are painted.
      isFollowingPersons = true;
      setCalculation(withPersons(now, calculation));
      isFollowingPersons = false;
      void showLater();
    }
  });
}

/** What is left of a calculation after a change of the persons. */
function withPersons(document: ProjectDocument, calculation: Calculation): Calculation | undefined {
  const relations = relationsOf(document);
  const [root] = calculation.stages;
  // All parts are counted from the first decedent, so with another one nothing of the calculation
  // holds.
  if (root === undefined || relations.decedent?.id !== root.ledgerId) return undefined;
  const { bulk, shown, ...rest } = calculation;
  const isGone = relations.person(shown.ledgerId) === undefined;
  // Without bulk and with the shown person still there, the same object goes back. Otherwise bulk
  // is dropped, and the first stage replaces one whose person is gone.
  if (bulk === undefined && !isGone) return calculation;
  return { ...rest, shown: isGone ? root : shown };
}
