import { parseJapaneseDateText } from "../base/era-dates";
import type { ProjectDocument } from "../document/types";
import { currentSpouseRow } from "../persons/marriages";
import { relationsOf } from "../persons/relations";
import type { Draft } from "./draft";
import type { ChildRow, ParentRow } from "./draft-rows";
import { validateFamilySelections } from "./family-rules";
import { type UnclearRelations, unclearRelations } from "./save/unclear-relations";

/** Why 保存 stores nothing. */
interface Refusal extends Partial<UnclearRelations> {
  readonly message: string;
  /** What the dialog shows from then on; absent: what it showed. */
  readonly draft?: Draft;
}

/** The first reason that applies, or undefined when the person can be saved. */
export function refusalOf(document: ProjectDocument, draft: Draft): Refusal | undefined {
  const refusal = unclearRelations(document, draft) ?? decedentRefusal(document, draft);
  if (refusal !== undefined) return refusal;
  const message = validateFamilySelections(document, draft) || lostRegisterData(draft);
  return message === "" ? undefined : { message };
}

/** A chart has one decedent. The refusal's draft has the box 被相続人 unticked. */
export function decedentRefusal(document: ProjectDocument, draft: Draft): Refusal | undefined {
  const { personId, fields } = draft;
  const isAnother = relationsOf(document).persons.some(({ id, isDecedent }) => isDecedent && id !== personId);
  if (fields.isDecedent !== "1" || !isAnother) return undefined;
  return { message: "既に設定中の人物が存在します。", draft: { ...draft, fields: { ...fields, isDecedent: "" } } };
}

/**
 * Nobody dies before his birth or after today; an era that was left as it stood says so. A date from an old file keeps nobody
 * from being saved: who does not know the right one would have to empty it, and the person would live again.
 */
export function deathRefusal({ fields, opened }: Draft, today: Date): Refusal | undefined {
  const message = impossibleDeath(fields, today);
  const wasThere = fields.death === opened.fields.death && impossibleDeath(opened.fields, today) !== "";
  return message === "" || wasThere ? undefined : { message };
}

/** Tells of such a date that was saved all the same; empty when there is none. */
export function storedDeathMessage({ fields }: Draft, today: Date): string {
  const message = impossibleDeath(fields, today);
  return message && `保存しました。ただし、${message}年月日をご確認ください。`;
}

function impossibleDeath(fields: Draft["fields"], today: Date): string {
  const [birth, death] = [fields.birth, fields.death].map((text) => parseJapaneseDateText(text).gregorian);
  if (!death) return "";
  if (death > today) return "死亡年月日が未来日になっています。";
  return birth && death < birth ? "死亡年月日が生年月日より前になっています。" : "";
}

/** Warns of the refusal to come when the current spouse has the sex that the dialog shows; empty when all is well. */
export function sameSexWarning(document: ProjectDocument, { fields: { sex }, spouseEntries }: Draft): string {
  const spouse = relationsOf(document).person(currentSpouseRow(spouseEntries)?.personId ?? "");
  if (spouse === undefined || spouse.sex !== sex || sex === "不明") return "";
  return `性別を「${sex}」にすると、配偶者「${spouse.name || "配偶者"}」と同性になります。同性婚は設定できないため、このままでは保存できません。`;
}

/** A child or parent without a person is not stored, and with the row would go what the user typed there. */
function lostRegisterData({ children, parents }: Draft): string {
  for (const [section, rows] of [
    ["子情報・縁組情報", children],
    ["親情報・縁組情報", parents],
  ] as const) {
    const place = rows.findIndex((row) => row.personId === "" && hasRegisterData(row));
    if (place === -1) continue;
    return `${section}の${place + 1}行目：人物が未選択のまま戸籍情報（メモ・前/後の本籍地・戸主・縁組年月日など）が入力されています。このまま保存すると、この行の戸籍情報は失われます。人物を選択するか、入力内容を戸籍情報セクションへ移すか削除してから保存してください。`;
  }
  return "";
}

function hasRegisterData(row: ChildRow | ParentRow): boolean {
  const { memo, adoptionDate, dissolutionDate, prevHonseki, prevHeadName, nextHonseki, nextHeadName } = row;
  const texts = [memo, adoptionDate, dissolutionDate, prevHonseki, prevHeadName, nextHonseki, nextHeadName];
  return texts.some((text) => text.trim() !== "");
}
