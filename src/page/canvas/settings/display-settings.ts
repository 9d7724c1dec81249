/*
 * Builds the controls for how cards look: a font choice, a size choice and a switch for relation
 * and name on one line. Values go round in a circle: a change event puts the new value into the
 * document through changeDisplay, and the callbacks given to followDisplay put the document's
 * values back into the controls. Setting a control from script fires no change event, so the
 * circle ends there.
 */
import "./display-settings.css";
import { fontSizeCss, formatFontSize, parseFontSize, safeFontFamily } from "../../base/card-font";
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { changeDocument } from "../../document/store";
import type { DisplaySettings } from "../../document/types";
import { followDisplay, withDisplay } from "../card-style";

/** The fields for font and size of all cards. They act at once. */
export function createFontSettings(): HTMLElement {
  const family = element(
    "select",
    { id: "paperFontFamily" },
    element("option", { value: '"MS Gothic","ＭＳ ゴシック","MS PGothic","ＭＳ Ｐゴシック",sans-serif' }, "MSゴシック"),
    element("option", { value: '"MS Mincho","ＭＳ 明朝","MS PMincho","ＭＳ Ｐ明朝",serif' }, "MS明朝"),
  );
  const size = element("select", { id: "paperFontSize" });

  family.addEventListener("change", () => changeDisplay({ personCardFontFamily: safeFontFamily(family.value) }));
  size.addEventListener("change", () => changeDisplay({ personCardFontSizePt: parseFontSize(size.value) }));

  // Both sides of the comparison have gone through safeFontFamily, as the stored font did in the
  // change handler. Without a match findIndex gives -1, which selects no option.
  followDisplay(({ personCardFontFamily, personCardFontSizePt }) => {
    // A font of an older file that is neither of them leaves the field empty.
    family.selectedIndex = [...family.options].findIndex(({ value }) => safeFontFamily(value) === personCardFontFamily);
    // A stored size outside the list gets its own option: 16 is added after 14, while 10.5 is
    // dropped by the Set as a duplicate. Without the comparer the sort would go by text and put 10
    // before 9.
    const sizes = [...new Set([...FONT_SIZES, personCardFontSizePt])].sort((a, b) => a - b);
    size.replaceChildren(...sizes.map((pt) => element("option", { value: fontSizeCss(pt) }, formatFontSize(pt))));
    // Must come after the options are replaced, since a select only takes a value that one of its
    // options has.
    size.value = fontSizeCss(personCardFontSizePt);
  });

  return element("section", { class: "font-settings" }, field("フォント", family), field("フォントサイズ（pt）", size));
}

/** The switch for relation and name on one line. It acts at once. */
export function createFaceSettings(): HTMLElement {
  const toggle = element("input", { type: "checkbox", id: "inlineRelationNameToggle" });
  toggle.addEventListener("change", () => changeDisplay({ inlineRelationName: toggle.checked }));
  followDisplay(({ inlineRelationName }) => {
    toggle.checked = inlineRelationName;
  });
  return element(
    "section",
    { class: "face-settings" },
    element("h3", {}, "カード表示"),
    element("label", { class: "check" }, toggle, "被相続人以外の人物の続柄と氏名を一行で表示"),
  );
}

/**
 * Read when the size list is drawn, so createFontSettings must not run before this module has been
 * evaluated.
 */
const FONT_SIZES = [9, 10, 10.5, 11, 12, 13, 14];

function changeDisplay(changes: Partial<DisplaySettings>): void {
  changeDocument((project) => withDisplay(project, changes));
}
