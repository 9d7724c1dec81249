/*
 * Turns the events found in a person's dates into a single notice with title, period and text.
 * `noticeOf` looks up the text for one event, and `legacyNotice` joins the results: one notice
 * passes unchanged, several of one period share its chip and range, and several of different
 * periods each get a heading. The text lives in the tables below, as paragraphs that are flattened
 * into lines with an empty line between them.
 */
import type { LegacyEvent } from "./legacy-events";

/** What the user is told of the old law that a person's dates fall under. */
export interface LegacyNotice {
  readonly title: string;
  /** The short name of the period. */
  readonly chip: string;
  /**
   * The dates of the period as text. It is also what `legacyNotice` compares to tell whether
   * notices belong to one period.
   */
  readonly range: string;
  /**
   * An empty string is a blank line between paragraphs.
   */
  readonly lines: readonly Line[];
}

/** A text, or one that begins in bold. */
export type Line = string | readonly [bold: string, rest: string];

/** One notice for everything that happened; undefined when nothing did. */
export function legacyNotice(events: readonly LegacyEvent[]): LegacyNotice | undefined {
  const notices = events.map(noticeOf);
  const [first, ...others] = notices;
  // No event gives undefined, and a single one keeps its specific title.
  if (first === undefined || others.length === 0) return first;
  const title = "旧制度の注意";
  // The ranges in `DEATHS` all differ, so an equal range means the same period.
  if (others.every(({ range }) => range === first.range)) {
    // Chip and range come from the first notice, which is right for all of them here. Two notices
    // of 4 and 5 lines would give 4 + 1 + 5 = 10 lines.
    return { ...first, title, lines: notices.flatMap(({ lines }, index) => (index === 0 ? lines : ["", ...lines])) };
  }
  // No single range fits any more, so the dates move into a bold heading before the lines of each
  // notice. Two neighbours of the same period would both get that heading.
  return {
    title,
    chip: "旧制度",
    range: "複数の時期に注意",
    lines: notices.flatMap(({ chip, range, lines }, index) => [
      ...(index === 0 ? [] : [""]),
      [chip, `　${range}`] as const,
      ...lines,
    ]),
  };
}

/**
 * Only for a death does the period choose the text. The other events take chip and range from the
 * old civil code whatever `period` says, which relies on `legacyEventsOf` dropping them in later
 * periods.
 */
function noticeOf({ event, period }: LegacyEvent): LegacyNotice {
  if (event === "死亡") return DEATHS[period];
  // The blank line goes before every paragraph but the first, so two paragraphs of one line make
  // three lines.
  const lines = ARTICLES[event].flatMap((paragraph, index) => (index === 0 ? paragraph : ["", ...paragraph]));
  return { ...DEATHS.old_civil_code, title: `旧民法期の${event}に関する注意`, lines };
}

/**
 * The entry for the old civil code also lends its chip and range to the events in `ARTICLES`, so a
 * change to those two shows there as well.
 */
const DEATHS: Readonly<Record<LegacyEvent["period"], LegacyNotice>> = {
  old_civil_code: {
    title: "旧民法期の相続に関する注意",
    chip: "旧民法期",
    range: "昭和22年5月2日以前",
    lines: [
      "この死亡日は旧民法の相続に当たる可能性があります。",
      "現在の民法とは相続の仕組みが異なります。",
      "戸主の死亡か、戸主以外の死亡かにより、家督相続または遺産相続を検討する必要があります。",
      "当時の戸籍を確認のうえ、相続人を慎重に判定してください。",
    ],
  },
  emergency_law: {
    title: "応急措置法期の相続に関する注意",
    chip: "応急措置法期",
    range: "昭和22年5月3日〜昭和22年12月31日",
    lines: [
      "この死亡日は応急措置法の適用時期に当たる可能性があります。",
      "この時期は家督相続が適用されず、配偶者は常に相続人となります。",
      "ただし、現行民法と完全には同じではありません。",
      "当時の戸籍を確認のうえ、相続人を慎重に判定してください。",
    ],
  },
  postwar_1948_1980: {
    title: "昭和23年民法期（昭和55年改正前）に関する注意",
    chip: "昭和23年民法期",
    range: "昭和23年1月1日〜昭和55年12月31日",
    lines: [
      "入力された死亡年月日は、昭和23年1月1日〜昭和55年12月31日の期間に該当します。",
      "この期間には、昭和23年1月1日から施行された民法（親族・相続編）が適用されますが、現行民法とは相続分や代襲相続の扱いが一部異なります。",
      "当時の戸籍を確認のうえ、相続人を慎重に判定してください。",
    ],
  },
};

/**
 * Lines that stay together; the blank lines between paragraphs are added by `noticeOf` and do not
 * belong in the tables.
 */
type Paragraph = readonly Line[];

/**
 * The empty second part makes the whole line bold.
 */
const HOW_TO_CALCULATE: Line = ["【このアプリでの計算の使い分け】", ""];

/** 入夫婚姻 and 隠居 leave the former house head with property of his own, which his death passes on. */
const CALCULATIONS: readonly Paragraph[] = [
  [
    HOW_TO_CALCULATE,
    "家督相続の財産（入夫婚姻または隠居の時に戸主が持っていた財産）をたどる場合は、家督相続人を設定してから計算してください。",
  ],
  [
    "死亡時の財産（入夫婚姻または隠居の後に取得した財産と、留保財産）をたどる場合は、家督相続人を設定せずに計算してください。通常の死亡による相続として扱います。",
  ],
  [
    "入夫婚姻や隠居の年月日は、家督相続人を設定せずに、記録として入力しておくこともできます。死亡による相続の計算には影響しません。",
  ],
  [
    "死亡時の財産の相続人は、死亡日の法律によって決まります。旧民法では直系卑属が優先し、直系卑属がいれば配偶者は相続しません。新民法では配偶者も直系卑属とともに相続します。家督相続をたどるために作成した人物カードには、死亡による相続の計算に必要な親族がそろっていないことがあります。不足がないか確認してください。",
  ],
];

/**
 * A death is left out because its text depends on the period and stands in `DEATHS`. 入夫の離婚 has its
 * own advice on calculating instead of `CALCULATIONS`, which speaks of 入夫婚姻 and 隠居 only.
 */
const ARTICLES: Readonly<Record<Exclude<LegacyEvent["event"], "死亡">, readonly Paragraph[]>> = {
  隠居: [
    [
      "隠居は、旧民法で家督相続が開始する原因の一つです。戸主が隠居の前から持っていた財産は家督相続で承継され、隠居した後に取得した財産は、死亡時に遺産相続の対象となることがあります。隠居の年月日と財産の取得年月日を確認してください。留保財産は、これらとは別に扱います。",
    ],
    [
      "留保財産とは、隠居する戸主が、公正証書などの確定日付のある証書によって、家督相続人に承継させずに手元に残した財産です。家督相続の対象にはなりません。",
    ],
    ...CALCULATIONS,
  ],
  入夫婚姻: [
    [
      "入夫婚姻は、旧民法で家督相続が開始する原因の一つです。女戸主に特有のもので、婚姻によって夫（入夫）が戸主となります。女戸主が婚姻の前から持っていた財産は家督相続で承継され、婚姻した後に取得した財産は、死亡時に遺産相続の対象となることがあります。入夫婚姻の年月日と財産の取得年月日を確認してください。留保財産は、これらとは別に扱います。",
    ],
    [
      "留保財産とは、隠居または入夫婚姻をする戸主が、公正証書などの確定日付のある証書によって、家督相続人に承継させずに手元に残した財産です。家督相続の対象にはなりません。",
    ],
    ...CALCULATIONS,
  ],
  入夫の離婚: [
    [
      "入夫の離婚は、旧民法で家督相続が開始する原因の一つです（旧民法第964条第3号）。入夫は離婚によってその家を去るため、離婚の日に家督相続が開始します。被相続人は入夫本人で、離婚年月日が相続開始日となります。",
    ],
    [
      ["【家督相続人について】", ""],
      "元の女戸主が当然に戸主へ戻るわけではありません。まず、被相続人の直系卑属でその家の家族である人が家督相続人となります。元の女戸主が戸主に戻っている場合、その多くは第三順位の選定によるものです。だれが家督相続人となったかは、戸籍で確認してください。",
    ],
    [
      "指定家督相続人を定められるのは、死亡または隠居による家督相続だけです。また、財産を留保できるのは、隠居する戸主と入夫婚姻をする女戸主だけです。入夫の離婚には、どちらも当てはまりません。",
    ],
    [
      HOW_TO_CALCULATE,
      "離婚時の財産をたどる場合は、家督相続人を設定してから計算してください。離婚年月日を相続開始日として扱います。",
    ],
    [
      "離婚した後に元の戸主が取得した財産をたどる場合は、家督相続人を設定せずに計算してください。通常の死亡による相続として扱います。",
    ],
    [
      "新民法の施行までに家督相続人が選定されなかった場合でも、入夫の離婚による家督相続は、選定がないときに新民法を適用する規定（民法附則第25条第2項）の対象から除かれます（同項ただし書）。戸籍と先例を確認してください。",
    ],
  ],
};
