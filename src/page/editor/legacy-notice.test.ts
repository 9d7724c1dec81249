/*
 * Sends dates through `legacyEventsOf` and `legacyNotice` together, which pins both the borders
 * between the periods and the way several notices become one.
 */
import { expect, test } from "vitest";
import { legacyEventsOf } from "./legacy-events";
import { legacyNotice } from "./legacy-notice";

const noticeOf = (data: Record<string, string>) => legacyNotice(legacyEventsOf(data));

test.each([
  ["昭和22年5月2日", "旧民法期"],
  ["昭和22年5月3日", "応急措置法期"],
  ["昭和23年1月1日", "昭和23年民法期"],
  ["昭和56年1月1日", undefined],
])("a death on %s: %s", (death, chip) => {
  // The last date lies past every older period, so there is no event, no notice and no chip.
  expect(noticeOf({ death })?.chip).toBe(chip);
});

test("of 隠居, 入夫婚姻 and 入夫の離婚 only the old civil code knows", () => {
  expect(noticeOf({ retirement: "昭和22年5月2日" })?.title).toBe("旧民法期の隠居に関する注意");
  expect(noticeOf({ retirement: "昭和22年5月3日", nyufuDivorce: "昭和30年1月1日" })).toBeUndefined();
});

test("notices of one period follow each other after a blank line", () => {
  const [death, retirement] = [{ death: "昭和10年1月1日" }, { retirement: "昭和5年1月1日" }];
  // Chip and range stay those of the shared period; only the title becomes the general one.
  expect(noticeOf({ ...death, ...retirement })).toEqual({
    title: "旧制度の注意",
    chip: "旧民法期",
    range: "昭和22年5月2日以前",
    lines: [...noticeOf(death)!.lines, "", ...noticeOf(retirement)!.lines],
  });
});

test("notices of different periods each begin with theirs", () => {
  const notice = noticeOf({ death: "昭和30年1月1日", nyufuMarriage: "大正10年1月1日" });
  expect(notice).toMatchObject({ title: "旧制度の注意", chip: "旧制度", range: "複数の時期に注意" });
  // Bold lines are pairs. The slice is needed because the text on 入夫婚姻 has a bold heading of its
  // own further down.
  expect(notice?.lines.filter((line) => typeof line !== "string").slice(0, 2)).toEqual([
    ["昭和23年民法期", "　昭和23年1月1日〜昭和55年12月31日"],
    ["旧民法期", "　昭和22年5月2日以前"],
  ]);
});
