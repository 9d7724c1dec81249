import type { BulkInheritanceDisplayStatus } from "../canvas/inheritance-value";
import { MAX_SUCCESSION_ORDER } from "../heirs/stage";

/** What the window 数次相続 情報 says when the chain was followed as far as it goes now. */
export function chainHint(
  status: BulkInheritanceDisplayStatus,
  { root, paused, open }: { readonly root?: string; readonly paused?: string; readonly open?: string },
): string {
  const { mode, maxOrder, stepCount, pendingCount, pausedStepOrder } = status;
  switch (mode) {
    case "supplement25-paused":
      return `${pausedStepOrder}次相続の${paused}について、民法附則第25条第2項の適用確認で計算を一時停止しました。それ以前の段階は計算済みです。再開する場合は「続きから計算」を押してください。`;
    case "partial":
      return `一括相続計算を${maxOrder}次まで実行しました。${root}を起点に、現在まで${stepCount}件を計算しています。次に計算する数次相続が${pendingCount}件残っています。続ける場合は「続きから計算」を押してください。`;
    case "safety":
      return open === undefined
        ? `安全上限の${MAX_SUCCESSION_ORDER}次まで計算しました。入力関係に循環や異常がないか確認してください。完了扱いにはしていません。`
        : `${open}の相続に確認が必要な点があるため、相続人と相続分が確定していません。管理台帳の様式2でこの相続を表示し、確認事項をご確認ください。完了扱いにはしていません。`;
    case "complete":
      return `一括相続計算が完了しました。${root}を起点に、${stepCount}件の数次相続を${maxOrder}次まで計算しました。様式2は1次相続（起点）の判定を表示しています。管理台帳の様式3で各段階を確認できます。`;
  }
}

/** What the overlay says while one stage is worked out. */
export function stageProgress(count: number, name: string): readonly [text: string, percent: number, sub: string] {
  return [
    `${count}件目　${name}の相続を計算しています…`,
    Math.min(80, 25 + 8 * count),
    "数次相続を順番にたどっています。",
  ];
}

/** The same before 附則25条2項 is asked about. */
export function questionProgress(count: number, name: string): readonly [text: string, percent: number, sub: string] {
  return [`${name}の適用法を確認しています…`, Math.min(80, 25 + 8 * count), "確認後、この段階から計算を続けます。"];
}
