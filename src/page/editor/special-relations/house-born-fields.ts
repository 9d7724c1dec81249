/*
 * Builds the part of the dialog about the 家附の継子, fills it from a stored setting and reads it back.
 * The selects are created empty and get their choices in `show`, so that has to run before `read`
 * gives a usable state. Whether the part is visible is decided by the fields around it.
 */
import { createDateRow } from "../../base/date-row";
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import type { Decision, SpecialRelation } from "../../heirs/descent/special-relations";
import { offer, options, readEnd, select, showEnd } from "./choices";
import type { RelationInput } from "./record";

/**
 * The slice drops the empty choice that `options` puts in front. Three states remain, "pending"
 * first, so one of them is always selected once they are offered.
 */
const HOUSE_BORN_STATES = options({ pending: "要確認", apply: "該当する", exclude: "該当しない" }).slice(1);
const HEAD_ENTRY_CAUSES = options({
  marriage: "婚姻",
  nyufu: "入夫婚姻",
  adoption: "養子縁組",
  muko_adoption: "婿養子縁組",
});
const HOUSE_BORN_END_CAUSES = options({
  divorce: "離婚",
  marriage_cancel: "婚姻の取消",
  adoption_dissolution: "離縁",
  adoption_cancel: "縁組の取消",
  other: "その他",
});

/** Whether the 継子 is a 家附の継子, and since when that counts no more. */
export function createHouseBornFields() {
  const state = select("olsrIezukiState");
  const cause = select("olsrIezukiCause");
  const end = { date: createDateRow({ id: "olsrIezukiEndDateRow" }), cause: select("olsrIezukiEndCause") };
  return {
    element: element(
      "div",
      { id: "olsrIezukiFields", class: "wide subcard form-grid" },
      element(
        "p",
        { class: "hint wide" },
        "一般的な継子の場合、昭和22年5月3日の応急措置法施行に伴い、原則として相続権がなくなりますが、家附の継子に該当する場合は、救済措置（民法附則第26条第１項）により、昭和23年1月1日の新民法施行後に発生した相続において、実子と同等の相続権が認められています。ただし、戸主であった者が応急措置法施行後に婚姻の取消し若しくは離婚、又は縁組の取消し若しくは離縁によって氏を改めた場合には、本条の適用がないことになります。",
      ),
      field("家附の継子に該当するか", state),
      field("戸主が他家から入った事由", cause),
      field("特則の終了日（戸主が氏を改めた日）", end.date),
      field("終了事由（民法附則26条3項）", end.cause),
      element("p", { class: "hint wide" }, "継子の適用を終了する場合は、終了日と終了事由の両方に入力してください。"),
    ),
    show(setting?: SpecialRelation["iezuki"]): void {
      // A relation without this setting starts as "pending"; the cause below starts as the empty
      // choice.
      offer(state, HOUSE_BORN_STATES, setting?.state ?? "pending");
      offer(cause, HEAD_ENTRY_CAUSES, setting?.headEntryCause ?? "");
      // The choices must be there before showEnd sets the cause, since a select ignores a value it
      // has no option for. Whatever was kept from the last opening is overwritten by that call.
      offer(end.cause, HOUSE_BORN_END_CAUSES);
      showEnd(end, setting?.termination);
    },
    // The cast holds because the list offers exactly the three Decision values.
    read: (): RelationInput["houseBorn"] => ({
      state: state.value as Decision,
      headEntryCause: cause.value,
      end: readEnd(end),
    }),
  };
}
