/*
 * Builds the inputs for a person's name, sex, relation, dates and addresses. Both functions create
 * their elements once and return them with a `show`, to be called again with the current draft.
 * Most inputs are handed to `controls`; `show` takes care of what depends on other fields, such as
 * ages, labels and the locked relation.
 */
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { ageTexts } from "../../base/era-dates";
import type { Draft } from "../draft";
import { typeDisplayRelation } from "../session";
import type { FieldControls } from "./field-controls";
import { showText } from "./show-fields";
import { createSplitAddress } from "./split-address";

/** Name, sex, 続柄 and the two dates. `deathMarks` stand in the head of 死亡年月日. */
export function createPersonFields(controls: FieldControls, deathMarks: readonly HTMLElement[]) {
  const text = (id: string) => element("input", { type: "text", id, autocomplete: "off" });
  const name = controls.text("name", text("nameInput"));
  const kana = controls.text("kana", text("kanaInput"));
  const sexes = ["男", "女", "不明"].map((sex) => element("option", { value: sex }, sex));
  const sex = controls.text("sex", element("select", { id: "sexSelect" }, ...sexes));
  // Made without `controls`, because what it shows is not always its own field: for the decedent a
  // fixed text stands here.
  const relation = text("relationInput");
  relation.addEventListener("input", () => typeDisplayRelation(relation.value));
  const summary = element("output", { id: "relationSummaryBox" });

  const currentAge = element("div", { id: "currentAgeDisplay", class: "hint" });
  const ageAtDeath = element("div", { id: "enjoyAgeDisplay", class: "hint" });
  const birth = field("生年月日", controls.date("birth", "birthDateRow"));
  const death = field("死亡年月日", controls.date("death", "deathDateRow"), ...deathMarks);
  birth.append(currentAge);
  death.append(ageAtDeath);

  const summaryField = field("関係サマリー", summary);
  summaryField.classList.add("wide");
  return {
    name,
    sex,
    elements: [
      field("氏名", name),
      field("カナ", kana),
      field("性別", sex),
      field("続柄表記", relation),
      summaryField,
      birth,
      death,
    ],
    show({ fields }: Draft, relationSummary: string): void {
      const isDecedent = fields.isDecedent === "1";
      showText(relation, isDecedent ? "被相続人" : fields.displayRelation);
      // Locked, so that the fixed text cannot be typed over and end up as the relation.
      // `displayRelation` itself stays as it was and shows again once the mark is gone.
      relation.disabled = isDecedent;
      // An output is a live region, so writing the same text again could make a screen reader
      // repeat it.
      if (summary.value !== relationSummary) summary.value = relationSummary;
      // Today is read at each call, so the current age is that of the last `show`.
      const ages = ageTexts(fields.birth, fields.death, new Date());
      currentAge.textContent = ages.currentAge;
      ageAtDeath.textContent = ages.ageAtDeath;
    },
  };
}

/** 本籍, 住所 and 登記簿上の住所. */
export function createAddressFields(controls: FieldControls) {
  const honseki = createSplitAddress(controls, "honseki", "hideHonseki");
  const address = createSplitAddress(controls, "lastAddress", "hideLastAddress");
  const registered = createSplitAddress(controls, "regAddress", "hideRegAddress");
  const all = [honseki, address, registered];
  // Set once, since this label does not depend on the decedent; the other two get theirs in
  // `show`, such as 最後の住所 instead of 住所.
  registered.label.textContent = "登記簿上の住所";
  return {
    elements: all.map(({ element }) => element),
    show({ fields }: Draft, isAnotherPerson: boolean): void {
      const last = fields.isDecedent === "1" ? "最後の" : "";
      honseki.label.textContent = `${last}本籍`;
      address.label.textContent = `${last}住所`;
      // Refilled only for another person, so that a `show` during typing leaves the address inputs
      // alone.
      if (isAnotherPerson) for (const { fill } of all) fill(fields);
    },
  };
}
