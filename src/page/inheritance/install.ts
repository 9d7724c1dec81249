import { command } from "../base/commands";
import { byId } from "../base/elements";
import { painted } from "../base/painted";
import { showInheritance } from "../canvas/inheritance-value";
import { personData } from "../document/cards";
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

  let shownInputs = "";
  const show = () => {
    const document = currentDocument();
    shownInputs = inheritanceInputs(document);
    showInheritance(inheritanceValue(document, shownCalculation()));
  };
  onCalculationChange((calculation) => {
    for (const button of buttons) {
      button.classList.toggle("primary", calculation !== undefined);
      button.ariaPressed = String(calculation !== undefined);
    }
    syncActionButtons();
    show();
  });

  let isWaiting = false;
  onDocumentChange(async (now, before, why) => {
    if (why === "restore") setCalculation(undefined);
    if (shownCalculation() === undefined || personData(now) === personData(before) || isWaiting) return;
    // The change itself is drawn first, and several in a row are followed once.
    isWaiting = true;
    await painted();
    isWaiting = false;
    const calculation = shownCalculation();
    if (calculation === undefined || inheritanceInputs(currentDocument()) === shownInputs) return;
    const next = withPersons(currentDocument(), calculation);
    if (next === calculation) show();
    else setCalculation(next);
  });
}

/** What is left of a calculation after a change of the persons. */
function withPersons(document: ProjectDocument, calculation: Calculation): Calculation | undefined {
  const relations = relationsOf(document);
  const [root] = calculation.trail;
  if (root === undefined || relations.decedent?.id !== root.ledgerId) return undefined;
  const { bulk, shown, ...rest } = calculation;
  const isGone = relations.person(shown.ledgerId) === undefined;
  if (bulk === undefined && !isGone) return calculation;
  return { ...rest, shown: isGone ? root : shown };
}
