/*
 * Turns the statuses in an inspector result into features: fixed Japanese wording plus rows of
 * label and value, ready for two reports. One table holds both wordings, since a row carries a
 * label for the text report and another for the screen, and textRows and screenRows each pick
 * theirs. Statuses that are undefined drop out before their rows are worked out. The order of the
 * calls in featuresOf is the order of the features in the output.
 */
import type { InspectorResult } from "./run";
import { count, flag } from "./values";

/** How a feature that works on the common relationship data does. */
export interface Feature {
  readonly heading: string;
  readonly description: string;
  /** What the text report calls the state. */
  readonly stateLabel: string;
  /**
   * The same object that the rows were worked out from; the panel takes its tone from the mode and
   * adds the reason as a last item.
   */
  readonly status: Status;
  /**
   * Finished strings: they are made when the feature is built and do not follow later changes of
   * the status.
   */
  readonly rows: readonly Row[];
}

/**
 * The fields that the statuses of different features have in common. All are optional, as a status
 * may lack anything; what only one feature has reaches its rows through the type parameter of
 * feature().
 */
export interface Status {
  readonly label?: string;
  readonly mode?: string;
  readonly reason?: string;
}

/** The label in the text report, the one on the screen, and the value. Where the label is empty, the row is missing. */
export type Row = readonly [inText: string, onScreen: string, value: string];

/**
 * Takes the first label and skips the second. The row with "整列実行時の更新", "" and "カード位置のみ" becomes
 * "整列実行時の更新：カード位置のみ" here and yields nothing in screenRows.
 */
export function textRows(rows: readonly Row[]): readonly string[] {
  return rows.flatMap(([label, , value]) => (label === "" ? [] : [`${label}：${value}`]));
}

/**
 * The counterpart of textRows for the second label. Only an empty label drops a row; an empty
 * value would still be shown after the colon.
 */
export function screenRows(rows: readonly Row[]): readonly string[] {
  return rows.flatMap(([, label, value]) => (label === "" ? [] : [`${label}：${value}`]));
}

/** Those that have a status, in the order of both reports. The inheritance comes after them, with much more to say. */
export function featuresOf(result: InspectorResult): readonly Feature[] {
  // Each call gives a list of one feature or of none, so spreading them closes the gaps without a
  // filter step.
  return [
    ...feature(result.relationshipLineCommonStatus, {
      heading: "関係線・共通人物関係データ参照",
      description: "従来方式との描画プランを比較し、一致した場合だけ共通データを使用します。",
      stateLabel: "参照状態",
      rows: (status) => [
        ["従来方式との不一致", "従来方式との不一致", `${count(status.mismatchCount)}区分`],
        ["書戻し", "書戻し", flag(status.writeBack)],
      ],
    }),
    ...feature(result.autoLayoutCommonStatus, {
      heading: "自動整列・共通人物関係データ参照",
      description:
        "従来方式との整列プランを比較し、一致した場合だけ共通データを使用します。ピン止めと配置仕様は従来どおりです。",
      stateLabel: "参照状態",
      // The last two rows are one statement worded twice: each has one empty label, so each report
      // shows exactly one of them. The write-back row is fixed text and does not depend on the
      // status.
      rows: (status) => [
        ["従来方式との不一致", "従来方式との不一致", `${count(status.mismatchCount)}区分`],
        ["人物関係への書戻し", "人物関係への書戻し", "なし"],
        ["整列実行時の更新", "", "カード位置のみ"],
        ["", "整列実行時", "カード位置のみ更新"],
      ],
    }),
    ...feature(result.kinshipCommonStatus, {
      heading: "続柄・親族関係計算・共通人物関係データ参照",
      description:
        "被相続人から見た続柄と親族区分を従来方式と全人物で比較し、一致した場合だけカードの自動続柄表示に共通データを使用します。",
      stateLabel: "参照状態",
      // The three counts come from the status. The last two rows are fixed wording and have to be
      // edited by hand if that behaviour changes.
      rows: (status) => [
        ["比較対象人物", "比較対象", `${count(status.comparedPersonCount)}人`],
        ["続柄不一致", "続柄不一致", `${count(status.relationMismatchCount)}人`],
        ["親族区分不一致", "親族区分不一致", `${count(status.kinshipMismatchCount)}人`],
        ["人物関係への書戻し", "人物関係への書戻し", "なし"],
        ["相続人判定・法定相続分", "相続人判定・法定相続分", "共通人物関係データ本番参照（不一致時は従来方式へ退避）"],
      ],
    }),
    ...feature(result.parentChildUpdateApiStatus, {
      heading: "親子関係・共通更新API（本番適用）",
      description:
        "人物保存時に、実親子関係だけをledgerIdで相互更新します。養親子／縁組は改修3A-3、配偶者は改修3A-4の各専用APIが担当します。不一致時は従来保存結果へ復元します。",
      stateLabel: "適用状態",
      // The || makes an empty target ID read "未実行" just as a missing one does. The row on adoption
      // has no screen label, so only the text report has it; its value also carries the statement
      // on spouses, after its own "／".
      rows: (status) => [
        ["対象人物ID", "対象ID", status.targetLedgerId || "未実行"],
        ["設定した子", "子", `${count(status.desiredChildCount)}人`],
        ["設定した親", "親", `${count(status.desiredParentCount)}人`],
        ["比較対象親子エッジ", "親子エッジ", `${count(status.comparedEdgeCount)}件`],
        ["不一致", "不一致", `${count(status.mismatchCount)}件`],
        ["ID未解決入力", "ID未解決", `${count(status.unresolvedInputCount)}件`],
        ["更新カード", "更新カード", `${count(status.changedCardCount)}枚`],
        ["親子関係への書戻し", "親子書戻し", flag(status.parentChildWriteBack)],
        ["養親子・縁組への書戻し", "", "別API（改修3A-3）が担当／配偶者への書戻し：別API（改修3A-4）が担当"],
        ["従来方式への退避", "従来退避", flag(status.fallbackUsed)],
      ],
    }),
    ...feature(result.adoptionUpdateApiStatus, {
      heading: "養親子・縁組関係・共通更新API（本番適用）",
      description:
        "人物保存時に、養親子関係と縁組情報をledgerIdで相互更新します。縁組日・離縁日と共有設定を保持し、不一致時は従来保存結果へ復元します。",
      stateLabel: "適用状態",
      // Has counts for differing dates and conflicting input, which the parent and child rows
      // lack. The two rows with an empty second label name who handles the other relations, in the
      // text report only.
      rows: (status) => [
        ["対象人物ID", "対象ID", status.targetLedgerId || "未実行"],
        ["設定した養親子・縁組", "養親子・縁組", `${count(status.desiredAdoptionCount)}件`],
        ["比較対象関係エッジ", "関係エッジ", `${count(status.comparedEdgeCount)}件`],
        ["不一致", "不一致", `${count(status.mismatchCount)}件`],
        ["日付不一致", "日付不一致", `${count(status.dateMismatchCount)}件`],
        ["ID未解決入力", "ID未解決", `${count(status.unresolvedInputCount)}件`],
        ["入力競合", "入力競合", `${count(status.conflictCount)}件`],
        ["更新カード", "更新カード", `${count(status.changedCardCount)}枚`],
        ["養親子・縁組への書戻し", "書戻し", flag(status.adoptionWriteBack)],
        ["実親子関係への書戻し", "", "なし（改修3A-2が担当）"],
        ["配偶者への書戻し", "", "別API（改修3A-4）が担当"],
        ["従来方式への退避", "従来退避", flag(status.fallbackUsed)],
      ],
    }),
    ...feature(result.spouseUpdateApiStatus, {
      heading: "配偶者関係・共通更新API（本番適用）",
      description:
        "人物保存時に、現配偶者1人・前配偶者複数人をledgerIdで相互更新します。婚姻日・離婚日は共有ONの行だけ相手側へ反映し、不一致時は従来保存結果へ復元します。",
      stateLabel: "適用状態",
      // Current and former spouses are counted in separate rows, with the short labels "現" and "前"
      // on the screen.
      rows: (status) => [
        ["対象人物ID", "対象ID", status.targetLedgerId || "未実行"],
        ["現配偶者", "現", `${count(status.desiredCurrentCount)}人`],
        ["前配偶者", "前", `${count(status.desiredFormerCount)}人`],
        ["比較対象配偶者エッジ", "配偶者エッジ", `${count(status.comparedEdgeCount)}件`],
        ["不一致", "不一致", `${count(status.mismatchCount)}件`],
        ["日付・区分不一致", "日付・区分不一致", `${count(status.dateMismatchCount)}件`],
        ["ID未解決入力", "ID未解決", `${count(status.unresolvedInputCount)}件`],
        ["入力競合", "入力競合", `${count(status.conflictCount)}件`],
        ["更新カード", "更新カード", `${count(status.changedCardCount)}枚`],
        ["配偶者関係への書戻し", "書戻し", flag(status.spouseWriteBack)],
        ["実親子・養親子／縁組への書戻し", "", "なし（各専用APIが担当）"],
        ["従来方式への退避", "従来退避", flag(status.fallbackUsed)],
      ],
    }),
    ...feature(result.relationshipUpdateApiStatus, {
      heading: "共通関係更新API（全関係・影運転比較）",
      description:
        "人物保存時に、配偶者・親・子・養親子/縁組の直接関係について、APIの予定結果と保存後結果をledgerIdで比較します。親子の本番API適用後も回帰比較を継続します。",
      stateLabel: "比較状態",
      // Splits the differences further into missing and superfluous relations. The write-back
      // value is fixed at "なし" here, while the three features above read theirs from a flag in the
      // status.
      rows: (status) => [
        ["対象人物ID", "対象ID", status.targetLedgerId || "未実行"],
        ["比較対象関係", "比較関係", `${count(status.comparedEdgeCount)}件`],
        ["不一致", "不一致", `${count(status.mismatchCount)}件`],
        ["不足関係", "不足", `${count(status.missingCount)}件`],
        ["余分な関係", "余分", `${count(status.unexpectedCount)}件`],
        ["ID未解決入力", "ID未解決", `${count(status.unresolvedInputCount)}件`],
        ["影運転比較からの書戻し", "書戻し", "なし"],
      ],
    }),
  ];
}

/**
 * The type parameter ties the status to its rows callback, so each callback may read the fields of
 * its own status without checks or casts.
 */
function feature<Known extends Status>(
  status: Known | undefined,
  { rows, ...words }: Omit<Feature, "status" | "rows"> & { readonly rows: (status: Known) => readonly Row[] },
): readonly Feature[] {
  // The callback runs only for a status that is there, which is why none of the callbacks guards
  // against undefined.
  return status === undefined ? [] : [{ ...words, status, rows: rows(status) }];
}
