/*
 * Builds the settings that hold for the whole inheritance, with the button that loads the decedent
 * from the chart. Each control sends its value through `act` to an action, and `show` fills the
 * controls from a simulation. Some depend on others: the cause decides whether the time can be
 * entered, and law and cause together decide which forms are offered. For that reason `show`
 * refreshes them together and not one by one.
 */
import { button, field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import { changeCause, changeDecedentTime, changeForm, changeLaw, changeStart, startBounds } from "../actions";
import { formatWareki, pickOf } from "../dates";
import { CAUSES, type Cause, FORMS, formsOffered, type InheritanceForm, LAWS, type SimulatorLawKey } from "../laws";
import { option } from "../options";
import { act, loadFromChart } from "../session";
import type { Simulation } from "../types";
import { createDateLists } from "./date-lists";
import { showText, showValue } from "./parts";

/** The decedent with 呼び込む, and what holds for the whole inheritance. */
export function createSettings() {
  const decedent = element("output", { id: "sim-decedent" });
  const death = element("output", { id: "sim-decedent-death" });
  const load = button("呼び込む", { id: "sim-base-calc", class: "btn primary" });
  load.addEventListener("click", () => {
    // An empty error means success, and then there is nothing left to do here. Otherwise the text
    // goes into the status, while the spread keeps the rest of the simulation as it was.
    const { error } = loadFromChart();
    if (error !== "") act((simulation) => ({ ...simulation, status: error, badge: "要確認" }));
  });

  const time = element("input", { id: "sim-decedent-time", type: "time", step: 1 });
  // Both events are taken. When the second one brings a value that is already stored, the
  // simulation is returned as it is, so the action does not run twice for one entry.
  for (const type of ["input", "change"]) {
    time.addEventListener(type, () =>
      act((simulation) =>
        time.value === simulation.settings.decedentTime ? simulation : changeDecedentTime(simulation, time.value),
      ),
    );
  }
  // The casts here and in the next two lists hold because `show` fills them with keys from the
  // tables of the same types.
  const cause = select("sim-cause", (value) => act((simulation) => changeCause(simulation, value as Cause)));
  const law = select("sim-law", (value) => act((simulation) => changeLaw(simulation, value as SimulatorLawKey)));
  const form = select("sim-form", (value) => act((simulation) => changeForm(simulation, value as InheritanceForm)));
  const start = createDateLists(
    { id: "sim-start-date-fields", "aria-label": "相続発生年月日" },
    (part, value) => act((simulation) => changeStart(simulation, part, value)),
    { idPrefix: "sim-start", isRequired: true },
  );
  // Carries the whole start date as one text beside the four lists. It is only written, in `show`;
  // no change of it is listened for.
  const startDate = element("input", { id: "sim-start-date", type: "hidden" });
  start.group.append(startDate);

  return {
    box: element(
      "div",
      { class: "sim-settings" },
      field("被相続人", element("div", { class: "sim-decedent" }, decedent, load)),
      field("死亡年月日", death),
      field("死亡時刻", time),
      field("相続原因", cause),
      field("相続発生年月日", start.group),
      field("適用法令", law),
      field("相続の形態", form),
    ),
    show(simulation: Simulation) {
      const { settings, today } = simulation;
      // Before anything is loaded there is no decedent, and name and date are shown empty.
      showText(decedent, simulation.decedent?.name ?? "");
      showText(death, formatWareki(simulation.decedent?.death ?? ""));
      showValue(time, settings.decedentTime);
      // A time of death counts only if the inheritance began by death. The value stays in the
      // field while it is locked.
      time.disabled = settings.cause !== "death";
      showOptions(cause, CAUSE_OPTIONS, settings.cause);
      showOptions(law, LAW_OPTIONS, settings.law);
      // The offer is worked out anew each time because it changes with law and cause, unlike the
      // two constant lists above.
      const forms = formsOffered(settings.law, settings.cause);
      showOptions(
        form,
        forms.map((key) => option(key, FORMS[key])),
        settings.form,
      );
      // The setting is stored as one date, while the lists need its parts; `pickOf` turns the one
      // into the other.
      start.show(startBounds(today), pickOf(settings.start));
      startDate.value = settings.start;
    },
  };
}

/**
 * Made once when the module loads, as the causes and laws do not depend on the simulation.
 */
const CAUSE_OPTIONS = Object.entries(CAUSES).map(([key, label]) => option(key, label));
const LAW_OPTIONS = Object.entries(LAWS).map(([key, { label }]) => option(key, label));

function select(id: string, choose: (value: string) => void): HTMLSelectElement {
  const list = element("select", { id });
  list.addEventListener("change", () => choose(list.value));
  return list;
}
