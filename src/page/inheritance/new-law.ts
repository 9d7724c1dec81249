import { showConfirm } from "../base/messages";
import { changeSelection, selectCard, selection } from "../document/selection";
import { currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { diedAsHeadUnderOldLaw } from "../heirs/old-law/house-head";
import { headshipSuccession } from "../heirs/old-law/successor";
import type { Relations } from "../persons/model";
import { relationsOf } from "../persons/relations";

/**
 * Whether 附則25条2項 can concern a decedent: a house head died under the old civil code, and nobody is named who succeeded
 * him. That alone does not say that it applies, so the user decides.
 */
export function asksForNewLaw(relations: Relations, id: string): boolean {
  if (!diedAsHeadUnderOldLaw(relations, id)) return false;
  const { status, eventInfo } = headshipSuccession(relations, id);
  return status === "none" && eventInfo.status === "valid" && eventInfo.cause === "death";
}

/**
 * The decedents for whom it is accepted, with this one when the user agrees or it cannot concern him. Undefined: 戻る. His card is
 * selected while the question stands.
 */
export async function askForNewLaw(
  document: ProjectDocument,
  { ledgerId, order }: { readonly ledgerId: string; readonly order: number },
  accepted: ReadonlySet<string>,
): Promise<ReadonlySet<string> | undefined> {
  const relations = relationsOf(document);
  if (!asksForNewLaw(relations, ledgerId)) return accepted;
  const before = selection();
  selectCard(ledgerId);
  const isAccepted = await showConfirm(question(order, relations.person(ledgerId)?.name ?? ""), {
    title: "新民法による計算の確認",
    yesLabel: "新民法で計算",
    noLabel: "戻る",
  });
  // Another project has a selection of its own.
  if (currentDocument() === document) changeSelection(() => before);
  return isAccepted ? new Set([...accepted, ledgerId]) : undefined;
}

function question(order: number, name: string): string {
  return [
    `【${order}次相続】被相続人${name}は旧民法期の戸主に設定されていますが、家督相続人が未設定です。`,
    "旧民法下において家督相続人の選定を要し、新民法施行（昭和23年1月1日）後においても未だ選定されていない事案については、民法附則第25条第2項により新民法が適用されます。",
    "新民法に基づき計算を開始しますか？",
    "戸主の死亡時に直系卑属（子や孫など）が同じ家にいた場合や、家督相続人が指定または選定されていた場合などは、この規定は適用されません。「戻る」を押し、家督相続人の編集画面の「設定　旧民法（家督相続）による相続を受ける場合」に入力してください。",
  ].join("\n\n");
}
