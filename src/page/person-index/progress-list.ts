/*
 * Lists the progress words with the number of their cases. A click on one closes the window and
 * filters the case list by that word.
 */
import { element } from "../base/elements";
import { type CaseList, withFilter } from "./case-list-state";
import { pickRow } from "./group-picker";
import { notice, openIndexWindow, type PersonIndex } from "./window";

/** 進捗: shows the cases with one progress word in the case list. */
export function openProgressList(index: PersonIndex, cases: CaseList): void {
  const host = element("div", { class: "person-index-list" }, notice("進捗を確認しています…"));
  const { close } = openIndexWindow(
    "personIndexProgressList",
    "進捗一覧",
    { subtitle: "進捗をクリックすると、一覧表示されます。", width: "narrow", body: [host] },
    { stays: true },
  );
  const list = async () => {
    const reply = await index.listProgress();
    if (!reply.ok) return [notice(reply.error || "進捗一覧を取得できませんでした。")];
    // Cases without a word are listed as 未設定, but the filter gets the empty text itself, not that
    // label.
    return reply.items.map(({ progress, count }) =>
      pickRow(progress || "未設定", count, () => {
        close();
        void cases.change((state) => withFilter(state, { progress }));
      }),
    );
  };
  // The waiting notice stays until the reply is there and is then replaced by the rows, or by the
  // one notice of a failure.
  void list().then((rows) => host.replaceChildren(...rows));
}
