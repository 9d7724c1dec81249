import { LINE_TYPES, STAMPS, TEXT_KINDS } from "../../annotations/item";
import { safeFontFamily } from "../../base/card-font";
import { ERAS } from "../../base/era-dates";
import { childRelationOptions, childStatusOptions, parentRelationOptions } from "../../persons/vocabulary";
import type { Piece } from "./pieces";

/** Of registers and inheritances. Whoever adds a word should ask himself which names begin or end with it. */
const REGISTER_WORDS = `
  改製原戸籍 家督相続 新戸籍編成 婿養子縁組 入夫婚姻 原戸籍 除籍 戸籍 入夫 出生 死亡 婚姻 転籍 分籍 縁組 認知 養子 養女 離婚 離縁
  被相続人 通常相続 法定相続 相続人 相続 推定 編成 編製 再製 改製 消失 廃棄 不在籍 不在 請求中 請求 取得済 未取得 取得 届出 届 済
  非嫡出子 嫡出子 再代襲 代襲 放棄 廃除 欠格 存命 直系血族 傍系血族 直系姻族 傍系姻族 配偶者 前配偶者 旧民法期 新民法期 応急措置法期
  昭和23年民法期 民法期 対象外 候補 正常範囲 要確認 未計算 その他 不明 なし あり 現在 復籍 分家 隠居 継親 継子 嫡母 庶子 家附
  子 孫 曾孫 玄孫 子孫 父 母 親 祖父 祖母 祖父母 曾祖父 曾祖母 曾祖父母 養父 養母 養親 義父 義母 妻 夫 男 女 人物
  父母 夫婦 夫妻 妻子 男女 兄弟 姉妹 兄 弟 姉 妹 兄弟姉妹 半血兄弟姉妹 甥 姪 甥姪 義兄 義弟 義姉 義妹
  法定相続情報 申出人 以下余白 作成日 作成者 住所 本籍 氏名 氏名未入力 未選択 無名
`;

/** In the select boxes for relations. Their brackets are punctuation: 養子, 普通. */
const RELATION_WORDS = [
  childStatusOptions("不明", "不明"),
  childRelationOptions("男"),
  childRelationOptions("女"),
  parentRelationOptions("不明"),
].flatMap((options) => options.flatMap(({ value, label }) => `${value}：${label}`.split(/[：（）]/)));

/** On buttons and tabs. A tester speaks of them. */
const SCREEN_WORDS = `
  計算 解除 読込 保存 書出 書き出し 出力 印刷 プレビュー 追加 削除 編集 閉じる 開く 確定 取消 戻る 進む 設定 非表示 表示 整列 様式
  台帳 一覧 関係 図 カード メモ 補足 詳細 情報 整理 新規 複製 元に戻す やり直し 検索 絞込 並替 全選択 選択 管理 レポート ダウンロード
  はい いいえ キャンセル 閉 次 前 PDF Word OK
`;

/** They join words. より and ため are names too. */
const PARTICLES = "から まで の と が は を に へ で も";

const NUMBER = "[\\d０-９]{1,2}";
const ERA = ERAS.map(({ name }) => name).join("|");
const DATE = `(?:${ERA})(?:\\s*(?:元|${NUMBER})年?(?:\\s*[./-]?${NUMBER}月?(?:\\s*[./-]?${NUMBER}日?)?)?)?`;
const GENERATION = "第\\d{1,3}世代[卑尊]属";

const WORDS = patternOf(REGISTER_WORDS);
const WORDS_ON_SCREEN = patternOf(REGISTER_WORDS + SCREEN_WORDS);

/** Whether nothing of a text tells of a person: it consists of known words, dates with an era, and what was masked. */
export function isHarmless(pieces: readonly Piece[], isOnScreen = false): boolean {
  return countWords(pieces, isOnScreen ? WORDS_ON_SCREEN : WORDS) !== undefined;
}

/** Whether a harmless text could be a name all the same: 養父 元治 has two known words. */
export function hasSeveralWords(text: string): boolean {
  return (countWords([{ text: text.replace(/\s/g, "") }], WORDS) ?? 0) > 1;
}

/** Gives nothing for a text that is not harmless. */
function countWords(pieces: readonly Piece[], words: RegExp): number | undefined {
  const kinds: ("word" | "character" | "particle" | "sign")[] = [];
  for (const piece of pieces) {
    if ("masked" in piece) {
      kinds.push("word");
      continue;
    }
    let end = 0;
    for (const { 0: found, index, groups = {} } of piece.text.matchAll(words)) {
      if (index !== end) return undefined;
      if (groups.word !== undefined) kinds.push(found.length === 1 ? "character" : "word");
      else kinds.push(groups.particle === undefined ? "sign" : "particle");
      end += found.length;
    }
    if (end !== piece.text.length) return undefined;
  }
  const isAllowed = kinds.every((kind, place) => {
    const [before, after] = [kinds[place - 1], kinds[place + 1]];
    // もと is a name of two particles, and 親男 one of two words.
    if (kind === "particle") return isWord(before) && isWord(after);
    return kind !== "character" || after !== "character";
  });
  return isAllowed ? kinds.filter(isWord).length : undefined;
}

function isWord(kind: string | undefined): boolean {
  return kind === "word" || kind === "character";
}

function patternOf(words: string): RegExp {
  const all = [...words.trim().split(/\s+/), ...RELATION_WORDS].filter((word) => word !== "");
  const longestFirst = (list: readonly string[]) => list.toSorted((a, b) => b.length - a.length).join("|");
  const sign = "[\\s_.,:;/|+*%#()=!?'\"~^&@[\\]{}<>‐–—－（）＊、。・：；／＋↔「」『』【】〜～〇○×-]";
  return new RegExp(
    `(?<word>${DATE}|${GENERATION}|${longestFirst(all)})|(?<particle>${longestFirst(PARTICLES.split(" "))})|${sign}`,
    "g",
  );
}

/** What the program stores in place of a word. A new one is masked until it is added here. */
const CODE_WORDS = new Set([
  ...[...TEXT_KINDS, ...LINE_TYPES, ...Object.keys(STAMPS), "line", "mask"],
  ...["person", "open-editor", "card-hidden", "zk-card-pinned"],
  ...["true", "false", "current", "former", "adoptee", "adopter", "auto", "manual", "katoku", "isan", "death"],
  // Special relations.
  ...["step", "legitimate_mother", "pending", "apply", "exclude", "marriage", "nyufu", "adoption", "muko_adoption"],
  ...["divorce", "marriage_cancel", "leave_house", "adoption_dissolution", "adoption_cancel", "other"],
  // Parts of lines.
  ...["bundle", "child", "single-parent-bracket", "name", "primary", "secondary", "marriage-wide-hit"],
  ...["stem", "trunk", "single-stem", "single-trunk"],
  ...["click", "input", "pt", "download-enabled-v2-state-store"],
]);

const FONTS = new Set(["ＭＳ ゴシック", "ＭＳ 明朝"].map(safeFontFamily));

/** Of the keys of lines and flags too: "parent-child:L0001→L0003", "L0001|auto". */
export const TOKENS = /[^\s:↔→+|]+/g;

const ID = /^(?:L|masked-|cardstate-|ann-|kreq-|zk-image-)\d{1,9}(?:-2)?$|^olsr-[a-z0-9]{1,12}-[a-z0-9]{1,12}$/;

const VALUES = [
  // A number with its unit. A longer one may be that of a phone.
  /^-?(?:0|[1-9]\d{0,5})(?:\.\d+)?(?:px|pt|mm|%)?$/,
  /^[1-9]\d*\/[1-9]\d*$/,
  /^(?:1[6-9]|20)\d\d(?:[-/.年](?:0?[1-9]|1[0-2])(?:[-/.月](?:0?[1-9]|[12]\d|3[01])日?)?)?(?:T[\d:.]+Z)?$/,
  // A day, as 同時死亡 is stored under it.
  /^(?:1[6-9]|20)\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])$/,
  // A date of which parts are missing.
  new RegExp(`^(?:${ERA})(?:元|\\d{0,2})年\\d{0,2}月\\d{0,2}日$`),
];

/** Whether a text is one that only programs read: an ID, a number, a time, a share, a style, code words or the key of a line. */
export function isTechnical(pieces: readonly Piece[]): boolean {
  const [first, ...others] = pieces;
  if (first !== undefined && others.length === 0 && "text" in first) {
    const text = first.text.trim();
    if (FONTS.has(text) || VALUES.some((value) => value.test(text))) return true;
  }
  return pieces.every(
    (piece) =>
      "masked" in piece || (piece.text.match(TOKENS) ?? []).every((token) => CODE_WORDS.has(token) || ID.test(token)),
  );
}
