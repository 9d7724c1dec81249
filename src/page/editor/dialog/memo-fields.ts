/*
 * Builds the memo part of the editor and shows the draft in it. Input goes out through `controls`
 * and `changeFields`; the draft comes back through `show`, which works out the memo's place among
 * the card's lines. That place is kept in a hidden input, which the two move buttons read, so
 * `show` must have run before a click can count from the right place.
 */
import { button, field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import type { CardData } from "../../document/types";
import { linesBesideMemo, normalizeMemoMoveUp } from "../../persons/card-face";
import type { Draft } from "../draft";
import { changeFields, type FieldControls } from "./field-controls";

/** The memo, whether and where the card shows it, 戸籍取得済, and the way to the person's register requests. */
export function createMemoFields(controls: FieldControls) {
  const memo = controls.text("memo", element("textarea", { id: "memoInput", rows: 3, placeholder: "自由記載" }));
  // The returned fields change together with the tick. Ticking either box empties the other's
  // field, so ticking never leaves both set; taking a tick away touches nothing else.
  const show = controls.flag("memoShow", "memoShowInput", (isTicked) => (isTicked ? { memoSoleShow: "" } : {}));
  const showAlone = controls.flag("memoSoleShow", "memoSoleShowInput", (isTicked) =>
    isTicked ? { memoShow: "" } : {},
  );

  const up = button("△ 上へ", { id: "memoMoveUpBtn", class: "small-btn" });
  const down = button("▽ 下へ", { id: "memoMoveDownBtn", class: "small-btn" });
  const place = element("input", { type: "hidden", id: "memoMoveUpInput", value: "0" });
  const status = element("span", { id: "memoPositionStatus", class: "hint" });
  // Counts from the place on show, not from the stored one. With 5 stored and 3 as the highest,
  // the input holds 3, and ▽ stores "2".
  const move = (by: number) => changeFields({ memoMoveUp: String(Number(place.value) + by) });
  up.addEventListener("click", () => move(1));
  down.addEventListener("click", () => move(-1));

  const obtained = controls.flag("kosekiObtained", "kosekiObtainedInput");
  const requests = button("📋 必要戸籍請求整理表", {
    id: "btnOpenKreqFromEditor",
    class: "small-btn",
    title: "この人物の必要戸籍請求整理表を開く（未作成の場合は#1のみ作成）",
    disabled: true,
  });
  const check = (box: HTMLInputElement, label: string) => element("label", { class: "check" }, box, label);
  const memoField = field("メモ", memo, check(show, "メモ表示"), check(showAlone, "メモ代表示"));
  memoField.append(
    element("div", { class: "memo-place" }, element("span", {}, "表示時の移動："), up, down, status, place),
  );
  memoField.classList.add("wide");
  return {
    elements: [memoField, element("div", { class: "koseki-obtained wide" }, check(obtained, "戸籍取得済"), requests)],
    /** `face` is the data of the card as 保存 would write it: the memo moves among its lines. */
    show({ fields }: Draft, face: CardData): void {
      // The memo can pass at most as many lines as stand beside it, so a stored number that is too
      // high is cut down here for display without changing the draft.
      const highest = normalizeMemoMoveUp(String(linesBesideMemo(face, false).length));
      const movedUp = Math.min(normalizeMemoMoveUp(fields.memoMoveUp), highest);
      place.value = String(movedUp);
      up.disabled = movedUp >= highest;
      down.disabled = movedUp === 0;
      status.textContent = `現在位置：${placeName(movedUp, highest)}`;
    },
  };
}

function placeName(movedUp: number, highest: number): string {
  // Tested first because both ends meet at 0 when no line stands beside the memo; both buttons are
  // disabled then.
  if (movedUp === 0) return "最下部";
  return movedUp === highest ? "最上部" : `最下部から上へ${movedUp}段`;
}
