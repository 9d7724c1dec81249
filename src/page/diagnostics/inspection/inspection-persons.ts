/*
 * Three separate checks turn the subjects into findings without looking at their relation lists:
 * IDs that are absent or shared, references to an old-law source, and the number of decedents.
 * Each is a pure function of the same `Subjects` value, so none depends on another having run
 * first. A finding carries its code, the person concerned and a finished message; its severity is
 * added later, from the code, by the caller in inspection.ts.
 */
import { type Subjects, trimmed } from "../../persons/strict-reading";
import type { Finding } from "./findings";

export function inspectIds({ all, byId }: Subjects): readonly Finding[] {
  const relationType = "人物ID";
  const missing = all
    .filter((source) => source.id === "")
    .map((source): Finding => {
      const message = `人物「${source.name}」にledgerIdが設定されていません。`;
      return { code: "MISSING_LEDGER_ID", source, relationType, message };
    });
  // One finding for each shared ID, not for each person who has it: two cards with L2 give a
  // single finding, with the first card as source and both names in the message and in the extras.
  const shared = [...byId]
    .filter(([, group]) => group.length > 1)
    .map(([id, group]): Finding => {
      const names = group.map((subject) => subject.name);
      const message = `ledgerId「${id}」が${group.length}人で重複しています（${names.join("、")}）。`;
      const extras = { duplicateLedgerId: id, duplicateNames: names };
      return { code: "DUPLICATE_LEDGER_ID", source: group[0], relationType, message, extras };
    });
  return [...missing, ...shared];
}

/** 財産を渡す人 under the old law. */
export function inspectOldLawSources({ all, unique }: Subjects): readonly Finding[] {
  return all.flatMap((source): readonly Finding[] => {
    const relationType = "旧法承継元";
    const id = trimmed(source.data.oldLawFromLedgerId);
    const savedTargetName = trimmed(source.data.oldLawFromName);
    const who = `${source.id || "ID未設定"} ${source.name}`;
    const target = unique.get(id);
    // Without an ID there is nothing to look up. A blank name as well means that no reference is
    // stored; a name alone is reported, since it cannot be tied to a person.
    if (id === "") {
      if (savedTargetName === "") return [];
      const message = `${who}の旧法承継元に、IDのない氏名「${savedTargetName}」だけが保存されています。`;
      return [{ code: "NAME_ONLY_REFERENCE", source, relationType, message, extras: { savedTargetName } }];
    }
    // Tested before the lookup result is used. A person whose own ID is shared is not in `unique`,
    // and would otherwise be told of a broken reference instead of one to himself.
    if (id === source.id) {
      const message = `${who}が自分自身を旧法承継元として参照しています。`;
      return [{ code: "SELF_REFERENCE", source, target: source, relationType, message }];
    }
    if (target === undefined) {
      const message = `${who}の旧法承継元「${id}」が存在しません。`;
      const extras = { missingTargetLedgerId: id, savedTargetName };
      return [{ code: "BROKEN_REFERENCE", source, relationType, message, extras }];
    }
    // A blank saved name is no mismatch. A saved name that merely repeats the ID is one here,
    // unlike in the relation rows: L1 saved as the name of L1さん is reported.
    if (savedTargetName === "" || savedTargetName === target.name) return [];
    const names = `現在氏名は「${target.name}」ですが、保存氏名は「${savedTargetName}」です。`;
    const message = `旧法承継元ID「${id}」の${names}`;
    const extras = { savedTargetName, currentTargetName: target.name };
    return [{ code: "OLD_LAW_REFERENCE_MISMATCH", source, target, relationType, message, extras }];
  });
}

/**
 * Only a count of exactly one passes without a finding. With none there is no person to point at,
 * so the finding has no source; with several the first is the source and the extras list the IDs
 * of them all.
 */
export function inspectDecedents({ all }: Subjects): readonly Finding[] {
  const relationType = "被相続人";
  const decedents = all.filter((subject) => subject.isDecedent);
  if (decedents.length === 1) return [];
  if (decedents.length === 0) {
    return [{ code: "NO_DECEDENT", relationType, message: "被相続人が設定されていません。" }];
  }
  const message = `被相続人が${decedents.length}人設定されています。`;
  const extras = { decedentLedgerIds: decedents.map((subject) => subject.id) };
  return [{ code: "MULTIPLE_DECEDENTS", source: decedents[0], relationType, message, extras }];
}
