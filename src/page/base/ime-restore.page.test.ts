/*
 * Moves the focus through fields and counts how often the bridge is asked for Japanese input. The
 * count is never reset, so each row builds on the rows before it.
 */
import { expect, test, vi } from "vitest";
import { element } from "./elements";
import { restoreJapaneseInput } from "./ime-restore";

test("the first text field after one for numbers gets the Japanese input back, once", () => {
  const setJapanese = vi.fn(async () => ({ ok: true }));
  Object.assign(window, { imeBridge: { setJapanese } });
  restoreJapaneseInput();
  const year = element("input", { type: "text", inputmode: "numeric" });
  const era = element("select");
  const box = element("input", { type: "checkbox" });
  const secret = element("input", { type: "password" });
  const name = element("input", { type: "text" });
  const memo = element("textarea");
  document.body.append(year, era, box, secret, name, memo);

  const requestsAfter = (...fields: readonly HTMLElement[]) => {
    for (const field of fields) field.focus();
    return setJapanese.mock.calls.length;
  };
  // The select, the checkbox and the password field after `year` neither ask nor cancel the wish;
  // it waits until `name` gets the focus, and the next text fields add nothing.
  expect([
    requestsAfter(name, memo),
    requestsAfter(year, era, box, secret),
    requestsAfter(name),
    requestsAfter(memo, name),
    requestsAfter(year, memo),
  ]).toEqual([0, 0, 1, 1, 2]);
});
