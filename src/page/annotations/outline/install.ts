/*
 * Ties two outline tools to the canvas mode: a closed mask outline is stored as a new object, a
 * closed range outline changes the selection. Both draw into one shared list of points, which a
 * change of mode empties.
 */
import { setCanvasMode } from "../../canvas/surface";
import { onDocumentChange } from "../../document/store";
import { createItem } from "../create";
import { selectRange } from "./range";
import { installOutlineTool } from "./tool";

/** 範囲移動 and マスキング. Another project, or another state of this one, ends either. */
export function installOutlines(): void {
  installOutlineTool({ mode: "mask", hint: MASK_HINT, done: (points) => createItem({ type: "mask", points }) });
  installOutlineTool({ mode: "range", hint: RANGE_HINT, done: selectRange });
  onDocumentChange((_now, _before, why) => {
    // The empty mode drops the points drawn so far without handing them to done; a plain edit
    // leaves the drawing going.
    if (why !== "edit") setCanvasMode("");
  });
}

const RANGE_HINT = [
  "範囲移動中です。キャンバスをクリックして点を追加してください。",
  "既存の点にカーソルを合わせると赤くなります。赤い点はドラッグで移動できます。",
  "点の上で右クリックするとYES/NOが開き、YESで範囲指定を結んで確定します。ESCで解除できます。",
].join("");

const MASK_HINT = [
  "マスキング中です。キャンバスをクリックして黄色の点を追加し、マスキングの形状を作成します。",
  "点にカーソルを合わせると赤くなり、赤い点はドラッグで移動できます。",
  "赤い点の上で右クリックするとYES/NOが表示され、YESを押すと形状を確定します。",
  "ESCキーで解除できます。",
  "作成後のマスキングは、選択して移動できます。削除する場合は、マスキングを選択し、補助パレットの削除ボタンを押してください。",
].join("\n");
