import { createOperationTimes } from "../base/operation-times";
import { currentDocument } from "./store";

export const operationTimes = createOperationTimes({
  kinds: {
    "relationship-lines": { label: "関係線1回描画", threshold: 500, kept: 20 },
    "card-drag": { label: "カード移動", threshold: 500 },
    "editor-open": { label: "人物編集パネル表示", threshold: 2000 },
    "person-save": { label: "人物情報保存", threshold: 3000 },
    "auto-layout": { label: "自動整列本体", threshold: 15000 },
    "collect-state": { label: "保存データ収集", threshold: 5000 },
    "encrypt-state": { label: "暗号化データ生成", threshold: 10000 },
    "parse-loaded-state": { label: "読込データ解析・復号", threshold: 10000 },
    "restore-state": { label: "カード・画面復元", threshold: 12000 },
  },
  kept: 100,
  personCount: () => currentDocument().cards.length,
  around(type) {
    const before = drawing.count();
    const release = WITH_ONE_DRAWING.has(type) ? drawing.hold() : undefined;
    return () => {
      release?.(`${type}-end`);
      return { renderCount: drawing.count() - before };
    };
  },
});

/** Does one of the program's main operations and records how long it took; with a promise, until that is settled. */
export const { timed } = operationTimes;

/** What is drawn after every change, and can wait for the end of an operation. */
export interface HoldableDrawing {
  /** Holds it back until the function is called that comes back. */
  readonly hold: () => (reason: string) => void;
  /** How often it was drawn. */
  readonly count: () => number;
}

/** From now on some operations hold this drawing back. */
export function drawOnceAnOperation(held: HoldableDrawing): void {
  drawing = held;
}

let drawing: HoldableDrawing = { hold: () => () => {}, count: () => 0 };

/** During these the lines wait. They are drawn once at the end, which belongs to the time measured. */
const WITH_ONE_DRAWING = new Set<string>(["person-save", "auto-layout", "restore-state"]);
