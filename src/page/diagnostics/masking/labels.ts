/**
 * What stands on the program's own buttons and tabs. Others bear the names of persons, cases and groups, so a text that is
 * not in this list is masked like any other.
 */
const LABELS = [
  // The main window.
  "↩ 元に戻す、新規、読込、追加読込、保存、復元、変更、整列、カード幅、設定、戸籍情報、Word出力、PDF出力、台帳管理",
  "人物カード追加、相続計算、計算解除、（内訳を表示）、（内訳を隠す）、ここで終了、続きから計算",
  // The palette.
  "↔、−、+、タイトル設定、文字追加、奥書き、付箋紙、マスキング、二重線、単線、点線、波線、表示/非表示、複製、削除、線削除、画像化、撮影",
  "↑文字上、↓文字下、← 文字左、→ 文字右、文字位置リセット、全選択、軽量、範囲移動、📌 ピン止め、📌 ピン解除、外字、外字を表示",
  // Any window.
  "閉じる、✕、OK、キャンセル、はい、いいえ、YES、NO、確定、取消、戻る、中止、選択、解除、追加、検索、開く、表示、非表示、リセット、適用",
  "← 前、次 →、▲、▼、▽、CSV出力、Excel出力、再読込、補足",
  // A person.
  "親追加、子追加、配偶者追加、× 削除、△ 上へ、▽ 下へ、📋 必要戸籍請求整理表、入力復旧、日付を消す",
  "🔗 選択中の相手と日付共有ON、🔓 選択中の相手と日付共有OFF、⚠ 一致しない",
  // Paper and files.
  "1枚 × 1枚に戻す、今の配置で自動調節、標準に戻す、確定して閉じる、自動調整、PDF作成、暗号化して保存、暗号化しない",
  "この時点へ復元、復元せず閉じる、バックアップ先を開く、保護フォルダーを開く",
  // Registers.
  "戸籍情報一覧、必要戸籍請求整理表、集約、人物IDを設定、IDを選択して空行追加、＋ このIDに空行を追加、↩",
  // The ledger and the simulator.
  "様式1（カード情報）、様式2（判定用集約）、様式3（相続人情報）、様式4（相続人一覧）、整合チェック、ID整合性、様式2へ集約、案件情報登録、案件情報",
  "参考、再集約、相続判定、遡り判定、新民法で計算、フィルタークリア、↑ 昇順で並べ替え、↓ 降順で並べ替え",
  "使い方、呼び込む、列の表示切替、おすすめ表示、すべて表示、空行追加、設定内容で計算",
  // Cases.
  "人物検索、登録グループ、進捗、この案件を削除、メモ・グループを保存、元ファイルの場所を開く、登録する",
  "グループに登録する、既存のグループから選ぶ、既存のグループに登録する、グループを削除、グループ情報の保存、グループ情報の一括保存、グループ情報の読込",
  "案件情報の保存場所を開く、検索結果をCSV出力、キャンバスへ取込、案件情報から削除",
  // The inspection.
  "再検査、結果をコピー、詳細監査（全件比較・時間を要します）、通常相続経路を計測（高速参照）、通常操作・台帳計測を更新、通常操作・台帳計測をクリア",
];

const OWN = new Set(LABELS.flatMap((labels) => labels.split("、")));

/** Whether a text stands on a button of the program that names nobody. How many it speaks of does not matter. */
export function isOwnLabel(text: string): boolean {
  return OWN.has(text.replace(/（\d+件）$/, ""));
}
